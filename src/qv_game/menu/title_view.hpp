#pragma once

#include <optional>

#include "engine/ecs/view.hpp"
#include "qv_show/title.hpp"

// What stands behind the pages: the Cube and, before it, a hero. The page says where; both glide there.
namespace qv_game {

struct ClientState;

struct TitleView {
    struct Place {  // in units of the menus: the middle of his feet, and how tall a figure may be
        float across = 0, foot = 0, height = 0;
    };
    std::optional<qv_show::Framing> cube;
    std::optional<Place> hero;
};

// How the Cube is seen in this frame.
qv_show::Title frame_title(ClientState& state, const engine::ecs::View& view);
// Beside the sections stands the player's hero; while one is chosen, the one that is looked at.
void show_hero(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game
