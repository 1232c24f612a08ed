#include "qv_sim/game/results.hpp"

#include <algorithm>
#include <tuple>

#include "qv_sim/config/traits.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

namespace {

ResultRow row_of(const Sim& sim, const Fighter& fighter) {
    const auto fell = fighter.in_play ? std::nullopt : fighter.died_at;
    return {.fighter = fighter.number,
            .fell = fell,
            .kills = fighter.kills,
            .deaths = fighter.deaths,
            .damage = fighter.damage_dealt,
            .time = fell.value_or(sim.tick)};
}

// When the last member of a team went out; `never` while one lives.
std::array<Tick, 256> team_ends(const Sim& sim) {
    std::array<Tick, 256> ends{};
    for (const auto& fighter : sim.fighters)
        ends[fighter.team] =
            std::max(ends[fighter.team], fighter.in_play ? qv_base::never : fighter.died_at.value_or(0));
    return ends;
}

// Teams that lasted longer rank higher. Nobody is first if nobody is left.
void rank_by_survival(const Sim& sim, Results& results) {
    const auto ends = team_ends(sim);
    const auto survivor = std::ranges::find_if(sim.fighters, &Fighter::is_alive);
    if (survivor != sim.fighters.end()) results.winner = survivor->number;

    TeamSet teams;
    for (const auto& fighter : sim.fighters) teams.add(fighter.team);
    for (auto& row : results.rows) {
        const Tick end = ends[sim.fighters[row.fighter].team];
        const auto ahead = std::ranges::count_if(teams, [&](Team team) { return ends[team] > end; });
        const auto best = results.winner ? 1 : 2;
        row.place = static_cast<std::uint8_t>(ahead == 0 ? best : ahead + 1);
    }
}

void rank_by_score(Results& results) {
    const auto is_ahead = [](const ResultRow& a, const ResultRow& b) {
        return std::tuple(-a.kills, a.deaths, -std::int64_t{a.damage}) <
               std::tuple(-b.kills, b.deaths, -std::int64_t{b.damage});
    };
    for (auto& row : results.rows)
        row.place = static_cast<std::uint8_t>(
            1 + std::ranges::count_if(results.rows, [&](const ResultRow& other) { return is_ahead(other, row); }));
}

}  // namespace

Results make_results(const Sim& sim) {
    Results results{.end = sim.tick};
    for (const auto& fighter : sim.fighters) results.rows.push_back(row_of(sim, fighter));
    if (config::traits_of(sim.mode->kind).last_one_wins) {
        rank_by_survival(sim, results);
    } else {
        rank_by_score(results);
        const auto is_first = [](const ResultRow& row) { return row.place == 1; };
        if (config::traits_of(sim.mode->kind).multiplayer && std::ranges::count_if(results.rows, is_first) == 1)
            results.winner = std::ranges::find_if(results.rows, is_first)->fighter;
    }
    std::ranges::sort(results.rows, {}, [](const ResultRow& row) { return std::pair(row.place, row.fighter); });
    return results;
}

bool is_over(const Sim& sim) {
    TeamSet alive;
    for (const auto& fighter : sim.fighters)
        if (fighter.is_alive()) alive.add(fighter.team);
    return alive.size() <= 1 && sim.tick >= sim.mode->plan.scramble_end;
}

}  // namespace qv_sim::game
