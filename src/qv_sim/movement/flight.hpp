#pragma once

#include "qv_base/vec.hpp"
#include "qv_sim/geom/shape.hpp"

// How a thrown thing flies, bounces and comes to rest. A tick of it:
//
//     const FlightDelta delta = flight_delta(shape, flight, gravity);
//     if (something stands within delta.way) bounce(flight, delta, distance, normal, …) else fly(flight, delta);
namespace qv_sim::movement {

using qv_base::Vec3;

struct Flight {
    Vec3 position, velocity;
};

// What a tick of free flight adds to position and velocity.
struct FlightDelta {
    Vec3 way;
    Vec3 gained;  // velocity, by gravity
};
FlightDelta flight_delta(const geom::Shape& shape, const Flight& flight, float gravity);

void fly(Flight& flight, const FlightDelta& delta);

// After meeting something `distance` along the way. `spring` is the share of the speed towards it that is left,
// `slide` the share of the speed along it.
void bounce(Flight& flight, const FlightDelta& delta, float distance, Vec3 normal, float spring, float slide);

// Whether a thing that has just bounced off floor or furniture stays there.
bool comes_to_rest(const geom::Shape& shape, const Flight& flight, Vec3 normal, float rest_speed);

}  // namespace qv_sim::movement
