#pragma once

#include "qv_show/hud/hud.hpp"

// The pieces that a head-up display is put together from. Whoever draws one says where it stands; what belongs to a
// point of the picture finds its place itself.
namespace qv_show::hud {

using engine::ui::Tree;

inline constexpr float from_side = 14, from_edge = 12;  // how far from the edges of the window things stand

// ---- boxes
void draw_line(Tree& tree, const HudLine& line, float size);        // a text in a frame
void draw_condition(Tree& tree, const HudView& view, float width);  // bars, statuses, who is left
bool has_standing(const HudView& view);                             // the line of who is left
void draw_frame_rate(Tree& tree, std::string_view text);
void draw_mate(Tree& tree, const MateView& mate, float width);
void draw_map(Tree& tree, const MapView& map, const HudImages& images);
void draw_feed_line(Tree& tree, const FeedLine& line, float name_width, float size = 1);  // names as wide at most
void draw_ability(Tree& tree, const AbilityView& ability);
void draw_ultimate(Tree& tree, const UltimateView& ultimate);
void draw_weapons(Tree& tree, const WeaponsView& weapons, const HudImages& images);
void draw_lesson(Tree& tree, const LessonView& lesson);
Vec4 lesson_fill(const LessonView& lesson);
// Rather small than in two lines.
void tell(Tree& tree, std::string_view text, float size, Vec4 colour, float width);
// Lines that tell of the dark, or of a fall.
void draw_peril(Tree& tree, const HudView& view, float width, float size = 1);
void draw_rows(Tree& tree, const BoardView& board, float size, float space);

// ---- over the whole picture
void draw_tags(Tree& tree, const HudView& view);
void draw_mates(Tree& tree, const HudView& view, const HudImages& images);  // also over panels in the middle
void draw_aim(Tree& tree, const HudView& view, const HudImages& images);    // what stands around the middle
void draw_harm(Tree& tree, const HudView& view, const HudImages& images);   // what lights up the edges, a daze
void draw_board(Tree& tree, const BoardView& board);                        // leaves the middle free
void draw_result(Tree& tree, const ResultView& result, const HudImages& images);

}  // namespace qv_show::hud
