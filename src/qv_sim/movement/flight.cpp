#include "qv_sim/movement/flight.hpp"

namespace qv_sim::movement {
namespace {

constexpr float tick = 1.0f / 60.0f;
constexpr float lift = 0.02f;     // metres between a bounced thing and what it hit
constexpr float flattest = 0.7f;  // cosine of the steepest slope on which a thing can lie

}  // namespace

FlightDelta flight_delta(const geom::Shape& shape, const Flight& flight, float gravity) {
    const Vec3 pull = geom::up_at(shape, flight.position) * -gravity;
    return {(flight.velocity + pull * (tick / 2)) * tick, pull * tick};
}

void fly(Flight& flight, const FlightDelta& delta) {
    flight.position += delta.way;
    flight.velocity += delta.gained;
}

void bounce(Flight& flight, const FlightDelta& delta, float distance, Vec3 normal, float spring, float slide) {
    const float whole = length(delta.way);
    const float share = whole > 0 ? distance / whole : 0;
    const Vec3 velocity = flight.velocity + delta.gained * share;
    const float into = dot(velocity, normal);
    flight.position += delta.way * share + normal * lift;
    flight.velocity = normal * (into < 0 ? -into * spring : into) + (velocity - normal * into) * slide;
}

bool comes_to_rest(const geom::Shape& shape, const Flight& flight, Vec3 normal, float rest_speed) {
    return dot(normal, geom::up_at(shape, flight.position)) >= flattest && length(flight.velocity) < rest_speed;
}

}  // namespace qv_sim::movement
