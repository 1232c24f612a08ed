#include "engine/render/shadows.hpp"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>

namespace engine::render {

namespace {

struct Ball {
    Vec3 centre;
    float radius = 0;
};

// The bounding sphere of what the camera sees from `from` to `to` metres: it keeps its size when the camera turns.
Ball slice(const Camera& camera, float aspect, float from, float to) {
    const float y = std::tan(camera.vertical_angle / 2), x = y * aspect;
    const float spread = x * x + y * y;
    // The centre that is as far from the near corners as from the far ones, but not beyond the far plane.
    const float middle = std::min((from + to) / 2 * (1 + spread), to);
    const float radius = std::sqrt(spread * to * to + (to - middle) * (to - middle));
    return {camera.place.translation - normalized(camera.place.z) * middle, radius};
}

// How far towards the sun the shadow casters reach.
float highest_caster(const Frame& frame, Vec3 towards) {
    float highest = -std::numeric_limits<float>::max();
    for (const Thing& thing : frame.things) {
        if (!thing.casts_shadow) continue;
        const Box box = box_of(thing);
        highest = std::max(highest, dot(box.centre, towards) + std::fabs(dot(box.half[0], towards)) +
                                        std::fabs(dot(box.half[1], towards)) + std::fabs(dot(box.half[2], towards)));
    }
    return highest;
}

// A matrix from its first three rows; the last is (0, 0, 0, 1).
Mat4 from_rows(Vec4 x, Vec4 y, Vec4 z) {
    return {{Vec4{x.x, y.x, z.x, 0}, Vec4{x.y, y.y, z.y, 0}, Vec4{x.z, y.z, z.z, 0}, Vec4{x.w, y.w, z.w, 1}}};
}

void plan_sun(const Frame& frame, const Camera& camera, std::uint32_t most, float aspect, ShadowPlan& plan,
              ViewBlock& block) {
    const Sun& sun = *frame.sun;
    const ShadowRules& rules = *sun.shadows;
    const Vec3 towards = normalized(sun.towards);
    const Transform turn = looking_at(towards, {});
    const Vec3 right = rotate(turn.rotation, {1, 0, 0}), up = rotate(turn.rotation, {0, 1, 0});
    block.sun_x = with_w(right, 0);
    block.sun_y = with_w(up, 0);
    block.shadow_map.x = rules.normal_bias;

    const std::uint32_t count = std::clamp<std::uint32_t>(rules.cascades, 1, most);
    const float side = static_cast<float>(rules.size);
    const float highest = highest_caster(frame, towards);
    float from = camera.near;
    for (std::uint32_t i = 0; i < count; ++i) {
        // Each cascade reaches farther than the one before by the same factor.
        const float share = count == 1 ? 1 : static_cast<float>(i) / static_cast<float>(count - 1);
        const float reach =
            count == 1 ? rules.reach : rules.first_reach * std::pow(rules.reach / rules.first_reach, share);
        const Ball ball = slice(camera, aspect, from, reach);
        // Snap to whole texels, or edges would crawl when the camera moves. The filter reads two texels beyond.
        const float texel = 2 * ball.radius / (side - 4);
        const float x = std::floor(dot(ball.centre, right) / texel) * texel;
        const float y = std::floor(dot(ball.centre, up) / texel) * texel;
        const float low = dot(ball.centre, towards) - ball.radius;
        const float high = std::max({highest, dot(ball.centre, towards) + ball.radius, low + 1}) + 1;
        const float half = texel * side / 2, depth = 1 / (high - low);

        const gpu::Area area{i * rules.size, 0, rules.size, rules.size};
        ShadowView view{.area = area,
                        .clip_from_world = from_rows(with_w(right / half, -x / half), with_w(up / half, -y / half),
                                                     with_w(towards * depth, -low * depth)),
                        .frustum = {{with_w(right, half - x), with_w(-right, half + x), with_w(up, half - y),
                                     with_w(-up, half + y), with_w(towards, -low), Vec4{0, 0, 0, 1}}}};
        plan.views.push_back(view);
        const float left = static_cast<float>(area.x) + side / 2;
        block.cascades[i] = {
            .scale = {1 / texel, 1 / texel, depth, texel},
            .offset = {left - x / texel, side / 2 - y / texel, (rules.depth_bias - low) * depth, reach}};
        // The next one starts a little earlier, so that the two can blend.
        from = reach * 0.8f;
    }
    // Shaders that were compiled for more cascades read the last one again.
    std::fill(block.cascades.begin() + count, block.cascades.end(), block.cascades[count - 1]);
    plan.width = count * rules.size;
    plan.height = rules.size;
}

// Radians from a spot's axis. Light farther out casts no shadows, so that those near the axis are finer.
constexpr float widest_shadow = 1.05f;

void plan_spots(const Frame& frame, const Camera& camera, const Frustum& seen, ShadowPlan& plan, ViewBlock& block) {
    std::uint32_t x = 0, row = plan.height, row_height = 0;
    const std::uint32_t width = std::max(plan.width, 2048u);
    block.shadow_map.y = std::cos(widest_shadow);
    for (std::size_t i = 0; i < frame.lamps.size() && plan.spots.size() < most_spot_shadows; ++i) {
        const Lamp& lamp = frame.lamps[i];
        if (!lamp.spot || !lamp.shadow_size || !(lamp.layers & camera.layers) ||
            !seen.touches(lamp.position, lamp.range))
            continue;
        const std::uint32_t size = std::min(lamp.shadow_size, width);
        if (x + size > width) {
            row += row_height;
            x = row_height = 0;
        }
        const gpu::Area area{x, row, size, size};
        x += size;
        row_height = std::max(row_height, size);

        Camera eye{.place = looking_at(lamp.position, lamp.position + lamp.direction).affine(),
                   .vertical_angle = 2 * std::min(lamp.outer_angle + 0.025f, widest_shadow),
                   .near = 0.05f,
                   .far = lamp.range};
        const Mat4 clip = clip_from_world(eye.place, eye.vertical_angle, 1, eye.near);
        const float half = static_cast<float>(size) / 2;
        const Mat4 to_texels{{Vec4{half, 0, 0, 0}, Vec4{0, half, 0, 0}, Vec4{0, 0, 1, 0},
                              Vec4{static_cast<float>(area.x) + half, static_cast<float>(area.y) + half, 0, 1}}};
        block.spot_shadows[plan.spots.size()] = to_texels * clip;
        plan.spots.push_back({i, plan.spots.size()});
        plan.views.push_back({area, clip, frustum_of(eye, 1)});
        plan.width = width;
    }
    plan.height = row + row_height;
}

}  // namespace

ShadowPlan plan_shadows(const Frame& frame, const Camera& camera, const PassLook& look, float aspect,
                        ViewBlock& block) {
    ShadowPlan plan;
    if (frame.sun && frame.sun->shadows && frame.sun->lux > 0 && look.sun_cascades > 0)
        plan_sun(frame, camera, look.sun_cascades, aspect, plan, block);
    if (look.spots > 1) plan_spots(frame, camera, frustum_of(camera, aspect), plan, block);
    // Software renderers compile extra shaders for textures whose sides are powers of two, so all shadow maps have such
    // sides.
    plan.width = std::bit_ceil(plan.width);
    plan.height = std::bit_ceil(plan.height);
    return plan;
}

}  // namespace engine::render
