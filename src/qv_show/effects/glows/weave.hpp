#pragma once

#include <functional>

#include "engine/asset/mesh.hpp"
#include "engine/math.hpp"

namespace qv_show::effects {

struct Knot {
    engine::Vec3 at, normal;
    engine::Vec2 uv;
    float light = 1;
};

// Rings of equally many knots, each joined to the next. The last knot of a ring closes it.
engine::asset::Mesh woven(std::size_t rings, std::size_t around,
                          const std::function<Knot(std::size_t ring, std::size_t k)>& knot);

}  // namespace qv_show::effects
