#pragma once

#include <optional>

#include "qv_game/menu/action.hpp"
#include "qv_game/menu/choices.hpp"
#include "qv_show/menu/dialogs.hpp"

namespace qv_game {

struct Pause {
    int item = 0;
};
std::optional<Reply> take(Pause& page, Choices& choices, const Action& action);
qv_show::PauseView view(const Pause& page, const Choices& choices);

struct ExitQuestion {
    int item = 1;           // stay
    bool restarts = false;  // the program, after an update
};
std::optional<Reply> take(ExitQuestion& page, Choices& choices, const Action& action);
qv_show::ExitView view(const ExitQuestion& page, const Choices& choices);

}  // namespace qv_game
