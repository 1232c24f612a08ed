#pragma once

#include <optional>
#include <string_view>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Countdowns, reloads, the ability, the ultimate, the weapon in hand and the grenade hand.
void run_actions(Sim& sim, TickContext& tick);

// Why a fighter that wants to reload can't; for films.
std::optional<std::string_view> why_no_reload(const Sim& sim, FighterId fighter);

}  // namespace qv_sim::game
