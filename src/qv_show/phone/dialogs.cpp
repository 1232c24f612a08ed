#include <algorithm>
#include <utility>

#include "qv_show/phone/pages.hpp"

namespace qv_show::phone {

namespace {

template <class Inside>
void dialog(const Kit& kit, std::string_view title, std::string_view note, float width, const Inside& inside) {
    kit.tree.box({.along = Place::centre,
                  .across = Place::centre,
                  .pin = Pin{units(0), units(0), units(0), units(0)},
                  .fill = black(0.5f)},
                 [&] {
                     kit.tree.box(panel({.flow = Flow::column,
                                         .width = units(width),
                                         .max_width = share(0.94f),
                                         .padding = sides(20, 16),
                                         .gap = 10}),
                                  [&] {
                                      kit.tree.text(title, {.size = 22, .align = Place::centre, .leading = 2});
                                      if (!note.empty())
                                          kit.tree.text(
                                              note, {.size = 13, .colour = dim, .align = Place::centre, .leading = 3},
                                              {.margin = {0, 0, 0, 4}});
                                      inside();
                                  });
                 });
}

}  // namespace

void draw(const Kit& kit, const PauseView& view) {
    dialog(kit, view.title, view.note, 340, [&] {
        for (std::size_t i = 0; i < view.items.size(); ++i)
            button(kit, view.items[i], i == 0 ? Style::primary : Style::normal, id_of(Page::pause, i), {}, 18);
        if (!view.leaving.empty()) kit.tree.text(view.leaving, {.size = 13, .colour = dim, .align = Place::centre});
    });
}

void draw(const Kit& kit, const ExitView& view) {
    dialog(kit, view.title, view.note, 360, [&] {
        kit.tree.box({.gap = 12}, [&] {
            for (std::size_t i = 0; i < view.items.size(); ++i)
                button(kit, view.items[i], i == 1 ? Style::primary : Style::normal, id_of(Page::exit_question, i),
                       {.basis = units(0), .grow = 1}, 18);
        });
    });
}

// ---- in a match

namespace {

struct CardSize {
    std::size_t columns = 3;
    float width = 0, letters = 16;
    bool whole = true;  // with the full text about the ability, not only what it is for

