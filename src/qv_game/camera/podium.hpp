#pragma once

#include <optional>

#include "qv_show/scene.hpp"

namespace qv_game {

using namespace qv_show;

// Seconds in which the winner stands alone in the picture, before the table comes.
inline constexpr float result_glance = 2.5f;

// From 0 to 1 while it comes, and he makes room for it.
float table_share(float seconds);

// Once a match is won: from before the winner, slowly round him. None while it goes on, where nobody has won, and where
// nothing but walls is before him.
std::optional<Eye> podium_eye(const Sim& sim, const TapeFrame& frame, float angle, float seconds);

}  // namespace qv_game
