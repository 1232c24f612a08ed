#include "qv_show/phone/kit.hpp"

#include <algorithm>
#include <cmath>

namespace qv_show::phone {

Box styled(const Kit& kit, Box box, Style style, Id id) {
    constexpr struct {
        Vec4 fill, edge;
    } looks[] = {{orange, white(0)},
                 {white(0.08f), white(0.18f)},
                 {faded(blue, 0.3f), blue},
                 {white(0.05f), white(0.18f)},
                 {white(0.05f), white(0)}};
    const auto& look = looks[static_cast<std::size_t>(style)];
    box.fill = look.fill;
    box.edge = look.edge;
    if (id != 0 && id == kit.pressed && style != Style::disabled) {
        box.fill = style == Style::primary ? Vec4{1, 0.62f, 0.24f, 0.96f} : faded(blue, 0.45f);
        box.edge = style == Style::primary ? white(1) : blue;
    }
    box.border = sides(1.5f);
    if (id != 0 && id == kit.focused) box.edge = white(1), box.border = sides(2.5f);
    if (box.corner == 0) box.corner = 8;
    return box;
}

void button(const Kit& kit, std::string_view words, Style style, Id id, Box box, float size) {
    if (box.height.kind == engine::ui::Length::automatic) box.height = units(row);
    if (box.min_width.kind == engine::ui::Length::automatic) box.min_width = units(row);
    if (box.padding.left == 0) box.padding = sides(10, 0);
    box.along = box.across = Place::centre;
    const Vec4 colour = style == Style::disabled ? faint : style == Style::open ? dim : ink;
    kit.tree.box(
        styled(kit, box, style, id),
        [&] { kit.tree.text(words, {.size = size, .colour = colour, .align = Place::centre, .leading = 1}); }, id);
}

void field(const Kit& kit, const Entry& entry, Id id, Box box, float size) {
    if (box.height.kind == engine::ui::Length::automatic) box.height = units(row);
    box.padding = sides(10, 0);
    box.border = sides(1.5f);
    box.across = Place::centre;
    box.scrolled = 0;  // a long text is clipped
    box.fill = black(0.35f);
    box.edge = id != 0 && (id == kit.pressed || id == kit.focused) ? blue : white(0.18f);
    box.corner = 6;
    kit.tree.box(
        box,
        [&] {
            kit.tree.text(entry.text, {.size = size, .colour = entry.placeholder ? dim : ink, .wraps = false},
                          {.shrink = 0});
        },
        id);
}

void chips(const Kit& kit, std::span<const Chip> chips, float width) {
    float size = 15;
    const auto width_of = [&](const Chip& chip) {
        return std::clamp(std::ceil(engine::text::sans().width(chip.words, size)) + 24, row + 8,
                          std::max(width, row + 8));
    };
    // Slightly smaller words are better than another line.
    const auto line = [&] {
        float sum = -gap;
        for (const Chip& chip : chips) sum += width_of(chip) + gap;
        return sum;
    };
    while (size > 13 && line() > width) size -= 0.5f;
    if (line() > width) size = 15;
    std::vector<float> widths;
    for (const Chip& chip : chips) widths.push_back(width_of(chip));
    in_lines(kit.tree, widths, width, gap, [&](std::size_t i) {
        button(kit, chips[i].words, chips[i].style, chips[i].id, {.width = units(widths[i]), .shrink = 0}, size);
    });
}

void check(const Kit& kit, bool on, std::string_view words, Id id) {
    kit.tree.box(
        {.min_height = units(row), .gap = 8, .across = Place::centre},
        [&] {
            kit.tree.box(styled(kit,
                                {.width = units(24),
                                 .height = units(24),
                                 .shrink = 0,
                                 .along = Place::centre,
                                 .across = Place::centre,
                                 .corner = 5},
                                style(on), 0),
                         [&] { kit.tree.text(on ? "✓" : "", {.size = 17}); });
            kit.tree.text(words, {.size = 14, .leading = 2});
        },
        id);
}

Scroll scroll_of(const Kit& kit, Id list) {
    const auto found = std::ranges::find(kit.lists, list, &Scroll::list);
    return found == kit.lists.end() ? kit.lists.emplace_back(Scroll{list}) : *found;
}

void draw_thumb(const Kit& kit, const Scroll& scroll) {
    if (scroll.most <= 0) return;
    const float length = std::clamp(std::max(scroll.shown / (scroll.shown + scroll.most), 24 / scroll.shown), 0.f, 1.f);
    kit.tree.box({.width = units(3),
                  .height = share(length),
                  .pin = Pin{.top = share((1 - length) * scroll.offset / scroll.most), .right = units(1)},
                  .fill = white(0.35f),
                  .corner = 1.5f});
}

Box panel(Box box) {
    box.border = sides(1.5f);
    box.fill = {0.02f, 0.03f, 0.07f, 0.96f};
    box.edge = white(0.1f);
    box.corner = 10;
    return box;
}

void header(const Kit& kit, std::string_view back, std::string_view title, std::string_view subtitle, Id id) {
    kit.tree.box({.gap = 14, .shrink = 0, .across = Place::centre}, [&] {
        button(kit, back, Style::normal, id, {.padding = sides(16, 0), .shrink = 0});
        kit.tree.text(title, {.size = 22}, {.shrink = 0});
        kit.tree.text(subtitle, {.size = 12, .colour = white(0.75f), .leading = 2});
    });
}

}  // namespace qv_show::phone
