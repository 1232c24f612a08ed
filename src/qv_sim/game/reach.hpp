#pragma once

#include <cstdint>
#include <optional>

#include "qv_sim/config/races.hpp"
#include "qv_sim/sim/fwd.hpp"

// Whom an ultimate reaches, and how it hurts them. Only enemies who stand are ever reached; walls don't matter.
namespace qv_sim::game {

inline constexpr Tick renewed = 2;  // ticks: an effect that is renewed every tick has to last into the next one

const config::RaceUltimate& ultimate_of(const Sim& sim, const Fighter& fighter);

// Whether something that happens at the start and after every period is due.
constexpr bool is_due(Tick elapsed, Tick period) { return period == 0 || elapsed % period == 0; }

FighterSet enemies_of(const Sim& sim, const Fighter& fighter);
FighterSet enemies_in_range(const Sim& sim, const Fighter& fighter);
FighterSet enemies_in(const Sim& sim, const Fighter& fighter, const RoomSet& rooms);
std::optional<FighterId> nearest_enemy(const Sim& sim, const Fighter& fighter);

void hurt(Sim& sim, const Fighter& fighter, FighterId target, std::int32_t amount);
void hurt_over_time(Sim& sim, const Fighter& fighter, FighterId target);  // by the damage of the ultimate

}  // namespace qv_sim::game
