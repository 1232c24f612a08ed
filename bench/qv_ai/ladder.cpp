// Lets easy, normal and hard bots play against each other, evenly mixed, and tells in one table how they do: kills and
// wins of each level, how matches end, what the dead died of, and how much time bots waste.
//
//   bench_qv_ai_ladder [MATCHES [GAMES [LEVELS]]]
//
//   MATCHES  a row (500 as without it); the seeds are the same in every run
//   GAMES    as br2,br3,br4,duo2,dm2 (all of them as without it): a game type and the edge of the Cube
//   LEVELS   as ehn (as without it): who plays, in turn: easy, normal, hard, gunner. `hnnnnnnn`: one hard among normal
//
// A bot wastes time while it stands still for 5 s without a reason, pushes against something for a second, turns round
// and round, or burns in a dark room although a lit one is next door.

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <cstdlib>
#include <fmt/format.h>
#include <memory>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "qv_ai/bot/brain.hpp"
#include "qv_ai/profile/document.hpp"
#include "qv_base/invariant.hpp"
#include "qv_cube/cube.hpp"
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
using qv_base::Vec3;
using qv_sim::config::GameMode;

constexpr std::array causes{"darkness",  "sudden death", "lava",  "weapon", "grenade",  "guardian", "track",
                            "radiation", "nettles",      "vines", "ram",    "ultimate", "strike"};
static_assert(causes.size() == cause_kind_count);
constexpr std::array weapons{"sword", "pistol", "auto rifle", "shotgun", "rifle", "railgun"};

struct Game {
    std::string_view name;
    GameMode mode;
    std::uint8_t size;
    std::uint8_t team_size = 1;
};
constexpr Game games[] = {{"br2", GameMode::BattleRoyale, 2}, {"br3", GameMode::BattleRoyale, 3},
                          {"br4", GameMode::BattleRoyale, 4}, {"duo2", GameMode::BattleRoyale, 2, 2},
                          {"dm2", GameMode::Deathmatch, 2},   {"dm3", GameMode::Deathmatch, 3}};

constexpr std::size_t level_count = 6;  // by Pilot

enum Waste : std::uint8_t { idle, pushing, spinning, burning, waste_count };

struct Tally {
    std::array<double, level_count> bots{}, kills{}, deaths{}, wins{};
    std::array<double, cause_kind_count> causes{};
    std::array<double, 6> weapons{};
    std::array<double, waste_count> wasted{};
    double ticks = 0, bot_ticks = 0, matches = 0, undecided = 0, rooms = 0, quiet_rooms = 0;

    void add(const Tally& other) {
        const auto sum = [](auto& into, const auto& from) {
            for (std::size_t i = 0; i < into.size(); ++i) into[i] += from[i];
        };
        sum(bots, other.bots), sum(kills, other.kills), sum(deaths, other.deaths), sum(wins, other.wins);
        sum(causes, other.causes), sum(weapons, other.weapons), sum(wasted, other.wasted);
        ticks += other.ticks, bot_ticks += other.bot_ticks, matches += other.matches, undecided += other.undecided;
        rooms += other.rooms, quiet_rooms += other.quiet_rooms;
    }
};

// What one bot has been doing.
struct Watch {
    Vec3 stood_at, pushed_from, facing;
    Tick stood = 0, pushed = 0;
    float turned = 0;  // degrees to one side without a break
    Tick turning = 0;
};

bool has_lit_neighbour(const Sim& sim, Room room) {
    return std::ranges::any_of(qv_cube::neighbours(sim.cube, room),
                               [&](const qv_cube::Neighbour& next) { return sim.lit.has(next.room); });
}

