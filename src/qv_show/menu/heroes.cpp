#include "qv_show/menu/heroes.hpp"

#include <algorithm>

namespace qv_show {

using namespace parts;

namespace {

void draw_cell(Tree& tree, const HeroesView& view, std::size_t race) {
    const auto& cell = view.races[race];
    tree.box(
        styled({.flow = Flow::column,
                .min_width = units(0),
                .basis = units(0),
                .padding = sides(2, 6),
                .border = sides(2),
                .gap = 6,
                .grow = 1,
                .across = Place::centre,
                .corner = 8},
               race == view.chosen ? State::chosen : State::idle),
        [&] {
            Box picture{.width = units(64), .height = units(64), .corner = 6};
            if (cell.avatar) {
                tree.picture(cell.avatar, white(cell.plays ? 1 : 0.35f), picture);
            } else {
                picture.fill = faded(cell.colour, cell.plays ? 0.35f : 0.12f);
                tree.box(picture, [] {});
            }
            constexpr float room = 100;  // leaves some to the edges
            tree.text(cell.name, {.size = fitting_size(cell.name, 12, room),
                                  .colour = cell.plays ? ink : faint,
                                  .align = Place::centre,
                                  .wraps = false});
        },
        id_of(Page::heroes, race));
}

void draw_looks(Tree& tree, const HeroesView& view) {
    tree.text(view.looks_title, {.size = 26});
    for (std::size_t i = 0; i < view.slots.size(); ++i)
        tree.box(
            styled({.height = units(48),
                    .padding = sides(12, 0),
                    .border = sides(2),
                    .gap = 10,
                    .along = Place::between,
                    .across = Place::centre,
                    .corner = 6},
                   state(i == view.slot)),
            [&] {
                tree.text(view.slots[i].slot, {.size = 18});
                tree.box({.gap = 8, .across = Place::centre}, [&] {
                    chip(tree, "◀", State::idle, id_of(Page::heroes, hero_slot + i, 1), 30);
                    tree.text(view.slots[i].variant, {.size = 18, .align = Place::centre}, {.min_width = units(120)});
                    chip(tree, "▶", State::idle, id_of(Page::heroes, hero_slot + i, 2), 30);
                });
            },
            id_of(Page::heroes, hero_slot + i));
}

void draw_hero(Tree& tree, const HeroesView& view) {
    tree.box({.flow = Flow::column, .gap = 4}, [&] {
        tree.text(view.name, {.size = 40, .colour = view.races[view.chosen].colour});
        tree.text(view.team, {.size = 15, .colour = dim});
    });
    tree.text(view.about, {.size = 15, .leading = 5});
    for (const auto& [heading, words] : view.facts)
        tree.box({.flow = Flow::column, .gap = 5}, [&] {
            tree.text(heading, {.size = 13, .colour = blue});
            tree.text(words, {.size = 15, .leading = 5});
        });
}

}  // namespace

void draw(Tree& tree, const HeroesView& view) {
    const float foot = hint_height + 12;
    tree.box({.width = units(0), .pin = Pin{.left = units(300), .top = units(316), .bottom = units(44)}},
             id_of(Page::stage, hero_place));
    tree.box({.pin = Pin{.left = units(480), .top = units(330), .right = units(480), .bottom = units(60)}},
             id_of(Page::stage, cube_place));
    tree.box({.flow = Flow::column,
              .padding = {48, 28, 48, 0},
              .gap = 14,
              .pin = Pin{units(0), units(0), units(0), units(foot)}},
             [&] {
                 header(tree, view.back, State::idle, id_of(Page::heroes, hero_back), view.title, view.subtitle);
                 tree.box({.gap = 16, .grow = 1}, [&] {
                     tree.box(panel({.flow = Flow::column,
                                     .min_width = units(0),
                                     .basis = units(0),
                                     .padding = sides(14),
                                     .gap = 10,
                                     .grow = 1.8f,
                                     .self = Place::start}),
                              [&] {
                                  for (std::size_t row = 0; row < 2; ++row)
                                      tree.box({.gap = 10}, [&] {
                                          for (std::size_t i = 0; i < view.races.size() / 2; ++i)
                                              draw_cell(tree, view, row * view.races.size() / 2 + i);
                                      });
                              });
                     tree.box(panel({.flow = Flow::column,
                                     .min_width = units(0),
                                     .basis = units(0),
                                     .padding = sides(22, 18),
                                     .gap = 16,
                                     .grow = 1}),
                              [&] {
                                  const bool dressing = !view.slots.empty();
                                  dressing ? draw_looks(tree, view) : draw_hero(tree, view);
                                  tree.box({.grow = 1});
                                  if (!view.races[view.chosen].plays) note(tree, view.not_played, {}, red);
                                  tree.box({.gap = 12}, [&] {
                                      const Box half{.height = units(52),
                                                     .min_width = units(0),
                                                     .basis = units(0),
                                                     .grow = 1,
                                                     .along = Place::centre};
                                      if (dressing) {
                                          button(tree, view.done, State::idle, id_of(Page::heroes, hero_looks), half);
                                          return tree.box(half);  // a double click must not start a fight
                                      }
                                      button(tree, view.looks, view.has_looks ? State::idle : State::disabled,
                                             id_of(Page::heroes, hero_looks), half);
                                      Box start = half;
                                      start.border = sides(2);
                                      start.across = Place::centre;
                                      start.fill = orange;
                                      start.corner = 6;
                                      tree.box(
                                          start, [&] { tree.text(view.fight, {.size = 24}); },
                                          id_of(Page::heroes, hero_fight));
                                  });
                              });
                 });
             });
    hint_bar(tree, view.hint);
}

namespace {

void draw_abilities(Tree& tree, const ChaptersView& view) {
    constexpr float picture = 60;
    tree.box(
        panel(
            {.flow = Flow::column, .padding = sides(18, 14), .gap = 10, .pin = Pin{units(704), units(36), units(48)}}),
        [&] {
            tree.text(view.abilities_title, {.size = 19});
            for (const CardsView::Card& card : view.abilities)
                tree.box({.gap = 12}, [&] {
                    const Box place{.width = units(picture), .height = units(picture), .shrink = 0, .corner = 6};
                    card.picture ? tree.picture(card.picture, white(1), place) : tree.box(place);
                    tree.box({.flow = Flow::column, .basis = units(0), .gap = 4, .grow = 1}, [&] {
                        tree.text(card.title, {.size = 15});
                        tree.text(card.text, {.size = 12, .colour = {0.8f, 0.84f, 0.92f, 0.8f}, .leading = 2});
                    });
                });
        });
}

}  // namespace

void draw(Tree& tree, const ChaptersView& view) {
    tree.box({.width = units(600), .pin = Pin{.left = units(68), .top = share(0.5f), .bottom = units(50)}},
             id_of(Page::stage, cube_place));
    tree.box(panel({.flow = Flow::column,
                    .width = units(640),
                    .padding = sides(24, 18),
                    .gap = 8,
                    .pin = Pin{units(48), units(36)}}),
             [&] {
                 header(tree, view.back, State::idle, id_of(Page::chapters, view.rows.size()), view.title,
                        view.subtitle);
                 for (std::size_t i = 0; i < view.rows.size(); ++i)
                     tree.box(
                         styled({.height = units(i == 0 ? 56.0f : 48.0f),
                                 .padding = sides(18, 0),
                                 .margin = {0, i < 2 ? 6.0f : 0.0f, 0, 0},
                                 .border = sides(2),
                                 .along = Place::between,
                                 .across = Place::centre,
                                 .corner = 7},
                                state(i == view.focus)),
                         [&] {
                             tree.text(view.rows[i].name, {.size = 21});
                             tree.box({.gap = 10, .across = Place::centre}, [&] {
                                 tree.text(view.rows[i].note, {.size = 14, .colour = dim});
                                 if (view.rows[i].done)
                                     tree.text("✓", {.size = 16, .colour = {0.45f, 0.92f, 0.52f, 1}});
                             });
                         },
                         id_of(Page::chapters, i));
                 tree.text(view.keys, {.size = 14, .colour = dim, .leading = 5}, {.margin = {2, 12, 2, 0}});
             });
    draw_abilities(tree, view);
    hint_bar(tree, view.hint);
}

}  // namespace qv_show
