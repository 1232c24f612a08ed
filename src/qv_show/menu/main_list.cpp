#include "qv_show/menu/main_list.hpp"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace qv_show {

using namespace parts;

namespace {

// QUARVEL, each letter in the light of a biome.
struct Letter {
    std::array<std::string_view, 7> rows;
    Vec4 colour;
};
constexpr Letter title[] = {
    {{".###.", "#...#", "#...#", "#...#", "#.#.#", "#..#.", ".##.#"}, {0.75f, 1, 0.3f, 1}},
    {{"#...#", "#...#", "#...#", "#...#", "#...#", "#...#", ".###."}, {0.3f, 0.8f, 1, 1}},
    {{".###.", "#...#", "#...#", "#####", "#...#", "#...#", "#...#"}, {0.75f, 0.88f, 1, 1}},
    {{"####.", "#...#", "#...#", "####.", "#.#..", "#..#.", "#...#"}, {1, 0.35f, 0.08f, 1}},
    {{"#...#", "#...#", "#...#", "#...#", "#...#", ".#.#.", "..#.."}, {1, 0.7f, 0.2f, 1}},
    {{"#####", "#....", "#....", "####.", "#....", "#....", "#####"}, {0.9f, 1, 0.35f, 1}},
    {{"#....", "#....", "#....", "#....", "#....", "#....", "#####"}, {0.9f, 1, 0.35f, 1}},
};

}  // namespace

void draw_title(Tree& tree, float cell) {
    tree.box({.width = units(41 * cell), .height = units(7 * cell), .margin = sides(0, 2), .shrink = 0}, [&] {
        float left = 0;
        for (const Letter& letter : title) {
            for (std::size_t row = 0; row < 7; ++row)
                for (std::size_t column = 0; column < 5; ++column)
                    if (letter.rows[row][column] == '#')
                        tree.box({.width = units(cell - 0.5f),
                                  .height = units(cell - 0.5f),
                                  .border = {0, 0, cell / 4, cell / 4},
                                  .pin = Pin{units(left + static_cast<float>(column) * cell),
                                             units(static_cast<float>(row) * cell)},
                                  .fill = {0.86f, 0.89f, 0.94f, 1},
                                  .edge = letter.colour,
                                  .corner = 1.5f});
            left += 6 * cell;
        }
    });
}

