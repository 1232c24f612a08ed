#pragma once

#include <vector>

#include "qv_game/client_state.hpp"
#include "qv_game/hud/lines.hpp"
#include "qv_show/hud/hud.hpp"

// The name tags over fighters.
namespace qv_game {

// Projects a point into the picture, as shares from its left and top edges. None if it is behind the camera or outside.
std::optional<Vec2> project_to_picture(const Eye& eye, float aspect, Vec3 point);

// From outside the Cube, the tags of the viewed fighter and his team. From near, those of fighters whom a scan shows,
// and for a moment longer.
std::vector<qv_show::TagView> tags_of(const Scene& scene, const Fades& fades, const Names& names, float aspect);

// Over the head, higher over those who lie.
Vec3 over(const Scene& scene, const qv_sim::sim::Fighter& fighter);

}  // namespace qv_game
