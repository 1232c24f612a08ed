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

// After a match on this machine the player can also type the seed of the next one. True while he does.
bool type_next_seed(ClientState& state);
// A click on a choice counts as a press of its key.
void point_at_choices(ClientState& state);

// Whether to show a button for the next match: the player is out of this one, and the run has no menu.
bool offers_next_match(const ClientState& state);

}  // namespace qv_game
