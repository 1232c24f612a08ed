#pragma once

#include <span>
#include <vector>

#include "qv_game/client_state.hpp"
#include "qv_game/hud/lines.hpp"
#include "qv_show/hud/hud.hpp"

// What may kill a player now, and who needs him. `picture` is as large as the interface counts.
namespace qv_game {

struct Fuse {
    std::string text;
    qv_show::Vec4 colour;
};
// Of a grenade in the player's own hand: the last two seconds blink, the last one counts in tenths.
Fuse fuse_of(Tick left);

// Fuses of the player's own grenades, and those of others that lie too near.
std::vector<qv_show::TagView> grenade_marks(const Scene& scene, Vec2 picture);

// The fighter's team: how the others are, where they are, and how it goes on for a fallen player.
std::vector<qv_show::MateView> mates_of(const Scene& scene, const Names& names);
// Who stand. Those out of the picture have their marks on a ring, so wide and high as shares of it.
std::vector<qv_show::MateMark> mate_marks(const Scene& scene, Vec2 picture, Vec2 ring);
// The same of the place where a lesson sends the player, while he doesn't see it.
std::optional<qv_show::MateMark> goal_mark(const Scene& scene, Vec2 picture, Vec2 ring);
// Moves them towards the middle until no panel lies under them. Panels are in units of the interface, as `picture`.
void keep_off(std::span<const engine::ui::Rect> panels, Vec2 picture, std::vector<qv_show::MateMark>& marks);
std::vector<qv_show::TagView> help_marks(const Scene& scene, Vec2 picture);  // who have fallen
std::optional<qv_show::DownView> down_of(const Scene& scene);
std::optional<float> raise_of(const Scene& scene);  // how far the viewed fighter raises, or is raised

}  // namespace qv_game
