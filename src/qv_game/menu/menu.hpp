#pragma once

namespace qv_game {

// The pages that are open over a match, or instead of one.
struct Menu {};

}  // namespace qv_game
