#include "qv_show/hud/pieces.hpp"

namespace qv_show::hud {

using namespace parts;

namespace {

constexpr float icon_height = 20;

void draw_icon(Tree& tree, const Handle<Image>& icon, Vec4 colour) {
    if (!icon) return;
    const Image* image = icon.get();
    const float wide = image && image->height
                           ? icon_height * static_cast<float>(image->width) / static_cast<float>(image->height)
                           : 30;
    tree.picture(icon, colour, {.width = units(wide), .height = units(icon_height), .shrink = 0});
}

}  // namespace

void draw_feed_line(Tree& tree, const FeedLine& line, float name_width) {
    constexpr Vec4 own_fill{0.35f, 0.25f, 0.02f, 0.7f};
    const auto name = [&](const std::string& text, Vec4 colour) {
        if (!text.empty())
            tree.text(engine::text::sans().fit(text, 15, name_width),
                      {.size = 15, .colour = faded(colour, line.fade), .wraps = false});
    };
    tree.box({.height = units(24),
              .padding = sides(8, 0),
              .border = {line.edge.w > 0 ? 3.0f : 0.0f, 0, 0, 0},
              .gap = 7,
              .across = Place::centre,
              .fill = faded(line.own ? own_fill : hud_fill, line.fade),
              .edge = faded(line.edge, line.fade)},
             [&] {
                 name(line.killer, line.killer_colour);
                 draw_icon(tree, line.icon, {0.92f, 0.94f, 1, line.fade});
                 name(line.victim, line.victim_colour);
                 if (!line.words.empty())
                     tree.text(line.words, {.size = 13, .colour = faded(dim, line.fade), .wraps = false});
                 draw_icon(tree, line.headshot, faded(line.headshot_colour, line.fade));
             });
}

}  // namespace qv_show::hud
