#include "qv_show/hud/hud.hpp"

#include <algorithm>
#include <cmath>

#include "qv_show/hud/pieces.hpp"

namespace qv_show {

using namespace parts;

namespace hud {

namespace {

// A column of centred rows, as wide as the picture.
template <class Inside>
void across(Tree& tree, Pin pin, float gap, Inside inside) {
    pin.left = units(0);
    tree.box({.flow = Flow::column, .width = all, .gap = gap, .across = Place::centre, .pin = pin}, inside);
}

}  // namespace

void draw_line(Tree& tree, const HudLine& line, float size) {
    tree.box({.flow = Flow::column,
              .max_width = share(0.6f),
              .padding = sides(16, 7),
              .border = sides(2),
              .gap = 4,
              .across = Place::centre,
              .fill = hud_fill,
              .edge = line.edge},
             [&] {
                 tree.text(line.text, {.size = size, .colour = line.colour, .align = Place::centre, .leading = 4});
                 if (!line.note.empty())
                     tree.text(line.note, {.size = 0.75f * size, .colour = gold, .align = Place::centre});
             });
}

namespace {

// It stands on its point, but is kept inside the picture.
void draw_tag(Tree& tree, const TagView& tag) {
    const float half = std::max(engine::text::sans().extent(tag.text, tag.size).x + 16, 64.0f) / 2;
    const Vec2 picture = tree.size(), at{tag.at.x * picture.x, tag.at.y * picture.y};
    const float left = std::clamp(at.x, half, std::max(picture.x - half, half));
    tree.box({.width = units(0), .height = units(0), .pin = Pin{units(left), units(std::max(at.y, tag.size + 14))}},
             [&] {
                 tree.box({.flow = Flow::column,
                           .width = units(260),
                           .gap = 3,
                           .across = Place::centre,
                           .pin = Pin{.left = units(-130), .bottom = units(0)}},
                          [&] {
                              const bool warns = tag.edge.w > 0;
                              tree.text(tag.text, {.size = tag.size, .colour = tag.colour, .align = Place::centre},
                                        {.padding = warns       ? sides(7, 2)
                                                    : tag.plate ? sides(5, 1)
                                                                : sides(0),
                                         .border = sides(warns ? 1.0f : 0.0f),
                                         .fill = warns || tag.plate ? panel_fill : white(0),
                                         .edge = tag.edge,
                                         .corner = tag.plate ? 4.0f : 0.0f});
                              if (tag.bar)
                                  parts::bar(tree, *tag.bar, tag.bar_colour, {.width = units(64), .height = units(5)});
                          });
             });
}

}  // namespace

void draw_mates(Tree& tree, const HudView& view, const HudImages& images) {
    constexpr float size = 50;
    for (const MateMark& mark : view.mate_marks) {
        const Vec2 at{mark.at.x * tree.size().x, mark.at.y * tree.size().y};
        tree.picture(images.mate, mark.colour,
                     {.width = units(size),
                      .height = units(size),
                      .pin = Pin{units(at.x - size / 2), units(at.y - size / 2)},
                      .turn = mark.turn});
        // Over the mark, where it does not hide the partner.
        const float text_from = mark.turn != 0 ? 16 : at.y < 38 ? 4 : -38;
        tree.text(mark.text, {.size = 13, .colour = mark.colour, .align = Place::centre, .wraps = false},
                  {.width = units(80), .pin = Pin{units(at.x - 40), units(at.y + text_from)}});
    }
}

void draw_tags(Tree& tree, const HudView& view) {
    for (const TagView& tag : view.tags) draw_tag(tree, tag);
}

namespace {

void draw_stroke(Tree& tree, const Stroke& stroke) {
    constexpr float thick = 1.5f;
    const auto place = [&](Vec2 at) { return Vec2{at.x * tree.size().x, at.y * tree.size().y}; };
    const Vec2 from = place(stroke.from), to = place(stroke.to), way = to - from;
    const float length = std::hypot(way.x, way.y);
    tree.box({.width = units(length),
              .height = units(thick),
              .pin = Pin{units((from.x + to.x - length) / 2), units((from.y + to.y - thick) / 2)},
              .fill = stroke.colour,
              .turn = std::atan2(way.y, way.x)});
}

}  // namespace

void draw_lesson(Tree& tree, const LessonView& lesson) {
    tree.box({.flow = Flow::column,
              .max_width = units(600),
              .padding = sides(16, 8),
              .border = sides(2),
              .gap = 4,
              .across = Place::centre,
              .fill = lesson_fill(lesson),
              .edge = lesson.line.edge},
             [&] {
                 tree.text(lesson.line.text,
                           {.size = 22, .colour = lesson.line.colour, .align = Place::centre, .leading = 4});
                 if (!lesson.next.empty())
                     tree.text(lesson.next, {.size = 18, .wraps = false},
                               {.padding = sides(14, 7), .margin = sides(0, 4), .fill = orange, .corner = 6});
                 if (!lesson.hint.empty()) tree.text(lesson.hint, {.size = 15, .colour = dim, .align = Place::centre});
             });
}

// Green for a moment when the lesson before it is done.
Vec4 lesson_fill(const LessonView& lesson) {
    constexpr Vec4 done{0.1f, 0.6f, 0.2f, 0.95f};
    return hud_fill + (done - hud_fill) * lesson.fresh;
}

void draw_frame_rate(Tree& tree, std::string_view text) {
    if (!text.empty())
        tree.text(text, {.size = 13, .colour = white(0.7f), .wraps = false},
                  {.padding = sides(8, 4), .fill = hud_fill});
}

void draw_fitted_text(Tree& tree, std::string_view text, float size, Vec4 colour, float width) {
    if (!text.empty())
        tree.text(text, {.size = std::max(fitting_size(text, size, width), 14.0f),
                         .colour = colour,
                         .align = Place::centre,
                         .leading = 4});
}

void draw_warnings(Tree& tree, const HudView& view, float width, float size) {
    constexpr Vec4 alarm{1, 0.25f, 0.2f, 1};
    const Box panel{.flow = Flow::column,
                    .max_width = units(width),
                    .padding = sides(18 * size, 8 * size),
                    .gap = 4,
                    .across = Place::centre,
                    .fill = panel_fill};
    const auto line = [&](std::string_view text, float letters, Vec4 colour) {
        draw_fitted_text(tree, text, letters * size, colour, width - 36 * size);
    };
    if (view.dark)
        tree.box(panel, [&] {
            line(view.dark->title, 34, alarm);
            line(view.dark->hint, 18, alarm);
        });
    if (view.down)
        tree.box(panel, [&] {
            line(view.down->title, 30, ink);
            line(view.down->time, 54, ink);
            line(view.down->hint, 19, ink);
        });
}

namespace {

constexpr Vec4 blood{1, 0.3f, 0.25f, 1};

void draw_fresh_death(Tree& tree, const DeathView& death, const std::string& respawn) {
    // Leaves room for the kill feed, however long its names are.
    const float width = std::clamp(tree.size().x - 860, 240.0f, 560.0f);
    tree.box({.flow = Flow::column,
              .max_width = units(width),
              .padding = sides(24, 12),
              .gap = 10,
              .across = Place::centre,
              .fill = hud_fill},
             [&] {
                 const auto line = [&](const std::string& text, float size, Vec4 colour) {
                     if (!text.empty())
                         tree.text(text, {.size = size, .colour = colour, .align = Place::centre, .leading = 4});
                 };
                 line(death.why, std::max(fitting_size(death.why, 30, width - 48), 20.0f), blood);
                 line(death.place, 24, ink);
                 line(respawn, std::max(fitting_size(respawn, 30, width - 48), 20.0f), gold);
                 line(death.next, 16, dim);
             });
}

// Later it is shown where the weapons were.
void draw_death(Tree& tree, const DeathView& death) {
    tree.box({.flow = Flow::column,
              .max_width = units(560),
              .padding = sides(12, 8),
              .gap = 6,
              .across = Place::end,
              .fill = hud_fill},
             [&] {
                 tree.text(death.why, {.size = 20, .colour = blood, .align = Place::end, .leading = 4});
                 tree.text(death.place, {.size = 17});
             });
}

void draw_left(Tree& tree, const HudView& view) {
    constexpr float width = 260;
    tree.box(
        {.flow = Flow::column, .gap = 8, .across = Place::start, .pin = Pin{units(side_margin), units(edge_margin)}},
        [&] {
            if (view.bars) draw_vitals(tree, view, width);
            for (const MateView& mate : view.mates) draw_mate(tree, mate, width);
            if (view.board && !view.result) draw_board(tree, *view.board);
            if (!view.film.empty())
                tree.text(view.film, {.size = 13, .leading = 4},
                          {.max_width = units(520), .padding = sides(8), .fill = hud_fill});
        },
        id_of(Page::panel, 0));
    if (!view.again.empty())
        tree.box(
            {.height = units(48),
             .padding = sides(22, 0),
             .border = sides(2),
             .across = Place::centre,
             .pin = Pin{.left = units(side_margin), .bottom = units(56)},
             .fill = view.again_hovered ? Vec4{1, 0.62f, 0.24f, 0.96f} : orange,
             .edge = white(view.again_hovered ? 1 : 0),
             .corner = 8},
            [&] { tree.text(view.again, {.size = 22, .wraps = false}); }, id_of(Page::again, 0));
    // The hint wraps before it reaches the weapons.
    if (!view.hint.empty())
        tree.text(view.hint, {.size = 13, .colour = {0.85f, 0.88f, 0.95f, 0.9f}, .leading = 4},
                  {.max_width = units(std::max(tree.size().x - 600, 240.0f)),
                   .padding = sides(8, 4),
                   .pin = Pin{.left = units(side_margin), .bottom = units(edge_margin)},
                   .fill = hud_fill},
                  id_of(Page::hint, 0));
}

void draw_middle(Tree& tree, const HudView& view) {
    constexpr float gap = 8;
    const bool fresh_death = view.death && view.death->fresh;
    float used = edge_margin;
    const auto line = [&](const std::optional<HudLine>& shown) {
        if (!shown) return;
        draw_line(tree, *shown, 22);
        used += 40 + gap + (shown->note.empty() ? 0 : 20);
    };
    across(tree, {.top = units(edge_margin)}, gap, [&] {
        line(view.banner);
        line(view.alert);
        line(view.returned);
        if (!view.watching.empty()) {
            tree.box({.padding = sides(14, 5), .gap = 14, .across = Place::baseline, .fill = hud_fill}, [&] {
                tree.text(view.watching, {.size = 20});
                if (!view.faster.empty()) tree.text(view.faster, {.size = 22, .colour = gold});
            });
            used += 32 + gap;
        }
        // Above the arrows that point to attackers, and above a lesson.
        const float wanted = view.lesson ? 0
                                         : std::min(tree.size().y * (view.down ? 0.18f : 0.28f),
                                                    tree.size().y / 2 - band_radius - (view.down ? 125.0f : 75.0f));
        tree.box({.flow = Flow::column,
                  .margin = {0, std::max(wanted - used, 0.0f), 0, 0},
                  .gap = 4,
                  .across = Place::centre},
                 [&] {
                     draw_warnings(tree, view, 0.7f * tree.size().x);
                     if (fresh_death) draw_fresh_death(tree, *view.death, view.respawn);
                 });
    });
    // Smaller while the player watches others, who must stay visible.
    if (!fresh_death && !view.respawn.empty())
        across(tree, {.top = share(0.36f)}, 4, [&] {
            tree.box({.padding = sides(14, 5), .fill = hud_fill}, [&] {
                draw_fitted_text(tree, view.respawn, view.watching.empty() ? 40 : 24, gold, 0.7f * tree.size().x);
            });
        });
    // Right above the crosshair, where it hides neither the player's fighter nor the ground ahead of him.
    if (view.lesson)
        across(tree, {.bottom = units(tree.size().y / 2 + 44)}, 0, [&] { draw_lesson(tree, *view.lesson); });
    across(tree, {.bottom = units(120)}, gap, [&] {
        if (!view.advice.empty())
            tree.text(view.advice, {.size = 17, .wraps = false}, {.padding = sides(10, 5), .fill = hud_fill});
        if (view.kill) draw_feed_line(tree, *view.kill, 160, 1.3f);
        for (const Notice& notice : view.notices)
            tree.text(notice.text, {.size = 18, .colour = faded(ink, notice.fade)},
                      {.padding = sides(10, 4), .fill = faded(hud_fill, notice.fade)});
    });
}

// Breaks lines only at dots, never within a phrase.
std::string break_at_dots(std::string_view words, float size, float width) {
    constexpr std::string_view dot = " · ";
    std::string lines;
    std::size_t line = 0;  // where the last one begins
    for (std::size_t at = 0; at < words.size();) {
        const std::size_t end = std::min(words.find(dot, at), words.size());
        const std::string_view phrase = words.substr(at, end - at);
        if (at > 0) {
            const bool fits =
                engine::text::sans().width(lines.substr(line) + std::string(dot) + std::string(phrase), size) <= width;
            lines += fits ? dot : "\n";
            if (!fits) line = lines.size();
        }
        lines += phrase;
        at = end + dot.size();
    }
    return lines;
}

void draw_right(Tree& tree, const HudView& view, const HudImages& images) {
    const Box column{.flow = Flow::column, .gap = 8, .across = Place::end};
    Box top = column, bottom = column;
    top.pin = Pin{.top = units(edge_margin), .right = units(side_margin)};
    bottom.pin = Pin{.right = units(side_margin), .bottom = units(edge_margin)};
    const auto draw_top = [&] {
        draw_frame_rate(tree, view.frame_rate);
        if (view.map)
            tree.box({.flow = Flow::column, .padding = sides(8), .gap = 8, .across = Place::end, .fill = hud_fill},
                     [&] {
                         constexpr float letters = 16, wide = 200;
                         tree.text(break_at_dots(view.map->phase, letters, wide),
                                   {.size = letters, .align = Place::end}, {.max_width = units(wide)});
                         draw_map(tree, *view.map, images);
                     });
        tree.box({.flow = Flow::column, .gap = 3, .across = Place::end}, [&] {
            for (const FeedLine& line : view.feed) draw_feed_line(tree, line, 110);
        });
    };
    const auto draw_bottom = [&] {
        if (view.death && !view.death->fresh) draw_death(tree, *view.death);
        if (view.ultimate) draw_ultimate(tree, *view.ultimate);
        if (view.ability) draw_ability(tree, *view.ability);
        if (view.weapons) draw_weapons(tree, *view.weapons, images);
    };
    tree.box(top, draw_top, id_of(Page::panel, 1));
    tree.box(bottom, draw_bottom, id_of(Page::panel, 2));
}

}  // namespace
}  // namespace hud

void draw(Tree& tree, const HudView& view, const HudImages& images) {
    for (const Stroke& stroke : view.strokes) hud::draw_stroke(tree, stroke);
    hud::draw_tags(tree, view);
    hud::draw_screen_effects(tree, view, images);
    hud::draw_aim(tree, view, images);
    hud::draw_left(tree, view);
    hud::draw_right(tree, view, images);
    hud::draw_middle(tree, view);
    hud::draw_mates(tree, view, images);
    if (view.result) hud::draw_result(tree, *view.result, images);
}

}  // namespace qv_show
