#pragma once

#include "qv_game/evening.hpp"

// A random evening among friends, played in a simulated world of its own. Everybody runs the real game without its
// pictures: the session, the network's pages and the steps of the frame. Friends host, join, begin battles, leave and
// come back, while connections are bad or cut, programs hang or crash, and machines sleep or change their address, most
// of all when a battle begins or ends.
namespace qv_game::test {

// It is a fault if somebody waits for ever or is in another room than his server thinks, if somebody who was there
// missed a battle, saw a different one or couldn't soon go on with it, or if a server doesn't notice that everybody has
// gone.
//
// The same seed gives the same evening. `tells` prints it.
Evening hold_party(std::uint64_t seed, bool tells = false);

}  // namespace qv_game::test
