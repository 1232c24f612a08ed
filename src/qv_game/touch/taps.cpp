#include "qv_game/touch/taps.hpp"

#include <algorithm>
#include <cmath>

namespace qv_game {

namespace {

using engine::ui::Tree;
using enum Touch::Stage;

constexpr float slip = 10;  // units that a finger may move and still tap
constexpr float slowest = 20, friction = 4;

float share_at(const Tree& tree, Id id, Vec2 at) {
    const auto place = tree.where(id);
    return place ? std::clamp((at.x - place->left) / std::max(place->width, 1.0f), 0.0f, 1.0f) : 0;
}

Scroll* list_of(Taps& taps, Id id) {
    const auto found = std::ranges::find(taps.lists, id, &Scroll::list);
    return found == taps.lists.end() ? nullptr : &*found;
}

// The list that the finger is over, if it can be scrolled.
Id list_under(const Taps& taps, const Tree& tree, Vec2 at) {
    for (const Scroll& list : taps.lists)
        if (const auto place = tree.where(list.list); list.most > 0 && place && place->holds(at)) return list.list;
    return 0;
}

// A slider is dragged sideways, a list up and down.
void move(Taps& taps, Vec2 at, const Tree& tree, bool on_slider) {
    const float way = (taps.at.y - at.y) / tree.unit();
    taps.at = at;
    const Vec2 off = at - taps.began;
    if (taps.on && !taps.drags_slider && length(off) > slip * tree.unit()) {
        taps.drags_slider = on_slider && std::abs(off.x) > std::abs(off.y);
        if (!taps.drags_slider) taps.list = list_under(taps, tree, taps.began);
        if (taps.list) taps.on = 0;
    }
    if (Scroll* list = list_of(taps, taps.list)) list->offset = std::clamp(list->offset + way, 0.0f, list->most);
}

void glide(Scroll& list, float seconds) {
    seconds = std::min(seconds, 0.1f);
    list.offset = std::clamp(list.offset + list.speed * seconds, 0.0f, list.most);
    list.speed *= std::exp(-friction * seconds);
    if (list.offset == 0 || list.offset == list.most || std::abs(list.speed) < slowest) list.speed = 0;
}

}  // namespace

Id Taps::pressed(const Tree& tree) const { return finger && on && tree.under(at) == on ? on : 0; }

std::vector<Tap> follow(Taps& taps, std::span<const Touch> touches, const Tree& tree, float seconds,
                        bool (*is_slider)(Id)) {
    std::vector<Tap> told;
    if (taps.finger) taps.held += seconds;
    float way = 0;  // of a list, in this frame
    for (const Touch& touch : touches) {
        if (touch.stage == began && taps.finger.value_or(touch.finger) == touch.finger) {
            taps.finger = touch.finger;
            taps.began = taps.at = touch.position;
            taps.on = tree.under(touch.position);
            taps.list = 0;
            taps.drags_slider = false;
            taps.held = 0;
            if (Scroll* list = list_of(taps, list_under(taps, tree, taps.at))) list->speed = 0;
        }
        if (taps.finger != touch.finger) continue;
        const Scroll* moved = list_of(taps, taps.list);
        const float before = moved ? moved->offset : 0;
        move(taps, touch.position, tree, is_slider(taps.on));
        if (moved) way += moved->offset - before;
        const bool gone = touch.stage == ended || touch.stage == cancelled;
        const bool stayed = !taps.list && tree.under(taps.at) == taps.on;
        if (taps.drags_slider || (touch.stage == ended && stayed))
            told.push_back({taps.on, share_at(tree, taps.on, taps.at), true, taps.held});
        if (gone) taps.let_go();
    }
    if (taps.finger && taps.on && !taps.drags_slider) told.push_back({.on = taps.on, .held = taps.held});
    for (Scroll& list : taps.lists) {
        if (taps.list == list.list && (taps.finger || way != 0))
            list.speed = std::lerp(list.speed, way / std::max(seconds, 0.004f), 0.5f);
        if (!taps.finger || taps.list != list.list) glide(list, seconds);
    }
    return told;
}

void measure(std::vector<Scroll>& lists, const Tree& tree) {
    for (Scroll& list : lists) {
        const auto place = tree.where(list.list);
        list.shown = place ? place->height / tree.unit() : 0;
        list.most = tree.overflow(list.list);
        list.offset = std::clamp(list.offset, 0.0f, list.most);
    }
}

}  // namespace qv_game
