#include "qv_show/menu/cards.hpp"

#include <algorithm>

namespace qv_show {

using namespace parts;

namespace {

constexpr std::size_t columns = 3;

void draw_card(Tree& tree, const CardsView& view, std::size_t number) {
    const auto& card = view.cards[number];
    tree.box(
        dressed({.width = units(390),
                 .height = units(176),
                 .padding = sides(12),
                 .border = sides(2),
                 .gap = 12,
                 .corner = 8},
                state(number == view.focus)),
        [&] {
            const Box picture{.width = units(124), .height = units(124), .shrink = 0, .self = Place::start, .corner = 8};
            if (card.picture) tree.picture(card.picture, white(1), picture);
            tree.box({.flow = Flow::column, .gap = 8, .grow = 1}, [&] {
                tree.box({.along = Place::between, .across = Place::baseline}, [&] {
                    tree.text(card.title, {.size = 19});
                    tree.text(std::to_string(number + 1), {.size = 15, .colour = blue});
                });
                tree.text(card.text, {.size = 13, .colour = {0.8f, 0.84f, 0.92f, 0.85f}, .leading = 3});
            });
        },
        id_of(Page::cards, number));
}

}  // namespace

void draw(Tree& tree, const CardsView& view) {
    tree.box({.width = all, .height = all, .along = Place::centre, .across = Place::centre, .pin = Pin{}}, [&] {
        tree.box(panel({.flow = Flow::column,
                        .padding = sides(18, 16),
                        .gap = 12,
                        .across = Place::centre,
                        .fill = dialog_fill}),
                 [&] {
                     tree.text(view.title, {.size = 26});
                     tree.box({.width = all, .height = units(4), .fill = white(0.1f), .corner = 2},
                              [&] { tree.box({.width = share(view.time_left), .fill = blue, .corner = 2}); });
                     for (std::size_t first = 0; first < view.cards.size(); first += columns)
                         tree.box({.gap = 12}, [&] {
                             for (std::size_t i = first; i < std::min(first + columns, view.cards.size()); ++i)
                                 draw_card(tree, view, i);
                         });
                     tree.text(view.hint, {.size = 14, .colour = dim});
                 });
    });
}

}  // namespace qv_show
