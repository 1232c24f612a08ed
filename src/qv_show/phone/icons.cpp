#include "qv_show/phone/icons.hpp"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "engine/math.hpp"

namespace qv_show::phone {

namespace {

using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

constexpr float pi = std::numbers::pi_v<float>;
constexpr int samples_per_side = 4;  // samples of a pixel in each direction

// A sample shows nothing (0) or a part of the drawing (from 1 on).
using Parts = std::array<float, 5>;  // their shares of a pixel

template <class PartAt, class ColourOf>
Image drawn(std::uint32_t width, std::uint32_t height, const PartAt& part_at, const ColourOf& colour_of) {
    Image image{.width = width, .height = height};
    image.pixels.reserve(std::size_t{4} * width * height);
    for (std::uint32_t y = 0; y < height; ++y)
        for (std::uint32_t x = 0; x < width; ++x) {
            Parts parts{};
            for (int sample = 0; sample < samples_per_side * samples_per_side; ++sample) {
                const auto inside = [](int i) { return (static_cast<float>(i) + 0.5f) / samples_per_side; };
                const Vec2 at{static_cast<float>(x) + inside(sample % samples_per_side),
                              static_cast<float>(y) + inside(sample / samples_per_side)};
                parts[static_cast<std::size_t>(part_at(at))] += 1.0f / (samples_per_side * samples_per_side);
            }
            const Vec4 colour = colour_of(parts);
            for (const float channel : {colour.x, colour.y, colour.z, colour.w})
                image.pixels.push_back(
                    static_cast<std::uint8_t>(std::clamp(std::floor(channel * 255 + 0.5f), 0.0f, 255.0f)));
        }
    return image;
}

// From `base` towards white.
Vec4 lightened(Vec3 base, float light, float alpha) {
    const float c = light / std::max(alpha, 0.001f);
    return {base.x + (1 - base.x) * c, base.y + (1 - base.y) * c, base.z + (1 - base.z) * c, alpha};
}

struct Stroke {
    Vec2 from, to;
};
float distance(Vec2 point, const Stroke& stroke) {
    const Vec2 along = stroke.to - stroke.from, off = point - stroke.from;
    const float length_squared = along.x * along.x + along.y * along.y;
    const float part =
        length_squared > 0 ? std::clamp((off.x * along.x + off.y * along.y) / length_squared, 0.0f, 1.0f) : 0;
    return length(off - along * part);
}
bool near_any(Vec2 point, const std::vector<Stroke>& strokes, float half_width) {
    return std::ranges::any_of(strokes, [&](const Stroke& stroke) { return distance(point, stroke) < half_width; });
}

void add_line(std::vector<Stroke>& strokes, const std::vector<Vec2>& points) {
    for (std::size_t i = 1; i < points.size(); ++i) strokes.push_back({points[i - 1], points[i]});
}
void add_arc(std::vector<Stroke>& strokes, Vec2 centre, float radius, float from, float step, int steps) {
    std::vector<Vec2> points;
    for (int i = 0; i <= steps; ++i) {
        const float angle = from + step * static_cast<float>(i);
        points.push_back(centre + Vec2{std::cos(angle), std::sin(angle)} * radius);
    }
    add_line(strokes, points);
}

std::vector<Stroke> action_strokes(int number) {
    std::vector<Stroke> strokes;
    switch (number) {
        case 0:  // jump: two arrows up
            add_line(strokes, {{-0.4f, 0.04f}, {0, -0.36f}, {0.4f, 0.04f}});
            add_line(strokes, {{-0.4f, 0.4f}, {0, 0}, {0.4f, 0.4f}});
            break;
        case 1:  // crouch: down to the floor
            add_line(strokes, {{-0.4f, -0.34f}, {0, 0.06f}, {0.4f, -0.34f}});
            add_line(strokes, {{-0.46f, 0.38f}, {0.46f, 0.38f}});
            break;
        case 2:  // reload: an arrow around
            add_arc(strokes, {}, 0.4f, -1.4f, 4.7f / 28, 28);
            add_line(strokes, {{-0.222735f, 0.126448f}, {-0.379217f, -0.161846f}, {-0.617727f, 0.0633494f}});
            break;
        case 3:  // strike: a burst
            for (int i = 0; i < 8; ++i) {
                const float angle = pi * (0.125f + 0.25f * static_cast<float>(i));
                const Vec2 way{std::cos(angle), std::sin(angle)};
                strokes.push_back({way * 0.14f, way * (i % 2 == 0 ? 0.5f : 0.34f)});
            }
            break;
        case 4:  // scope: a magnifier
            add_arc(strokes, {-0.1f, -0.1f}, 0.32f, 0, 2 * pi / 32, 32);
            add_line(strokes, {{0.13f, 0.13f}, {0.44f, 0.44f}});
            add_line(strokes, {{-0.25f, -0.1f}, {0.05f, -0.1f}});
            add_line(strokes, {{-0.1f, -0.25f}, {-0.1f, 0.05f}});
            break;
        case 5:  // view: an eye
            for (const float bend : {-0.42f, 0.42f}) {
                std::vector<Vec2> lid;
                for (int i = 0; i <= 16; ++i) {
                    const float t = static_cast<float>(i) / 16;
                    lid.push_back({1.16f * t - 0.58f, 4 * bend * t * (1 - t)});
                }
                add_line(strokes, lid);
            }
            add_arc(strokes, {}, 0.12f, 0, 2 * pi / 12, 12);
            strokes.push_back({});
            break;
        default:  // wave: a hand
            add_line(strokes, {{-0.3f, 0},
                               {-0.3f, 0.3f},
                               {-0.12f, 0.5f},
                               {0.14f, 0.5f},
                               {0.28f, 0.3f},
                               {0.28f, 0.12f},
                               {0.5f, -0.08f}});
            add_line(strokes, {{-0.3f, 0}, {-0.3f, -0.3f}});
            add_line(strokes, {{-0.1f, 0}, {-0.1f, -0.44f}});
            add_line(strokes, {{0.1f, 0}, {0.1f, -0.4f}});
            add_line(strokes, {{0.28f, 0}, {0.28f, -0.26f}});
            add_arc(strokes, {}, 0.72f, -2.75f, 0.1f, 6);
            add_arc(strokes, {}, 0.72f, -0.99f, 0.1f, 6);
    }
    return strokes;
}

// ---- abilities

enum Part { nothing, body, mark, outline };
constexpr float edge = 2.2f, line = 1.4f;  // widths

float box_distance(Vec2 off, Vec2 half, float radius) {
    const Vec2 q{std::abs(off.x) - half.x + radius, std::abs(off.y) - half.y + radius};
    return length(Vec2{std::max(q.x, 0.0f), std::max(q.y, 0.0f)}) + std::min(std::max(q.x, q.y), 0.0f) - radius;
}

struct Badge {
    Vec3 colour;
    std::vector<Stroke> strokes;
    float (*distance)(Vec2);  // to the body; negative inside
    Part (*inside)(Vec2);
};

Part plain(Vec2) { return body; }

float rounds_distance(Vec2 p) {
    float nearest = 1000;
    for (const float down : {-16.5f, 0.0f, 16.5f}) {
        const float back = down == 0 ? 3.0f : 0.0f;
        nearest = std::min({nearest, box_distance(p - Vec2{-10 - back, down}, {15, 5.5f}, 5.5f),
                            box_distance(p - Vec2{10.5f - back, down}, {16.5f, 6.5f}, 1)});
    }
    return nearest;
}
Part rounds_part(Vec2 p) {
    const float x = std::abs(p.y) < 8.25f ? p.x + 3 : p.x;
    if (std::abs(x + 6) < line || std::abs(x - 22) < 1.12f) return outline;
    return x < -6 ? mark : body;
}

float star_distance(Vec2 p) {
    std::array<Vec2, 10> corners;
    for (std::size_t k = 0; k < 10; ++k) {
        const float radius = k % 2 == 0 ? 22 : 10, angle = pi / 5 * static_cast<float>(k);
        corners[k] = {-7 - radius * std::cos(angle), radius * std::sin(angle)};
    }
    float nearest = 1000;
    bool in = false;
    for (std::size_t k = 0; k < 10; ++k) {
        const Vec2 a = corners[k], b = corners[(k + 1) % 10];
        nearest = std::min(nearest, distance(p, {a, b}));
        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (p.y - a.y) / (b.y - a.y) * (b.x - a.x)) in = !in;
    }
    return in ? -nearest : nearest;
}

Vec2 along_eraser(Vec2 p) { return {0.819f * p.y - 0.574f * (p.x + 2), 0.819f * (p.x + 2) + 0.574f * p.y}; }
Part eraser_part(Vec2 p) {
    const float a = along_eraser(p).x;
    return std::abs(a + 6) < line ? outline : a < -6 ? mark : body;
}

Vec2 along_page(Vec2 p) { return {0.259f * (p.x + 11) + 0.966f * p.y, 0.966f * (p.x + 11) - 0.259f * p.y}; }

std::vector<Stroke> radar() {
    std::vector<Stroke> strokes;
    add_arc(strokes, {}, 8.5f, 0, 2 * pi / 48, 48);
    add_arc(strokes, {}, 17, 0, 2 * pi / 64, 64);
    strokes.push_back({{}, {-18.837f, 13.202f}});
    return strokes;
}
Part radar_part(Vec2 p) {
    if (length(p - Vec2{9.5f, -9}) < 2.6f) return outline;
    const float angle = std::atan2(p.x, p.y) * 180 / pi;
    return angle >= -105 && angle < -55 ? mark : body;
}

const Badge& badge(int number) {
    static const std::array<Badge, 6> badges{{
        {{0.25f, 0.95f, 0.8f},
         {},
         [](Vec2 p) {
             return std::min(box_distance(p, {9, 24}, 3), box_distance(p, {24, 9}, 3));
         },
         plain},
        {{0.95f, 0.95f, 0.35f}, radar(), [](Vec2 p) { return length(p) - 25; }, radar_part},
        {{1, 0.62f, 0.25f}, {}, rounds_distance, rounds_part},
        {{0.8f, 0.45f, 1}, {{{27, -11}, {18, 0}}, {{18, 0}, {27, 11}}}, star_distance, plain},
        {{1, 0.5f, 0.78f},
         {{{22.5f, -24}, {22.5f, 24}}},
         [](Vec2 p) {
             return box_distance(along_eraser(p), {21, 9.5f}, 3);
         },
         eraser_part},
        {{0.55f, 0.9f, 0.35f},
         {},
         [](Vec2 p) {
             return std::min(box_distance(p - Vec2{11, 0}, {11, 22}, 2.5f),
                             box_distance(along_page(p), {22, 11}, 2.5f));
         },
         [](Vec2 p) { return std::abs(p.x < 0 ? along_page(p).x : p.y) < line ? outline : body; }},
    }};
    return badges[static_cast<std::size_t>(number)];
}

// The shield: a rounded front full of cells, and a rim.
Image draw_shield() {
    constexpr float wide = 186, high = 156;
    const auto part = [](Vec2 at) {
        enum { rim = 2, wall = 3 };
        const float u = at.x / wide, v = at.y / high, e = std::abs(2 * v - 1);
        const float s = (u - 0.45f) / 0.55f;
        const float front = u < 0.45f ? 1 : std::sqrt(std::max(1 - s * s, 0.0f)) * (1 - 0.35f * s);
        if (e > front) return 0;
        if (u < 0.04615385f || u > 0.9192308f || e > (u < 0.45f ? 0.9423077f : front - 0.05769231f)) return int{rim};
        const Vec2 cell{62 * u / 9, 52 * v / 9};
        const float root = std::numbers::sqrt3_v<float>;
        const auto from_nearest = [&](Vec2 centre) {
            const Vec2 off = cell - centre;
            return Vec2{off.x - std::round(off.x / root) * root, off.y - std::round(off.y)};
        };
        const Vec2 one = from_nearest({root / 2, 0.5f}), other = from_nearest({root, 1});
        const Vec2 off = length(one) < length(other) ? one : other;
        const float to_wall = std::max(std::abs(off.y), 0.5f * std::abs(off.y) + 0.866f * std::abs(off.x));
        return (0.5f - to_wall) * 9 < 0.9f ? int{wall} : 1;
    };
    return drawn(static_cast<std::uint32_t>(wide), static_cast<std::uint32_t>(high), part, [](const Parts& parts) {
        const float rim = parts[2], wall = parts[3], inside = parts[1] + wall;
        const float alpha = 0.22f * inside + 0.25f * wall + 0.9f * rim;
        return lightened({0.35f, 0.7f, 1}, 0.121f * inside + 0.2f * wall + 0.9f * rim, alpha);
    });
}

}  // namespace

