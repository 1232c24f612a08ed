#pragma once

#include "qv_base/vec.hpp"

namespace qv_sim::movement {

using qv_base::Vec3;

struct Motion {
    Vec3 position;  // of the feet
    Vec3 velocity;
    Vec3 up;      // away from the nearest floor
    Vec3 facing;  // a unit vector
    bool grounded = false;
    bool grounded_before = false;  // a tick ago

    friend bool operator==(const Motion&, const Motion&) = default;
};

}  // namespace qv_sim::movement
