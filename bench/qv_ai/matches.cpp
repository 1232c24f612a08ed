// Plays seeded matches of a game type to their end and prints one line a match and a summary:
//   bench_qv_ai_matches [br|duo|dm|single|training|tutorial|menu|card] [seeds] [size] [first seed] [idle|wander|gunner]
// It fails when a match has no sound end.

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdlib>
#include <fmt/format.h>
#include <map>
#include <string>
#include <string_view>

#include "qv_ai/bot/scripted.hpp"
#include "qv_base/invariant.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/game/perceive.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/perception.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/sim/sim.hpp"

namespace {

using namespace qv_sim::sim;
using qv_ai::bot::Pilot;
using qv_sim::config::GameMode;

constexpr std::array causes{"darkness",  "sudden death", "lava",  "weapon", "grenade",  "guardian", "track",
                            "radiation", "nettles",      "vines", "ram",    "ultimate", "strike"};
static_assert(causes.size() == cause_kind_count);

struct Game {
    std::string_view name;
    GameMode mode;
    std::uint8_t team_size = 1;
};
constexpr Game games[] = {{"br", GameMode::BattleRoyale},   {"duo", GameMode::BattleRoyale, 2},
                          {"dm", GameMode::Deathmatch},     {"single", GameMode::Single},
                          {"training", GameMode::Training}, {"tutorial", GameMode::Tutorial},
                          {"menu", GameMode::MenuBackdrop}, {"card", GameMode::CardBackdrop}};

// Matches that nobody wins are watched for so long.
constexpr Tick quiet_minutes = 2 * 3600;

struct Played {
    std::optional<Results> results;
    Tick ticks = 0;
    std::array<int, cause_kind_count> deaths{};
    std::string fault;
};

std::string fault_of(const Sim& sim) {
    for (const auto& fighter : sim.fighters) {
        if (!qv_base::is_finite(fighter.motion.position)) return fmt::format("fighter {} is nowhere", fighter.number);
        if (fighter.in_play && fighter.health <= 0) return fmt::format("fighter {} plays dead", fighter.number);
        if (fighter.in_play && length(fighter.motion.position) > 40.0f * sim.cube.size)
            return fmt::format("fighter {} flew away", fighter.number);
    }
    return {};
}

Played play(const Game& game, std::uint8_t size, std::uint64_t seed, Pilot pilot) {
    Played played;
    auto sim = *Sim::with_teams({.config = qv_sim::config::shared(),
                                 .seed = seed,
                                 .size = size,
                                 .mode = game.mode,
                                 .player = static_cast<qv_sim::config::Race>(seed % 12),
                                 .teams = {.team_size = game.team_size}});
    std::vector<qv_ai::bot::ScriptedBrain> brains;
    for (const auto& fighter : sim.fighters) brains.push_back(qv_ai::bot::scripted_brain(pilot, seed, fighter.number));

    const bool is_won = game.mode == GameMode::BattleRoyale || game.mode == GameMode::Deathmatch;
    const Tick last = is_won ? 200'000 : quiet_minutes;
    std::vector<Command> commands(sim.fighters.size());
    Perception perception;
    while (!sim.results && sim.tick < last && played.fault.empty()) {
        for (const auto& fighter : sim.fighters) {
            qv_sim::game::perceive(sim, fighter.number, perception);
            commands[fighter.number] = qv_ai::bot::think(brains[fighter.number], perception);
        }
        sim.step(commands);
        for (const auto& event : sim.events)
            if (const auto* died = std::get_if<Died>(&event)) ++played.deaths[static_cast<int>(died->cause.kind)];
        sim.events.clear();
        played.fault = fault_of(sim);
    }
    played.ticks = sim.tick;
    if (sim.results) played.results = *sim.results;
    if (is_won && !sim.results && played.fault.empty()) played.fault = "no end";
    return played;
}

std::string winner_of(const Played& played) {
    if (!played.fault.empty()) return played.fault;
    if (!played.results) return "goes on";
    return played.results->winner ? fmt::format("fighter {}", *played.results->winner) : "nobody";
}

}  // namespace

int main(int argc, char** argv) {
    const auto word = [&](int i, std::string_view otherwise) {
        return argc > i ? std::string_view(argv[i]) : otherwise;
    };
    const auto number = [&](int i, int otherwise) { return argc > i ? std::atoi(argv[i]) : otherwise; };
    const auto game = std::ranges::find(games, word(1, "br"), &Game::name);
    if (game == std::end(games)) return fmt::print("no such game type\n"), 2;
    const auto pilots = word(5, "gunner");
    const auto pilot = pilots == "idle" ? Pilot::Idle : pilots == "wander" ? Pilot::Wander : Pilot::Gunner;
    const int seeds = number(2, 10), first = number(4, 0);

    int faults = 0, without_winner = 0;
    std::uint64_t ticks = 0;
    std::array<int, cause_kind_count> deaths{};
    const auto start = std::chrono::steady_clock::now();
    fmt::print("{:>6}  {:<14} {:>7}  died of\n", "seed", "won", "length");
    for (int seed = first; seed < first + seeds; ++seed) {
        Played played;
        try {
            played = play(*game, static_cast<std::uint8_t>(number(3, 2)), static_cast<std::uint64_t>(seed), pilot);
        } catch (const qv_base::InvariantBroken& broken) {
            played.fault = broken.what();
        }
        faults += !played.fault.empty();
        without_winner += played.results && !played.results->winner;
        ticks += played.ticks;
        std::string of;
        for (std::size_t i = 0; i < causes.size(); ++i) {
            deaths[i] += played.deaths[i];
            if (played.deaths[i] > 0) of += fmt::format("{} {}  ", causes[i], played.deaths[i]);
        }
        fmt::print("{:>6}  {:<14} {:>4}:{:02}  {}\n", seed, winner_of(played), played.ticks / 3600,
                   played.ticks / 60 % 60, of);
    }
    const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - start;
    fmt::print("\n{} matches, {} faults, {} without a winner, {:.1f} µs a tick; died of:", seeds, faults,
               without_winner, time.count() / static_cast<double>(std::max<std::uint64_t>(ticks, 1)));
    for (std::size_t i = 0; i < causes.size(); ++i)
        if (deaths[i] > 0) fmt::print(" {} {}", causes[i], deaths[i]);
    fmt::print("\n");
    return faults > 0;
}
