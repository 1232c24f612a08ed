#include "qv_match/looks.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/hash.hpp"
#include "qv_base/log.hpp"
#include "qv_base/ron/read.hpp"
#include "qv_sim/config/loader.hpp"

namespace qv_match {
namespace {

constexpr qv_base::Log log{"qv_match"};

using Fault = std::optional<std::string>;

// Whether an earlier element has the same value in this field.
template <class List, class Field>
bool stands_before(const List& list, std::size_t i, Field field) {
    return std::ranges::any_of(std::span(list).first(i),
                               [&](const auto& other) { return other.*field == list[i].*field; });
}

Fault fault_in(const LookSlot& slot, const std::string& label) {
    if (slot.variants.empty() || slot.variants.size() > 255) return fmt::format("{}: 1 to 255 variants", label);
    if (std::ranges::find(slot.variants, slot.usual, &LookVariant::name) == slot.variants.end())
        return fmt::format("{}: the default is not a variant", label);
    for (std::size_t i = 0; i < slot.variants.size(); ++i)
        if (stands_before(slot.variants, i, &LookVariant::name) || stands_before(slot.variants, i, &LookVariant::node))
            return fmt::format("{}/{}: twice", label, slot.variants[i].name);
    return {};
}

Fault fault_in(const LookCatalog& catalog) {
    std::size_t slots = 0;
    for (std::size_t i = 0; i < catalog.races.size(); ++i) {
        const RaceLooks& entry = catalog.races[i];
        const auto race = qv_base::name_of(entry.race);
        if (stands_before(catalog.races, i, &RaceLooks::race)) return fmt::format("{}: twice", race);
        for (std::size_t k = 0; k < entry.slots.size(); ++k) {
            const auto label = fmt::format("{}/{}", race, entry.slots[k].name);
            if (stands_before(entry.slots, k, &LookSlot::name)) return fmt::format("{}: twice", label);
            if (auto fault = fault_in(entry.slots[k], label)) return fault;
        }
        slots += entry.slots.size();
    }
    if (slots > most_look_slots) return fmt::format("{} slots, at most {} go over the network", slots, most_look_slots);
    return {};
}

template <class List>
std::string names_of(const List& list) {
    std::string names;
    for (const auto& entry : list) names += (names.empty() ? "" : ", ") + entry.name;
    return names.empty() ? "none" : names;
}

}  // namespace

Blade blade_of(std::uint64_t seed, qv_sim::sim::FighterId fighter) {
    constexpr std::uint64_t blade_stream = 0x5AB3E7C01D2F4A69;
    constexpr Blade drawn[] = {Blade::green, Blade::blue, Blade::red, Blade::purple, Blade::yellow};
    return drawn[qv_base::mix64((seed ^ blade_stream) + (fighter + 1) * qv_base::splitmix_step) % 5];
}

std::size_t LookSlot::usual_variant() const {
    return static_cast<std::size_t>(std::ranges::find(variants, usual, &LookVariant::name) - variants.begin());
}

std::size_t LookSlot::variant_of(std::uint8_t number) const {
    return number < variants.size() ? number : usual_variant();
}

std::expected<LookCatalog, std::string> LookCatalog::read(std::string_view text) {
    auto catalog = qv_base::ron::read<LookCatalog>(text);
    if (!catalog) return std::unexpected(to_string(catalog.error()));
    if (auto fault = fault_in(*catalog)) return std::unexpected(std::move(*fault));
    return std::move(*catalog);
}

std::span<const LookSlot> LookCatalog::slots_of(Race race) const {
    const auto entry = std::ranges::find(races, race, &RaceLooks::race);
    return entry == races.end() ? std::span<const LookSlot>{} : entry->slots;
}

Look LookCatalog::look_of(const ChosenLooks& chosen, Race race) const {
    Look look;
    const auto own = chosen.find(race);
    if (own == chosen.end()) return look;
    const auto slots = slots_of(race);
    for (std::size_t i = 0; i < slots.size(); ++i) {
        const auto choice = own->second.find(slots[i].name);
        if (choice == own->second.end()) continue;
        const auto variant = std::ranges::find(slots[i].variants, choice->second, &LookVariant::name);
        if (variant != slots[i].variants.end())
            look.variants[i] = static_cast<std::uint8_t>(variant - slots[i].variants.begin());
    }
    return look;
}

Look LookCatalog::draw(Race race, std::uint64_t seed, qv_sim::sim::FighterId fighter) const {
    constexpr std::uint64_t look_stream = 0x6C6F6F6B73666967;
    Look look;
    const auto slots = slots_of(race);
    for (std::size_t i = 0; i < slots.size(); ++i) {
        const std::uint64_t draw = seed ^ look_stream ^ (std::uint64_t{fighter} * 256 | i);
        look.variants[i] =
            static_cast<std::uint8_t>(qv_base::mix64(draw + qv_base::splitmix_step) % slots[i].variants.size());
    }
    return look;
}

std::expected<void, std::string> LookCatalog::put_on(Look& look, Race race, std::string_view slot,
                                                     std::string_view variant) const {
    const auto slots = slots_of(race);
    const auto found = std::ranges::find(slots, slot, &LookSlot::name);
    if (found == slots.end())
        return std::unexpected(
            fmt::format("no slot \"{}\" for {}; slots: {}", slot, qv_base::name_of(race), names_of(slots)));
    const auto worn = std::ranges::find(found->variants, variant, &LookVariant::name);
    if (worn == found->variants.end())
        return std::unexpected(
            fmt::format("no variant \"{}\" of \"{}\"; variants: {}", variant, slot, names_of(found->variants)));
    look.variants[static_cast<std::size_t>(found - slots.begin())] =
        static_cast<std::uint8_t>(worn - found->variants.begin());
    return {};
}

void LookCatalog::pick(ChosenLooks& chosen, Race race, std::size_t slot, int step) const {
    const auto slots = slots_of(race);
    if (slot >= slots.size()) return;
    const LookSlot& changed = slots[slot];
    const auto count = static_cast<std::int64_t>(changed.variants.size());
    const auto now = static_cast<std::int64_t>(changed.variant_of(look_of(chosen, race), slot));
    const auto next = static_cast<std::size_t>(((now + step) % count + count) % count);
    if (next != changed.usual_variant()) {
        chosen[race][changed.name] = changed.variants[next].name;
        return;
    }
    const auto own = chosen.find(race);
    if (own == chosen.end()) return;
    own->second.erase(changed.name);
    if (own->second.empty()) chosen.erase(own);
}

qv_base::Bytes LookCatalog::to_bytes(const ChosenLooks& chosen) const {
    qv_base::Bytes bytes;
    std::size_t changed = 0;
    for (const auto& [race, slots] : races) {
        const Look look = look_of(chosen, race);
        for (std::size_t i = 0; i < slots.size(); ++i) {
            const auto variant = slots[i].variant_of(look, i);
            bytes.push_back(static_cast<std::uint8_t>(variant));
            if (variant != slots[i].usual_variant()) changed = bytes.size();
        }
    }
    bytes.resize(changed);
    return bytes;
}

ChosenLooks LookCatalog::from_bytes(std::span<const std::uint8_t> bytes) const {
    ChosenLooks chosen;
    for (const auto& [race, slots] : races)
        for (const LookSlot& slot : slots) {
            if (bytes.empty()) return chosen;
            if (const auto variant = slot.variant_of(bytes.front()); variant != slot.usual_variant())
                chosen[race][slot.name] = slot.variants[variant].name;
            bytes = bytes.subspan(1);
        }
    return chosen;
}

std::vector<std::string> LookCatalog::hidden_nodes(const Look& look, Race race) const {
    std::vector<std::string> hidden;
    const auto slots = slots_of(race);
    for (std::size_t i = 0; i < slots.size(); ++i)
        for (std::size_t k = 0; k < slots[i].variants.size(); ++k)
            if (k != slots[i].variant_of(look, i))
                for (const int detail : {0, 1})
                    hidden.push_back(fmt::format("{}_lod{}", slots[i].variants[k].node, detail));
    return hidden;
}

std::optional<std::string> LookCatalog::avatar_of(const Look& look, Race race) const {
    const auto slots = slots_of(race);
    for (std::size_t i = 0; i < slots.size(); ++i)
        if (const auto& avatar = slots[i].variants[slots[i].variant_of(look, i)].avatar) return avatar;
    return {};
}

std::string LookCatalog::text_of(const Look& look, Race race) const {
    std::string text;
    const auto slots = slots_of(race);
    for (std::size_t i = 0; i < slots.size(); ++i)
        if (const auto variant = slots[i].variant_of(look, i); variant != slots[i].usual_variant())
            text += fmt::format("{}{}={}", text.empty() ? "" : " ", slots[i].name, slots[i].variants[variant].name);
    return text;
}

const LookCatalog& looks() {
    static const LookCatalog catalog = [] {
        auto read = LookCatalog::read(qv_sim::config::embedded_document("looks.ron"));
        if (!read) log.error("looks: assets/config/looks.ron does not read: {}", read.error());
        return std::move(read).value_or(LookCatalog{});
    }();
    return catalog;
}

}  // namespace qv_match
