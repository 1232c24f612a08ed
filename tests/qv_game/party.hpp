#pragma once

#include "qv_game/evening.hpp"

// An evening among friends, drawn by chance and played in a world of its own. Everybody's game is the real one without
// its pictures: the session, the network's pages and the steps of the frame. Friends host, join, begin battles, leave
// and come back, while lines are bad or cut, programs stand still or break down, most of all as a battle begins or
// ends.
namespace qv_game::test {

// It is a fault when somebody waits for ever or is in another room than his server thinks, when he who was there has
// missed a battle or seen another one, and when a server doesn't notice that all have gone.
//
// The same seed, the same evening. With `tells` it is written down.
Evening hold_party(std::uint64_t seed, bool tells = false);

}  // namespace qv_game::test
