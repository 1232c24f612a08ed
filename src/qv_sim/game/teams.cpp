#include "qv_sim/game/teams.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/invariant.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/map/rooms.hpp"
#include "qv_sim/mode/training.hpp"
#include "qv_sim/mode/tutorial.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

using config::GameMode;
using config::Race;

namespace {

Race player_of(const MatchSetup& setup) {
    return setup.mode == GameMode::Tutorial ? mode::student_race(setup) : setup.player;
}

// `count` fighters of every race, or only of those whose home biome is on a face.
std::vector<Race> races_in_rows(const config::RacesConfig& config, const map::FaceBiomes* faces, std::uint8_t count) {
    std::vector<Race> races;
    for (const auto& [race, entry] : config.races)
        if (!faces || std::ranges::find(*faces, entry.home_biome) != faces->end())
            races.insert(races.end(), count, race);
    return races;
}

std::vector<Race> seated_races(const MatchSetup& setup, const map::FaceBiomes& faces) {
    const auto& config = *setup.config;
    if (config::traits_of(setup.mode).all_races)
        return races_in_rows(config.races, nullptr, config.modes.deathmatch.fighters_per_race);
    switch (setup.mode) {
        case GameMode::Single: return {setup.player};
        case GameMode::Tutorial: return mode::tutorial_races(setup);
        case GameMode::Training: return mode::training_races(setup.player, setup.seed);
        default: return races_in_rows(config.races, &faces, config.races.fighters_per_race);
    }
}

constexpr std::size_t max_fighters = no_fighter;

struct Partners {
    std::vector<std::optional<std::size_t>> of;

    bool are_free(std::size_t a, std::size_t b) const { return a != b && !of[a] && !of[b]; }
    void join(std::size_t a, std::size_t b) {
        of[a] = b;
        of[b] = a;
    }
    template <class Fits>
    void pair_up(Fits fits) {
        for (std::size_t a = 0; a < of.size(); ++a)
            for (std::size_t b = a + 1; b < of.size() && !of[a]; ++b)
                if (are_free(a, b) && fits(a, b)) join(a, b);
    }
};

Partners find_partners(std::span<const Race> races, const TeamPlan& plan) {
    Partners partners{std::vector<std::optional<std::size_t>>(races.size())};
    if (plan.team_size == 1) return partners;
    for (const auto& [a, b] : plan.pairs)
        if (a < races.size() && b < races.size() && partners.are_free(a, b)) partners.join(a, b);
    partners.pair_up([&](std::size_t a, std::size_t b) { return races[a] == races[b]; });
    partners.pair_up([](std::size_t, std::size_t) { return true; });
    return partners;
}

}  // namespace

map::FaceBiomes pick_face_biomes(const MatchSetup& setup) {
    if (setup.faces) return *setup.faces;
    if (!traits_of(setup.mode).picks_homes) return config::face_biomes;
    std::vector<Race> picked = setup.races;
    if (traits_of(setup.mode).one_player) picked.insert(picked.begin(), player_of(setup));
    return map::random_faces(setup.config->races, picked, setup.seed);
}

Roster make_roster(const MatchSetup& setup, const map::FaceBiomes& faces) {
    Roster roster{.races = seated_races(setup, faces)};
    roster.conduct.resize(roster.races.size());
    roster.teams = group_teams(roster.races, setup.teams);
    return roster;
}

std::vector<Team> group_teams(std::span<const Race> races, const TeamPlan& plan) {
    if (plan.team_size != 1 && plan.team_size != 2)
        qv_base::invariant_broken(fmt::format("Roster::with_teams: teams of {} are not played", plan.team_size));
    qv_base::invariant(races.size() <= max_fighters, "at most 255 fighters");
    const auto partners = find_partners(races, plan);
    std::vector<Team> teams(races.size());
    Team next = 0;
    for (std::size_t i = 0; i < races.size(); ++i) {
        const auto partner = partners.of[i];
        teams[i] = partner && *partner < i ? teams[*partner] : next++;
    }
    return teams;
}

bool are_allies(const Sim& sim, FighterId a, FighterId b) {
    return a != b && sim.team_size > 1 && sim.fighters[a].team == sim.fighters[b].team;
}

bool are_enemies(const Sim& sim, FighterId a, FighterId b) { return a != b && !are_allies(sim, a, b); }

FighterSet allies_of(const Sim& sim, FighterId fighter) {
    FighterSet allies;
    if (sim.team_size < 2) return allies;
    for (const auto& other : sim.fighters)
        if (are_allies(sim, fighter, other.number)) allies.add(other.number);
    return allies;
}

}  // namespace qv_sim::game
