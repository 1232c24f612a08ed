#pragma once

#include "qv_game/evening.hpp"

// Players who have no idea what they do, each with a client and a machine of his own in one simulated world. They
// choose what stands on the pages, fight, die, win, host games, join each other's, leave them and come back.
namespace qv_game::test {

// Each place that a player should never come to is a fault, with the frame in which it was found.
//
// The same seed, the same evening, to the last bit of what they read. With `tells` every new place is written down.
Evening let_monkeys_play(std::uint64_t seed, bool tells = false);

}  // namespace qv_game::test
