#include "qv_show/rooms/drifts.hpp"

#include <algorithm>
#include <cmath>
#include <optional>

#include "brenic_api/mesh.hpp"
#include "qv_show/rooms/ground.hpp"
#include "qv_show/rooms/noise.hpp"
#include "qv_show/rooms/walls.hpp"

namespace qv_show::rooms {

namespace {

using qv_sim::arena::wall_half_thickness;
using qv_sim::geom::Shape;

constexpr float between = 0.8f;  // metres from one cross-section to the next

struct Section {
    std::uint32_t top = 0, foot = 0;  // at the wall, on the floor
};

float length_of(const WallPath& path) {
    float sum = 0;
    for (std::size_t i = 1; i < path.points.size(); ++i) sum += distance(path.points[i - 1].at, path.points[i].at);
    return sum;
}

// Metres up the wall; nothing beside a gate. Dust on slabs lies lower than earth.
float height_of(const WallPath& path, Vec3 at, float from_start, float from_end, bool dust) {
    const auto near = [](float metres) { return std::exp(-metres); };
    const float corner = (path.post_at_start ? 0 : near(from_start)) + (path.post_at_end ? 0 : near(from_end));
    const float gate = std::min(path.post_at_start ? from_start : 2, path.post_at_end ? from_end : 2);
    const float heap = cloud(at / 1.9f, 0xD21F7) + 0.25f * corner - 0.42f;
    return (dust ? 0.4f : 0.75f) * std::max(heap, 0.0f) * eased(0.7f, 1.8f, gate);
}

Section add_section(Mesh& mesh, const Shape& shape, const WallPath& path, const WallPath::Point& foot, float height) {
    const float flatness = 1 + cloud(foot.at * 1.3f, 0x3A9D), width = height * flatness;
    const Vec3 face = foot.at + path.side * wall_half_thickness;
    const auto floor = nearest_floor(shape, face + path.side * width);
    const Vec3 slope = engine::normalized(path.side + foot.up * flatness);
    return {brenic_api::add_vertex(mesh, face + foot.up * height, slope),
            brenic_api::add_vertex(mesh, floor.point, floor.up)};
}

void add_drift(Mesh& mesh, const Shape& shape, const WallPath& path, bool dust) {
    const float whole = length_of(path);
    float travelled = 0;
    std::optional<Section> last;
    for (std::size_t i = 1; i < path.points.size(); ++i) {
        const auto &a = path.points[i - 1], &b = path.points[i];
        const float span = distance(a.at, b.at);
        const int steps = std::max(1, static_cast<int>(std::lround(span / between)));
        for (int step = i == 1 ? 0 : 1; step <= steps; ++step) {
            const float share = static_cast<float>(step) / static_cast<float>(steps), from = travelled + share * span;
            const WallPath::Point foot{a.at + (b.at - a.at) * share, engine::normalized(a.up + (b.up - a.up) * share)};
            const float height = height_of(path, foot.at, from, whole - from, dust);
            const Section section = add_section(mesh, shape, path, foot, height);
            if (last) {
                brenic_api::add_triangle(mesh, last->top, section.top, section.foot);
                brenic_api::add_triangle(mesh, last->top, section.foot, last->foot);
            }
            last = section;
        }
        travelled += span;
    }
}

}  // namespace

Mesh drifts(const qv_sim::arena::Arena& arena, qv_cube::Room room) {
    const bool dust = slabs_of(arena.layouts[room].biome) > 0;
    Mesh mesh;
    for (const WallPath& path : wall_paths(arena, room)) add_drift(mesh, arena.shape, path, dust);
    return mesh;
}

}  // namespace qv_show::rooms
