#include "qv_show/effects/light_shapes.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>

#include "brenic_api/image.hpp"
#include "brenic_api/mesh.hpp"
#include "engine/render/mips.hpp"
#include "qv_show/smooth.hpp"

namespace qv_show::effects {

namespace {

using engine::pi;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;
using engine::asset::Image;
using qv_sim::geom::Shape;

constexpr Vec2 corners[] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};

struct Knot {
    Vec3 at, normal;
    Vec2 uv;
    float light = 1;
};

// Rings of equally many knots, each joined to the next. The last knot of a ring closes it.
Mesh woven(std::size_t rings, std::size_t around, const std::function<Knot(std::size_t ring, std::size_t k)>& knot) {
    Mesh mesh;
    for (std::size_t ring = 0; ring < rings; ++ring)
        for (std::size_t k = 0; k <= around; ++k) {
            const Knot one = knot(ring, k);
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

// How far it is along a closed line to each of its points, and at last all round.
std::vector<float> lengths_along(const std::vector<Vec2>& line) {
    std::vector<float> lengths{0};
    for (std::size_t k = 0; k < line.size(); ++k) {
        const Vec2 from = line[k], to = line[(k + 1) % line.size()];
        lengths.push_back(lengths.back() + std::hypot(to.x - from.x, to.y - from.y));
    }
    return lengths;
}

// ---- Veils

constexpr std::size_t steps_of_corner = 12;

Vec2 veil_point(const Shape& shape, std::size_t k, float radius) {
    const std::size_t corner = k / steps_of_corner % 4;
    const float angle = (static_cast<float>(corner) +
                         static_cast<float>(k % steps_of_corner) / static_cast<float>(steps_of_corner - 1)) *
                        pi / 2;
    return {corners[corner].x * shape.flat_half + radius * std::cos(angle),
            corners[corner].y * shape.flat_half + radius * std::sin(angle)};
}

Mesh flat_rings(const Shape& shape, const std::vector<float>& radii, const std::function<float(float)>& light) {
    constexpr std::size_t around = 4 * steps_of_corner;
    std::vector<Vec2> floor;
    for (std::size_t k = 0; k < around; ++k) floor.push_back(veil_point(shape, k, shape.edge_radius));
    const std::vector<float> lengths = lengths_along(floor);
    return woven(radii.size(), around, [&](std::size_t ring, std::size_t k) {
        const Vec2 at = veil_point(shape, k, radii[ring]);
        return Knot{{at.x, at.y, 0}, {0, 0, 1}, {lengths[k], radii[ring] - shape.edge_radius}, light(radii[ring])};
    });
}

// ---- Genesis

struct Outline {
    std::vector<Vec2> points;
    std::vector<float> light;  // less in the middle of the straight edges
};

Outline outline_of(const Shape& shape, float radius) {
    constexpr int arc = 7;
    constexpr float stops[] = {0.04f, 0.1f, 0.2f, 0.35f, 0.5f, 0.65f, 0.8f, 0.9f, 0.96f};
    Outline out;
    const auto add = [&](Vec2 at, float light) {
        out.points.push_back(at);
        out.light.push_back(light);
    };
    for (std::size_t corner = 0; corner < 4; ++corner) {
        const auto on_arc = [&](std::size_t of, float share) {
            const float angle = (static_cast<float>(corner) + share) * pi / 2;
            return Vec2{corners[of].x * shape.flat_half + radius * std::cos(angle),
                        corners[of].y * shape.flat_half + radius * std::sin(angle)};
        };
        for (int k = 0; k <= arc; ++k) add(on_arc(corner, static_cast<float>(k) / arc), 1);
        const Vec2 from = on_arc(corner, 1), to = on_arc((corner + 1) % 4, 1);
        const float length = std::hypot(to.x - from.x, to.y - from.y);
        for (const float stop : stops)
            add({from.x + stop * (to.x - from.x), from.y + stop * (to.y - from.y)},
                0.3f + 0.7f * std::exp(-std::min(stop, 1 - stop) * length / 3));
    }
    return out;
}

// Draws the outline out along z. `rows` from -1 to 1.
template <class At, class Light>
Mesh tube(const Outline& outline, int first, int last, At at, Light light, bool dim_edges) {
    const std::vector<float> lengths = lengths_along(outline.points);
    const std::size_t around = outline.points.size();
    return woven(static_cast<std::size_t>(last - first + 1), around, [&](std::size_t row, std::size_t k) {
        const Vec2 point = outline.points[k % around];
        const float z = at(first + static_cast<int>(row));
        return Knot{{point.x, point.y, z},
                    engine::normalized(Vec3{point.x, point.y, 0}),
                    {lengths[k], z},
                    light(z) * (dim_edges ? outline.light[k % around] : 1)};
    });
}

// ---- Pictures

Image white(std::uint32_t width, std::uint32_t height, const std::function<float(float u, float v)>& opacity) {
    Image image{.width = width, .height = height};
    image.format = engine::asset::PixelFormat::rgba8;
    image.sampling.repeat = true;
    for (std::uint32_t row = 0; row < height; ++row)
        for (std::uint32_t column = 0; column < width; ++column) {
            const float value = opacity((static_cast<float>(column) + 0.5f) / static_cast<float>(width),
                                        (static_cast<float>(row) + 0.5f) / static_cast<float>(height));
            image.pixels.insert(image.pixels.end(), 3, 255);
            image.pixels.push_back(static_cast<std::uint8_t>(std::lround(std::clamp(value, 0.0f, 1.0f) * 255)));
        }
    return engine::render::with_mips(image);
}

float square(float a) { return a * a; }

// A sharp front at `front`, with a tail behind it.
float wave(float v, float front, float sharpness, float tail) {
    const float behind = v - front - std::floor(v - front);
    return std::max(std::exp(-square((1 - behind) / sharpness)), behind < 0.5f ? std::exp(-behind / tail) : 0);
}

}  // namespace

Mesh veil(const Shape& shape, float reach) {
    const float floor = shape.edge_radius, top = floor + reach;
    std::vector<float> radii{std::max(floor - 0.5f, 0.0f)};
    for (float radius = floor; radius < top; radius += radius < floor + 3 ? 0.4f : 1.0f) radii.push_back(radius);
    radii.push_back(top);
    return flat_rings(shape, radii, [&](float radius) {
        const float up = radius - floor;
        const float upper = std::clamp((radius - (top - 1.4f)) / 1.4f, 0.0f, 1.0f);
        return (up < 0 ? 1.72f : 1.4f * std::exp(-up / 1.1f) + 0.32f) + 0.9f * upper * upper;
    });
}

Mesh veil_rims(const Shape& shape, float reach) {
    const float floor = shape.edge_radius, top = floor + reach;
    return flat_rings(shape, {floor - 0.05f, floor + 0.12f, floor + 0.13f, top - 0.23f, top - 0.22f, top},
                      [&](float radius) { return radius > floor + 0.125f && radius < top - 0.225f ? 0.0f : 1.0f; });
}

GenesisMeshes genesis_meshes(const Shape& shape, float height) {
    const Outline outline = outline_of(shape, shape.edge_radius + height);
    const auto far = [](int row) {
        const float share = static_cast<float>(row) / 16;
        return std::copysign(420 * std::pow(std::abs(share), 1.5f), share);
    };
    GenesisMeshes meshes;
    meshes.beam = tube(
        outline, -16, 16, far, [](float z) { return 1 / (1 + square(z / 45)); }, true);
    meshes.trail = tube(
        outline, -8, 0, [](int row) { return static_cast<float>(row) / 8; },
        [](float z) { return (1 + z) * square(1 + z); }, false);
    meshes.band = tube(
        outline, -4, 4, [](int row) { return static_cast<float>(row) / 4; },
        [](float z) { return 1 - square(square(z)); }, false);
    for (engine::Vec2& uv : meshes.band.uv0) uv.y *= shape.flat_half + shape.edge_radius + height;  // it is drawn out
    constexpr Vec2 rings[] = {{0, 0.3f}, {0.55f, 0.36f}, {0.85f, 0.5f}, {0.96f, 0.9f}, {1, 1.6f}};  // size, light
    const std::size_t around = outline.points.size();
    meshes.plate = woven(std::size(rings), around, [&](std::size_t ring, std::size_t k) {
        const Vec2 at{outline.points[k % around].x * rings[ring].x, outline.points[k % around].y * rings[ring].x};
        return Knot{{at.x, at.y, 0}, {0, 0, 1}, at, rings[ring].y};
    });
    return meshes;
}

Image honeycomb() {
    constexpr float width = 1.7320508f, height = 3, edge = width / 2;
    return white(128, 222, [](float u, float v) {
        // The middles of the cells are two lattices, one in the gaps of the other.
        const auto off = [&](float shift) {
            const float x = u * width - shift * width, y = v * height - shift * height;
            return Vec2{x - std::round(x / width) * width, y - std::round(y / height) * height};
        };
        const Vec2 one = off(0), other = off(0.5f);
        const bool first = std::hypot(one.x, one.y) <= std::hypot(other.x, other.y);
        const Vec2 d = first ? one : other;
        const float out =
            std::max({std::abs(edge * d.y - 0.5f * d.x), std::abs(0.5f * d.x + edge * d.y), std::abs(d.x)});
        const float in = std::clamp(1 - out / edge, 0.0f, 1.0f);
        return square(1 - std::min(in / 0.1f, 1.0f)) + 0.3f * (1 - std::min(in / 0.4f, 1.0f)) + 0.08f +
               0.1f * (first ? 0.25f : 0.75f);
    });
}

Image waves() {
    return white(4, 256, [](float, float v) {
        const float ripple = (std::cos(v * 96 * 2 * pi) * 0.5f + 0.5f) * 0.08f;
        return wave(v, 0.68f, 0.015f, 0.05f) * 0.45f + wave(v, 0.2f, 0.02f, 0.1f) + ripple;
    });
}

namespace {

float softness(float u, float v) {
    const float out = square(2 * u - 1) + square(2 * v - 1);
    return (0.25f * std::exp(-2.5f * out) + 0.75f * std::exp(-9 * out)) * std::max(1 - out, 0.0f);
}

}  // namespace

Image soft_cloud() { return white(64, 64, softness); }

// Half of it is in the colour, half in the opacity: eight bits alone would show steps where it is large.
Image soft_glow() {
    Image image = white(128, 128, [](float u, float v) { return std::sqrt(softness(u, v)); });
    for (std::size_t i = 0; i < image.pixels.size(); i += 4) std::fill_n(&image.pixels[i], 3, image.pixels[i + 3]);
    return image;
}

Image seen_ball() {
    return white(128, 128,
                 [](float u, float v) { return std::sqrt(std::max(1 - square(2 * u - 1) - square(2 * v - 1), 0.0f)); });
}

Image splash() {
    return white(64, 64, [](float u, float v) {
        const float x = 2 * u - 1, y = 2 * v - 1, out = std::hypot(x, y), angle = std::atan2(y, x);
        const float edge = 0.75f * (0.55f + 0.12f * std::sin(5 * angle) + 0.08f * std::sin(9 * angle + 1.3f) +
                                    0.05f * std::sin(17 * angle + 0.4f));
        return 0.45f * std::exp(-14 * out * out) + 0.55f * (1 - std::clamp((out - edge) / 0.18f, 0.0f, 1.0f));
    });
}

Image streaks() {
    struct Streak {
        float middle, width, start, length;
    };
    constexpr Streak all[] = {
        {0.3830252f, 0.020901961f, 0.9372549f, 0.33235294f},  {0.21282913f, 0.01745098f, 0.46666667f, 0.46686274f},
        {0.6658264f, 0.027866669f, 0.87058824f, 0.41470587f}, {0.49585435f, 0.024415687f, 0.4f, 0.5492157f},
        {0.9488516f, 0.018768627f, 0.8039216f, 0.49843138f},  {0.77865547f, 0.015317648f, 0.3372549f, 0.28156862f},
    };
    const auto share = [](float a) { return a - std::floor(a); };
    const auto across = [&](float u, float middle, float width) {
        return std::exp(-square((share(u - middle + 0.5f) - 0.5f) / width));
    };
    return white(96, 96, [&](float u, float v) {
        float light = 0.16f + 0.06f * std::sin(2 * pi * (u + 2 * v));
        if (v < 0.25f) light += across(u, 0.042857144f, 0.014f) * (1 - 2 * v) * square(std::sin(4 * pi * v));
        for (const Streak& streak : all) {
            const float up = share(v - streak.start) / streak.length;
            if (up < 1) light += across(u, streak.middle, streak.width) * (1 - 0.5f * up) * square(std::sin(pi * up));
        }
        return light;
    });
}

Image whirl() {
    constexpr std::uint32_t side = 256;
    constexpr Vec3 night{0.012f, 0.004f, 0.04f}, violet{0.42f, 0.2f, 1}, pale{0.82f, 0.66f, 1};
    Image image{.width = side, .height = side};
    for (std::uint32_t row = 0; row < side; ++row)
        for (std::uint32_t column = 0; column < side; ++column) {
            const auto place = [](std::uint32_t texel) { return (2 * static_cast<float>(texel) + 1) / side - 1; };
            const float x = place(column), y = place(row), out = std::hypot(x, y);
            const float arms = 0.5f + 0.5f * std::sin(3 * std::atan2(y, x) + 9 * std::log(out + 0.15f));
            const float rim = std::exp(-square((out - 0.93f) / 0.035f)), glow = std::exp(-(1 - out) / 0.14f);
            const Vec3 colour = night + violet * (0.4f * square(square(arms)) * out + 0.35f * glow) + pale * rim;
            for (std::size_t i = 0; i < 3; ++i)
                image.pixels.push_back(static_cast<std::uint8_t>(
                    std::lround(255 * brenic_api::srgb_from_linear(std::clamp(colour[i], 0.0f, 1.0f)))));
            const float whole = std::clamp((1 - out) / 0.03f, 0.0f, 1.0f) * (0.86f + 0.14f * square(out));
            image.pixels.push_back(static_cast<std::uint8_t>(std::lround(255 * whole)));
        }
    return engine::render::with_mips(image);
}

std::array<Vec4, 2> whirled(float angle) {
    const float c = std::cos(angle), s = std::sin(angle);
    return {{{c, -s, 0.5f - 0.5f * (c - s), 0}, {s, c, 0.5f - 0.5f * (s + c), 0}}};
}

Mesh disc() {
    return woven(2, 40, [](std::size_t ring, std::size_t k) {
        const float angle = 2 * pi * static_cast<float>(k) / 40, out = static_cast<float>(ring);
        const Vec2 at{out * std::cos(angle), out * std::sin(angle)};
        return Knot{{at.x, at.y, 0}, {0, 0, 1}, {0.5f + 0.5f * at.x, 0.5f - 0.5f * at.y}};
    });
}

Mesh bar() {
    constexpr std::size_t sides = 8;
    return woven(2, sides, [](std::size_t ring, std::size_t k) {
        const float angle = 2 * pi * static_cast<float>(k) / sides;
        const Vec3 out{std::cos(angle), std::sin(angle), 0};
        return Knot{out + Vec3{0, 0, 2 * static_cast<float>(ring) - 1}, out, {}};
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

Knot on_column(std::size_t k, float up, float light) {
    const float share = static_cast<float>(k) / column_sides, angle = 2 * pi * share;
    const Vec3 out{std::cos(angle), 0, std::sin(angle)};
    return {out + Vec3{0, up, 0}, out, {27 * share, -column_height * up / 0.3464102f}, light};
}

}  // namespace

Mesh column() {
    constexpr float rings[] = {0,   3,   8,   16,  30,  50, 121.5f,
                               193, 213, 227, 235, 240, 243};  // hundredths of a metre; denser towards the ends
    return woven(std::size(rings), column_sides, [&](std::size_t ring, std::size_t k) {
        const float up = rings[ring] / 243, from_end = std::min(up, 1 - up) * column_height;
        return on_column(k, up, 0.7f + 1.1f * std::exp(-from_end / 0.12f));
    });
}

Mesh column_rims() {
    constexpr float band = 2.5f / 243;
    const auto rim = [&](float from) {
        return woven(2, column_sides, [&](std::size_t ring, std::size_t k) {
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
    Mesh marker = woven(heights.size(), 2, [&](std::size_t row, std::size_t k) {
        const auto [up, half, light] = heights[row];
        return Knot{{half * (static_cast<float>(k) - 1), up, 0}, {0, 0, 1}, {}, k == 1 ? light : 0};
    });
    brenic_api::join(marker, woven(radii.size(), sides, [&](std::size_t ring, std::size_t k) {
                         const float angle = 2 * pi * static_cast<float>(k) / sides, out = radii[ring].at;
                         return Knot{{out * std::cos(angle), 0.05f, out * std::sin(angle)},  // over water, too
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

// On a round way through those points.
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
    // Only what is right below its tip draws a clear line.
    constexpr std::array<Vec2, 7> along{
        {{0.5f, 0}, {0.7f, 0.02f}, {0.84f, 0.07f}, {0.91f, 0.25f}, {0.955f, 1}, {0.98f, 0.9f}, {1, 0}}};
    // Soft at its front, too: who has just begun to strike is not yet where the clip has him.
    const auto light = [](float share) { return share * share * share * smooth(5 * (1 - share)); };
    return woven(along.size(), steps, [&](std::size_t ring, std::size_t k) {
        const float share = static_cast<float>(k) / steps, tick = first + (last - first) * share;
        const Vec3 grip = on_blow(tick, 0), tip = on_blow(tick, 1);
        return Knot{grip + (tip - grip) * along[ring].x, {0, 1, 0}, {}, along[ring].y * light(share)};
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
    return woven(rows.size(), across.size() - 1, [&](std::size_t row, std::size_t k) {
        const auto [away, half, light] = rows[row];
        return Knot{{half * across[k].x, 0, -away}, {0, 1, 0}, {}, across[k].y * light};
    });
}

Mesh ring_wave(float width, std::size_t sides) {
    return woven(3, sides, [&](std::size_t ring, std::size_t k) {
        const float angle = 2 * pi * static_cast<float>(k) / static_cast<float>(sides);
        const float out = ring == 0 ? 1 - 1.6f * width : ring == 1 ? 1 : 1 + 0.4f * width;
        return Knot{{out * std::cos(angle), ring == 1 ? -0.4f * width : 0, out * std::sin(angle)},
                    {0, 1, 0},
                    {},
                    ring == 1 ? 1.6f : 0};
    });
}

Mesh hoop(float width, std::size_t sides) {
    Mesh mesh = ring_wave(width, sides);
    brenic_api::join(mesh, woven(3, sides, [&](std::size_t ring, std::size_t k) {
                         const float angle = 2 * pi * static_cast<float>(k) / static_cast<float>(sides);
                         const float up = width * (static_cast<float>(ring) - 1);
                         return Knot{{std::cos(angle), up, std::sin(angle)}, {0, 1, 0}, {}, ring == 1 ? 1.2f : 0};
                     }));
    return brenic_api::finished(std::move(mesh));
}

std::array<Vec4, 2> cells_in_metres(float moved) {
    return {{{1 / 1.4f, 0, 0, 0}, {0, -1 / (1.4f * 1.7320508f), moved, 0}}};
}

engine::scene::Material light_of(Vec3 colour, engine::scene::Handle<Image> picture) {
    engine::scene::Material light;
    light.base_colour = engine::with_w(colour, 1);
    light.base_image = std::move(picture);
    light.alpha_mode = engine::render::AlphaMode::add;
    light.lit = light.fog = false;
    light.cull = engine::gpu::Cull::none;
    return light;
}

engine::scene::Material fading(engine::scene::Material light, float left) {
    light.stages.fragment = "shine";
    light.custom[0] = {fades_to, fades_from, left, 0};
    return light;
}

engine::Quat along(std::size_t axis) {
    if (axis == 0) return engine::about_axis({0, 1, 0}, pi / 2);
    if (axis == 1) return engine::about_axis({1, 0, 0}, -pi / 2);
    return {};
}

}  // namespace qv_show::effects
