#include "qv_game/settings/card_preset.hpp"

#include <fmt/format.h>

namespace qv_game {

namespace {

// Drivers keep a part for themselves: a card of 6 GB offers a little less than 6 · 2³⁰ bytes.
constexpr std::uint64_t gigabyte = 1'000'000'000;

Preset preset_for(std::uint64_t own_memory) {
    if (own_memory < 3 * gigabyte) return Preset::medium;
    return own_memory < 6 * gigabyte ? Preset::high : Preset::ultra;
}

}  // namespace

CardPreset card_preset(const engine::gpu::Card& card) {
    using engine::gpu::CardKind;
    switch (card.kind) {
        case CardKind::processor: return {Preset::low, BakedLight::always, "a processor draws"};
        case CardKind::integrated: return {Preset::low, BakedLight::if_simple, "an integrated card"};
        case CardKind::discrete:
            if (card.memory == 0) break;
            return {preset_for(card.memory), BakedLight::never,
                    fmt::format("a card with {:.1f} GB", static_cast<double>(card.memory) / gigabyte)};
        case CardKind::other:
        case CardKind::virtual_card: break;
    }
    return {Preset::medium, BakedLight::never, "a card of an unknown kind"};
}

}  // namespace qv_game
