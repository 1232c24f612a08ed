#include "qv_show/phone/hud.hpp"

#include <algorithm>

#include "qv_base/table.hpp"
#include "qv_show/hud/pieces.hpp"
#include "qv_show/phone/icons.hpp"
#include "qv_show/phone/kit.hpp"

namespace qv_show::phone {

using namespace parts;

namespace {

constexpr float apart = 8;

Box at(const Rect& place) {
    return {.width = units(place.width),
            .height = units(place.height),
            .along = Place::centre,
            .across = Place::centre,
            .pin = Pin{units(place.left), units(place.top)}};
}

std::size_t number(TouchButton button) { return static_cast<std::size_t>(button); }

struct Painter {
    Tree& tree;
    const HudView& view;
    const ButtonsView& buttons;
    const HudImages& images;
    const float finger = 44 / buttons.unit;

    const std::optional<Rect>& place(TouchButton button) const { return buttons.places[number(button)]; }
    bool is_pressed(TouchButton button) const { return buttons.pressed[number(button)]; }

    void joystick() const {
        const auto& ring = place(TouchButton::joystick);
        if (!ring) return;
        const float side = std::min(ring->width, ring->height), knob = 0.45f * side;
        const Vec2 middle{ring->left + ring->width / 2, ring->top + ring->height / 2};
        Box base = at({middle.x - side / 2, middle.y - side / 2, side, side});
        base.border = sides(2);
        base.fill = white(0.05f);
        base.edge = white(0.3f);
        base.corner = side / 2;
        tree.box(base);
        const Vec2 there = middle + buttons.stick * (side / 2);
        Box held = at({there.x - knob / 2, there.y - knob / 2, knob, knob});
        held.fill = {0.7f, 0.85f, 1, is_pressed(TouchButton::joystick) ? 0.55f : 0.3f};
        held.corner = knob / 2;
        tree.box(held);
    }

    void ability() const {
        const auto& there = place(TouchButton::ability);
        if (!there || !view.ability) return;
        const AbilityView& what = *view.ability;
        const float foot = 0.16f * there->height;
        const Rect picture{there->left, there->top, there->width, there->height - foot};
        const bool ready = what.bar.share >= 1;
        draw_picture(tree, TouchButton::ability, buttons.ability, picture,
                     is_pressed(TouchButton::ability) ? 1
                     : ready                          ? 0.85f
                                                      : 0.45f);
        // Below it, a bar shows how soon it can be used, or how long it still works.
        const Vec4 colour = what.denied ? red : what.bar.colour;
        tree.box({.width = units(there->width - 8),
                  .height = units(5),
                  .pin = Pin{units(there->left + 4), units(there->top + there->height - 6)},
                  .fill = white(0.2f),
                  .corner = 2.5f},
                 [&] { tree.box({.width = share(what.bar.share), .height = all, .fill = colour, .corner = 2.5f}); });
    }

    void ultimate() const {
        const auto& there = place(TouchButton::ultimate);
        if (!there || !view.ultimate) return;
        Box key = at(*there);
        key.border = sides(3);
        key.fill = is_pressed(TouchButton::ultimate) ? white(1) : view.ultimate->colour;
        key.edge = white(1);
        key.corner = there->width / 2;
        tree.box(key, [&] {
            tree.text("★",
                      {.size = there->width / 2, .colour = {0.13f, 0.05f, 0.22f, 1}, .wraps = false, .shadow = {}});
        });
    }

    void grenade() const {
        const auto& there = place(TouchButton::grenade);
        if (!there || !view.weapons) return;
        constexpr Vec4 colour{1, 0.45f, 0.55f, 1};
        Box cell = at(*there);
        cell.flow = Flow::column;
        cell.gap = 1;
        cell.border = sides(2);
        cell.fill = {1, 0.24f, 0.4f, is_pressed(TouchButton::grenade) ? 0.4f : 0.14f};
        cell.edge = faded(colour, 0.7f);
        cell.corner = 6;
        tree.box(cell, [&] {
            tree.text("×" + std::to_string(view.weapons->grenades), {.size = 20, .colour = colour, .wraps = false});
            tree.text(buttons.grenade, {.size = 10, .colour = colour, .align = Place::centre, .leading = 1});
        });
    }

