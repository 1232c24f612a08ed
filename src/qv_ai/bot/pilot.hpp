#pragma once

#include <cstdint>

#include "qv_base/fields.hpp"

namespace qv_ai::bot {

// The first three follow a script and look at nobody (scripted.hpp); the others are minds of three levels.
enum class Pilot : std::uint8_t { Idle, Wander, Gunner, Easy, Normal, Hard };
QV_NAMES(Pilot, "idle", "wander", "gunner", "easy", "normal", "hard")

}  // namespace qv_ai::bot
