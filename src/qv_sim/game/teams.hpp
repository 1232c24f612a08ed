#pragma once

#include <span>
#include <vector>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/fighter_parts.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/setup.hpp"

namespace qv_sim::game {

// Who plays: one entry a fighter, in the order of the seats.
struct Roster {
    std::vector<config::Race> races;
    std::vector<Conduct> conduct;
    std::vector<Team> teams;
};

// The biomes that the faces of a match get, and the fighters that its game mode seats. The host asks for them before
// there is a match.
map::FaceBiomes pick_face_biomes(const MatchSetup& setup);
Roster make_roster(const MatchSetup& setup, const map::FaceBiomes& faces);

// Everybody gets a team. In pairs, those who asked for it come first, then partners of one race, then whoever is left.
std::vector<Team> group_teams(std::span<const config::Race> races, const TeamPlan& plan);

// Allies are the members of one team. No fighter is its own enemy or ally.
bool are_allies(const Sim& sim, FighterId a, FighterId b);
bool are_enemies(const Sim& sim, FighterId a, FighterId b);
FighterSet allies_of(const Sim& sim, FighterId fighter);

}  // namespace qv_sim::game
