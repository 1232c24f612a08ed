#include "qv_show/menu/cards.hpp"

#include <algorithm>

namespace qv_show {

using namespace parts;

namespace {

constexpr std::size_t columns = 3;
constexpr float card_width = 392, card_height = 196, space = 12, edge = 18, above = 66, below = 34;

// `s` scales all sizes, so that all cards fit on the screen at once.
void draw_card(Tree& tree, const CardsView& view, std::size_t number, float s) {
    const auto& card = view.cards[number];
    const float strength = card.useless ? 0.35f : 1;
    const std::size_t row = number / columns, column = number % columns;
    const auto missing = static_cast<float>(columns - std::min(view.cards.size() - row * columns, columns));
    const float left = edge + static_cast<float>(column) * (card_width + space) + missing * (card_width + space) / 2;
    const float top = above + static_cast<float>(row) * (card_height + space);
    tree.box(
        styled({.width = units(card_width * s),
                .height = units(card_height * s),
                .padding = sides(8 * s),
                .border = sides(2),
                .gap = 12 * s,
                .pin = Pin{units(left * s), units(top * s)},
                .corner = 9 * s},
               card.useless ? State::disabled : state(number == view.focus)),
        [&] {
            const Box picture{.width = units(176 * s), .height = units(176 * s), .shrink = 0, .corner = 6 * s};
            if (card.picture)
                tree.picture(card.picture, white(strength), picture);
            else
                tree.box(picture);
            tree.box({.flow = Flow::column, .gap = 5 * s, .grow = 1}, [&] {
                tree.box({.gap = 6 * s, .along = Place::between}, [&] {
                    tree.text(card.title, {.size = fitting_size(card.title, 19 * s, 152 * s),
                                           .colour = faded(blue, strength),
                                           .wraps = false});
                    if (view.numbered)
                        tree.text(std::to_string(number + 1), {.size = 19 * s, .colour = faded(gold, strength)},
                                  {.shrink = 0});
                });
                tree.text(card.point, {.size = 16 * s, .leading = 2});  // this line alone is enough to choose by
                tree.text(card.text, {.size = 11.5f * s, .colour = faded(dim, strength), .leading = 2});
            });
            if (view.time_left && number == view.focus)
                tree.box({.height = units(6 * s),
                          .pin = Pin{.left = units(0), .right = units(0), .bottom = units(0)},
                          .fill = white(0.15f),
                          .corner = 3 * s},
                         [&] { tree.box({.width = share(*view.time_left), .fill = blue, .corner = 3 * s}); });
        },
        id_of(Page::cards, number));
}

}  // namespace

void draw(Tree& tree, const CardsView& view) {
    const std::size_t rows = (view.cards.size() + columns - 1) / columns;
    const float width = columns * (card_width + space) - space + 2 * edge;
    const float height = above + static_cast<float>(rows) * (card_height + space) + below;
    const float s = std::min({1.0f, (tree.size().x - 16) / width, (tree.size().y - 16) / height});
    tree.box({.width = all, .height = all, .along = Place::centre, .across = Place::centre, .pin = Pin{}}, [&] {
        tree.box(panel({.flow = Flow::column,
                        .width = units(width * s),
                        .height = units(height * s),
                        .padding = sides(edge * s, 14 * s),
                        .gap = 8 * s,
                        .across = Place::centre}),
                 [&] {
                     tree.text(view.title, {.size = 30 * s});
                     tree.box({.width = all, .height = units(4), .fill = white(0.1f), .corner = 2}, [&] {
                         if (view.time_left) tree.box({.width = share(*view.time_left), .fill = blue, .corner = 2});
                     });
                     for (std::size_t i = 0; i < view.cards.size(); ++i) draw_card(tree, view, i, s);
                     tree.box({.grow = 1});
                     tree.text(view.hint, {.size = 14 * s, .colour = ink});
                 });
    });
}

}  // namespace qv_show