namespace {

void label(Tree& tree, std::string_view words, float width = 86) {
    tree.box({.width = units(width), .shrink = 0}, [&] { tree.text(words, {.size = 19}); });
}

// A row of the play set-up: a line with what can be chosen, and what it means.
template <class Inside>
void row(Tree& tree, const PlaySetupView& view, PlayRow which, Inside inside) {
    const bool focused = view.focus == static_cast<int>(which);
    tree.box({.flow = Flow::column,
              .padding = {12, 4, 10, 4},
              .border = {3, 0, 0, 0},
              .gap = 4,
              .fill = focused ? faded(blue, 0.12f) : white(0),
              .edge = focused ? blue : white(0),
              .corner = 4},
             inside, id_of(Page::play_setup, static_cast<std::size_t>(which)));
}

void chips(Tree& tree, PlayRow which, std::span<const std::string> values, int chosen, float width) {
    for (std::size_t i = 0; i < values.size(); ++i)
        chip(tree, values[i], state(false, static_cast<int>(i) == chosen),
             id_of(Page::play_setup, static_cast<std::size_t>(which), i + 1), width);
}

constexpr float setup_width = 760, setup_sides = 24;

// The game modes, followed by the teams, whose place stays empty for modes without them.
void draw_modes(Tree& tree, const PlaySetupView& view) {
    constexpr float gap = 8, room = 590, team_width = 64, team_gap = 4, frame = 5;
    const auto width_of = [](std::string_view words, float least) {
        return std::max(least, std::ceil(engine::text::sans().width(words, 16)) + 22);
    };
    float teams = 2 * frame - team_gap;
    for (const std::string& team : view.teams) teams += width_of(team, team_width) + team_gap;
    std::vector<float> widths;
    // Narrower chips are better than another line.
    for (const float least : {150.0f, 0.0f}) {
        widths.clear();
        for (const std::string& mode : view.modes) widths.push_back(width_of(mode, least));
        widths.push_back(teams);
        if (std::accumulate(widths.begin(), widths.end(), gap * static_cast<float>(view.modes.size())) <= room) break;
    }
    in_lines(tree, widths, room, gap, [&](std::size_t i) {
        if (i < view.modes.size())
            return chip(tree, view.modes[i], state(false, static_cast<int>(i) == view.mode),
                        id_of(Page::play_setup, static_cast<std::size_t>(PlayRow::mode), i + 1), widths[i]);
        if (!view.teams_shown) return tree.box({.width = units(teams), .height = units(40)});
        tree.box(
            {.padding = sides(frame - 2),
             .border = sides(2),
             .gap = team_gap,
             .across = Place::centre,
             .edge = view.focus == static_cast<int>(PlayRow::teams) ? blue : white(0),
             .corner = 7},
            [&] { chips(tree, PlayRow::teams, view.teams, view.team, team_width); },
            id_of(Page::play_setup, static_cast<std::size_t>(PlayRow::teams)));
    });
}

void draw_cubes(Tree& tree, const PlaySetupView& view) {
    constexpr float gap = 16, padding = 4, border = 2;
    const auto count = static_cast<float>(view.cubes.size());
    const float width = (setup_width - 2 * setup_sides - gap * (count - 1)) / count - 2 * (padding + border);
    const bool focused = view.focus == static_cast<int>(PlayRow::cube);
    tree.box(
        {.padding = sides(0, 4), .gap = gap},
        [&] {
            for (std::size_t i = 0; i < view.cubes.size(); ++i) {
                const bool chosen = static_cast<int>(i) == view.cube;
                tree.box(
                    styled({.flow = Flow::column,
                            .basis = units(0),
                            .padding = sides(padding),
                            .border = sides(border),
                            .gap = 4,
                            .grow = 1,
                            .across = Place::centre,
                            .corner = 9},
                           chosen && !focused ? State::chosen : state(chosen)),
                    [&] {
                        const Box picture{.width = units(width), .height = units(0.625f * width), .corner = 6};
                        if (view.cubes[i].picture)
                            tree.picture(view.cubes[i].picture, white(1), picture);
                        else
                            tree.box(picture, [] {});
                        tree.text(view.cubes[i].size, {.size = 21});
                        tree.text(view.cubes[i].rooms, {.size = 14, .colour = dim}, {.margin = {0, 0, 0, 4}});
                    },
                    id_of(Page::play_setup, static_cast<std::size_t>(PlayRow::cube), i + 1));
            }
        },
        id_of(Page::play_setup, static_cast<std::size_t>(PlayRow::cube)));
}

}  // namespace

