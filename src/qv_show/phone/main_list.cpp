#include <cmath>

#include "qv_show/phone/pages.hpp"

namespace qv_show::phone {

namespace {

float title_width(const Kit& kit) {
    const float room = kit.size().x - 2 * 4;
    return std::min(room, std::clamp(0.48f * room, 280.0f, 460.0f));
}

void tile(const Kit& kit, const MainListView& view, std::size_t number) {
    const auto& section = view.sections[number];
    const bool first = number == 0;
    const Style style = section.disabled ? Style::disabled : first ? Style::primary : Style::normal;
    const Id id = section.disabled ? 0 : id_of(Page::main_list, number + 1);
    kit.tree.box(
        styled(kit,
               {.flow = Flow::column,
                .height = units(first ? 1.15f * row : row),
                .basis = units(0),
                .padding = sides(8, 0),
                .gap = 2,
                .grow = 1,
                .along = Place::centre,
                .across = Place::centre},
               style, id),
        [&] {
            const Vec4 colour = section.disabled ? faint : ink;
            kit.tree.text(section.name, {.size = first ? 20.0f : 16.0f, .colour = colour, .wraps = false});
            if (!section.note.empty())
                kit.tree.text(section.note, {.size = 11, .colour = first ? white(0.8f) : dim, .wraps = false});
        },
        id);
}

}  // namespace

void draw(const Kit& kit, const MainListView& view) {
    Tree& tree = kit.tree;
    const float width = title_width(kit), inner = width - 2 * (gap + 1.5f);
    const bool two_lines = engine::text::sans().width(view.subtitle, 11) > inner;
    // `left`: the height that remains for the name of the game.
    const float between = kit.size().y < 380 ? 5 : gap;
    const float left = kit.size().y - 2 * 4 - 5.15f * row - 2 * gap - 6 * between - (two_lines ? 34 : 21);
    const float block = std::clamp(std::floor(2 * std::min(inner / 41, left / 7)) / 2, 2.0f, 7.0f);
    page(kit, [&] {
        scroll(kit, id_of(Page::list, 0),
               panel({.width = units(width),
                      .padding = sides(gap),
                      .gap = between,
                      .grow = 1,
                      .along = Place::centre,
                      .self = Place::start}),
               [&] {
                   tree.box({.shrink = 0, .self = Place::centre}, [&] { draw_title(tree, block); });
                   // The version has a line of its own where there is no room beside the rest.
                   std::string subtitle = view.subtitle;
                   constexpr std::string_view dot = " · ";
                   if (const auto last = subtitle.rfind(dot); two_lines && last != subtitle.npos)
                       subtitle.replace(last, dot.size(), "\n");
                   const float small =
                       fitting_size(std::string_view(subtitle).substr(0, subtitle.find('\n')), 11, inner - 4);
                   tree.text(subtitle, {.size = small, .colour = dim, .align = Place::centre, .leading = 2},
                             {.shrink = 0});
                   tree.box({.gap = 12, .shrink = 0, .across = Place::centre}, [&] {
                       tree.text(view.name_label, {.size = 16, .colour = dim, .wraps = false}, {.shrink = 0});
                       const float left_over = inner - engine::text::sans().width(view.name_label, 16) - 40;
                       field(kit, view.name, id_of(Page::main_list, 0), {.grow = 1},
                             fitting_size(view.name.text, 15, left_over));
                   });
                   tree.box({.shrink = 0}, [&] { tile(kit, view, 0); });
                   for (std::size_t i = 1; i < view.sections.size(); i += 2)
                       tree.box({.gap = gap, .shrink = 0}, [&] {
                           tile(kit, view, i);
                           if (i + 1 < view.sections.size()) tile(kit, view, i + 1);
                       });
               });
    });
    const float room = kit.size().x - 2 * 4 - width;
    if (room > 160)
        tree.box({.width = units(0.9f * room),
                  .pin = Pin{.top = units(60), .right = units(kit.margin), .bottom = units(16)}},
                 id_of(Page::stage, hero_place));
    tree.text(view.hint, {.size = 11, .colour = dim}, {.pin = Pin{.right = units(kit.margin + 8), .bottom = units(8)}});
}

void draw(const Kit& kit, const UpdateView& view) {
    const float width = std::min(kit.size().x - 2 * 4 - title_width(kit) - gap, 360.0f);
    if (width < 160) return;
    const Id id = id_of(Page::update, 0);
    kit.tree.box(panel({.flow = Flow::column,
                        .width = units(width),
                        .padding = sides(12),
                        .gap = 10,
                        .pin = Pin{.top = units(4), .right = units(kit.margin + 4)}}),
                 [&] {
                     kit.tree.text(view.message, {.size = 14, .colour = view.failed ? red : ink, .leading = 4});
                     if (view.progress)
                         kit.tree.box({.height = units(6), .fill = white(0.12f), .corner = 3}, [&] {
                             kit.tree.box({.width = share(*view.progress), .height = all, .fill = blue, .corner = 3});
                         });
                     if (!view.button.empty()) button(kit, view.button, Style::primary, id);
                 });
}

void draw(const Kit& kit, const OfferView& view) {
    const float width = std::min(kit.size().x - 2 * 4 - title_width(kit) - gap, 360.0f);
    kit.tree.box(panel({.flow = Flow::column,
                        .width = units(width),
                        .padding = sides(12),
                        .gap = 8,
                        .pin = Pin{.right = units(kit.margin + 4), .bottom = units(28)}}),
                 [&] {
                     kit.tree.text(view.heading, {.size = 12, .colour = blue, .leading = 2});
                     kit.tree.text(view.line, {.size = 13, .colour = dim, .leading = 2});
                     button(kit, view.button, Style::primary, id_of(Page::offer, 0));
                 });
}

// ---- play

namespace {

Id play_id(PlayRow which, std::size_t index = 0) {
    return id_of(Page::play_setup, static_cast<std::size_t>(which), index);
}

void play_row(const Kit& kit, std::string_view label, float label_width, const auto& inside) {
    kit.tree.box({.gap = gap, .shrink = 0}, [&] {
        kit.tree.box({.width = units(label_width), .height = units(row), .shrink = 0, .across = Place::centre},
                     [&] { kit.tree.text(label, {.size = 15, .colour = dim}); });
        kit.tree.box({.flow = Flow::column, .basis = units(0), .gap = gap, .grow = 1}, inside);
    });
}

void values(const Kit& kit, PlayRow which, std::span<const std::string> texts, int chosen, float width) {
    std::vector<Chip> all_of_them;
    for (std::size_t i = 0; i < texts.size(); ++i)
        all_of_them.push_back({texts[i], style(static_cast<int>(i) == chosen), play_id(which, i + 1)});
    chips(kit, all_of_them, width);
}

void cubes(const Kit& kit, const PlaySetupView& view, float width) {
    Tree& tree = kit.tree;
    const float wide = (width - 2 * gap) / 3, high = std::clamp(wide / 1.9f, 40.0f, 110.0f);
    tree.box({.gap = gap}, [&] {
        for (std::size_t i = 0; i < view.cubes.size(); ++i) {
            const auto& cube = view.cubes[i];
            const bool chosen = static_cast<int>(i) == view.cube;
            const Id id = play_id(PlayRow::cube, i + 1);
            tree.box(
                styled(kit,
                       {.flow = Flow::column,
                        .basis = units(0),
                        .padding = sides(4),
                        .gap = 3,
                        .grow = 1,
                        .across = Place::centre},
                       style(chosen), id),
                [&] {
                    const Box picture{.width = all, .height = units(high), .corner = 6};
                    if (cube.picture)
                        tree.picture(cube.picture, chosen ? white(1) : Vec4{0.62f, 0.66f, 0.74f, 0.62f}, picture);
                    else
                        tree.box(picture);
                    tree.text(cube.size, {.size = 15, .colour = chosen ? ink : dim});
                    tree.text(cube.rooms,
                              {.size = fitting_size(cube.rooms, 11, wide - 8), .colour = dim, .wraps = false},
                              {.margin = {0, 0, 0, 2}});
                },
                id);
        }
    });
}

}  // namespace

void draw(const Kit& kit, const PlaySetupView& view) {
    Tree& tree = kit.tree;
    const float room = kit.size().x - 2 * 4;
    const float start = std::min(300.0f, std::max(0.28f * room, 170.0f));
    const float width = room - start - gap, inner = width - 2 * (gap + 1.5f);
    const float label = std::clamp(0.2f * inner, 72.0f, 120.0f), values_width = inner - label - gap - 6;
    const auto note = [&](std::string_view words) {
        tree.text(words, {.size = 12, .colour = dim, .leading = 3}, {.margin = {label + gap, 0, 0, 0}, .shrink = 0});
    };
    page(kit, [&] {
        header(kit, view.back, view.title, view.subtitle, play_id(PlayRow::back));
        tree.box(rest, [&] {
            scroll(kit, id_of(Page::list, 0),
                   panel({.width = units(width), .padding = sides(gap), .gap = gap, .shrink = 0}), [&] {
                       play_row(kit, view.labels[0], label, [&] { cubes(kit, view, values_width); });
                       play_row(kit, view.labels[1], label,
                                [&] { values(kit, PlayRow::mode, view.modes, view.mode, values_width); });
                       if (view.teams_shown)
                           play_row(kit, view.labels[2], label,
                                    [&] { values(kit, PlayRow::teams, view.teams, view.team, values_width); });
                       note(view.mode_note);
                       play_row(kit, view.labels[3], label,
                                [&] { values(kit, PlayRow::bots, view.bots, view.bot, values_width); });
                       play_row(kit, view.labels[4], label, [&] {
                           tree.box({.gap = gap}, [&] {
                               field(kit, view.seed, play_id(PlayRow::seed, seed_field),
                                     {.basis = units(80), .grow = 1});
                               button(kit, view.random, Style::normal, play_id(PlayRow::seed, random_chip),
                                      {.shrink = 0}, 15);
                           });
                           check(kit, view.new_seed_on, view.new_seed, play_id(PlayRow::seed, new_seed_check));
                       });
                       note(view.seed_note);
                   });
            tree.box({.flow = Flow::column, .width = units(start), .gap = gap, .shrink = 0, .along = Place::end}, [&] {
                tree.box({.basis = units(0), .grow = 1}, id_of(Page::stage, cube_place));
                tree.text(view.hint, {.size = 12, .colour = dim, .align = Place::centre, .leading = 3});
                button(kit, view.start, Style::primary, play_id(PlayRow::start), {.height = units(1.25f * row)}, 20);
            });
        });
    });
}

}  // namespace qv_show::phone