    // The weapons in cells of equal width; above them, the one in hand.
    void weapons() const {
        const auto& bar = place(TouchButton::weapons);
        if (!bar || !view.weapons) return;
        const WeaponsView& held = *view.weapons;
        constexpr float space = 4;
        const float cell = (bar->width - 7 * space) / 6, high = std::min(0.62f * cell, bar->height - 30 - 2 * space);
        Box box = at(*bar);
        box.flow = Flow::column;
        box.padding = sides(space);
        box.along = Place::between;
        box.fill = hud_fill;
        box.corner = 4;
        tree.box(box, [&] {
            tree.box({.width = all, .padding = sides(6, 0), .along = Place::between, .across = Place::centre}, [&] {
                tree.text(held.status.empty() ? held.name : held.status, {.size = 17, .wraps = false});
                if (!held.status.empty())
                    tree.box({.width = units(130), .height = units(6), .fill = white(0.2f)},
                             [&] { tree.box({.width = share(held.progress), .height = all, .fill = gold}); });
                tree.text(held.rounds, {.size = 22, .colour = held.empty ? red : ink, .wraps = false});
            });
            tree.box({.gap = space}, [&] {
                for (const WeaponSlot& slot : held.slots)
                    tree.box({.width = units(cell),
                              .height = units(high),
                              .border = sides(2),
                              .shrink = 0,
                              .along = Place::centre,
                              .across = Place::centre,
                              .fill = slot.in_hand ? faded(gold, 0.22f) : white(slot.carried ? 0.08f : 0),
                              .edge = slot.in_hand ? gold : white(slot.carried ? 0.35f : 0.12f),
                              .corner = 3},
                             [&] {
                                 const float wide = std::min(0.86f * cell, 1.9f * high);
                                 if (slot.picture)
                                     tree.picture(slot.picture, white(slot.carried ? 1 : 0.18f),
                                                  {.width = units(wide), .height = units(wide * 26 / 56)});
                             });
            });
        });
    }

    void map() const {
        const auto& there = place(TouchButton::map);
        if (!there || !view.map) return;
        constexpr float wide = 172, high = 201, inner = wide - 2 * 8;
        const Vec2 middle{there->left + there->width / 2, there->top + there->height / 2};
        const std::string& phase = view.map->phase;
        const bool one_line = engine::text::sans().width(phase, 18) <= inner;
        tree.box({.flow = Flow::column,
                  .width = units(wide),
                  .height = units(high),
                  .padding = sides(8, 6),
                  .gap = 4,
                  .along = Place::end,
                  .across = Place::centre,
                  .pin = Pin{units(middle.x - wide / 2), units(middle.y - high / 2)},
                  .fill = hud_fill,
                  .scale = there->width / wide},
                 [&] {
                     tree.text(phase, {.size = one_line ? 18.0f : 14.0f, .align = Place::centre, .wraps = !one_line});
                     hud::draw_map(tree, *view.map, images);
                 });
    }

    void key(const ButtonsView::Key& what, bool first) const {
        tree.box(
            {.height = units(finger),
             .min_width = units(1.2f * finger),
             .padding = sides(12, 0),
             .border = sides(2),
             .shrink = 0,
             .along = Place::centre,
             .across = Place::centre,
             .fill = first ? orange : Vec4{0.1f, 0.12f, 0.18f, 0.85f},
             .edge = white(first ? 0 : 0.25f),
             .corner = 10},
            [&] { tree.text(what.text, {.size = 18, .wraps = false}); }, id_of(Page::control, what.control));
    }
    void keys() const {
        if (buttons.keys.empty()) return;
        tree.box({.gap = 8, .shrink = 0}, [&] {
            for (const auto& one : buttons.keys) key(one, &one == &buttons.keys.front());
        });
    }

    // ---- texts

    struct Room {
        float from = 0, to = 0;
        float width() const { return std::max(to - from, 1.0f); }
    };

