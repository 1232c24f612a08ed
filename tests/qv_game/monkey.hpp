#pragma once

#include "qv_game/evening.hpp"

// Players who have no idea what they are doing, each with a client and a machine of their own in one simulated world.
// They choose things on the pages, fight, die, win, host games, join each other's, leave them and come back.
namespace qv_game::test {

// A state that no player should ever reach is a fault, reported with the frame in which it was found.
//
// The same seed gives the same evening, to the last letter that they read. `tells` prints every new place.
Evening let_monkeys_play(std::uint64_t seed, bool tells = false);

}  // namespace qv_game::test
