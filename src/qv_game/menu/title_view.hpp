#pragma once

#include <optional>

#include "engine/ecs/view.hpp"
#include "qv_show/title.hpp"

// What is seen behind the pages: the Cube and, in front of it, a hero. The page says where; both glide there.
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
// Shows the player's hero beside the sections or, while he chooses one, the one in focus.
void show_hero(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game