Image draw_fire() {
    constexpr float side = 240;
    const auto part = [](Vec2 at) {
        enum { fill = 1, ink = 2 };
        const Vec2 p = at * (2 / side) - Vec2{1, 1};
        const float r = length(p), x = std::abs(p.x), y = std::abs(p.y);
        if (r > 1) return 0;
        const auto arm = [](float beside, float along) { return beside < 0.03f && along >= 0.16f && along < 0.72f; };
        const bool drawn_on = r > 0.93f || r < 0.06f || std::abs(r - 0.44f) < 0.035f || arm(x, y) || arm(y, x);
        return drawn_on ? int{ink} : int{fill};
    };
    return drawn(static_cast<std::uint32_t>(side), static_cast<std::uint32_t>(side), part, [](const Parts& parts) {
        return lightened({1, 0.3f, 0.2f}, parts[2], 0.2f * parts[1] + 0.85f * parts[2]);
    });
}

Image draw_action(int number) {
    constexpr float side = 128;
    const std::vector<Stroke> strokes = action_strokes(number);
    const auto part = [&](Vec2 at) {
        const Vec2 p = at * (2 / side) - Vec2{1, 1};
        const float r = length(p);
        if (r > 1) return 0;
        return r > 0.92f || near_any(p, strokes, 0.075f) ? 2 : 1;
    };
    return drawn(static_cast<std::uint32_t>(side), static_cast<std::uint32_t>(side), part, [](const Parts& parts) {
        return lightened({0.1f, 0.12f, 0.16f}, parts[2], 0.35f * parts[1] + 0.95f * parts[2]);
    });
}

Image draw_ability(int number) {
    if (number == 0) return draw_shield();
    const Badge& shown = badge(number - 1);
    const auto part = [&](Vec2 at) -> int {
        const Vec2 p{(at.x / 186 - 0.5f) * 62, (at.y / 156 - 0.5f) * 52};
        if (near_any(p, shown.strokes, line)) return outline;
        const float off = shown.distance(p);
        if (off > 0) return nothing;
        return off > -edge ? outline : shown.inside(p);
    };
    return drawn(186, 156, part, [&](const Parts& parts) {
        const float alpha = 0.3f * parts[body] + 0.5f * parts[mark] + 0.92f * parts[outline];
        return lightened(shown.colour, 0.35f * parts[body] + 0.45f * parts[mark] + 0.6f * parts[outline], alpha);
    });
}

const Icons& icons() {
    static const Icons all = [] {
        Icons made{.fire = Handle<Image>(draw_fire())};
        for (int i = 0; i < 7; ++i) {
            made.actions[static_cast<std::size_t>(i)] = Handle<Image>(draw_action(i));
            made.abilities[static_cast<std::size_t>(i)] = Handle<Image>(draw_ability(i));
        }
        return made;
    }();
    return all;
}

}  // namespace qv_show::phone
