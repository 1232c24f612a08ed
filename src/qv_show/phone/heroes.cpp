#include <algorithm>

#include "qv_show/phone/pages.hpp"

namespace qv_show::phone {

namespace {

constexpr std::size_t columns = 3;

// Whether there is room for the hero himself next to his description.
bool is_broad(const Kit& kit) { return kit.size().x > 760; }
// The width of what is next to the races, relative to theirs.
float beside_races(const Kit& kit) { return is_broad(kit) ? 1.5f : 1.1f; }

void cell(const Kit& kit, const HeroesView& view, std::size_t number) {
    const float wide = (kit.size().x - 2 * 4 - gap) / (1 + beside_races(kit)) / columns - 6;
    const float high = (kit.size().y - 2 * 4 - row - gap) / 4 - 34;
    const float side = std::min(std::clamp(high, 40.0f, 110.0f), std::max(wide - 12, 0.0f));
    const auto& race = view.races[number];
    const Id id = id_of(Page::heroes, number);
    Tree& tree = kit.tree;
    tree.box(
        styled(kit,
               {.flow = Flow::column,
                .basis = units(0),
                .padding = sides(3),
                .gap = 3,
                .grow = 1,
                .along = Place::centre,
                .across = Place::centre},
               style(number == view.chosen), id),
        [&] {
            const Box picture{.width = units(side), .height = units(side), .corner = 6};
            if (race.avatar)
                tree.picture(race.avatar, white(race.plays ? 1 : 0.35f), picture);
            else
                tree.box({.width = units(side),
                          .height = units(side),
                          .fill = faded(race.colour, race.plays ? 0.35f : 0.12f),
                          .corner = 6});
            tree.text(
                race.name,
                {.size = fitting_size(race.name, 12, wide - 12), .colour = race.plays ? ink : faint, .wraps = false});
        },
        id);
}

// Next to the hero, who shows at once what was chosen.
void looks(const Kit& kit, const HeroesView& view) {
    Tree& tree = kit.tree;
    tree.box({.min_height = units(0), .basis = units(0), .gap = gap, .grow = beside_races(kit)}, [&] {
        tree.box(
            panel({.flow = Flow::column, .basis = units(0), .padding = sides(10, gap), .gap = gap, .grow = 1.2f}), [&] {
                scroll(kit, id_of(Page::list, 1), {.basis = units(0), .gap = 10, .grow = 1}, [&] {
                    tree.text(view.looks_title, {.size = 20}, {.shrink = 0});
                    for (std::size_t i = 0; i < view.slots.size(); ++i)
                        tree.box({.flow = Flow::column, .gap = 4, .shrink = 0}, [&] {
                            tree.text(view.slots[i].slot, {.size = 12, .colour = dim});
                            tree.box({.gap = 4, .across = Place::centre}, [&] {
                                button(kit, "◀", Style::normal, id_of(Page::heroes, hero_slot + i, 1), {.shrink = 0});
                                tree.text(view.slots[i].variant, {.size = 15, .align = Place::centre, .leading = 1},
                                          {.basis = units(0), .grow = 1});
                                button(kit, "▶", Style::normal, id_of(Page::heroes, hero_slot + i, 2), {.shrink = 0});
                            });
                        });
                });
                button(kit, view.done, Style::primary, id_of(Page::heroes, hero_looks), {.shrink = 0});
            });
        tree.box({.basis = units(0), .grow = 1}, id_of(Page::stage, hero_place));
    });
}

// Fades out the end of a list that continues, so that no line of text is cut through.
void soften_end(const Kit& kit, const Scroll& list) {
    constexpr int steps = 12;
    constexpr float high = 2;
    if (list.offset > list.most - 1) return;
    for (int i = 0; i < steps; ++i)
        kit.tree.box({.height = units(high),
                      .pin = Pin{.left = units(0), .right = units(8), .bottom = units(high * static_cast<float>(i))},
                      .fill = faded(panel({}).fill, 1 - static_cast<float>(i) / steps)});
}

void hero(const Kit& kit, const HeroesView& view) {
    Tree& tree = kit.tree;
    tree.box({.flow = Flow::column, .gap = 3, .shrink = 0}, [&] {
        tree.text(view.name, {.size = 26, .colour = view.races[view.chosen].colour});
        tree.text(view.team, {.size = 13, .colour = dim, .leading = 2});
    });
    tree.text(view.about, {.size = 14, .leading = 4}, {.shrink = 0});
    for (const auto& [heading, words] : view.facts)
        tree.box({.flow = Flow::column, .gap = 4, .shrink = 0}, [&] {
            tree.text(heading, {.size = 12, .colour = blue, .leading = 2});
            tree.text(words, {.size = 14, .leading = 4});
        });
}

void chosen(const Kit& kit, const HeroesView& view) {
    const Id list = id_of(Page::list, 0);
    scroll(kit, list, {.basis = units(0), .padding = {0, 0, 8, 0}, .gap = 10, .grow = 1}, [&] {
        hero(kit, view);
        soften_end(kit, scroll_of(kit, list));
    });
    if (!view.races[view.chosen].plays) kit.tree.text(view.not_played, {.size = 12, .colour = red, .leading = 2});
    const Box half{.basis = units(0), .grow = 1};
    kit.tree.box({.gap = gap, .shrink = 0}, [&] {
        button(kit, view.looks, view.has_looks ? Style::normal : Style::disabled, id_of(Page::heroes, hero_looks),
               half);
        button(kit, view.fight, Style::primary, id_of(Page::heroes, hero_fight), half, 19);
    });
}

}  // namespace

void draw(const Kit& kit, const HeroesView& view) {
    Tree& tree = kit.tree;
    // Behind a panel, but not behind any text.
    tree.box({.pin = Pin{share(0.5f), share(0.4f), share(0.2f), share(0.1f)}}, id_of(Page::stage, cube_place));
    page(kit, [&] {
        header(kit, view.back, view.title, view.hint, id_of(Page::heroes, hero_back));
        tree.box(rest, [&] {
            tree.box({.flow = Flow::column, .basis = units(0), .gap = 6, .grow = 1}, [&] {
                for (std::size_t first = 0; first < view.races.size(); first += columns)
                    tree.box({.basis = units(0), .gap = 6, .grow = 1}, [&] {
                        for (std::size_t i = first; i < first + columns; ++i) cell(kit, view, i);
                    });
            });
            if (!view.slots.empty()) return looks(kit, view);
            tree.box({.min_height = units(0), .basis = units(0), .gap = gap, .grow = beside_races(kit)}, [&] {
                tree.box(
                    panel({.flow = Flow::column, .basis = units(0), .padding = sides(12, gap), .gap = gap, .grow = 1}),
                    [&] { chosen(kit, view); });
                if (is_broad(kit))
                    tree.box({.basis = units(0), .margin = {12, 0, 0, 16}, .grow = 0.42f},
                             id_of(Page::stage, hero_place));
            });
        });
    });
}

void draw(const Kit& kit, const ChaptersView& view) {
    Tree& tree = kit.tree;
    const auto chapter = [&](std::size_t number) {
        const auto& line = view.rows[number];
        const Id id = id_of(Page::chapters, number);
        tree.box(
            styled(kit,
                   {.min_height = units(1.1f * row),
                    .basis = units(0),
                    .padding = sides(14, 6),
                    .gap = 10,
                    .grow = 1,
                    .along = Place::between,
                    .across = Place::centre},
                   number == 0 ? Style::primary : Style::normal, id),
            [&] {
                tree.box({.flow = Flow::column, .basis = units(0), .gap = 3, .grow = 1}, [&] {
                    tree.text(line.name, {.size = 16, .leading = 2});
                    tree.text(line.note, {.size = 12, .colour = number == 0 ? white(0.85f) : dim, .leading = 2});
                });
                if (line.done) tree.text("✓", {.size = 18, .colour = {0.45f, 0.92f, 0.52f, 1}}, {.shrink = 0});
            },
            id);
    };
    page(kit, [&] {
        header(kit, view.back, view.title, view.hint, id_of(Page::chapters, view.rows.size()));
        scroll(kit, id_of(Page::list, 0), panel({.basis = units(0), .padding = sides(gap), .gap = gap, .grow = 1}),
               [&] {
                   tree.box({.shrink = 0}, [&] { chapter(0); });
                   for (std::size_t i = 1; i < view.rows.size(); i += 2)
                       tree.box({.gap = gap, .shrink = 0}, [&] {
                           chapter(i);
                           i + 1 < view.rows.size() ? chapter(i + 1) : tree.box({.basis = units(0), .grow = 1});
                       });
                   for (const CardsView::Card& card : view.abilities)
                       tree.box({.gap = 10, .shrink = 0}, [&] {
                           const Box place{.width = units(row), .height = units(row), .shrink = 0, .corner = 6};
                           card.picture ? tree.picture(card.picture, white(1), place) : tree.box(place);
                           tree.box({.flow = Flow::column, .basis = units(0), .gap = 3, .grow = 1}, [&] {
                               tree.text(card.title, {.size = 15});
                               tree.text(card.text, {.size = 12, .colour = dim, .leading = 3});
                           });
                       });
               });
    });
}

}  // namespace qv_show::phone
