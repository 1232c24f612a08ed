#pragma once

#include <optional>

#include "engine/render/scene.hpp"
#include "qv_show/scene.hpp"

namespace qv_game {

using namespace qv_show;

// The light of the viewer's room, as eyes adapted to it see it: brighter where lamps burn, and a little warmer or
// cooler from biome to biome. From outside the Cube it is starlight.
struct RoomLight {
    float exposure = 0, temperature = 0, tint = 0;  // of a Grading
    float stars = 1;                                // how bright the sky seems
};
inline constexpr float only_stars = 2;  // how bright they seem where no lamp outshines them
RoomLight room_light(const Sim& sim, qv_cube::Room room, const Eye& eye);

// Adapts to another light within a second or so, or at once without `seconds`.
void adapt(float& seen, float light, std::optional<float> seconds);
void grade(engine::render::Grading& grading, const RoomLight& light, std::optional<float> seconds);

}  // namespace qv_game
