#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/math.hpp"
#include "qv_cube/cube.hpp"
#include "qv_sim/geom/shape.hpp"
#include "qv_sim/sim/fwd.hpp"

// A match steps sixty times a second; pictures show the moments between. A frame of the tape holds all that moves, as
// it is shown at one moment: a layer of the Cube turns over seconds, while the match turns it all at once at the end.
namespace qv_show {

using namespace qv_sim::sim;

struct Turning {
    qv_cube::Move move;
    float done = 0;         // of the quarter turn, 0 to 1
    bool in_match = false;  // the match has turned the layer already, and the picture is a moment behind
};

struct Body {
    std::uint16_t number = 0;  // a fighter's slot, a guardian's or helper's number
    Vec3 feet, up, facing;
    bool known = false;             // in the match, and its place is known
    bool teleported = false;        // it has teleported since the last frame, so it isn't blended
    std::optional<Tick> died = {};  // of a guardian that the match no longer knows
};

struct TapeFrame {
    Tick tick = 0;
    float gap = 0;  // how many ticks the picture is behind the match
    qv_sim::geom::Shape shape;
    qv_cube::Cube cube;  // as the match has it: `turning` leads from there to the picture
    std::optional<Turning> turning;
    std::vector<Body> fighters, guardians, helpers;

    // The moment of the picture, in ticks. Negative before the first tick.
    float now() const { return static_cast<float>(tick) - gap; }
    float seconds() const { return now() / 60; }
};

// Reuses the storage of `frame`. Bodies in a turning layer are turned with it.
void capture(const Sim& sim, std::span<const Event> events, TapeFrame& frame);

// The same for any point of the match, and for a direction at a point.
Vec3 in_picture(const TapeFrame& frame, Vec3 point);
Vec3 in_picture(const TapeFrame& frame, Vec3 point, Vec3 direction);
bool turns(const TapeFrame& frame, Vec3 point);

// The rotation of a layer from where the match has it to where it is shown.
engine::Quat rotation(const Turning& turning);

// Prepares the frame for points of a match that has moved on: it may have turned the layer that still turns here.
void catch_up(TapeFrame& frame, const qv_cube::Cube& cube);

// Turns a body that the match no longer knows along with the layer it lies on, as far as that has turned since
// `before`.
void turn_with_layer(const TapeFrame& frame, const std::optional<Turning>& before, Body& body);

// The moment between two frames; `share` 0 is the older one.
void blend(const TapeFrame& older, const TapeFrame& newer, float share, TapeFrame& shown);

}  // namespace qv_show
