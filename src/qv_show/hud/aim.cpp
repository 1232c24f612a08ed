#include <algorithm>
#include <cmath>
#include <numbers>

#include "qv_show/hud/pieces.hpp"

namespace qv_show::hud {

using namespace parts;

namespace {

constexpr float quarter = std::numbers::pi_v<float> / 2;

// A bar that points away from the middle and begins at `from`.
void stroke(Tree& tree, float angle, float from, float length, float thick, Vec4 colour) {
    const float reach = from + length / 2;
    tree.box({.width = units(thick),
              .height = units(length),
              .pin = Pin{units(std::sin(angle) * reach - thick / 2), units(-std::cos(angle) * reach - length / 2)},
              .fill = colour,
              .turn = angle});
}

// Dots around the middle, clockwise from the top; `lit` is the share of them that is lit.
void ring(Tree& tree, int count, float radius, float size, float lit, Vec4 on, Vec4 off) {
    for (int i = 0; i < count; ++i) {
        const float part = static_cast<float>(i) / static_cast<float>(count), angle = part * 4 * quarter;
        tree.box({.width = units(size),
                  .height = units(size),
                  .pin = Pin{units(std::sin(angle) * radius - size / 2), units(-std::cos(angle) * radius - size / 2)},
                  .fill = part < lit ? on : off,
                  .corner = size / 2});
    }
}

// Its strokes lie on whole pixels: all four are equally sharp, at every size.
void draw_crosshair(Tree& tree, const CrosshairView& cross) {
    const auto whole = [&](float length) { return std::max(std::round(length * tree.unit()), 1.0f) / tree.unit(); };
    const float gap = whole(cross.gap), length = whole(9), half = whole(1), frame = whole(1);
    const auto bar = [&](bool upright, bool back, float grown, Vec4 colour) {
        const float begin = back ? -gap - length - grown : gap - grown;
        const Vec2 along{begin, length + 2 * grown}, across{-half - grown, 2 * (half + grown)};
        const Vec2 x = upright ? across : along, y = upright ? along : across;
        tree.box({.width = units(x.y), .height = units(y.y), .pin = Pin{units(x.x), units(y.x)}, .fill = colour});
    };
    const float strokes = cross.scoped ? std::clamp((cross.gap - 8) / 8, 0.0f, 1.0f) : 1;
    if (strokes > 0)
        for (const bool upright : {false, true})
            for (const bool back : {false, true}) {
                bar(upright, back, frame, black(0.6f * strokes));
                bar(upright, back, 0, white(0.9f * strokes));
            }
    if (cross.scoped)
        for (const auto& [reach, colour] : {std::pair{half + frame, black(0.6f)}, {half, white(0.9f)}})
            tree.box({.width = units(2 * reach),
                      .height = units(2 * reach),
                      .pin = Pin{units(-reach), units(-reach)},
                      .fill = colour});
    if (cross.ready < 1) ring(tree, 24, 19, 3, cross.ready, white(0.9f), white(0.22f));
}

void draw_hit(Tree& tree, const HitView& hit) {
    const float from = hit.kills ? 6 : 5, length = hit.kills ? 12 : 8, thick = hit.kills ? 4 : 3;
    for (int i = 0; i < 4; ++i) {
        const float angle = (static_cast<float>(i) + 0.5f) * quarter;
        stroke(tree, angle, from - 1, length + 2, thick + 2, black(0.5f * hit.colour.w));
        stroke(tree, angle, from, length, thick, hit.colour);
    }
}

void draw_arrow(Tree& tree, const HurtArrow& arrow, const HudImages& images) {
    constexpr Vec4 colour{1, 0.12f, 0.08f, 0.95f};
    tree.picture(images.band, faded(colour, std::sqrt(std::clamp(arrow.fade, 0.0f, 1.0f))),
                 {.width = units(120),
                  .height = units(30),
                  .pin = Pin{units(std::sin(arrow.bearing) * band_radius - 60),
                             units(-std::cos(arrow.bearing) * band_radius - 15)},
                  .turn = arrow.bearing});
}

void draw_stop(Tree& tree, Vec2 at) {
    constexpr Vec4 colour{1, 0.36f, 0.18f, 0.95f};
    tree.box({.width = units(0), .height = units(0), .pin = Pin{share(at.x), share(at.y)}}, [&] {
        for (const auto& [thick, length, ink] : {std::tuple{4.0f, 14.0f, black(0.6f)}, {2.0f, 12.0f, colour}})
            for (const float angle : {quarter / 2, -quarter / 2}) stroke(tree, angle, -length / 2, length, thick, ink);
    });
}

}  // namespace

void draw_aim(Tree& tree, const HudView& view, const HudImages& images) {
    tree.box({.width = units(0), .height = units(0), .pin = Pin{share(0.5f), share(0.5f)}}, [&] {
        if (view.crosshair) draw_crosshair(tree, *view.crosshair);
        if (view.hit) draw_hit(tree, *view.hit);
        for (const HurtArrow& arrow : view.hurt) draw_arrow(tree, arrow, images);
        if (view.raise) ring(tree, 36, 46, 5, *view.raise, {0.35f, 1, 0.45f, 0.95f}, white(0.25f));
    });
    if (view.crosshair && view.crosshair->stopped) draw_stop(tree, *view.crosshair->stopped);
}

void draw_screen_effects(Tree& tree, const HudView& view, const HudImages& images) {
    constexpr Vec4 colour{1, 0.12f, 0.08f, 1}, daze{0.5f, 0.35f, 0.7f, 0.12f};
    if (view.dazed) tree.box({.width = all, .height = all, .pin = Pin{units(0), units(0)}, .fill = daze});
    if (view.glow.w > 0)
        tree.picture(images.edges, view.glow, {.width = all, .height = all, .pin = Pin{units(0), units(0)}});
    if (view.low_health > 0)
        tree.picture(images.edges, faded(colour, view.low_health),
                     {.width = all, .height = all, .pin = Pin{units(0), units(0)}});
    if (view.wash > 0)
        tree.picture(images.wash, {0.86f, 0.93f, 1, view.wash},
                     {.width = all, .height = all, .pin = Pin{units(0), units(0)}});
    // Three blots along each side merge into one edge. Their middles lie outside the picture, so that it fades softly.
    const Vec2 picture = tree.size();
    const float deep = std::clamp(0.16f * std::min(picture.x, picture.y), 100.0f, 170.0f);
    for (std::size_t i = 0; i < flash_count; ++i) {
        if (view.flashes[i] <= 0) continue;
        const std::size_t side = (i + 1) / 3 % 4;
        const float turn = static_cast<float>(side) * quarter, x = std::sin(turn), y = -std::cos(turn);
        const float along = (static_cast<float>((i + 1) % 3) - 1) * 2 / 3;
        const Vec2 middle{picture.x / 2 * (1 + x - y * along) + x * deep / 2,
                          picture.y / 2 * (1 + y + x * along) + y * deep / 2};
        const float width = 0.68f * (side % 2 == 0 ? picture.x : picture.y), height = 3.4f * deep;
        tree.picture(images.splat, faded(colour, view.flashes[i]),
                     {.width = units(width),
                      .height = units(height),
                      .pin = Pin{units(middle.x - width / 2), units(middle.y - height / 2)},
                      .turn = turn});
    }
}

}  // namespace qv_show::hud
