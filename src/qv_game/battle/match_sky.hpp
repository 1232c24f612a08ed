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

// What comes from the sky, in cd/m²: beside the lamps, and where one even light takes their place.
inline constexpr float lamplit_sky = 165, even_sky = 250;

// All of a sky that takes long to work out.
struct PaintedSky {
    engine::asset::Image faces, comet;
    std::vector<qv_show::sky::Star> stars;  // the brightest first
    engine::Vec3 average;                   // of the light that comes from it
};

// Every match has a sky of its own. It is painted beside the frame, and stays while matches have the same seed.
struct MatchSky {
    std::optional<std::uint64_t> seed;     // of the match that was asked for last
    std::optional<std::uint64_t> painted;  // whose sky it is, or will be
    qv_show::sky::Pattern pattern;
    std::future<PaintedSky> coming;
    std::optional<engine::Vec3> average;  // of the light that comes from the one shown
    std::optional<bool> lamps;            // for which `light` was found
    engine::Vec3 light{240, 255, 300};    // from everywhere, in cd/m²
    float seems = 1;                      // how bright that is to eyes which are used to the dark
};

// Steps of the frame.
void show_sky(ClientState& state, const engine::ecs::View& view);
// Once the camera has its place: what looks up is brighter there, and no two sides of a thing are the same.
void light_surroundings(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game
