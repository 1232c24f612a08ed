#pragma once

#include <vector>

#include "qv_show/scene.hpp"

// A hit throws the upper body away from where it came from.
namespace qv_show::fighters {

struct Blow {
    Tick at = 0;
    Vec3 way;        // in the picture
    float lean = 0;  // radians, at most
};

// The last one of each fighter.
struct Blows {
    std::vector<Blow> all;
};
void record_blows(const Scene& scene, Blows& blows);

// How far a body leans now, in radians.
struct Lean {
    float ahead = 0, right = 0;

    friend bool operator==(Lean, Lean) = default;
};
Lean lean_of(const Blow& blow, const Body& body, float now);

}  // namespace qv_show::fighters
