#pragma once

#include <cstdint>
#include <expected>
#include <span>
#include <string>

namespace qv_game::cli {

// The effects of the cube scene, by the words of --fx.
enum class Effect : std::uint8_t {
    hdr,
    bloom,
    msaa,
    taa,
    smaa,
    fxaa,
    ssao,
    shadows,
    contact_shadows,
    fog,
    envmap,
    deferred,
    ssr
};

struct EffectSet {
    std::uint32_t bits = 0;

    constexpr bool has(Effect effect) const { return (bits >> static_cast<unsigned>(effect) & 1) != 0; }
    constexpr void add(Effect effect) { bits |= 1U << static_cast<unsigned>(effect); }
    friend constexpr bool operator==(EffectSet, EffectSet) = default;
};

// The effects that the words name.
std::expected<EffectSet, std::string> named_effects(std::span<const std::string> words);
// Adds the effects that those need. The error is a text for the player.
std::expected<EffectSet, std::string> read_effects(std::span<const std::string> words);

std::string text_of(EffectSet set);

bool is_level(const std::string& word);

}  // namespace qv_game::cli