void draw(Tree& tree, const MainListView& view) {
    // All of it fits above the hint bar, however high the window is and however many sections there are.
    constexpr float gap = 10, above = 210, least_top = 8;
    const float room = tree.size().y - hint_height - 8, count = static_cast<float>(view.sections.size());
    const float height = std::min((room - least_top - above) / count - gap, 52.0f);
    const float top = std::clamp(room - above - count * (height + gap), least_top, 56.0f);
    constexpr float sections = 568;
    const float hero = sections + (tree.size().x - sections) * 0.27f;
    tree.box(
        {.width = units(0), .pin = Pin{.left = units(hero), .top = share(0.24f), .bottom = units(hint_height + 6)}},
        id_of(Page::stage, hero_place));
    tree.box(panel({.flow = Flow::column,
                    .width = units(520),
                    .padding = sides(24, 20),
                    .gap = gap,
                    .pin = Pin{units(48), units(top)}}),
             [&] {
                 draw_title(tree, 8);
                 tree.text(view.subtitle, {.size = 12.5f, .colour = dim}, {.margin = {0, 0, 0, 10}});
                 tree.box(
                     {.margin = {0, 0, 0, 6}, .gap = 12, .across = Place::centre},
                     [&] {
                         tree.text(view.name_label, {.size = 19, .colour = dim});
                         field(tree, view.name, view.focus < 0, 0, {.height = units(40), .grow = 1});
                     },
                     id_of(Page::main_list, 0));
                 for (std::size_t i = 0; i < view.sections.size(); ++i) {
                     const auto& section = view.sections[i];
                     const State look = section.disabled ? State::disabled : state(static_cast<int>(i) == view.focus);
                     tree.box(
                         styled({.height = units(height),
                                 .padding = sides(18, 0),
                                 .border = sides(2),
                                 .along = Place::between,
                                 .across = Place::centre,
                                 .corner = 7},
                                look),
                         [&] {
                             tree.text(section.name, {.size = 24, .colour = section.disabled ? faint : ink});
                             tree.text(section.note, {.size = 14, .colour = dim});
                         },
                         section.disabled ? 0 : id_of(Page::main_list, i + 1));
                 }
             });
    hint_bar(tree, view.hint);
}

void draw(Tree& tree, const PlaySetupView& view) {
    const auto id = [](PlayRow which, std::size_t index = 0) {
        return id_of(Page::play_setup, static_cast<std::size_t>(which), index);
    };
    const auto focused = [&](PlayRow which) { return view.focus == static_cast<int>(which); };
    tree.box({.pin = Pin{.left = units(820), .top = units(24), .right = units(12), .bottom = units(130)}},
             id_of(Page::stage, cube_place));
    tree.box(panel({.flow = Flow::column,
                    .width = units(setup_width),
                    .padding = sides(setup_sides, 18),
                    .gap = 8,
                    .pin = Pin{units(48), units(36)}}),
             [&] {
                 header(tree, view.back, state(focused(PlayRow::back)), id(PlayRow::back), view.title, view.subtitle,
                        {.margin = {0, 0, 0, 6}});
                 draw_cubes(tree, view);
                 row(tree, view, PlayRow::mode, [&] {
                     tree.box({.gap = 8, .across = Place::centre}, [&] {
                         label(tree, view.labels[1]);
                         draw_modes(tree, view);
                     });
                     note(tree, view.mode_note, {.margin = {94, 0, 0, 0}});
                 });
                 row(tree, view, PlayRow::bots, [&] {
                     tree.box({.gap = 8, .across = Place::centre}, [&] {
                         label(tree, view.labels[3]);
                         chips(tree, PlayRow::bots, view.bots, view.bot, 110);
                     });
                 });
                 row(tree, view, PlayRow::seed, [&] {
                     tree.box({.gap = 8, .across = Place::centre}, [&] {
                         label(tree, view.labels[4]);
                         field(tree, view.seed, focused(PlayRow::seed), id(PlayRow::seed, seed_field),
                               {.width = units(300)});
                         chip(tree, view.random, State::idle, id(PlayRow::seed, random_chip), 96);
                     });
                     tree.box({.margin = {94, 0, 0, 0}, .gap = 14, .across = Place::centre}, [&] {
                         check(tree, view.new_seed_on, view.new_seed, State::idle, id(PlayRow::seed, new_seed_check));
                         note(tree, view.seed_note);
                     });
                 });
             });
    Box start{.width = units(300),
              .height = units(66),
              .padding = sides(24, 0),
              .border = sides(2),
              .along = Place::between,
              .across = Place::centre,
              .pin = Pin{.right = units(48), .bottom = units(52)},
              .fill = orange,
              .corner = 9};
    if (focused(PlayRow::start)) start.edge = white(1), start.fill.w = 1;
    tree.box(
        start,
        [&] {
            tree.text(view.start, {.size = 30});
            tree.text(view.start_key, {.size = 15});
        },
        id(PlayRow::start));
    hint_bar(tree, view.hint);
}

}  // namespace qv_show
