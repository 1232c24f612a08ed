#include "qv_show/effects/glows/shapes.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "brenic_api/mesh.hpp"
#include "qv_show/effects/glows/weave.hpp"
#include "qv_show/smooth.hpp"

namespace qv_show::effects {

using engine::pi;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

Mesh disc() {
    return ring_mesh(2, 40, [](std::size_t ring, std::size_t k) {
        const float angle = 2 * pi * static_cast<float>(k) / 40, out = static_cast<float>(ring);
        const Vec2 at{out * std::cos(angle), out * std::sin(angle)};
        return RingPoint{{at.x, at.y, 0}, {0, 0, 1}, {0.5f + 0.5f * at.x, 0.5f - 0.5f * at.y}};
    });
}

Mesh bar() {
    constexpr std::size_t sides = 8;
    return ring_mesh(2, sides, [](std::size_t ring, std::size_t k) {
        const float angle = 2 * pi * static_cast<float>(k) / sides;
        const Vec3 out{std::cos(angle), std::sin(angle), 0};
        return RingPoint{out + Vec3{0, 0, 2 * static_cast<float>(ring) - 1}, out, {}};
    });
}

Mesh square() {
    Mesh mesh;
    mesh.positions = {{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}};
    mesh.normals.assign(4, {0, 0, 1});
    mesh.uv0 = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};
    mesh.indices = {0, 1, 2, 0, 2, 3};
    return brenic_api::finished(std::move(mesh));
}

namespace {

constexpr std::size_t column_sides = 48;
constexpr float column_height = 2.43f;  // metres that its light and its cells are made for

RingPoint on_column(std::size_t k, float up, float light) {
    const float share = static_cast<float>(k) / column_sides, angle = 2 * pi * share;
    const Vec3 out{std::cos(angle), 0, std::sin(angle)};
    return {out + Vec3{0, up, 0}, out, {27 * share, -column_height * up / 0.3464102f}, light};
}

}  // namespace

Mesh column() {
    constexpr float rings[] = {0,   3,   8,   16,  30,  50, 121.5f,
                               193, 213, 227, 235, 240, 243};  // hundredths of a metre; denser towards the ends
    return ring_mesh(std::size(rings), column_sides, [&](std::size_t ring, std::size_t k) {
        const float up = rings[ring] / 243, from_end = std::min(up, 1 - up) * column_height;
        return on_column(k, up, 0.7f + 1.1f * std::exp(-from_end / 0.12f));
    });
}

Mesh column_rims() {
    constexpr float band = 2.5f / 243;
    const auto rim = [&](float from) {
        return ring_mesh(2, column_sides, [&](std::size_t ring, std::size_t k) {
            return on_column(k, from + band * static_cast<float>(ring), 1);
        });
    };
    Mesh rims = rim(0);
    brenic_api::join(rims, rim(1 - band));
    return brenic_api::finished(std::move(rims));
}

Mesh pickup_marker() {
    struct Row {
        float at, half, light;
    };
    constexpr std::array<Row, 4> heights{
        {{0, 0.045f, 0}, {0.1f, 0.045f, 1.2f}, {0.66f, 0.045f, 0.8f}, {2.2f, 0.02f, 0}}};
    constexpr std::array<Row, 3> radii{{{0.3f, 0, 0}, {0.42f, 0, 0.6f}, {0.5f, 0, 0}}};
    constexpr std::size_t sides = 40;
    Mesh marker = ring_mesh(heights.size(), 2, [&](std::size_t row, std::size_t k) {
        const auto [up, half, light] = heights[row];
        return RingPoint{{half * (static_cast<float>(k) - 1), up, 0}, {0, 0, 1}, {}, k == 1 ? light : 0};
    });
    brenic_api::join(marker, ring_mesh(radii.size(), sides, [&](std::size_t ring, std::size_t k) {
                         const float angle = 2 * pi * static_cast<float>(k) / sides, out = radii[ring].at;
                         return RingPoint{{out * std::cos(angle), 0.05f, out * std::sin(angle)},  // above water, too
                                          {0, 1, 0},
                                          {},
                                          radii[ring].light};
                     }));
    return brenic_api::finished(std::move(marker));
}

