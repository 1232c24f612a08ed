#include "qv_show/effects/eraser.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "brenic_api/mesh.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::Vec4;
using engine::asset::Mesh;

constexpr Vec3 rim{0.72f, 0.75f, 1}, fringe{0.3f, 0.24f, 1};

struct Ring {
    float away, up;  // from the edge, from the floor
    Vec3 colour;
    float opacity;
};

void weave(Mesh& mesh, float radius, bool upright, std::span<const Ring> rings) {
    constexpr std::uint32_t around = 96;
    const auto first = static_cast<std::uint32_t>(mesh.positions.size());
    const auto count = static_cast<std::uint32_t>(rings.size());
    for (std::uint32_t k = 0; k <= around; ++k) {
        const float angle = 2 * engine::pi * static_cast<float>(k) / around;
        const Vec3 out{std::cos(angle), 0, std::sin(angle)};
        for (const Ring& ring : rings)
            brenic_api::add_vertex(mesh, out * std::max(radius + ring.away, 0.0f) + Vec3{0, ring.up, 0},
                                   upright ? out : Vec3{0, 1, 0}, engine::with_w(ring.colour, ring.opacity));
    }
    for (std::uint32_t k = 0; k < around; ++k)
        for (std::uint32_t j = 0; j + 1 < count; ++j) {
            const std::uint32_t a = first + k * count + j;
            brenic_api::add_triangle(mesh, a, a + 1, a + count + 1);
            brenic_api::add_triangle(mesh, a, a + count + 1, a + count);
        }
}

}  // namespace

Mesh eraser_edge(float radius, float height) {
    constexpr float floor = 0.04f, width = 0.6f;
    radius = std::max(radius, 0.1f);
    // Dark where it has been, and its light runs ahead over the floor.
    const std::array flat{Ring{-width, floor, {}, 0},     Ring{-0.8f * width, floor, {}, 0.9f},
                          Ring{-0.05f, floor, {}, 0.95f}, Ring{-0.03f, floor, rim, 0.85f},
                          Ring{0, floor, rim, 0.85f},     Ring{0.025f, floor, rim, 0}};
    const std::array curtain{Ring{-0.05f, floor, {}, 0.85f}, Ring{-0.05f, floor + 0.4f * height, {}, 0.55f},
                             Ring{-0.05f, floor + height, {}, 0}};
    Mesh mesh;
    weave(mesh, radius, false, flat);
    weave(mesh, radius, true, curtain);
    return brenic_api::finished(std::move(mesh));
}

namespace {

void show_ring(const Scene& scene, const EraserRing& ring, Glows& glows) {
    const auto& rules = scene.sim.config->fighter.eraser;
    const auto all = static_cast<float>(std::max<Tick>(rules.time.count, 2) - 1);
    const float since = std::max(scene.frame.now() - static_cast<float>(ring.start), 0.0f);
    const float grown = std::clamp(since / all, 0.0f, 1.0f);
    const Vec3 floor = floor_point(qv_sim::arena::Site{*scene.sim.arena, scene.frame.cube}, ring.room, ring.anchor);
    const Vec3 up = qv_sim::geom::up_at(scene.frame.shape, floor);
    const Vec3 at = in_picture(scene.frame, floor + up * ring.lift), above = in_picture(scene.frame, floor, up);
    const auto radius_at = [&](float share) {
        return rules.radius_start + (rules.radius_end - rules.radius_start) * share;
    };
    const float radius = radius_at(grown), steps = static_cast<float>(edge_steps - 1);
    glows.edge(at, above, grown, radius / std::max(radius_at(std::round(grown * steps) / steps), 0.1f));
    const float light = 1.2f - grown;
    glows.hoop(at + above * 0.05f, above, radius, rim * (1.6f * light));
    glows.flares.push_back({at + above * 4.5f, {0.55f, 0.5f, 1}, 1.2e6f * light, radius + 6});
    // What it takes apart rises from its edge as motes.
    const Vec3 side = engine::normalized(cross(above, std::abs(above.x) < 0.9f ? Vec3{1, 0, 0} : Vec3{0, 1, 0}));
    const Vec3 ahead = cross(above, side);
    constexpr int motes = 36;
    for (int i = 0; i < motes; ++i) {
        const float angle = 2 * engine::pi * static_cast<float>(i) / motes;
        const float way = std::fmod(since / 24 + 0.618f * static_cast<float>(i), 1.0f);
        const Vec3 foot = at + (side * std::cos(angle) + ahead * std::sin(angle)) * (radius - 0.5f * way);
        glows.spark(foot + above * (0.1f + 0.9f * way), foot + above * (0.7f * way), 0.02f,
                    (rim + fringe) * (2.5f * light * (1 - way)));
    }
}

}  // namespace

void add_eraser(const Scene& scene, Glows& glows, Lasting& lasting) {
    for (const EraserRing& ring : scene.sim.laid->rings)
        lasting.keep(scene, glows, ring.owner, Lasts::eraser, [&] { show_ring(scene, ring, glows); });
}

}  // namespace qv_show::effects
