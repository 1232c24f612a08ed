#include <cmath>

#include "qv_show/phone/pages.hpp"

namespace qv_show::phone {

namespace {

void slider(const Kit& kit, const SettingsView::Row& line) {
    const Id id = id_of(Page::settings, line.number, settings_slider);
    kit.tree.box({.gap = 12, .across = Place::centre}, [&] {
        kit.tree.text(line.values.front(), {.size = 16, .wraps = false}, {.width = units(56), .shrink = 0});
        kit.tree.box(
            {.height = units(row), .grow = 1, .across = Place::centre},
            [&] {
                kit.tree.box({.width = all, .height = units(8), .fill = white(0.12f), .corner = 4}, [&] {
                    kit.tree.box({.width = share(line.slider), .height = all, .fill = blue, .corner = 4});
                });
                kit.tree.box({.width = units(26),
                              .height = units(26),
                              .margin = {-13, 0, 0, 0},
                              .pin = Pin{share(line.slider), units((row - 26) / 2)},
                              .fill = id == kit.pressed ? white(1) : ink,
                              .corner = 13});
            },
            id);
    });
}

void draw_row(const Kit& kit, const SettingsView::Row& line, float width) {
    Tree& tree = kit.tree;
    tree.box({.flow = Flow::column, .gap = 5, .shrink = 0}, [&] {
        tree.box({.gap = 10, .along = Place::between, .across = Place::baseline}, [&] {
            tree.text(line.label, {.size = 15, .leading = 2});
            tree.text(line.note, {.size = 11, .colour = dim}, {.shrink = 0});
        });
        if (line.slider >= 0) {
            slider(kit, line);
        } else {
            std::vector<Chip> values;
            for (std::size_t i = 0; i < line.values.size(); ++i)
                values.push_back({line.values[i], style(i == line.value), id_of(Page::settings, line.number, i + 1)});
            chips(kit, values, width);
        }
        tree.text(line.hint, {.size = 12, .colour = dim, .leading = 3});
    });
}

}  // namespace

void draw(const Kit& kit, const SettingsView& view) {
    Tree& tree = kit.tree;
    const float room = kit.size().x - 2 * 4, side = std::clamp(0.25f * room, 150.0f, 210.0f);
    const float inner = room - side - gap - 2 * (12 + 1.5f) - 6;
    tree.box({.pin = Pin{units(0), units(0), units(0), units(0)},
              .fill = {0.01f, 0.015f, 0.04f, view.over_match ? 0.9f : 0.5f}});
    page(kit, [&] {
        tree.box(rest, [&] {
            tree.box(
                panel({.flow = Flow::column, .width = units(side), .padding = sides(gap), .gap = gap, .shrink = 0}),
                [&] {
                    tree.text(view.title, {.size = 20, .align = Place::centre}, {.margin = sides(0, 6)});
                    for (std::size_t i = 0; i < view.tabs.size(); ++i)
                        button(kit, view.tabs[i], i == view.tab ? Style::chosen : Style::normal,
                               id_of(Page::settings, settings_tab_row, i));
                    tree.box({.grow = 1});
                    button(kit, view.buttons[0], Style::normal, id_of(Page::settings, view.button_rows[0]));
                    button(kit, view.buttons[1], Style::primary, id_of(Page::settings, view.button_rows[1]));
                });
            tree.box(panel({.flow = Flow::column, .basis = units(0), .padding = sides(12, gap), .gap = gap, .grow = 1}),
                     [&] {
                         for (const std::string& line : {view.usual, view.idle_card})
                             if (!line.empty())
                                 tree.text(line, {.size = 12, .colour = dim, .leading = 2}, {.shrink = 0});
                         scroll(kit, id_of(Page::list, view.tab),
                                {.basis = units(0), .padding = {0, 0, 6, 0}, .gap = 14, .grow = 1}, [&] {
                                    for (const auto& line : view.rows) draw_row(kit, line, inner);
                                    if (view.controls.empty()) return;
                                    tree.text(view.controls_heading, {.size = 15}, {.shrink = 0});
                                    button(kit, view.controls, Style::normal, id_of(Page::settings, view.controls_row),
                                           {.shrink = 0, .self = Place::start});
                                    tree.text(view.controls_hint, {.size = 12, .colour = dim, .leading = 3},
                                              {.shrink = 0});
                                });
                         tree.text(view.hint, {.size = 11, .colour = dim}, {.shrink = 0});
                     });
        });
    });
}

}  // namespace qv_show::phone
