#pragma once

#include <string>
#include <vector>

#include "qv_game/client_state.hpp"

// What a player can do once a match is over.
namespace qv_game {

struct Choice {
    std::string text;  // names its key
    std::optional<Control> control;
};
std::vector<Choice> choices_after(const ClientState& state);

// A click on a choice is a press of its key. A match on this machine also lets him type the seed of the next one.
// True while he does.
bool type_next_seed(ClientState& state);
void point_at_choices(ClientState& state);

// Who plays without the menu and is out of the match gets a button for the next one.
bool offers_again(const ClientState& state);

}  // namespace qv_game