    // The room that the buttons leave between two heights of the picture, right of `from`.
    Room between(float from, float top, float bottom) const {
        const float middle = tree.size().x / 2;
        Room room{from, buttons.safe.right() - apart};
        for (std::size_t i = 0; i < buttons.places.size(); ++i) {
            const auto& there = buttons.places[i];
            if (!there || i == number(TouchButton::weapons) || there->top >= bottom || there->bottom() <= top) continue;
            if (there->left + there->width / 2 < middle)
                room.from = std::max(room.from, there->right() + apart);
            else
                room.to = std::min(room.to, there->left - apart);
        }
        return room;
    }
    // The part of it that is centred in the picture, if at least `enough` is left on either side.
    Room centred(Room room, float enough = 170) const {
        const float middle = tree.size().x / 2, half = std::min(middle - room.from, room.to - middle);
        return half < enough ? room : Room{middle - half, middle + half};
    }

    template <class Inside>
    void column(const Room& room, Pin pin, const Inside& inside) const {
        pin.left = units(room.from);
        tree.box({.flow = Flow::column, .width = units(room.width()), .gap = 6, .across = Place::centre, .pin = pin},
                 inside);
    }

    // The fighter's condition and the pause button. Returns where they end.
    Vec2 corner() const {
        constexpr float width = 230, frame = 16;
        float end = buttons.safe.left + apart;
        tree.box({.pin = Pin{units(end), units(apart)}}, [&] {
            if (view.bars) hud::draw_vitals(tree, view, width);
        });
        const std::size_t lines = view.statuses.size() + hud::has_standing(view);
        const float high = view.bars ? 91 + 24 * static_cast<float>(lines) : 0;
        if (view.bars) end += width + frame + apart;
        if (!buttons.pause) return {end, apart + high};
        tree.box(
            {.width = units(finger),
             .height = units(finger),
             .gap = 7,
             .along = Place::centre,
             .across = Place::centre,
             .pin = Pin{units(end), units(apart)},
             .fill = hud_fill,
             .corner = 10},
            [&] {
                for (int i = 0; i < 2; ++i)
                    tree.box({.width = units(7), .height = units(24), .fill = white(0.85f), .corner = 2});
            },
            id_of(Page::control, *buttons.pause));
        return {end + finger + apart, apart + high};
    }

    // Below the fighter's own health, next to the button that may be there.
    void others(float top) const {
        constexpr float wide = 230, names = 96;
        const float begin = top + 6, left = between(buttons.safe.left + apart, begin, begin + 100).from;
        tree.box(
            {.flow = Flow::column, .gap = 4, .across = Place::start, .pin = Pin{units(left), units(begin)}},
            [&] {
                hud::draw_frame_rate(tree, view.frame_rate);
                for (const MateView& mate : view.mates) hud::draw_mate(tree, mate, wide);
                // Only the newest: there is no room for more, and even less while a death is announced next to them.
                const std::size_t told = view.death ? 1 + view.death->fresh : 0;
                const std::size_t most = (view.mates.empty() ? 3 : 2) - told, count = view.feed.size();
                for (std::size_t i = count - std::min(most, count); i < count; ++i)
                    hud::draw_feed_line(tree, view.feed[i], names);
            },
            id_of(Page::hint, 1));
    }

    // Everything at the top is centred on one line: the middle of the picture, if the buttons leave enough room there.
    // Each part is as wide as the buttons next to it allow.
    void top(float from) const {
        constexpr float gap = 6, line_high = 30, note_high = 17, dark_high = 70, down_high = 120, lesson_high = 75;
        constexpr float enough = 110, narrow = 520;
        const std::string watching = view.faster.empty() ? view.watching : view.watching + " " + view.faster;
        const HudLine watched{watching};
        const HudLine* const lines[] = {view.banner ? &*view.banner : nullptr, view.alert ? &*view.alert : nullptr,
                                        view.returned ? &*view.returned : nullptr,
                                        watching.empty() ? nullptr : &watched};
        const auto high = [&](const HudLine& one) { return line_high + (one.note.empty() ? 0 : note_high); };
        float end = apart;
        for (const HudLine* one : lines)
            if (one) end += high(*one) + gap;
        if (view.dark) end += dark_high;
        if (view.down) end += down_high;
        Room room = between(from, 0, end + (view.lesson ? lesson_high : 0));
        // Then its keys are below the text.
        const bool high_lesson = view.lesson && room.width() < narrow;
        if (high_lesson) room = between(from, 0, end + 2 * lesson_high);
        if (!view.lesson) room = centred(room, enough);
        const float middle = (room.from + room.to) / 2, half = std::min(middle, tree.size().x - middle);

        float top = apart;
        const auto width = [&](float needed) {
            const Room there = between(from, top, top + needed);
            top += needed + gap;
            return 2 * std::min(middle - there.from, there.to - middle);
        };
        column({middle - half, middle + half}, {.top = units(apart)}, [&] {
            for (const HudLine* one : lines) {
                if (one == nullptr) continue;
                const float wide = width(high(*one));
                tree.box({.flow = Flow::column,
                          .max_width = units(wide),
                          .padding = sides(12, 4),
                          .border = sides(2),
                          .gap = 3,
                          .across = Place::centre,
                          .fill = hud_fill,
                          .edge = one->edge},
                         [&] {
                             hud::draw_fitted_text(tree, one->text, 18, one->colour, wide - 30);
                             if (one->note.empty()) return;
                             const float size = fitting_size(one->note, 14, wide - 30);
                             tree.text(one->note, {.size = size, .colour = gold, .wraps = false});
                         });
            }
            if (view.lesson) lesson(high_lesson ? Flow::column : Flow::row, room.width());
            if (view.dark || view.down) hud::draw_warnings(tree, view, width(view.down ? down_high : dark_high), 0.85f);
        });
    }

