#pragma once

#include <cstdint>
#include <future>
#include <optional>
#include <vector>

#include "engine/asset/image.hpp"
#include "engine/ecs/view.hpp"
#include "qv_show/sky/pattern.hpp"
#include "qv_show/sky/stars.hpp"

namespace qv_game {

struct ClientState;

// The sky's light in cd/m²: in addition to lamps, and where one even light replaces them.
inline constexpr float lamplit_sky = 165, even_sky = 250;

// The parts of a sky that take long to compute.
struct PaintedSky {
    engine::asset::Image faces, comet;
    std::vector<qv_show::sky::Star> stars;  // the brightest first
    engine::Vec3 average;                   // of the light that comes from it
};

// Every match has a sky of its own. It is painted in the background, and kept as long as matches have the same seed.
struct MatchSky {
    std::optional<std::uint64_t> seed;     // of the match that was asked for last
    std::optional<std::uint64_t> painted;  // of the sky that is shown or being painted
    qv_show::sky::Pattern pattern;
    std::future<PaintedSky> coming;
    std::optional<engine::Vec3> average;  // of the light that comes from the one shown
    std::optional<bool> lamps;            // the setting that `light` was computed for
    engine::Vec3 light{240, 255, 300};    // from everywhere, in cd/m²
    float apparent_brightness = 1;        // how bright that looks to eyes adapted to the dark
};

// Steps of the frame.
void show_sky(ClientState& state, const engine::ecs::View& view);
// Runs after the camera is placed: what faces up there gets more light, and no two sides of a thing get the same.
void light_surroundings(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game
