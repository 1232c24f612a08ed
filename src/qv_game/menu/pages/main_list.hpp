#pragma once

#include <optional>

#include "qv_game/menu/action.hpp"
#include "qv_game/menu/choices.hpp"
#include "qv_show/menu/main_list.hpp"

namespace qv_game {

struct MainList {
    // The update is beside the list, one step to the right.
    enum Item : int { name = -1, play, network, campaign, tutorial, training, settings, quit, update };
    int focus = play;
    bool takes_letters = false;  // the name takes letters, wherever the mouse is
};
std::optional<Reply> take(MainList& page, Choices& choices, const Action& action);
qv_show::MainListView view(const MainList& page, const Choices& choices);

// The rules of a game mode in a line.
std::string mode_line(const Choices& choices, GameMode mode, bool duo);
// How many rooms a Cube has, and whether there is a guardian.
std::string cube_line(const Choices& choices, GameMode mode, int size);

struct PlaySetup {
    qv_show::PlayRow row = qv_show::PlayRow::start;
    bool takes_letters = false;  // the same for the seed
};
std::optional<Reply> take(PlaySetup& page, Choices& choices, const Action& action);
qv_show::PlaySetupView view(const PlaySetup& page, const Choices& choices);

}  // namespace qv_game
