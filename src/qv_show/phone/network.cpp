#include "qv_show/menu/player_name.hpp"
#include "qv_show/phone/pages.hpp"

namespace qv_show::phone {

namespace {

using Kind = NetworkView::Kind;
using Line = NetworkView::Line;

void draw_choice(const Kit& kit, const Line& line, float width) {
    const auto arrow = [&](std::string_view sign, std::size_t step) {
        button(kit, sign, Style::normal, id_of(Page::network, static_cast<std::size_t>(line.row), step), {.shrink = 0});
    };
    const bool open = line.on;
    // On a narrow screen, the label is above its values.
    const bool narrow = kit.size().x < 700;
    const Words label{.size = narrow ? 12.0f : 14.0f, .colour = dim, .leading = 1};
    constexpr float label_width = 84, frame = 23;
    const float room = width - frame - (narrow ? 0 : label_width + gap) - (open ? 2 * (row + gap) : 0);
    kit.tree.box({.flow = Flow::column, .gap = 4, .shrink = 0}, [&] {
        if (narrow) kit.tree.text(line.text, label);
        kit.tree.box({.height = units(open || !narrow ? row : 24), .gap = gap, .across = Place::centre}, [&] {
            if (!narrow) kit.tree.text(line.text, label, {.width = units(label_width), .shrink = 0});
            if (open) arrow("◀", step_back);
            if (line.row == NetRow::race)  // leads to the heroes
                button(kit, line.value.text, Style::normal, id_of(Page::network, static_cast<std::size_t>(line.row)),
                       {.basis = units(0), .grow = 1}, fitting_size(line.value.text, 15, room));
            else
                kit.tree.text(line.value.text, {.size = 15, .align = Place::centre, .leading = 1},
                              {.basis = units(0), .grow = 1});
            if (open) arrow("▶", step_forward);
        });
        if (!line.note.empty()) kit.tree.text(line.note, {.size = 11, .colour = dim, .leading = 2});
    });
}

void draw_button(const Kit& kit, const Line& line, Id id, bool paired) {
    const bool waits = line.row == NetRow::start && !line.on;  // for the host
    const bool starts = line.row == NetRow::start || line.row == NetRow::join || line.row == NetRow::rejoin;
    const Style style = waits ? Style::disabled : starts ? Style::primary : Style::normal;
    Box box{.flow = Flow::column,
            .min_height = units(row),
            .padding = sides(12, 4),
            .gap = 2,
            .shrink = 0,
            .along = Place::centre};
    if (paired) box.basis = units(0), box.grow = 1;
    kit.tree.box(
        styled(kit, box, style, id),
        [&] {
            const Vec4 colour = waits ? faint : ink;
            kit.tree.text(line.text, {.size = 16, .colour = colour, .leading = 1});
            if (!line.note.empty())
                kit.tree.text(line.note, {.size = 11, .colour = starts ? white(0.85f) : dim, .leading = 1});
        },
        id);
}

void draw_line(const Kit& kit, const Line& line, float width, bool paired = false) {
    Tree& tree = kit.tree;
    const Id id = id_of(Page::network, static_cast<std::size_t>(line.row), line.index);
    switch (line.kind) {
        case Kind::heading:
            return tree.text(line.text, {.size = 12, .colour = blue, .leading = 2},
                             {.margin = {0, 4, 0, 0}, .shrink = 0});
        case Kind::note: return tree.text(line.text, {.size = 13, .colour = dim, .leading = 3}, {.shrink = 0});
        case Kind::alarm:
            return tree.text(line.text, {.size = 15, .colour = gold, .leading = 3},
                             {.margin = {0, 4, 0, 0}, .shrink = 0});
        case Kind::code: return tree.text(line.text, {.size = 44, .wraps = false}, {.shrink = 0});
        case Kind::member:
            return tree.box({.width = units(width), .gap = 8, .shrink = 0, .across = Place::centre}, [&] {
                tree.box({.width = units(12), .height = units(12), .shrink = 0, .fill = line.colour, .corner = 6});
                const float note = engine::text::sans().width(line.note, 12);
                draw_player_name(tree, line.text, 15, width - note - 30);
                tree.text(line.note, {.size = 12, .colour = dim, .wraps = false});
            });
        case Kind::button: return draw_button(kit, line, id, paired);
        case Kind::check: return check(kit, line.on, line.text, id);
        case Kind::field:
            return tree.box({.flow = Flow::column, .gap = 4, .shrink = 0}, [&] {
                tree.text(line.text, {.size = 12, .colour = dim});
                field(kit, line.value, id);
                if (!line.note.empty()) tree.text(line.note, {.size = 11, .colour = dim, .leading = 2});
            });
        case Kind::places:
            return tree.box({.gap = gap, .shrink = 0}, [&] {
                const auto place = [&](std::string_view words, bool chosen, std::size_t step) {
                    button(kit, words, chosen || line.on ? style(chosen) : Style::disabled,
                           id_of(Page::network, static_cast<std::size_t>(line.row), step),
                           {.basis = units(0), .grow = 1}, 14);
                };
                place(line.value.text, !line.second, step_back);
                place(line.button, line.second, step_forward);
            });
        default: return draw_choice(kit, line, width);
    }
}

void draw_column(const Kit& kit, std::size_t number, const std::vector<Line>& lines, float width) {
    scroll(kit, id_of(Page::list, number),
           panel({.basis = units(0), .padding = {12, gap, 14, gap}, .gap = gap, .grow = 1}), [&] {
               for (std::size_t i = 0; i < lines.size(); ++i) {
                   if (i + 1 == lines.size() || !lines[i + 1].joined) {
                       draw_line(kit, lines[i], width - 29);
                       continue;
                   }
                   kit.tree.box({.gap = gap, .shrink = 0}, [&] {
                       for (const Line* line : {&lines[i], &lines[i + 1]})
                           draw_line(kit, *line, (width - 29 - gap) / 2, true);
                   });
                   ++i;
               }
           });
}

}  // namespace

void draw(const Kit& kit, const NetworkView& view) {
    // Behind a panel, but not behind any text.
    kit.tree.box({.pin = Pin{share(0.55f), share(0.4f), share(0.1f), share(0.1f)}}, id_of(Page::stage, cube_place));
    page(kit, [&] {
        header(kit, view.back, view.title, view.subtitle,
               id_of(Page::network, static_cast<std::size_t>(view.back_row)));
        kit.tree.box(rest, [&] {
            const float room = kit.size().x - 2 * 4, width = view.beside.empty() ? room : (room - gap) / 2;
            draw_column(kit, 0, view.lines, width);
            if (!view.beside.empty()) draw_column(kit, 1, view.beside, width);
        });
    });
}

}  // namespace qv_show::phone