    float picture() const { return 3.2f * letters; }
};

// Of all rows together, each as high as its longest card.
float height_of(const CardsView& view, const CardSize& size) {
    const engine::text::Font& font = engine::text::sans();
    const float inner = size.width - 2 * (8 + 1.5f), letters = size.letters;
    const auto lines = [&](const std::string& text, float height, float width) {
        return font.extent(text, height, width).y / height * (height + 2);
    };
    float height = 0, longest = 0;
    for (std::size_t i = 0; i < view.cards.size(); ++i) {
        const auto& card = view.cards[i];
        const float name = lines(card.title, 1.3f * letters, inner - size.picture() - 8);
        const float text =
            lines(card.point, 1.1f * letters, inner) + (size.whole ? 5 + lines(card.text, 0.9f * letters, inner) : 0);
        longest = std::max(longest, std::max(name, size.picture()) + text + 26);
        if (i % size.columns != size.columns - 1 && i + 1 < view.cards.size()) continue;
        height += std::exchange(longest, 0) + gap;
    }
    return height;
}

// There is little time to choose, so all cards are shown at once. If they don't fit, they leave out their full texts.
CardSize card_size(const CardsView& view, Vec2 picture) {
    constexpr float least = 10.5f;
    CardSize size{.columns = picture.x > 780 ? 4u : 3u};
    size.width = (picture.x - 2 * 6 - gap) / static_cast<float>(size.columns) - gap;
    const float best = std::clamp(size.width / 16, least, 17.0f), room = picture.y - 112;
    for (size.whole = true;; size.whole = false) {
        for (size.letters = best; size.letters >= least; size.letters -= 0.5f)
            if (height_of(view, size) <= room) return size;
        if (!size.whole) break;
    }
    size.letters = least;
    size.width -= 9 / static_cast<float>(size.columns);  // it scrolls, with a thumb beside it
    return size;
}

}  // namespace

void draw(const Kit& kit, const CardsView& view) {
    Tree& tree = kit.tree;
    const CardSize size = card_size(view, kit.size());
    const auto card = [&](std::size_t number) {
        const auto& shown = view.cards[number];
        const Id id = id_of(Page::cards, number);
        const bool marked = number == view.focus;
        const float strength = shown.useless ? 0.35f : 1;
        Box box =
            styled(kit, {.flow = Flow::column, .width = units(size.width), .padding = sides(8), .gap = 5, .shrink = 0},
                   shown.useless ? Style::disabled
                   : marked      ? Style::chosen
                                 : Style::normal,
                   id);
        tree.box(
            box,
            [&] {
                tree.box({.gap = 8, .across = Place::centre}, [&] {
                    if (shown.picture)
                        tree.picture(shown.picture, white(strength),
                                     {.width = units(size.picture()),
                                      .height = units(size.picture()),
                                      .shrink = 0,
                                      .corner = 6});
                    tree.text(shown.title,
                              {.size = 1.3f * size.letters, .colour = faded(blue, strength), .leading = 1});
                });
                tree.text(shown.point, {.size = 1.1f * size.letters, .leading = 2});
                if (size.whole)
                    tree.text(shown.text, {.size = 0.9f * size.letters, .colour = faded(dim, strength), .leading = 2});
            },
            id);
    };
    page(kit, [&] {
        tree.box({.grow = 1});
        tree.box(panel({.flow = Flow::column, .min_height = units(0), .padding = sides(gap), .gap = gap}), [&] {
            tree.box({.along = Place::between, .across = Place::baseline}, [&] {
                tree.text(view.title, {.size = 18});
                tree.text(view.hint, {.size = 13, .colour = dim}, {.shrink = 0});
            });
            tree.box({.height = units(5), .shrink = 0, .fill = white(0.1f), .corner = 2.5f}, [&] {
                if (view.time_left)
                    tree.box({.width = share(*view.time_left), .height = all, .fill = blue, .corner = 2.5f});
            });
            scroll(kit, id_of(Page::list, 0), {.gap = gap}, [&] {
                for (std::size_t first = 0; first < view.cards.size(); first += size.columns)
                    tree.box({.gap = gap, .shrink = 0}, [&] {
                        for (std::size_t i = first; i < std::min(first + size.columns, view.cards.size()); ++i) card(i);
                    });
            });
        });
        tree.box({.grow = 1});
    });
}

namespace {

void arrow(const Kit& kit, const TurnsView& view, std::size_t number, std::string_view sign, float width,
           float height) {
    const auto& what = view.arrows[number];
    const Id id = id_of(Page::turns, number);
    const Style look = static_cast<int>(number) == view.focus ? Style::chosen : Style::normal;
    kit.tree.box(
        styled(kit,
               {.flow = Flow::column,
                .width = units(width),
                .height = units(height),
                .gap = 2,
                .shrink = 0,
                .along = Place::centre,
                .across = Place::centre,
                .corner = 6},
               look, id),
        [&] {
            kit.tree.text(sign, {.size = 16, .colour = what.colour, .wraps = false});
            if (!what.note.empty()) kit.tree.text(what.note, {.size = 10, .colour = what.colour, .wraps = false});
        },
        id);
}

}  // namespace

void draw(const Kit& kit, const TurnsView& view) {
    if (view.arrows.empty()) return;  // there is no match yet
    Tree& tree = kit.tree;
    const auto size = static_cast<std::size_t>(view.size);
    const float cell =
        std::max(std::min(64.0f, (kit.size().y - 2 * (row + 16 + turns_rim)) / static_cast<float>(size)), row);
    const auto across = [&](std::size_t sign, std::string_view picture) {
        tree.box({.padding = {row + 3 + turns_rim, 0, 0, 0}, .shrink = 0}, [&] {
            for (std::size_t i = 0; i < size; ++i) arrow(kit, view, 2 * i + sign, picture, cell, row);
        });
    };
    const auto beside = [&](std::size_t sign, std::string_view picture) {
        tree.box({.flow = Flow::column, .padding = {0, turns_rim, 0, 0}, .shrink = 0}, [&] {
            for (std::size_t i = 0; i < size; ++i) arrow(kit, view, 2 * (size + i) + sign, picture, row, cell);
        });
    };
    tree.box({.along = Place::centre, .across = Place::centre, .pin = Pin{units(0), units(0), units(0), units(0)}},
             [&] {
                 tree.box(
                     panel({.max_width = share(0.96f), .padding = sides(12, 6), .gap = 16, .across = Place::centre}),
                     [&] {
                         tree.box({.flow = Flow::column, .gap = 3, .shrink = 0}, [&] {
                             across(1, "▲");
                             tree.box({.gap = 3, .shrink = 0}, [&] {
                                 beside(0, "◀");
                                 draw_face(tree, view, cell);
                                 beside(1, "▶");
                             });
                             across(0, "▼");
                         });
                         tree.box({.flow = Flow::column, .width = units(300), .gap = 6}, [&] {
                             tree.text(view.title, {.size = 16, .leading = 2});
                             tree.text(view.header, {.size = 12, .colour = dim, .leading = 2});
                             for (std::size_t i = 0; i < size; ++i)
                                 tree.box({.gap = 6, .shrink = 0, .across = Place::centre}, [&] {
                                     arrow(kit, view, 2 * (2 * size + i), "↺", row + 8, row);
                                     tree.text(view.layers[i], {.size = 13, .align = Place::centre, .leading = 1},
                                               {.basis = units(0), .grow = 1});
                                     arrow(kit, view, 2 * (2 * size + i) + 1, "↻", row + 8, row);
                                 });
                             tree.text(view.line, {.size = 12, .leading = 2}, {.min_height = units(40)});
                             tree.text(view.hint, {.size = 11, .colour = dim, .leading = 2});
                         });
                     },
                     id_of(Page::turns, view.arrows.size()));
             });
}

}  // namespace qv_show::phone