namespace {

// The grip and the tip of a blade, tick by tick, as the arms lead it in the clip "Melee".
constexpr std::array<std::array<Vec3, 2>, 10> blow{{{{{-0.27f, 1.46f, 0.06f}, {-0.09f, 2.19f, -0.62f}}},
                                                    {{{-0.18f, 1.38f, 0.21f}, {-0.03f, 2.35f, -0.08f}}},
                                                    {{{-0.05f, 1.3f, 0.32f}, {0.36f, 2.03f, 0.89f}}},
                                                    {{{0.1f, 1.21f, 0.38f}, {0.71f, 1.5f, 1.15f}}},
                                                    {{{0.23f, 1.14f, 0.4f}, {0.95f, 1.22f, 1.12f}}},
                                                    {{{0.31f, 1.1f, 0.38f}, {1.08f, 1.09f, 1.05f}}},
                                                    {{{0.33f, 1.09f, 0.35f}, {1.15f, 1.04f, 0.97f}}},
                                                    {{{0.35f, 1.06f, 0.3f}, {1.24f, 0.93f, 0.78f}}},
                                                    {{{0.35f, 1.02f, 0.22f}, {1.31f, 0.75f, 0.44f}}},
                                                    {{{0.32f, 0.99f, 0.14f}, {1.27f, 0.61f, 0.04f}}}}};

// On a smooth curve through those points.
Vec3 on_blow(float tick, std::size_t end) {
    const auto whole = std::min(static_cast<std::size_t>(tick), blow.size() - 2);
    const float t = tick - static_cast<float>(whole);
    const Vec3 from = blow[whole][end], to = blow[whole + 1][end];
    const Vec3 before = blow[whole == 0 ? 0 : whole - 1][end], after = blow[std::min(whole + 2, blow.size() - 1)][end];
    return from +
           ((to - before) + (before * 2 - from * 5 + to * 4 - after + ((from - to) * 3 + after - before) * t) * t) *
               (0.5f * t);
}

}  // namespace

Mesh swept(std::size_t ticks) {
    constexpr std::size_t steps = 20;
    constexpr float seen = 5;  // ticks
    const auto last = static_cast<float>(std::min(ticks, blow.size() - 1)), first = std::max(last - seen, 0.0f);
    // Only the part just below the tip draws a clear line.
    constexpr std::array<Vec2, 7> along{
        {{0.5f, 0}, {0.7f, 0.02f}, {0.84f, 0.07f}, {0.91f, 0.25f}, {0.955f, 1}, {0.98f, 0.9f}, {1, 0}}};
    // Soft at its front, too: a fighter who has just begun to strike isn't in the pose of the clip yet.
    const auto light = [](float share) { return share * share * share * smooth(5 * (1 - share)); };
    return ring_mesh(along.size(), steps, [&](std::size_t ring, std::size_t k) {
        const float share = static_cast<float>(k) / steps, tick = first + (last - first) * share;
        const Vec3 grip = on_blow(tick, 0), tip = on_blow(tick, 1);
        return RingPoint{grip + (tip - grip) * along[ring].x, {0, 1, 0}, {}, along[ring].y * light(share)};
    });
}

