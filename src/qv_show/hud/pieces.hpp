#pragma once

#include "qv_show/hud/hud.hpp"

// The pieces of a head-up display. The caller places the boxes; what belongs to a point of the picture places itself.
namespace qv_show::hud {

using engine::ui::Tree;

inline constexpr float side_margin = 14, edge_margin = 12;  // margins at the edges of the window

// ---- boxes
void draw_line(Tree& tree, const HudLine& line, float size);     // a text in a frame
void draw_vitals(Tree& tree, const HudView& view, float width);  // bars, statuses, who is left
bool has_standing(const HudView& view);                          // the line of who is left
void draw_frame_rate(Tree& tree, std::string_view text);
void draw_mate(Tree& tree, const MateView& mate, float width);
void draw_map(Tree& tree, const MapView& map, const HudImages& images);
void draw_feed_line(Tree& tree, const FeedLine& line, float name_width, float size = 1);  // names are cut to fit
void draw_ability(Tree& tree, const AbilityView& ability);
void draw_ultimate(Tree& tree, const UltimateView& ultimate);
void draw_weapons(Tree& tree, const WeaponsView& weapons, const HudImages& images);
void draw_lesson(Tree& tree, const LessonView& lesson);
Vec4 lesson_fill(const LessonView& lesson);
// Shrinks the text rather than breaking it into two lines.
void draw_fitted_text(Tree& tree, std::string_view text, float size, Vec4 colour, float width);
// Warnings that the room goes dark, or that the player is down.
void draw_warnings(Tree& tree, const HudView& view, float width, float size = 1);
void draw_rows(Tree& tree, const BoardView& board, float size, float space);

// ---- over the whole picture
void draw_tags(Tree& tree, const HudView& view);
void draw_mates(Tree& tree, const HudView& view, const HudImages& images);           // also over panels in the middle
void draw_aim(Tree& tree, const HudView& view, const HudImages& images);             // what is shown around the middle
void draw_screen_effects(Tree& tree, const HudView& view, const HudImages& images);  // what lights up the edges, a daze
void draw_board(Tree& tree, const BoardView& board);                                 // leaves the middle free
void draw_result(Tree& tree, const ResultView& result, const HudImages& images);

}  // namespace qv_show::hud
