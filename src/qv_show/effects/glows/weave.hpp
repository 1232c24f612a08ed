#pragma once

#include <functional>

#include "engine/asset/mesh.hpp"
#include "engine/math.hpp"

namespace qv_show::effects {

struct RingPoint {
    engine::Vec3 at, normal;
    engine::Vec2 uv;
    float light = 1;
};

// Rings of equally many points, each joined to the next. The last point of a ring closes it.
engine::asset::Mesh ring_mesh(std::size_t rings, std::size_t around,
                              const std::function<RingPoint(std::size_t ring, std::size_t k)>& point);

}  // namespace qv_show::effects
