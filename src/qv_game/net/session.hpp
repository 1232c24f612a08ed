#pragma once

namespace qv_game {

// The client's end of the network, whether or not it is in a match.
struct Session {};

}  // namespace qv_game
