#include "qv_show/hud/pieces.hpp"

namespace qv_show::hud {

using namespace parts;

namespace {

void draw_icon(Tree& tree, const Handle<Image>& icon, Vec4 colour, float high) {
    if (!icon) return;
    const Image* image = icon.get();
    const float wide = image && image->height
                           ? high * static_cast<float>(image->width) / static_cast<float>(image->height)
                           : 1.5f * high;
    tree.picture(icon, colour, {.width = units(wide), .height = units(high), .shrink = 0});
}

}  // namespace

void draw_feed_line(Tree& tree, const FeedLine& line, float name_width, float size) {
    constexpr Vec4 own_fill{0.35f, 0.25f, 0.02f, 0.6f};
    constexpr float dense = 1.4f;  // enough to hide the names of fighters behind it
    const float letters = 15 * size, icon = 20 * size;
    const auto name = [&](const std::string& text, Vec4 colour) {
        if (!text.empty())
            tree.text(engine::text::sans().fit(text, letters, name_width),
                      {.size = letters, .colour = faded(colour, line.fade), .wraps = false});
    };
    tree.box({.height = units(24 * size),
              .padding = sides(8, 0),
              .border = {line.edge.w > 0 ? 3.0f : 0.0f, 0, 0, 0},
              .gap = 7,
              .across = Place::centre,
              .fill = faded(line.own ? own_fill : hud_fill, dense * line.fade),
              .edge = faded(line.edge, line.fade)},
             [&] {
                 name(line.killer, line.killer_colour);
                 draw_icon(tree, line.icon, {0.92f, 0.94f, 1, line.fade}, icon);
                 name(line.victim, line.victim_colour);
                 if (!line.words.empty())
                     tree.text(line.words, {.size = 13 * size, .colour = faded(dim, line.fade), .wraps = false});
                 draw_icon(tree, line.headshot, faded(line.headshot_colour, line.fade), icon);
             });
}

}  // namespace qv_show::hud
