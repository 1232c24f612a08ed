#pragma once

#include <optional>

#include "qv_show/scene.hpp"

namespace qv_game {

using namespace qv_show;

// Seconds in which the winner has the picture to himself, before the table appears.
inline constexpr float winner_view_seconds = 2.5f;

// From 0 to 1 while the table appears and the winner makes room for it.
float table_share(float seconds);

// Once a match is won: a view of the winner from the front, which slowly circles him. None while the match goes on, if
// nobody has won, or if walls leave no room for it.
std::optional<Eye> podium_eye(const Sim& sim, const TapeFrame& frame, float angle, float seconds);

}  // namespace qv_game
