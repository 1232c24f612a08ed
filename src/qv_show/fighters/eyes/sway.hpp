#pragma once

#include <optional>

#include "qv_show/scene.hpp"

// How a weapon moves in first person: with the steps, lagging behind turns, back with a shot, down when its holder
// lands or changes it.
namespace qv_show::fighters {

struct Spring {
    float at = 0, speed = 0;

    void step(float goal, float seconds);
};

struct Sway {
    std::optional<engine::Quat> view;  // in the last frame
    Spring aside, up, fall;
};

struct SwayOffset {
    Vec3 at;    // to the right, up and back, in metres
    Vec3 turn;  // radians about the same directions
};
// `down`: how far the hands are lowered while they change what they hold.
SwayOffset sway(Sway& sway, const Scene& scene, const Fighter& fighter, float down);

}  // namespace qv_show::fighters
