#include "qv_show/hud/hud.hpp"

#include <algorithm>
#include <cmath>

namespace qv_show {

using namespace parts;

namespace {

constexpr Pin top_left{units(14), units(12)}, top_right{.top = units(12), .right = units(14)},
    bottom_left{.left = units(14), .bottom = units(12)}, bottom_right{.right = units(14), .bottom = units(12)};

Box column(Pin pin, float gap) { return {.flow = Flow::column, .gap = gap, .pin = pin}; }

void boxed(Tree& tree, const HudLine& line, float size) {
    tree.box(
        {.max_width = share(0.6f), .padding = sides(16, 7), .border = sides(2), .fill = hud_fill, .edge = line.edge},
        [&] { tree.text(line.text, {.size = size, .colour = line.colour, .align = Place::centre, .leading = 4}); });
}

void draw_health(Tree& tree, const HudView& view) {
    constexpr float heights[] = {22, 14, 10}, sizes[] = {17, 12, 9};
    tree.box(column(top_left, 8), [&] {
        if (view.bars)
            tree.box({.flow = Flow::column, .padding = sides(8), .gap = 6, .self = Place::start, .fill = hud_fill},
                     [&] {
                         for (std::size_t i = 0; i < 3; ++i) {
                             const auto& bar = (*view.bars)[i];
                             parts::bar(tree, bar.share, bar.colour, {.width = units(260), .height = units(heights[i])},
                                        bar.text, sizes[i]);
                         }
                         tree.box({.gap = 10, .along = Place::between, .across = Place::baseline}, [&] {
                             tree.text(view.standing, {.size = 17});
                             tree.text(view.home, {.size = 13, .colour = {0.45f, 0.92f, 0.52f, 1}});
                         });
                         tree.text(view.seed, {.size = 11, .colour = white(0.45f)});
                     });
        for (const MateView& mate : view.mates)
            tree.box({.flow = Flow::column, .padding = sides(8, 5), .gap = 4, .self = Place::start, .fill = hud_fill},
                     [&] {
                         tree.box({.width = units(260), .along = Place::between, .across = Place::baseline}, [&] {
                             tree.text(mate.name, {.size = 14, .colour = mate.colour, .wraps = false});
                             tree.text(mate.state, {.size = 12, .wraps = false});
                         });
                         parts::bar(tree, mate.bar, mate.bar_colour, {.width = units(260), .height = units(10)});
                     });
        for (const HudLine& status : view.statuses)
            tree.box({.max_width = units(276),
                      .padding = {8, 4, 8, 4},
                      .border = {3, 0, 0, 0},
                      .self = Place::start,
                      .fill = hud_fill,
                      .edge = status.colour},
                     [&] { tree.text(status.text, {.size = 13, .leading = 2}); });
    });
}

void draw_map(Tree& tree, const MapView& map) {
    const float side = (132 - 4 * static_cast<float>(map.size - 1)) / static_cast<float>(map.size);
    const auto strip = [&](const std::vector<Vec4>& colours, Flow flow, Pin pin) {
        tree.box({.flow = flow, .gap = 4, .pin = pin}, [&] {
            for (const Vec4& colour : colours)
                tree.box({.width = units(flow == Flow::row ? side : 5),
                          .height = units(flow == Flow::row ? 5 : side),
                          .shrink = 0,
                          .fill = colour});
        });
    };
    tree.box({.width = units(156), .height = units(156)}, [&] {
        strip(map.neighbours[0], Flow::column, {units(3), units(12)});
        strip(map.neighbours[1], Flow::row, {units(12), units(3)});
        strip(map.neighbours[2], Flow::column, {units(148), units(12)});
        strip(map.neighbours[3], Flow::row, {units(12), units(148)});
        for (std::size_t i = 0; i < map.cells.size(); ++i) {
            const auto& cell = map.cells[i];
            const auto row = static_cast<float>(i / static_cast<std::size_t>(map.size)),
                       along = static_cast<float>(i % static_cast<std::size_t>(map.size));
            tree.box({.width = units(side),
                      .height = units(side),
                      .border = sides(cell.own ? 3.0f : 0.0f),
                      .along = Place::centre,
                      .across = Place::centre,
                      .pin = Pin{units(12 + along * (side + 4)), units(12 + row * (side + 4))},
                      .fill = cell.colour,
                      .edge = cell.own ? white(1) : white(0)},
                     [&] {
                         if (map.size <= 4) tree.text(cell.letters, {.size = map.size < 4 ? 15.0f : 11.0f});
                     });
        }
    });
}

void draw_feed(Tree& tree, const std::vector<FeedLine>& feed) {
    for (const FeedLine& line : feed)
        tree.box(
            {.height = units(24),
             .padding = sides(8, 0),
             .border = {line.own ? 3.0f : 0.0f, 0, 0, 0},
             .gap = 7,
             .across = Place::centre,
             .fill = line.own ? Vec4{0.35f, 0.25f, 0.02f, 0.7f * line.fade} : faded(hud_fill, line.fade),
             .edge = faded(gold, line.fade)},
            [&] {
                if (!line.killer.empty())
                    tree.text(line.killer,
                              {.size = 15, .colour = faded(line.killer_colour, line.fade), .wraps = false});
                if (line.icon) {
                    const auto* image = line.icon.get();
                    const float wide = image && image->height
                                           ? 20 * static_cast<float>(image->width) / static_cast<float>(image->height)
                                           : 30;
                    tree.picture(line.icon, white(line.fade), {.width = units(wide), .height = units(20)});
                }
                if (line.headshot)
                    tree.picture(line.headshot, faded({1, 0.55f, 0.1f, 1}, line.fade),
                                 {.width = units(20), .height = units(20)});
                tree.text(line.victim, {.size = 15, .colour = faded(line.victim_colour, line.fade), .wraps = false});
                if (!line.words.empty())
                    tree.text(line.words, {.size = 13, .colour = faded(dim, line.fade), .wraps = false});
            });
}

void draw_weapons(Tree& tree, const WeaponsView& weapons) {
    tree.box({.flow = Flow::column,
              .padding = sides(8),
              .gap = 6,
              .across = Place::end,
              .pin = bottom_right,
              .fill = hud_fill},
             [&] {
                 if (!weapons.status.empty()) {
                     tree.text(weapons.status, {.size = 13, .colour = dim});
                     parts::bar(tree, weapons.progress, blue, {.width = units(160), .height = units(6)});
                 }
                 tree.box({.gap = 14, .across = Place::baseline}, [&] {
                     tree.text(weapons.name, {.size = 19});
                     tree.text(weapons.rounds, {.size = 26, .colour = weapons.empty ? Vec4{1, 0.3f, 0.25f, 1} : ink});
                 });
                 tree.box({.gap = 4}, [&] {
                     for (std::size_t i = 0; i < weapons.slots.size(); ++i) {
                         const WeaponSlot& slot = weapons.slots[i];
                         const Vec4 fill = slot.in_hand ? faded(gold, 0.22f) : white(slot.carried ? 0.08f : 0);
                         tree.box({.width = units(64),
                                   .height = units(40),
                                   .border = sides(2),
                                   .along = Place::centre,
                                   .across = Place::centre,
                                   .fill = fill,
                                   .edge = slot.in_hand ? gold : white(slot.carried ? 0.35f : 0.12f)},
                                  [&] {
                                      if (slot.picture)
                                          tree.picture(slot.picture, white(slot.carried ? 1 : 0.18f),
                                                       {.width = units(56), .height = units(26)});
                                      tree.text(std::to_string(i + 1),
                                                {.size = 11,
                                                 .colour = slot.in_hand   ? gold
                                                           : slot.carried ? ink
                                                                          : faint},
                                                {.pin = Pin{units(3), units(2)}});
                                  });
                     }
                     if (weapons.grenades > 0)
                         tree.box({.height = units(40),
                                   .padding = sides(8, 0),
                                   .border = sides(2),
                                   .gap = 6,
                                   .across = Place::centre,
                                   .fill = {1, 0.24f, 0.4f, 0.12f},
                                   .edge = {1, 0.45f, 0.55f, 0.6f}},
                                  [&] {
                                      tree.text(weapons.grenade_key, {.size = 13, .colour = {1, 0.45f, 0.55f, 1}});
                                      tree.text("×" + std::to_string(weapons.grenades),
                                                {.size = 17, .colour = {1, 0.45f, 0.55f, 1}});
                                  });
                 });
             });
}

void draw_crosshair(Tree& tree, const CrosshairView& cross) {
    constexpr float quarter = 1.5707964f;
    tree.box({.width = all, .height = all, .along = Place::centre, .across = Place::centre, .pin = Pin{}}, [&] {
        tree.box({.width = units(0), .height = units(0)}, [&] {
            const auto stroke = [&](float angle, float from, float length, float width, Vec4 colour) {
                const float middle = from + length / 2, x = std::sin(angle) * middle, y = -std::cos(angle) * middle;
                tree.box({.width = units(width),
                          .height = units(length),
                          .pin = Pin{units(x - width / 2), units(y - length / 2)},
                          .fill = colour,
                          .turn = angle});
            };
            for (int i = 0; i < 4; ++i) {
                stroke(static_cast<float>(i) * quarter, cross.gap - 1, 10, 4, black(0.4f));
                stroke(static_cast<float>(i) * quarter, cross.gap, 8, 2, white(0.95f));
                if (cross.marker) stroke((static_cast<float>(i) + 0.5f) * quarter, 9, 9, 3, cross.marker->colour);
            }
            // Until the weapon is ready, dots go round.
            for (int i = 0; cross.ready < 1 && i < 24; ++i) {
                const float angle = static_cast<float>(i) / 24 * 4 * quarter;
                const bool lit = static_cast<float>(i) / 24 < cross.ready;
                tree.box({.width = units(3),
                          .height = units(3),
                          .pin = Pin{units(std::sin(angle) * 24 - 1.5f), units(-std::cos(angle) * 24 - 1.5f)},
                          .fill = white(lit ? 0.9f : 0.22f),
                          .corner = 1.5f});
            }
        });
    });
}

void draw_hurt(Tree& tree, const std::array<float, 4>& hurt) {
    const Vec4 colour{1, 0.12f, 0.08f, 0.5f};
    const engine::ui::Length wide = share(0.5f), thin = units(10), quarter = share(0.25f), none = units(0);
    if (hurt[0] > 0)
        tree.box({.width = wide, .height = thin, .pin = Pin{quarter, none}, .fill = faded(colour, hurt[0])});
    if (hurt[1] > 0)
        tree.box(
            {.width = thin, .height = wide, .pin = Pin{.top = quarter, .right = none}, .fill = faded(colour, hurt[1])});
    if (hurt[2] > 0)
        tree.box({.width = wide,
                  .height = thin,
                  .pin = Pin{.left = quarter, .bottom = none},
                  .fill = faded(colour, hurt[2])});
    if (hurt[3] > 0)
        tree.box({.width = thin, .height = wide, .pin = Pin{none, quarter}, .fill = faded(colour, hurt[3])});
}

void draw_board(Tree& tree, const BoardView& board, float size) {
    constexpr float widths[] = {60, 220, 80, 90, 90};
    const auto line = [&](const std::vector<std::string>& cells, Vec4 colour, Vec4 fill) {
        tree.box({.padding = sides(8, 2), .fill = fill}, [&] {
            for (std::size_t i = 0; i < cells.size(); ++i)
                tree.text(cells[i],
                          {.size = size, .colour = colour, .align = i == 1 ? Place::start : Place::end, .wraps = false},
                          {.width = units(widths[i]), .padding = {i == 1 ? 14.0f : 0.0f, 0, 0, 0}, .shrink = 0});
        });
    };
    line(board.columns, dim, {});
    for (const auto& row : board.rows) line(row.cells, row.colour, row.fill);
}

void draw_result(Tree& tree, const ResultView& result) {
    tree.box({.width = all,
              .height = all,
              .along = Place::centre,
              .across = Place::centre,
              .pin = Pin{},
              .fill = black(0.35f)},
             [&] {
                 tree.box(panel({.flow = Flow::column,
                                 .padding = sides(28, 20),
                                 .gap = 8,
                                 .across = Place::centre,
                                 .fill = dialog_fill}),
                          [&] {
                              tree.text(result.title.text, {.size = 40, .colour = result.title.colour});
                              if (!result.subtitle.empty()) tree.text(result.subtitle, {.size = 17});
                              tree.box({.flow = Flow::column, .margin = sides(0, 8)},
                                       [&] { draw_board(tree, result.board, 14); });
                              tree.text(result.headshots, {.size = 14, .colour = dim});
                              tree.text(result.next, {.size = 19, .align = Place::centre}, {.margin = {0, 6, 0, 0}});
                              tree.text(result.tag, {.size = 13, .colour = dim});
                          });
             });
}

// Each stands on its point.
void draw_tag(Tree& tree, const TagView& tag) {
    tree.box({.width = units(0), .height = units(0), .pin = Pin{share(tag.at.x), share(tag.at.y)}}, [&] {
        tree.box({.flow = Flow::column,
                  .width = units(260),
                  .gap = 3,
                  .across = Place::centre,
                  .pin = Pin{.left = units(-130), .bottom = units(0)}},
                 [&] {
                     const bool warns = tag.edge.w > 0;
                     tree.text(tag.text, {.size = tag.size, .colour = tag.colour, .align = Place::centre},
                               {.padding = warns ? sides(7, 2) : sides(0),
                                .border = sides(warns ? 1.0f : 0.0f),
                                .fill = warns ? hud_fill : white(0),
                                .edge = tag.edge});
                     if (tag.bar) parts::bar(tree, *tag.bar, tag.bar_colour, {.width = units(64), .height = units(5)});
                 });
    });
}

}  // namespace

void draw(Tree& tree, const HudView& view) {
    for (const TagView& tag : view.tags) draw_tag(tree, tag);
    if (view.crosshair) draw_crosshair(tree, *view.crosshair);
    draw_hurt(tree, view.hurt);
    draw_health(tree, view);
    tree.box({.flow = Flow::column, .gap = 8, .across = Place::end, .pin = top_right}, [&] {
        if (!view.frame_rate.empty()) tree.text(view.frame_rate, {.size = 13, .colour = white(0.7f)});
        if (view.map)
            tree.box({.flow = Flow::column, .padding = sides(8), .gap = 8, .across = Place::end, .fill = hud_fill},
                     [&] {
                         tree.text(view.map->phase, {.size = 15});
                         draw_map(tree, *view.map);
                     });
        tree.box({.flow = Flow::column, .gap = 3, .across = Place::end}, [&] { draw_feed(tree, view.feed); });
    });
    tree.box({.flow = Flow::column, .width = all, .gap = 8, .across = Place::centre, .pin = Pin{units(0), units(12)}},
             [&] {
                 if (view.banner) boxed(tree, *view.banner, 22);
                 if (view.alert) boxed(tree, *view.alert, 22);
                 if (!view.watching.empty()) boxed(tree, {view.watching}, 17);
                 for (std::size_t i = 0; i < view.death.size(); ++i)
                     tree.text(view.death[i],
                               {.size = i == 0 ? 30.0f : 19.0f, .colour = i == 0 ? red : ink, .align = Place::centre},
                               {.margin = {0, i == 0 ? 60.0f : 0.0f, 0, 0}});
             });
    tree.box({.flow = Flow::column,
              .width = all,
              .gap = 4,
              .across = Place::centre,
              .pin = Pin{.left = units(0), .bottom = units(150)}},
             [&] {
                 if (view.lesson) boxed(tree, *view.lesson, 22);
                 for (const std::string& notice : view.notices)
                     tree.text(notice, {.size = 15}, {.padding = sides(10, 4), .fill = hud_fill});
             });
    if (view.weapons) draw_weapons(tree, *view.weapons);
    // The hint breaks its line before the weapons.
    tree.text(view.hint, {.size = 13, .colour = {0.85f, 0.88f, 0.95f, 0.6f}, .leading = 4},
              {.max_width = units(std::max(tree.size().x - 560, 240.0f)), .pin = bottom_left});
    if (view.board && !view.result)
        tree.box({.width = all, .height = all, .along = Place::centre, .across = Place::centre, .pin = Pin{}}, [&] {
            tree.box(panel({.flow = Flow::column, .padding = sides(16, 12), .gap = 1}), [&] {
                tree.text(view.board->title, {.size = 19}, {.margin = {8, 0, 0, 8}});
                draw_board(tree, *view.board, 13);
            });
        });
    if (view.result) draw_result(tree, *view.result);
}

}  // namespace qv_show
