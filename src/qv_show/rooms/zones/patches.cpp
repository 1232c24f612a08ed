#include "qv_show/rooms/zones/patches.hpp"

#include <algorithm>

#include "brenic_api/mesh.hpp"

namespace qv_show::rooms {

using engine::Vec2;
using engine::Vec3;
using engine::asset::Mesh;

Vec3 Patches::point(Vec2 at, float height) const { return to_block(frame, Vec3{at.x, at.y, height}); }

Vec3 Patches::direction(Vec3 in_room) const {
    return engine::normalized(to_block(frame, in_room) - to_block(frame, Vec3{}));
}

void Patches::lay(Mesh& mesh, std::size_t number, const Outline& outline, float height) const {
    std::vector<Outline> parts{outline};
    for (std::size_t i = 0; i < number; ++i) {
        std::vector<Outline> left;
        for (const Outline& part : parts) std::ranges::move(subtract(part, all[i].outline), back_inserter(left));
        parts = std::move(left);
    }
    for (const Outline& part : parts) {
        std::vector<Vec3> corners;
        for (const Vec2 at : part) corners.push_back(point(at, height));
        brenic_api::add_polygon(mesh, corners, up());
    }
}

}  // namespace qv_show::rooms
