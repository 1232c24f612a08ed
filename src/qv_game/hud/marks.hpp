#pragma once

#include <span>
#include <vector>

#include "qv_game/client_state.hpp"
#include "qv_game/hud/lines.hpp"
#include "qv_show/hud/hud.hpp"

// Marks for what may kill the player now, and for those who need him. `picture` is its size in units of the interface.
namespace qv_game {

struct Fuse {
    std::string text;
    qv_show::Vec4 colour;
};
// The fuse of a grenade in the player's own hand. The last two seconds blink, the last one counts in tenths.
Fuse fuse_of(Tick left);

// Fuses of the player's own grenades, and warnings of others' grenades that are too near.
std::vector<qv_show::TagView> grenade_marks(const Scene& scene, Vec2 picture);

// The fighter's team: how the others are, where they are, and how it goes on for a fallen player.
std::vector<qv_show::MateView> mates_of(const Scene& scene, const Names& names);
// Marks of partners who are on their feet. Outside the picture they are on a ring, whose size is in shares of the
// picture.
std::vector<qv_show::MateMark> mate_marks(const Scene& scene, Vec2 picture, Vec2 ring);
// The same for the place to which a lesson sends the player, while it is out of sight.
std::optional<qv_show::MateMark> goal_mark(const Scene& scene, Vec2 picture, Vec2 ring);
// Moves marks towards the middle until they cover no panel. Panels are in units of the interface, like `picture`.
void move_off_panels(std::span<const engine::ui::Rect> panels, Vec2 picture, std::vector<qv_show::MateMark>& marks);
std::vector<qv_show::TagView> help_marks(const Scene& scene, Vec2 picture);  // of partners who are down
std::optional<qv_show::DownView> down_of(const Scene& scene);
std::optional<float> raised_share(const Scene& scene);  // how far the viewed fighter has raised a partner, or is raised

}  // namespace qv_game
