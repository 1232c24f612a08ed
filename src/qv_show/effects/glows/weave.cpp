#include "qv_show/effects/glows/weave.hpp"

#include "brenic_api/mesh.hpp"

namespace qv_show::effects {

using engine::Vec4;
using engine::asset::Mesh;

Mesh ring_mesh(std::size_t rings, std::size_t around,
               const std::function<RingPoint(std::size_t ring, std::size_t k)>& point) {
    Mesh mesh;
    for (std::size_t ring = 0; ring < rings; ++ring)
        for (std::size_t k = 0; k <= around; ++k) {
            const RingPoint one = point(ring, k);
            brenic_api::add_vertex(mesh, one.at, one.normal, Vec4{one.light, one.light, one.light, 1});
            mesh.uv0.push_back(one.uv);
        }
    const auto row = static_cast<std::uint32_t>(around + 1);
    for (std::uint32_t a = 0; a + row < mesh.positions.size(); ++a) {
        if (a % row == around) continue;
        brenic_api::add_triangle(mesh, a, a + 1, a + row + 1);
        brenic_api::add_triangle(mesh, a, a + row + 1, a + row);
    }
    return brenic_api::finished(std::move(mesh));
}

}  // namespace qv_show::effects