    // Texts at the bottom are above the weapons if those are in the middle, or if there is no room between the buttons.
    float foot_end() const {
        constexpr float enough = 340;
        const float end = tree.size().y - 16;
        const auto& bar = place(TouchButton::weapons);
        if (!bar || bar->top < tree.size().y / 2) return end;
        const float middle = tree.size().x / 2;
        const bool below = bar->left < middle && bar->right() > middle;
        return below || between(0, end - bar->height, end).width() < enough ? bar->top - apart : end;
    }

    // Why the player died, and the newest messages.
    void foot() const {
        constexpr std::size_t most = 3;
        const float middle = tree.size().y / 2, end = foot_end();
        const Room room = centred(between(buttons.safe.left + apart, middle + 30, end));
        const float words = std::min(room.width(), 540.0f);
        column(room, {.bottom = units(tree.size().y - end)}, [&] {
            const auto box = [&](float fade, const auto& inside) {
                tree.box({.flow = Flow::column,
                          .max_width = all,
                          .padding = sides(10, 4),
                          .gap = 4,
                          .across = Place::centre,
                          .fill = faded(hud_fill, fade)},
                         inside);
            };
            const auto put = [&](std::string_view text, float size, Vec4 colour) {
                hud::draw_fitted_text(tree, text, size, colour, words - 20);
            };
            const auto message = [&](std::string_view text, float fade, Vec4 colour) {
                box(fade, [&] { put(text, 17, faded(colour, fade)); });
            };
            constexpr Vec4 blood{1, 0.3f, 0.25f, 1};
            const bool fresh = view.death && view.death->fresh;
            if (view.death && !fresh) message(view.death->why, 1, blood);
            if (fresh || !view.respawn.empty())
                box(1, [&] {
                    if (fresh) {
                        put(view.death->why, 28, blood);
                        put(view.death->place, 20, ink);
                    }
                    put(view.respawn, view.watching.empty() ? 34 : 22, gold);
                });
            const bool denied = view.ability && view.ability->denied;
            const std::size_t others = denied + !view.hint.empty() + !view.advice.empty() + view.kill.has_value();
            const std::size_t room_for = most - std::min(others, most), count = view.notices.size();
            if (view.kill) {
                FeedLine kill = *view.kill;
                kill.words.clear();
                hud::draw_feed_line(tree, kill, std::clamp((words - 130) / 2, 40.0f, 130.0f));
            }
            for (std::size_t i = count - std::min(room_for, count); i < count; ++i)
                message(view.notices[i].text, view.notices[i].fade, ink);
            if (!view.advice.empty()) message(view.advice, 1, ink);
            if (denied) message(view.ability->bar.text, 1, red);
            if (!view.hint.empty()) message(view.hint, 1, dim);
            if (!view.lesson) keys();
        });
    }

    void lesson(Flow flow, float width) const {
        tree.box({.flow = flow,
                  .max_width = units(width),
                  .padding = sides(12, 6),
                  .border = sides(2),
                  .gap = 10,
                  .across = Place::centre,
                  .fill = hud::lesson_fill(*view.lesson),
                  .edge = view.lesson->line.edge},
                 [&] {
                     tree.text(view.lesson->line.text, {.size = 16, .colour = view.lesson->line.colour, .leading = 2});
                     keys();
                 });
    }

