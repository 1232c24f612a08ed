#include "qv_show/hud/pieces.hpp"

namespace qv_show::hud {

using namespace parts;

void draw_mate(Tree& tree, const MateView& mate, float width) {
    tree.box({.flow = Flow::column, .padding = sides(8, 6), .gap = 4, .fill = hud_fill}, [&] {
        tree.box({.width = units(width), .along = Place::between, .across = Place::baseline}, [&] {
            const engine::text::Font& font = engine::text::sans();
            const float left = width - font.width(mate.state, 12) - font.width(mate.label, 10) - 16;
            tree.box({.gap = 8, .across = Place::baseline}, [&] {
                tree.text(font.fit(mate.name, 14, left), {.size = 14, .colour = mate.colour, .wraps = false});
                tree.text(mate.label, {.size = 10, .colour = dim, .wraps = false});
            });
            tree.text(mate.state, {.size = 12, .wraps = false}, {.shrink = 0});
        });
        parts::bar(tree, mate.bar, mate.bar_colour, {.width = units(width), .height = units(8)});
    });
}

bool has_standing(const HudView& view) { return !view.standing.empty() || !view.home.empty(); }

void draw_vitals(Tree& tree, const HudView& view, float width) {
    constexpr float heights[] = {22, 14, 10}, sizes[] = {17, 12, 9};
    constexpr Vec4 at_home{0.35f, 0.95f, 0.45f, 1};
    tree.box({.flow = Flow::column, .padding = sides(8), .gap = 6, .fill = hud_fill}, [&] {
        const auto bar = [&](const HudBar& shown, float height, float size) {
            parts::bar(tree, shown.share, shown.colour, {.width = units(width), .height = units(height)}, shown.text,
                       size);
        };
        for (std::size_t i = 0; i < 3; ++i) bar((*view.bars)[i], heights[i], sizes[i]);
        for (const HudBar& status : view.statuses) bar(status, 18, fitting_size(status.text, 13, width - 6));
        if (has_standing(view))
            tree.box({.width = units(width), .gap = 10, .along = Place::between, .across = Place::baseline}, [&] {
                const float home = view.home.empty() ? 0 : engine::text::sans().width(view.home, 15) + 10;
                tree.text(view.standing, {.size = fitting_size(view.standing, 16, width - home),
                                          .colour = view.standing_colour,
                                          .wraps = false});
                tree.text(view.home, {.size = 15, .colour = at_home}, {.shrink = 0});
            });
        tree.text(view.seed, {.size = 11, .colour = white(0.45f)});
    });
}

}  // namespace qv_show::hud
