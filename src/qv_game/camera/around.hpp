#pragma once

#include "qv_show/scene.hpp"
#include "qv_sim/arena/arena.hpp"

namespace qv_game {

using namespace qv_show;

// The arena around a fighter as the picture shows it. Sweeps are done in the match, where a layer turns in one tick.
struct NearbyArena {
    static constexpr float ball = 0.2f;  // metres: the camera's radius, as it has to fit between walls

    const TapeFrame& frame;
    qv_sim::arena::Site site;
    bool rides = false;  // with a turning layer

    NearbyArena(const Sim& sim, const TapeFrame& shown, Vec3 spot);

    Vec3 in_match(Vec3 point) const;
    engine::Quat layer_rotation() const;  // how far the layer has turned
    float free_distance(Vec3 from, Vec3 to, float radius = ball) const;
};

}  // namespace qv_game
