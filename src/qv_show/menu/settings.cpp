#include "qv_show/menu/settings.hpp"

#include <algorithm>
#include <cmath>

namespace qv_show {

using namespace parts;

namespace {

void draw_slider(Tree& tree, const SettingsView::Row& row) {
    tree.box(
        {.width = units(320), .height = units(26), .shrink = 0, .across = Place::centre},
        [&] {
            tree.box({.width = all,
                      .height = units(6),
                      .border = sides(1),
                      .fill = white(0.05f),
                      .edge = white(0.18f),
                      .corner = 3},
                     [&] { tree.box({.width = share(row.slider), .height = all, .fill = blue, .corner = 3}); });
            tree.box({.width = units(16),
                      .height = units(16),
                      .margin = {-8, 0, 0, 0},
                      .pin = Pin{share(row.slider), units(5)},
                      .fill = ink,
                      .corner = 8});
        },
        id_of(Page::settings, row.number, settings_slider));
    tree.text(row.values.front(), {.size = 16}, {.margin = {10, 0, 0, 0}});
}

}  // namespace

void draw(Tree& tree, const SettingsView& view) {
    // All labels are as wide as the widest, with a minimum, so that little moves when the language is changed here.
    float wide = 240;
    for (const auto& row : view.rows) wide = std::max(wide, std::ceil(engine::text::sans().width(row.label, 18)));
    Box box{.flow = Flow::column,
            .width = units(900),
            .max_width = share(0.96f),
            .padding = sides(24, 14),
            .gap = 1,
            .fill = dialog_fill};
    tree.box({.width = all,
              .height = all,
              .along = Place::centre,
              .across = Place::centre,
              .pin = Pin{},
              .fill = black(view.over_match ? 0.5f : 0.4f)},
             [&] {
                 tree.box(panel(box), [&] {
                     tree.box({.margin = {0, 0, 0, 8}, .gap = 18, .across = Place::centre}, [&] {
                         tree.text(view.title, {.size = 26});
                         for (std::size_t i = 0; i < view.tabs.size(); ++i) {
                             const bool open = i == view.tab;
                             tree.box(
                                 {.height = units(30),
                                  .padding = sides(16, 0),
                                  .border = {0, 0, 0, 2},
                                  .across = Place::centre,
                                  .fill = open ? faded(blue, 0.3f) : white(0.05f),
                                  .edge = open ? blue : white(0.18f)},
                                 [&] { tree.text(view.tabs[i], {.size = 17}); },
                                 id_of(Page::settings, settings_tab_row, i));
                         }
                     });
                     // The same height on every tab, so that nothing jumps away under the pointer.
                     const float highest = 39 * static_cast<float>(view.most_rows);
                     tree.box({.flow = Flow::column, .min_height = units(highest), .gap = 1}, [&] {
                         for (const auto& row : view.rows) {
                             const bool focused = row.number == view.focus;
                             tree.box(
                                 {.flow = Flow::column,
                                  .padding = {10, 4, 8, 4},
                                  .border = {3, 0, 0, 0},
                                  .gap = 3,
                                  .fill = focused ? faded(blue, 0.12f) : white(0),
                                  .edge = focused ? blue : white(0),
                                  .corner = 4},
                                 [&] {
                                     tree.box({.gap = 6, .across = Place::centre}, [&] {
                                         tree.box({.width = units(wide), .shrink = 0},
                                                  [&] { tree.text(row.label, {.size = 18}); });
                                         if (row.slider >= 0) draw_slider(tree, row);
                                         for (std::size_t i = 0; row.slider < 0 && i < row.values.size(); ++i)
                                             chip(tree, row.values[i], state(false, i == row.value),
                                                  id_of(Page::settings, row.number, i + 1), 54, 15);
                                         tree.box({.grow = 1, .along = Place::end},
                                                  [&] { tree.text(row.note, {.size = 13, .colour = dim}); });
                                     });
                                 },
                                 id_of(Page::settings, row.number));
                         }
                     });
                     // All hints are shown in the same place, so that no row moves away under the pointer.
                     const auto focused_row = std::ranges::find(view.rows, view.focus, &SettingsView::Row::number);
                     tree.text(focused_row == view.rows.end() ? view.button_hint : focused_row->hint,
                               {.size = 14, .colour = {0.85f, 0.88f, 0.95f, 0.85f}, .leading = 3},
                               {.min_height = units(18), .padding = {13, 0, 0, 0}, .margin = {0, 8, 0, 0}});
                     // Visible on the first tab; on the others, they only take up their space.
                     for (const std::string& line : {view.card, view.idle_card})
                         if (!line.empty())
                             note(tree, line, {.padding = {13, 0, 0, 0}, .margin = {0, 6, 0, 0}},
                                  view.tab == 0 ? dim : white(0));
                     tree.box({.margin = {0, 10, 0, 0}, .gap = 10}, [&] {
                         for (std::size_t i = 0; i < 2; ++i)
                             button(tree, view.buttons[i], state(view.button_rows[i] == view.focus),
                                    id_of(Page::settings, view.button_rows[i]),
                                    {.height = units(40), .padding = sides(22, 0)}, 19);
                     });
                     tree.box({.padding = {0, 8, 0, 0},
                               .margin = {0, 8, 0, 0},
                               .border = {0, 1, 0, 0},
                               .along = Place::centre,
                               .edge = white(0.1f)},
                              [&] { tree.text(view.hint, {.size = 14, .colour = dim, .align = Place::centre}); });
                 });
             });
}

}  // namespace qv_show
