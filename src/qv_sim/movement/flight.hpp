#pragma once

#include "qv_base/vec.hpp"
#include "qv_sim/geom/shape.hpp"

// How a thrown thing flies, bounces and comes to rest. A tick of it:
//
//     const Leap leap = next_leap(shape, flight, gravity);
//     if (something stands within leap.way) bounced(flight, leap, distance, normal, …) else flown(flight, leap);
namespace qv_sim::movement {

using qv_base::Vec3;

struct Flight {
    Vec3 position, velocity;
};

// Where a tick of free flight leads to.
struct Leap {
    Vec3 way;
    Vec3 gained;  // velocity, by gravity
};
Leap next_leap(const geom::Shape& shape, const Flight& flight, float gravity);

void flown(Flight& flight, const Leap& leap);

// After meeting something `distance` along the way. `spring` is the share of the speed towards it that is left,
// `slide` the share of the speed along it.
void bounced(Flight& flight, const Leap& leap, float distance, Vec3 normal, float spring, float slide);

// Whether a thing that has just bounced off floor or furniture stays there.
bool comes_to_rest(const geom::Shape& shape, const Flight& flight, Vec3 normal, float rest_speed);

}  // namespace qv_sim::movement
