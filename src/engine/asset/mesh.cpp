#include "engine/asset/mesh.hpp"

#include <algorithm>

namespace engine::asset {

void Bounds::include(Vec3 p) {
    if (empty()) {
        low = high = p;
        return;
    }
    low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
}

Bounds bounds_of(const std::vector<Vec3>& points) {
    Bounds out;
    for (Vec3 p : points) out.include(p);
    return out;
}

}  // namespace engine::asset
