#include "qv_film/things.hpp"

#include <algorithm>
#include <array>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <numeric>

#include "qv_base/text.hpp"
#include "qv_film/sounds.hpp"
#include "qv_sim/config/layouts.hpp"

namespace qv_film {
namespace {

using namespace qv_sim::config;
using qv_sim::geom::Form;
using qv_sim::geom::Solid;

float middle(Span span) { return (span.from + span.to) / 2; }

Solid solid_of(const ItemShape& shape) {
    if (const auto* box = std::get_if<ItemBox>(&shape))
        return {.half = {middle(box->length) / 2, middle(box->width) / 2, middle(box->height) / 2}};
    if (const auto* post = std::get_if<ItemPost>(&shape))
        return {.form = Form::Cylinder, .half = {middle(post->radius), middle(post->radius), middle(post->height) / 2}};
    if (const auto* log = std::get_if<ItemLog>(&shape))
        return {.form = Form::Cylinder,
                .axis = 0,
                .half = {middle(log->length) / 2, middle(log->radius), middle(log->radius)}};
    const float radius = middle(std::get<ItemBall>(shape).radius);
    return {.form = Form::Ball, .half = {radius, radius, radius}};
}

std::optional<ThingKind> thing_of(const Piece& piece) {
    return std::visit(
        [](const auto& it) -> std::optional<ThingKind> {
            if constexpr (requires { it.item; }) return ThingKind{it.item.prop, solid_of(it.item.shape)};
            if constexpr (requires { it.prop; }) return ThingKind{it.prop, {}, middle(it.size)};
            return {};
        },
        piece);
}

// The edit distance: letters inserted, deleted or changed.
std::size_t edits(std::string_view a, std::string_view b) {
    std::vector<std::size_t> row(b.size() + 1);
    std::iota(row.begin(), row.end(), std::size_t{0});
    for (std::size_t i = 0; i < a.size(); ++i) {
        std::size_t corner = std::exchange(row[0], i + 1);
        for (std::size_t k = 0; k < b.size(); ++k)
            corner = std::exchange(row[k + 1], std::min({corner + (a[i] != b[k]), row[k] + 1, row[k + 1] + 1}));
    }
    return row.back();
}

std::string sizes_text(const ThingKind& thing) {
    if (!thing.solid) return fmt::format("small, {:.1f} m", thing.size);
    const auto& [form, axis, center, half, turn] = *thing.solid;
    if (form == Form::Ball) return fmt::format("ball r {:.1f} m", half.x);
    if (form == Form::Box) return fmt::format("box {:.1f} x {:.1f} x {:.1f} m", 2 * half.x, 2 * half.y, 2 * half.z);
    if (axis == 2) return fmt::format("post r {:.1f}, {:.1f} m high", half.x, 2 * half.z);
    return fmt::format("log r {:.1f}, {:.1f} m long", half.y, 2 * half.x);
}

}  // namespace

std::vector<ThingKind> thing_kinds(const Config& config) {
    std::array<std::optional<ThingKind>, prop_kind_count> found;
    for (const auto& biome : config.templates)
        for (const auto& variant : biome.variants)
            for (const auto& piece : variant.pieces)
                if (const auto thing = thing_of(piece))
                    if (auto& slot = found[static_cast<std::size_t>(thing->kind)]; !slot) slot = thing;
    std::vector<ThingKind> kinds;
    for (const auto& slot : found)
        if (slot) kinds.push_back(*slot);
    return kinds;
}

const ThingKind* find_thing(std::span<const ThingKind> kinds, PropKind kind) {
    const auto thing = std::ranges::find(kinds, kind, &ThingKind::kind);
    return thing == kinds.end() ? nullptr : &*thing;
}

std::optional<Biome> biome_of(PropKind kind) {
    constexpr PropKind first[] = {
        PropKind::TreeTrunk,    PropKind::Coral,        PropKind::BasaltColumn, PropKind::Crystal,
        PropKind::MushroomStem, PropKind::CraterRim,    PropKind::GiantBud,     PropKind::FloatingMonolith,
        PropKind::ServerRack,   PropKind::FuelAssembly, PropKind::DarkPylon,    PropKind::MazeWall};
    static_assert(std::size(first) == biome_count);
    if (kind == PropKind::BarrierEmitter) return Biome::QuantumField;
    const auto next = std::ranges::upper_bound(first, kind);
    if (next == std::begin(first)) return {};
    return static_cast<Biome>(next - std::begin(first) - 1);
}

std::vector<std::string_view> nearest_names(std::string_view word, std::span<const std::string_view> names) {
    const std::string wanted = qv_base::lowered(word);
    std::vector<std::pair<std::size_t, std::string_view>> ranked;
    for (const auto name : names) {
        const std::string known = qv_base::lowered(name);
        ranked.emplace_back(known.find(wanted) != std::string::npos ? 0 : edits(wanted, known), name);
    }
    std::ranges::stable_sort(ranked, {}, &std::pair<std::size_t, std::string_view>::first);
    std::vector<std::string_view> nearest;
    for (const auto& entry : std::span(ranked).first(std::min<std::size_t>(ranked.size(), 5)))
        nearest.push_back(entry.second);
    return nearest;
}

std::string list_things(const Config& config) {
    std::string text =
        "# Вещи для своей обстановки комнаты ролика (\"things\": [{\"thing\": ИМЯ, ...}])\n"
        "# Только вид: движок их не знает, бойцы и пули проходят сквозь.\n"
        "# Размер — середина размеров шаблона; small — мелкая вещь, её поворот свой.\n";
    const auto kinds = thing_kinds(config);
    const auto group = [&](std::string_view title, std::optional<Biome> biome) {
        std::string lines;
        for (const auto& thing : kinds)
            if (biome_of(thing.kind) == biome) lines += fmt::format("  {:<18} {}\n", thing.name(), sizes_text(thing));
        if (!lines.empty()) text += fmt::format("\n{}\n{}", title, lines);
    };
    group("Common", {});
    for (std::size_t i = 0; i < biome_count; ++i) group(qv_base::name_of(static_cast<Biome>(i)), static_cast<Biome>(i));

    text += "\n# Звуки игры для команды сценария {\"t\": ..., \"sound\": ИМЯ}\n";
    std::vector<std::string_view> sounds(sound_names().begin(), sound_names().end());
    std::ranges::sort(sounds);
    for (std::size_t i = 0; i < sounds.size(); i += 4) {
        std::string line = " ";
        for (std::size_t k = i; k < std::min(i + 4, sounds.size()); ++k) line += fmt::format(" {:<22}", sounds[k]);
        text += line.substr(0, line.find_last_not_of(' ') + 1) + '\n';
    }
    return text;
}

}  // namespace qv_film
