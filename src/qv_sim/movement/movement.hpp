#pragma once

#include <cstddef>
#include <span>

#include "qv_base/vec.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/movement/motion.hpp"

// How a body walks, jumps, falls and slides over the rounded surface of the Cube. Fighters, guardians and helpers all
// move by these rules.
namespace qv_sim::movement {

using qv_base::Vec2;
using qv_base::Vec3;

struct MoveInput {
    Vec2 direction;  // x to the right, y forward; at most 1 long
    Vec3 look;
    bool jump = false;
    bool crouch = false;
    bool keep_ground = true;  // off: the last tick counts as one in the air
};

// The numbers of the body that moves; the caller takes them from the configuration.
struct MoveTerms {
    float dt = 1.0f / 60.0f;
    float speed = 0;
    float backward_factor = 1;
    float crouch_factor = 1;
    float acceleration = 0;
    float air_factor = 1;  // the share of the acceleration that is left in the air
    float jump_speed = 0;
    float gravity = 0;
    float gravity_factor = 1;
    arena::Body body;
};

// One tick of one body.
void step(const arena::Site& site, const MoveTerms& terms, const MoveInput& input, Motion& motion);

// A body among others. A fixed one doesn't give way.
struct CrowdBody {
    Motion* motion = nullptr;
    bool fixed = false;
};

// Bodies that overlap move apart, a little every tick, and stop running into each other. Every pair once, in order.
void separate_all(arena::Body body, std::span<const CrowdBody> bodies);
// The same, but only one of them gives way: for a prediction that knows the others' motion from elsewhere.
void separate_one(arena::Body body, std::span<const CrowdBody> bodies, std::size_t one);

// Call this after something pushed a body away from `before`. Otherwise it could get stuck between two solids.
void keep_out_of_solids(const arena::Site& site, const arena::Body& body, Motion& motion, Vec3 before);

}  // namespace qv_sim::movement
