#pragma once

#include <vector>

#include "qv_game/client_state.hpp"
#include "qv_game/hud/lines.hpp"
#include "qv_show/hud/hud.hpp"

// What stands over the fighters themselves.
namespace qv_game {

// Where the picture shows a point, from its left and top edge as shares of it; none behind the eye and outside.
std::optional<Vec2> in_sight(const Eye& eye, float aspect, Vec3 point);

// From outside the Cube one finds oneself and one's team; from near, whom a scan has found, and for a moment longer.
std::vector<qv_show::TagView> tags_of(const Scene& scene, const Fades& fades, const Names& names, float aspect);

// Over the head, higher over those who lie.
Vec3 over(const Scene& scene, const qv_sim::sim::Fighter& fighter);

}  // namespace qv_game