    // Next to the rooms, which are seen from above at that time.
    void board() const {
        tree.box({.pin = Pin{units(buttons.safe.left + apart), units(apart)}},
                 [&] { hud::draw_board(tree, *view.board); });
    }

    // The table on the right, or below on an upright phone; next to it, how the match ended and what comes next.
    void result() const {
        const ResultView& end = *view.result;
        const bool upright = tree.size().x < tree.size().y;
        const Box told{.flow = Flow::column,
                       .basis = units(0),
                       .gap = 12,
                       .grow = 1,
                       .along = Place::centre,
                       .across = Place::centre};
        constexpr Vec4 cyan{0.55f, 0.9f, 1, 1}, amber{1, 0.55f, 0.1f, 1};
        const Box whole{.flow = upright ? Flow::column : Flow::row,
                        .padding = sides(buttons.safe.left + 12, 8),
                        .gap = 20,
                        .across = Place::centre,
                        .pin = Pin{units(0), units(0), units(0), units(0)},
                        .fill = black(0.6f * end.table)};
        tree.box(whole, [&] {
            tree.box(told, [&] {
                const auto line = [&](const std::string& text, float size, Vec4 colour) {
                    if (!text.empty())
                        tree.text(text, {.size = size, .colour = colour, .align = Place::centre, .leading = 4});
                };
                line(end.title.text, 40, end.title.colour);
                line(end.subtitle, 18, cyan);
                line(end.death, 15, {1, 0.3f, 0.25f, 1});
                line(end.place, 15, white(1));
                line(end.headshots, 16, amber);
                tree.box({.flow = Flow::column, .margin = sides(0, 8), .gap = 12}, [&] {
                    for (const auto& one : buttons.keys) key(one, &one == &buttons.keys.front());
                });
                line(end.tag, 13, {0.85f, 0.88f, 0.95f, 0.55f});
            });
            if (end.table == 0)
                tree.box({.basis = units(0), .grow = 1});
            else if (!end.board.rows.empty())
                tree.box(panel({.flow = Flow::column, .padding = sides(10, 8), .shrink = 0}),
                         [&] { hud::draw_rows(tree, end.board, 14, end.board.rows.size() > 16 ? 1.5f : 4); });
        });
    }
};

}  // namespace

void draw_picture(Tree& tree, TouchButton button, std::size_t ability, const Rect& place, float alpha) {
    constexpr qv_base::Table<TouchButton, int> actions{{-1, -1, -1, 0, 1, 2, 3, 4, -1, -1, -1, -1, -1, 5, 6}};
    const Icons& all_icons = icons();
    const int action = actions[button];
    const bool fires = button == TouchButton::fire || button == TouchButton::left_fire;
    if (action < 0 && !fires && button != TouchButton::ability) return;
    const auto& picture = fires         ? all_icons.fire
                          : action >= 0 ? all_icons.actions[static_cast<std::size_t>(action)]
                                        : all_icons.abilities[ability];
    tree.picture(picture, white(alpha), at(place));
}

void draw(Tree& tree, const HudView& view, const ButtonsView& buttons, const HudImages& images) {
    const Painter painter{tree, view, buttons, images};
    if (view.result) return painter.result();
    hud::draw_tags(tree, view);
    hud::draw_mates(tree, view, images);
    hud::draw_screen_effects(tree, view, images);
    hud::draw_aim(tree, view, images);
    painter.joystick();
    for (std::size_t i = 0; i < touch_button_count; ++i) {
        const auto button = static_cast<TouchButton>(i);
        if (buttons.places[i] && button != TouchButton::ability)
            draw_picture(tree, button, 0, *buttons.places[i], buttons.pressed[i] ? 0.95f : 0.5f);
    }
    painter.ability();
    painter.ultimate();
    painter.grenade();
    painter.weapons();
    painter.map();
    if (view.board) return painter.board();
    const Vec2 corner = painter.corner();
    painter.others(corner.y);
    painter.top(corner.x);
    painter.foot();
}

}  // namespace qv_show::phone
