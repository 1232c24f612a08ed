#pragma once

#include <cstdint>
#include <vector>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/setup.hpp"

namespace qv_sim::game {

// Who plays: one entry a fighter, in the order of the seats.
struct Roster {
    std::vector<config::Race> races;
    std::vector<Conduct> conduct;
    std::vector<Team> teams;
};

// The fighters that the game type seats. The host asks for them before there is a match.
Roster seat_races(const MatchSetup& setup, const map::FaceBiomes& faces);

// Allies are the members of one team; nobody is an enemy or an ally of himself.
bool are_allies(const Sim& sim, FighterId a, FighterId b);
bool are_enemies(const Sim& sim, FighterId a, FighterId b);
FighterSet allies_of(const Sim& sim, FighterId fighter);

}  // namespace qv_sim::game