void watch(const Sim& sim, const Fighter& fighter, const Command& command, bool waits, Watch& watch, Tally& tally) {
    const auto& motion = fighter.motion;
    const bool moved = distance(motion.position, watch.stood_at) > 0.5f;
    watch.stood = moved || waits ? 0 : watch.stood + 1;
    if (moved) watch.stood_at = motion.position;
    tally.wasted[idle] += watch.stood >= 300;

    const bool pushes = length(command.wish) > 0.1f;
    if (!pushes || distance(motion.position, watch.pushed_from) > 0.5f) {
        watch.pushed = 0;
        watch.pushed_from = motion.position;
    }
    tally.wasted[pushing] += ++watch.pushed > 60;

    const float turn = dot(cross(watch.facing, motion.facing), motion.up);
    const bool goes_on = std::abs(turn) > 0.01f && turn * watch.turned >= 0;
    watch.turned = goes_on ? watch.turned + std::asin(std::clamp(turn, -1.0f, 1.0f)) * 57.3f : 0;
    watch.facing = motion.facing;
    tally.wasted[spinning] += std::abs(watch.turned) > 720;

    tally.wasted[burning] += !sim.lit.has(fighter.room) && has_lit_neighbour(sim, fighter.room) && fighter.hurt_at &&
                             sim.tick - *fighter.hurt_at < 60;
}

void note(const Event& event, const std::vector<Pilot>& pilots, Tally& tally, RoomSet& fought, const Sim& sim) {
    const auto* died = std::get_if<Died>(&event);
    if (!died) return;
    const auto& cause = died->cause;
    ++tally.deaths[static_cast<std::size_t>(pilots[died->fighter])];
    ++tally.causes[static_cast<std::size_t>(cause.kind)];
    if (cause.kind == CauseKind::weapon) ++tally.weapons[static_cast<std::size_t>(cause.weapon)];
    fought.add(sim.fighters[died->fighter].room);
}

Tally play(const Game& game, std::uint64_t seed, const std::vector<Pilot>& order) {
    auto sim = *Sim::with_teams({.config = qv_sim::config::shared(),
                                 .seed = seed,
                                 .size = game.size,
                                 .mode = game.mode,
                                 .teams = {.team_size = game.team_size}});
    const auto& levels = qv_ai::profile::embedded().levels_for(sim.config->modes.key(game.mode), game.size);
    const std::size_t count = sim.fighters.size();
    std::vector<Pilot> pilots;
    std::vector<std::unique_ptr<qv_ai::bot::Brain>> brains;
    for (const auto& fighter : sim.fighters) {
        // Mates are of one level; races are dealt in order, so the levels begin elsewhere in every match.
        pilots.push_back(order[(fighter.team + seed) % order.size()]);
        brains.push_back(qv_ai::bot::brain_for(pilots.back(), sim.config, levels, seed, fighter.number));
    }
    std::vector<Perception> perceptions(count);
    std::vector<Command> commands(count);
    std::vector<Watch> watches(count);
    Tally tally{.matches = 1};
    RoomSet fought;
    while (!sim.results && sim.tick < 100'000) {
        for (const auto& fighter : sim.fighters) {
            qv_sim::game::perceive(sim, fighter.number, perceptions[fighter.number]);
            auto& brain = *brains[fighter.number];
            auto& command = commands[fighter.number] = brain.think(perceptions[fighter.number], *sim.arena);
            const bool scramble = perceptions[fighter.number].phase == MatchPhase::scramble;
            if (!fighter.is_standing() || scramble || pilots[fighter.number] <= Pilot::Gunner) continue;
            ++tally.bot_ticks;
            const auto activity = brain.activity();
            const bool held = perceptions[fighter.number].self.rooted;
            watch(sim, fighter, held ? Command{} : command, held || (activity && activity->waiting),
                  watches[fighter.number], tally);
        }
        sim.step(commands);
        for (const auto& event : sim.events) note(event, pilots, tally, fought, sim);
        sim.events.clear();
    }
    tally.ticks = sim.tick;
    for (const auto& fighter : sim.fighters) {
        ++tally.bots[static_cast<std::size_t>(pilots[fighter.number])];
        tally.kills[static_cast<std::size_t>(pilots[fighter.number])] += fighter.kills;
    }
    if (sim.results && sim.results->winner)
        ++tally.wins[static_cast<std::size_t>(pilots[*sim.results->winner])];
    else
        ++tally.undecided;
    tally.rooms = qv_cube::room_count(game.size);
    tally.quiet_rooms = tally.rooms - static_cast<double>(fought.size());
    return tally;
}

