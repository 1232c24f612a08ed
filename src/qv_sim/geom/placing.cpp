#include "qv_sim/geom/placing.hpp"

#include <cmath>
#include <utility>

#include "qv_sim/geom/trig.hpp"

namespace qv_sim::geom {
namespace {

// An angle in [0, 360) as whole quarter turns and the rest.
struct Quarters {
    int count = 0;
    float rest = 0;
};
Quarters quarters(float degrees) {
    double angle = std::fmod(double(degrees), 360.0);
    if (angle < 0) angle += 360;
    if (angle >= 359.99998474121094) return {};  // rounds to a whole turn as a float
    const int count = int(angle / 90);
    return {count, float(angle - 90 * count)};
}

bool is_size(float half) { return std::isfinite(half) && half > 0; }

}  // namespace

std::string_view to_text(PlacementError error) {
    return error == PlacementError::no_size ? "has no size or no point" : "does not fit on the flat floor of its room";
}

std::expected<Solid, PlacementError> place_turned(Solid solid, Vec2 at, float degrees, float room_size) {
    if (!std::isfinite(degrees) || !std::isfinite(at.x) || !std::isfinite(at.y) || !is_size(solid.half.x) ||
        !is_size(solid.half.y) || !is_size(solid.half.z))
        return std::unexpected(PlacementError::no_size);

    // Quarter turns only swap the sides, so they stay exact. Upright cylinders and balls need no other turn.
    const auto [count, rest] = quarters(degrees);
    if (count % 2 == 1) {
        std::swap(solid.half.x, solid.half.y);
        if (solid.axis != 2) solid.axis ^= 1;
    }
    const bool has_sides = solid.form == Form::Box || (solid.form == Form::Cylinder && solid.axis != 2);
    Vec2 reach{solid.half.x, solid.half.y};
    if (has_sides && rest > 0) {
        const auto [sin, cos] = sin_cos_deg(rest);
        solid.turn = {.cos = cos, .sin = sin, .a = 0, .b = 1};
        reach = {sin * solid.half.y + cos * solid.half.x, cos * solid.half.y + sin * solid.half.x};
    }
    if (at.x - reach.x < 0 || at.y - reach.y < 0 || at.x + reach.x > room_size || at.y + reach.y > room_size)
        return std::unexpected(PlacementError::off_floor);
    solid.center = {at.x, at.y, solid.half.z};
    return solid;
}

}  // namespace qv_sim::geom
