#include "qv_game/input/touch_layout.hpp"

#include <algorithm>
#include <cmath>
#include <optional>

#include "qv_base/table.hpp"

namespace qv_game {

namespace {

using enum TouchButton;
using enum Anchor;

constexpr float edge = 4;                                    // free at the top and at the bottom
constexpr float middle_width = 0.2f, middle_height = 0.44f;  // of the screen: kept free to aim
constexpr float both_hands = 680;                            // wide enough for the weapons between both thumbs

struct Sizes {
    float width, height;
    std::uint8_t least, most;  // percent
};
constexpr qv_base::Table<TouchButton, Sizes> sizes{{
    {170, 140, 70, 140},
    {100, 100, 60, 160},
    {76, 76, 60, 160},
    {64, 64, 60, 160},
    {56, 56, 60, 160},
    {52, 52, 60, 160},
    {52, 52, 60, 160},
    {52, 52, 60, 160},
    {52, 62, 60, 160},
    {52, 52, 60, 160},
    {48, 48, 60, 160},
    {0, 0, 70, 140},
    {172, 201, 40, 100},
    {44, 44, 60, 160},
    {44, 44, 60, 160},
}};

const Sizes& sizes_of(TouchButton button) { return sizes[button]; }

Rect band(const TouchArea& area) {
    return {area.safe.left, area.safe.top + edge, area.safe.width, std::max(area.safe.height - 2 * edge, 0.0f)};
}

Vec2 middle_of(const TouchArea& area, const TouchPlace& place) {
    const Rect free = band(area);
    const auto along = [](Along at, float begin, float length, float whole) {
        const auto distance = static_cast<float>(at.distance);
        return at.from == start    ? begin + distance
               : at.from == middle ? whole / 2 + distance
                                   : begin + length - distance;
    };
    return {along(place.x, free.left, free.width, area.screen.x), along(place.y, free.top, free.height, area.screen.y)};
}

// As wide as the room between the joystick and the reload button allows.
Vec2 weapons_size(const TouchArea& area) {
    const auto built_in = [&](TouchButton button) {
        return fitted(area, button, 100, middle_of(area, built_in_arrangement[static_cast<std::size_t>(button)]));
    };
    const Rect stick = built_in(joystick), other = built_in(reload);
    const float centre = area.screen.x / 2;
    const float half = std::min(centre - (stick.left + stick.width + 5), other.left - 5 - centre);
    const float cell = std::clamp((2 * half - 25) / 6, 40.0f, 64.0f);
    return {6 * cell + 25, std::max(40 * cell / 64, 30.0f) + 33};
}

Vec2 within(Vec2 point, Vec2 low, Vec2 high) {
    return {std::min(std::max(point.x, low.x), std::max(high.x, low.x)),
            std::min(std::max(point.y, low.y), std::max(high.y, low.y))};
}

}  // namespace

const Arrangement built_in_arrangement{{
    {{start, 91}, {end, 74}},
    {{end, 136}, {end, 114}},
    {{start, 52}, {end, 188}},
    {{end, 38}, {end, 146}},
    {{end, 36}, {end, 32}},
    {{end, 150}, {end, 30}},
    {{end, 204}, {end, 224}},
    {{end, 36}, {end, 213}},
    {{end, 118}, {end, 208}},
    {{end, 140}, {start, 102}},
    {{end, 214}, {end, 164}},
    {{middle, 0}, {end, 41}},
    {{end, 54}, {start, 76}, 60},
    {{end, 136}, {start, 38}},
    {{middle, 115}, {start, 88}},
}};

const Arrangement& default_arrangement(const TouchArea& area) {
    static const Arrangement low = [] {
        Arrangement all = built_in_arrangement;
        const auto put = [&](TouchButton button, TouchPlace place) { all[static_cast<std::size_t>(button)] = place; };
        put(weapons, {{start, 97}, {end, 262}, 70});
        put(ultimate, {{end, 140}, {end, 282}});
        put(view, {{end, 86}, {end, 282}});
        put(wave, {{end, 194}, {end, 282}});
        put(map, {{end, 54}, {end, 380}, 60});
        return all;
    }();
    return area.screen.x < both_hands ? low : built_in_arrangement;
}

Rect place_of(const TouchArea& area, const Arrangement& arrangement, TouchButton button) {
    const TouchPlace& place = arrangement[static_cast<std::size_t>(button)];
    return fitted(area, button, place.size, middle_of(area, place));
}

Rect fitted(const TouchArea& area, TouchButton button, std::uint8_t size, Vec2 wanted) {
    const Sizes& own = sizes_of(button);
    const Rect free = band(area);
    const Vec2 whole = button == weapons ? weapons_size(area) : Vec2{own.width, own.height};
    const float scale = static_cast<float>(std::clamp(size, own.least, own.most)) / 100;
    const Vec2 half{std::min(whole.x * scale, free.width) / 2, std::min(whole.y * scale, free.height) / 2};
    const Vec2 low = Vec2{free.left, free.top} + half;
    const Vec2 high = Vec2{free.left + free.width, free.top + free.height} - half;
    const Vec2 at = within(wanted, low, high);
    const auto rect = [&](Vec2 centre) { return Rect{centre.x - half.x, centre.y - half.y, 2 * half.x, 2 * half.y}; };

    const Vec2 zone{area.screen.x * middle_width / 2, area.screen.y * middle_height / 2};
    const Vec2 off = at - area.screen * 0.5f;
    if (std::abs(off.x) >= zone.x + half.x || std::abs(off.y) >= zone.y + half.y) return rect(at);

    // The nearest place beside the middle of the screen.
    const Vec2 centre = area.screen * 0.5f;
    const Vec2 beside[] = {{centre.x - zone.x - half.x, at.y},
                           {centre.x + zone.x + half.x, at.y},
                           {at.x, centre.y - zone.y - half.y},
                           {at.x, centre.y + zone.y + half.y}};
    std::optional<Vec2> best;
    for (const Vec2 one : beside) {
        const bool fits =
            one.x >= low.x - 0.01f && one.y >= low.y - 0.01f && one.x <= high.x + 0.01f && one.y <= high.y + 0.01f;
        if (fits && (!best || length(one - at) < length(*best - at))) best = one;
    }
    return rect(best.value_or(at));
}

TouchPlace place_at(const TouchArea& area, TouchButton button, std::uint8_t size, Vec2 wanted) {
    const Rect there = fitted(area, button, size, wanted), free = band(area);
    const auto along = [](float at, float begin, float length, float whole) {
        const auto counted = [](Anchor from, float distance) {
            return Along{from, static_cast<std::int16_t>(std::lround(distance))};
        };
        if (at < begin + length / 3) return counted(start, at - begin);
        if (at > begin + length * 2 / 3) return counted(end, begin + length - at);
        return counted(middle, at - whole / 2);
    };
    return {along(there.left + there.width / 2, free.left, free.width, area.screen.x),
            along(there.top + there.height / 2, free.top, free.height, area.screen.y), size};
}

std::uint8_t clamped_size(TouchButton button, int size) {
    const Sizes& own = sizes_of(button);
    return static_cast<std::uint8_t>(std::clamp(size, int{own.least}, int{own.most}));
}

}  // namespace qv_game