template <class Names, class Counts>
std::string shares(const Names& names, const Counts& counts) {
    double sum = 0;
    for (const double count : counts) sum += count;
    std::string text;
    for (std::size_t i = 0; i < counts.size(); ++i)
        if (counts[i] > sum / 200) text += fmt::format("{} {:.0f}%  ", names[i], 100 * counts[i] / sum);
    return text;
}

void print(const Game& game, const Tally& tally, double seconds) {
    fmt::print("\n{}: {} matches of {:.1f} minutes, {} undecided, {:.0f} µs a tick\n", game.name, tally.matches,
               tally.ticks / tally.matches / 3600, tally.undecided, seconds * 1e6 / tally.ticks);
    for (std::size_t level = 0; level < level_count; ++level) {
        if (tally.bots[level] == 0) continue;
        fmt::print("  {:<7} {:5.2f} kills, {:5.2f} deaths a bot, {:5.1f}% of the matches won, one bot in {:.0f}\n",
                   qv_base::name_of(static_cast<Pilot>(level)), tally.kills[level] / tally.bots[level],
                   tally.deaths[level] / tally.bots[level], 100 * tally.wins[level] / tally.matches,
                   tally.wins[level] > 0 ? tally.bots[level] / tally.wins[level] : 0);
    }
    fmt::print("  died of {}\n  weapons {}\n", shares(causes, tally.causes), shares(weapons, tally.weapons));
    fmt::print("  rooms where nobody died {:.0f}%\n", 100 * tally.quiet_rooms / tally.rooms);
    fmt::print("  of all time: idle {:.2f}%, pushing {:.2f}%, spinning {:.2f}%, burning {:.2f}%\n",
               100 * tally.wasted[idle] / tally.bot_ticks, 100 * tally.wasted[pushing] / tally.bot_ticks,
               100 * tally.wasted[spinning] / tally.bot_ticks, 100 * tally.wasted[burning] / tally.bot_ticks);
}

}  // namespace

int main(int argc, char** argv) {
    const std::size_t matches = argc > 1 ? std::strtoull(argv[1], nullptr, 10) : 500;
    const std::string_view wanted = argc > 2 ? argv[2] : "br2,br3,br4,duo2,dm2";
    std::vector<Pilot> order;
    for (const char letter : std::string_view(argc > 3 ? argv[3] : "enh"))
        order.push_back(letter == 'e'   ? Pilot::Easy
                        : letter == 'n' ? Pilot::Normal
                        : letter == 'h' ? Pilot::Hard
                                        : Pilot::Gunner);
    const unsigned cores = std::max(std::thread::hardware_concurrency() / 2, 1u);
    for (const auto& game : games) {
        if (wanted.find(game.name) == std::string_view::npos) continue;
        std::vector<Tally> tallies(matches);
        std::atomic<std::size_t> next = 0;
        std::atomic<long> busy = 0;
        {
            std::vector<std::jthread> players;
            for (unsigned i = 0; i < cores; ++i)
                players.emplace_back([&] {
                    for (std::size_t match; (match = next++) < matches;) {
                        timespec from{}, to{};
                        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &from);
                        tallies[match] = play(game, match, order);
                        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &to);
                        busy += (to.tv_sec - from.tv_sec) * 1'000'000'000 + to.tv_nsec - from.tv_nsec;
                    }
                });
        }
        Tally sum;
        for (const auto& tally : tallies) sum.add(tally);
        print(game, sum, static_cast<double>(busy) / 1e9);
    }
}
