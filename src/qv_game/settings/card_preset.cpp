#include "qv_game/settings/card_preset.hpp"

#include <algorithm>
#include <array>
#include <cctype>
#include <fmt/format.h>

#include "engine/gpu/backends.hpp"

namespace qv_game {

namespace {

// Drivers keep a part for themselves: a card of 6 GB offers a little less than 6 · 2³⁰ bytes.
constexpr std::uint64_t gigabyte = 1'000'000'000;

// These draw Medium in half a refresh: those of AMD's laptops since 2020, and Intel's from "Xe" on.
bool is_newer(std::string_view integrated) {
    constexpr std::array parts{"RENOIR", "VANGOGH", "REMBRANDT", "GFX1103", "PHOENIX", "GFX115", " Xe ", " Arc"};
    return std::ranges::any_of(parts, [&](const char* part) { return engine::gpu::name_contains(integrated, part); });
}

// NVIDIA's free driver calls cards by their chip alone: "NV134", "NVE4".
bool has_free_driver_of_nvidia(std::string_view name) {
    return name.size() > 2 && name.starts_with("NV") && std::isxdigit(static_cast<unsigned char>(name[2]));
}

Preset preset_for(std::uint64_t own_memory) {
    if (own_memory < 3 * gigabyte) return Preset::medium;
    return own_memory < 6 * gigabyte ? Preset::high : Preset::ultra;
}

}  // namespace

CardPreset card_preset(const engine::gpu::Card& card) {
    using engine::gpu::CardKind;
    if (has_free_driver_of_nvidia(card.name))
        return {Preset::low, "a driver that runs many cards at their lowest clock"};
    switch (card.kind) {
        case CardKind::processor: return {Preset::low, "a processor draws"};
        case CardKind::integrated:
            if (is_newer(card.name)) return {Preset::medium, "a newer integrated card"};
            return {Preset::low, "an integrated card"};
        case CardKind::discrete:
            if (card.memory == 0) break;
            return {preset_for(card.memory),
                    fmt::format("a card with {:.1f} GB", static_cast<double>(card.memory) / gigabyte)};
        case CardKind::other:
        case CardKind::virtual_card: break;
    }
    return {Preset::medium, "a card of an unknown kind"};
}

}  // namespace qv_game