Mesh streak() {
    struct Width {
        float away, half, light;
    };
    constexpr std::array<Width, 3> widths{{{0.05f, 0.7f, 1.1f}, {0.16f, 1, 1.4f}, {0.55f, 0.6f, 0.6f}}};
    Mesh mesh;
    const auto add = [&](float x, float away, float light) {
        brenic_api::add_vertex(mesh, {x, 0, -away}, {0, 1, 0}, Vec4{light, light, light, 1});
    };
    add(0, 0, 0);
    for (const Width& at : widths)
        for (const float side : {-1.0f, 0.0f, 1.0f}) add(side * at.half, at.away, side == 0 ? at.light : 0);
    add(0, 1, 0);
    for (const std::uint32_t side : {0u, 1u}) {
        brenic_api::add_triangle(mesh, 0, 1 + side, 2 + side);
        for (std::uint32_t at = 1; at < 7; at += 3) {
            brenic_api::add_triangle(mesh, at + side, at + side + 1, at + side + 4);
            brenic_api::add_triangle(mesh, at + side, at + side + 4, at + side + 3);
        }
        brenic_api::add_triangle(mesh, 7 + side, 8 + side, 10);
    }
    return brenic_api::finished(std::move(mesh));
}

Mesh spark() {
    struct Row {
        float away, half, light;
    };
    constexpr std::array<Row, 6> rows{
        {{0, 0, 0}, {0.03f, 0.35f, 0.8f}, {0.1f, 0.65f, 1}, {0.25f, 0.9f, 0.7f}, {0.6f, 0.5f, 0.1f}, {1, 0.1f, 0}}};
    constexpr std::array<Vec2, 5> across{{{-1, 0}, {-0.35f, 0.12f}, {0, 1}, {0.35f, 0.12f}, {1, 0}}};
    return ring_mesh(rows.size(), across.size() - 1, [&](std::size_t row, std::size_t k) {
        const auto [away, half, light] = rows[row];
        return RingPoint{{half * across[k].x, 0, -away}, {0, 1, 0}, {}, across[k].y * light};
    });
}

Mesh ring_wave(float width, std::size_t sides) {
    return ring_mesh(3, sides, [&](std::size_t ring, std::size_t k) {
        const float angle = 2 * pi * static_cast<float>(k) / static_cast<float>(sides);
        const float out = ring == 0 ? 1 - 1.6f * width : ring == 1 ? 1 : 1 + 0.4f * width;
        return RingPoint{{out * std::cos(angle), ring == 1 ? -0.4f * width : 0, out * std::sin(angle)},
                         {0, 1, 0},
                         {},
                         ring == 1 ? 1.6f : 0};
    });
}

Mesh hoop(float width, std::size_t sides) {
    Mesh mesh = ring_wave(width, sides);
    brenic_api::join(mesh, ring_mesh(3, sides, [&](std::size_t ring, std::size_t k) {
                         const float angle = 2 * pi * static_cast<float>(k) / static_cast<float>(sides);
                         const float up = width * (static_cast<float>(ring) - 1);
                         return RingPoint{{std::cos(angle), up, std::sin(angle)}, {0, 1, 0}, {}, ring == 1 ? 1.2f : 0};
                     }));
    return brenic_api::finished(std::move(mesh));
}

namespace {

struct Ring {
    float away, up;  // from the edge, from the floor
    Vec3 colour;
    float opacity;
};

void add_rings(Mesh& mesh, float radius, bool upright, std::span<const Ring> rings) {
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
    // A black band and a low black curtain, with a thin light in front of them.
    const std::array flat{Ring{-width, floor, {}, 0},        Ring{-0.8f * width, floor, {}, 0.9f},
                          Ring{-0.05f, floor, {}, 0.95f},    Ring{-0.03f, floor, edge_light, 0.85f},
                          Ring{0, floor, edge_light, 0.85f}, Ring{0.025f, floor, edge_light, 0}};
    const std::array curtain{Ring{-0.05f, floor, {}, 0.85f}, Ring{-0.05f, floor + 0.4f * height, {}, 0.55f},
                             Ring{-0.05f, floor + height, {}, 0}};
    Mesh mesh;
    add_rings(mesh, radius, false, flat);
    add_rings(mesh, radius, true, curtain);
    return brenic_api::finished(std::move(mesh));
}

}  // namespace qv_show::effects
