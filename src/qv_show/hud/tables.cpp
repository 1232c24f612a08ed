#include <algorithm>

#include "qv_show/hud/pieces.hpp"

namespace qv_show::hud {

using namespace parts;

namespace {

constexpr float widths[] = {60, 220, 80, 90, 90};
constexpr float head = 12;

void draw_choice(Tree& tree, const ResultView& result, std::size_t number, float size, bool leaves) {
    const bool hovered = result.hovered == number;
    tree.box(
        {.height = units(44),
         .padding = sides(20, 0),
         .border = sides(2),
         .across = Place::centre,
         .fill = number == 0 ? faded(orange, hovered ? 1.15f : 1) : white(hovered ? 0.16f : 0.08f),
         .edge = white(hovered ? 0.9f : 0),
         .corner = 8},
        [&] { tree.text(result.choices[number], {.size = size, .wraps = false}); },
        leaves ? engine::ui::Id{} : id_of(Page::result, number));
}

}  // namespace

void draw_rows(Tree& tree, const BoardView& board, float size, float space) {
    const auto line = [&](const std::vector<std::string>& cells, Vec4 colour, Vec4 fill, float text) {
        tree.box({.padding = sides(8, space), .fill = fill}, [&] {
            for (std::size_t i = 0; i < cells.size(); ++i)
                tree.text(cells[i],
                          {.size = text, .colour = colour, .align = i == 1 ? Place::start : Place::end, .wraps = false},
                          {.width = units(widths[i]), .padding = {i == 1 ? 14.0f : 0.0f, 0, 0, 0}, .shrink = 0});
        });
    };
    line(board.columns, {0.85f, 0.88f, 0.95f, 0.55f}, {}, head);
    for (const auto& row : board.rows) line(row.cells, row.colour, row.fill, size);
}

void draw_board(Tree& tree, const BoardView& board) {
    constexpr float columns[] = {22, 104, 36, 66, 44};
    const auto line = [&](const std::vector<std::string>& cells, Vec4 colour, Vec4 fill, float size) {
        tree.box({.padding = sides(4, 1), .fill = fill}, [&] {
            for (std::size_t i = 0; i < cells.size(); ++i)
                tree.text(engine::text::sans().fit(cells[i], size, columns[i] - (i == 1 ? 6.0f : 0.0f)),
                          {.size = size, .colour = colour, .align = i == 1 ? Place::start : Place::end, .wraps = false},
                          {.width = units(columns[i]), .padding = {i == 1 ? 6.0f : 0.0f, 0, 0, 0}, .shrink = 0});
        });
    };
    tree.box({.flow = Flow::column, .padding = sides(6), .fill = hud_fill}, [&] {
        tree.text(board.title, {.size = 15, .wraps = false}, {.margin = {4, 0, 0, 4}});
        line(board.columns, {0.85f, 0.88f, 0.95f, 0.7f}, {}, 10);
        for (const auto& row : board.rows) line(row.cells, row.colour, row.fill, 12);
    });
}

void draw_result(Tree& tree, const ResultView& result, const HudImages& images) {
    constexpr Vec4 cyan{0.55f, 0.9f, 1, 1}, amber{1, 0.55f, 0.1f, 1};
    const auto line = [&](const std::string& text, float size, Vec4 colour) {
        if (!text.empty()) tree.text(text, {.size = size, .colour = colour, .align = Place::centre, .leading = 4});
    };
    const auto title = [&](float size) {
        line(result.title.text, size, result.title.colour);
        line(result.subtitle, 20, cyan);
    };
    const auto choices = [&](bool leave = false) {
        constexpr float most = 680, frame = 44, space = 12;
        float words = 0, room = most + space;
        for (const std::string& choice : result.choices) {
            words += engine::text::sans().width(choice, 18);
            room -= frame + space;
        }
        const float size = 18 * std::min(room / std::max(words, 1.0f), 1.0f);
        tree.box({.margin = sides(0, 4), .gap = space}, [&] {
            for (std::size_t i = 0; i < result.choices.size(); ++i) draw_choice(tree, result, i, size, leave);
        });
    };
    if (result.table < 1) {  // what is above and below the winner makes way for the table
        const Box moved{.flow = Flow::column, .gap = 10, .across = Place::centre};
        Box above = moved, below = moved;
        above.shift.y = -200 * result.table;
        below.shift.y = 120 * result.table;
        tree.box({.flow = Flow::column,
                  .width = all,
                  .height = all,
                  .padding = sides(0, 40),
                  .gap = 10,
                  .across = Place::centre,
                  .pin = Pin{units(0), units(0)}},
                 [&] {
                     tree.box(above, [&] { title(64); });
                     tree.box({.grow = 1});
                     tree.box(below, [&] { choices(result.table > 0); });
                 });
    }
    if (result.table == 0) return;
    // The winner stands beside the table, whose background fades out towards him.
    constexpr float width = 720, fades = 240, dark = 0.6f;
    const Vec2 slide{(result.table - 1) * (width + fades), 0};
    tree.picture(images.veil, black(dark),
                 {.width = units(fades), .height = all, .pin = Pin{units(width), units(0)}, .shift = slide});
    const Box beside{.flow = Flow::column,
                     .width = units(width),
                     .height = all,
                     .padding = sides(20, 0),
                     .gap = 8,
                     .along = Place::centre,
                     .across = Place::centre,
                     .pin = Pin{units(0), units(0)},
                     .fill = black(dark),
                     .shift = slide};
    tree.box(beside, [&] {
        title(fitting_size(result.title.text, 46, 680));
        if (!result.board.rows.empty())
            tree.box(panel({.flow = Flow::column, .padding = sides(10, 8), .margin = sides(0, 4), .gap = 1}),
                     [&] { draw_rows(tree, result.board, 14, result.board.rows.size() > 16 ? 1.0f : 3.0f); });
        line(result.death, 17, {1, 0.3f, 0.25f, 1});
        // The typed seed is larger than the texts it replaces, but must not move anything.
        tree.box({.height = units(17), .gap = 24, .across = Place::centre}, [&] {
            if (!result.seed_entry.empty()) return line(result.seed_entry, 22, gold);
            line(result.place, 17, white(1));
            line(result.headshots, 17, amber);
        });
        choices();
        line(result.tag, 13, {0.85f, 0.88f, 0.95f, 0.55f});
    });
}

}  // namespace qv_show::hud
