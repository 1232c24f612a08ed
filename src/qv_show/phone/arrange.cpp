#include "qv_show/phone/arrange.hpp"

#include <algorithm>

#include "qv_show/phone/hud.hpp"

namespace qv_show::phone {

namespace {

constexpr Vec2 menu{208, 226};  // about as large as it gets

// As close to the middle as the buttons allow.
Vec2 menu_place(const ArrangeView& view, Vec2 screen) {
    const Vec2 middle = (screen - menu) * 0.5f;
    const auto is_free = [&](Vec2 at) {
        return std::ranges::none_of(view.frames, [&](const ArrangeView::Frame& frame) {
            const Rect& there = frame.place;
            return there.left < at.x + menu.x && there.right() > at.x && there.top < at.y + menu.y &&
                   there.bottom() > at.y;
        });
    };
    for (float aside = 0; aside < middle.x; aside += 4)
        for (const Vec2 at : {middle - Vec2{aside, 0}, middle + Vec2{aside, 0}})
            if (is_free(at)) return at;
    return middle;
}

}  // namespace

void draw(const Kit& kit, const ArrangeView& view) {
    Tree& tree = kit.tree;
    const auto at = [](const Rect& place) {
        return Box{.width = units(place.width),
                   .height = units(place.height),
                   .along = Place::centre,
                   .across = Place::centre,
                   .pin = Pin{units(place.left), units(place.top)}};
    };
    tree.box({.pin = Pin{units(0), units(0), units(0), units(0)}, .fill = black(0.45f)});
    Box safe = at(view.safe);
    safe.border = sides(1);
    safe.edge = white(0.25f);
    safe.corner = 6;
    tree.box(safe);
    for (std::size_t i = 0; i < view.frames.size(); ++i) {
        const auto& frame = view.frames[i];
        draw_picture(tree, static_cast<TouchButton>(i), 0, frame.place, 0.9f);
        Box box = at(frame.place);
        box.border = sides(2);
        box.edge = frame.picked ? gold : white(0.6f);
        box.fill = frame.picked ? faded(gold, 0.22f) : white(0);
        box.corner = frame.round ? std::min(frame.place.width, frame.place.height) / 2 : 4;
        tree.box(box, [&] {
            tree.text(frame.label,
                      {.size = frame.place.width < 60 ? 10.0f : 12.0f, .align = Place::centre, .wraps = false});
        });
    }
    const Vec2 there = menu_place(view, tree.size());
    tree.box({.height = units(menu.y), .across = Place::centre, .pin = Pin{units(there.x), units(there.y)}}, [&] {
        tree.box(panel({.flow = Flow::column, .width = units(menu.x), .padding = sides(5), .gap = 4}), [&] {
            for (std::size_t i = 0; i < 4; ++i)
                tree.box({.gap = 4}, [&] {
                    for (const std::size_t number : {i, i + 4}) {
                        const auto& item = view.items[number];
                        const Style look = item.chosen     ? Style::chosen
                                           : !item.enabled ? Style::disabled
                                           : number == 7   ? Style::primary
                                                           : Style::normal;
                        Box box{.height = units(44), .basis = units(0), .padding = sides(4, 0), .grow = 1, .corner = 6};
                        button(kit, item.text, look, item.enabled ? id_of(Page::arrange, number) : 0, box, 13);
                    }
                });
            tree.text(view.hint, {.size = 11, .align = Place::centre, .leading = 2}, {.margin = {0, 2, 0, 0}});
        });
    });
}

}  // namespace qv_show::phone
