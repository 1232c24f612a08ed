// Lets easy, normal and hard bots play against each other, evenly mixed, and prints a table of how they do: kills and
// wins of each level and race, how matches end, what the dead died of, how soon fighters meet, and how much time they
// waste.
//
//   bench_qv_ai_ladder [MATCHES [GAMES [LEVELS [waste] [RACE...]]]]
//
//   MATCHES  per row (default 500), with seeds from 0 on; 7:1 is one match with seed 7
//   GAMES    like br2,duo3,dm4: game modes, each with an edge of the Cube (default br, duo and dm with 2, 3 and 4)
//   LEVELS   like enh (the default): who plays, in turn: easy, normal, hard, gunner. `hnnnnnnn`: one hard among normal
//   waste    also prints each time that a bot begins to waste time: seed, tick, fighter, what it is doing
//   RACE     like Isotopes Plants: races that play in any case, each with a face; the first six races fill up the rest
//
// A bot wastes time while it stands still for 5 s without a reason, pushes against something for a second, turns round
// and round, can't get through a gate because of others, burns in a dark room although a lit one is next door, or does
// nothing for 2 s in sight of an enemy within 15 m in its own room.

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <fmt/format.h>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "contest.hpp"
#include "qv_ai/profile/document.hpp"
#include "qv_cube/cube.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/site.hpp"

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
    Contest::Game game;
};
constexpr Game games[] = {{"br2", {GameMode::BattleRoyale, 2}},     {"br3", {GameMode::BattleRoyale, 3}},
                          {"br4", {GameMode::BattleRoyale, 4}},     {"duo2", {GameMode::BattleRoyale, 2, 2}},
                          {"duo3", {GameMode::BattleRoyale, 3, 2}}, {"duo4", {GameMode::BattleRoyale, 4, 2}},
                          {"dm2", {GameMode::Deathmatch, 2}},       {"dm3", {GameMode::Deathmatch, 3}},
                          {"dm4", {GameMode::Deathmatch, 4}}};

constexpr std::size_t level_count = 6;  // by Pilot

enum Waste : std::uint8_t { idle, pushing, spinning, crowding, burning, freezing, waste_count };

// What hands do besides shooting.
enum Deed : std::uint8_t { shield, stopped, throws, blasts, ultimate, reload, deed_count };

struct Tally {
    std::array<double, level_count> bots{}, kills{}, deaths{}, wins{}, shots{}, hits{};
    std::array<double, cause_kind_count> causes{};
    std::array<double, 6> weapons{};
    std::array<double, waste_count> wasted{};
    std::array<double, deed_count> deeds{};
    double frozen = 0;              // times that somebody began to freeze
    double fell = 0, raised = 0;    // of pairs
    double down_again = 0;          // within 1.5 s of the raise
    double healthy = 0, waits = 0;  // ticks of the healthy, and those of them who stand and wait
    double harmless = 0;            // fighters without a kill
    std::vector<Tick> first_hits;   // given or taken, of every fighter; after the fight began
    std::array<double, qv_sim::config::race_count> races{};  // wins
    double full_bar = 0;                                     // ticks with an ultimate that nobody starts
    double fights = 0, fight_ticks = 0;                      // that ended with a kill, from the first hit on
    double ticks = 0, bot_ticks = 0, matches = 0, undecided = 0, rooms = 0, quiet_rooms = 0;

    void add(const Tally& other) {
        const auto sum = [](auto& into, const auto& from) {
            for (std::size_t i = 0; i < into.size(); ++i) into[i] += from[i];
        };
        sum(bots, other.bots), sum(kills, other.kills), sum(deaths, other.deaths), sum(wins, other.wins);
        sum(shots, other.shots), sum(hits, other.hits);
        fights += other.fights, fight_ticks += other.fight_ticks;
        sum(causes, other.causes), sum(weapons, other.weapons), sum(wasted, other.wasted);
        sum(deeds, other.deeds);
        full_bar += other.full_bar;
        frozen += other.frozen;
        fell += other.fell, raised += other.raised, down_again += other.down_again;
        healthy += other.healthy, waits += other.waits, harmless += other.harmless;
        first_hits.insert(first_hits.end(), other.first_hits.begin(), other.first_hits.end());
        sum(races, other.races);
        ticks += other.ticks, bot_ticks += other.bot_ticks, matches += other.matches, undecided += other.undecided;
        rooms += other.rooms, quiet_rooms += other.quiet_rooms;
    }
};

constexpr std::int32_t healthy = 7000;
constexpr std::array wastes{"stands", "pushes", "spins", "crowds", "burns", "freezes"};
bool tells_waste = false;

// What one bot has been doing.
struct Watch {
    std::array<bool, waste_count> wastes{};
    Vec3 stood_at, pushed_from, facing;
    Tick stood = 0, pushed = 0;
    float turned = 0;  // degrees to one side without a break
    Tick turning = 0;
    Vec3 froze_at;
    Tick idle_before_enemy = 0;
};

bool has_lit_neighbour(const Sim& sim, Room room) {
    return std::ranges::any_of(qv_cube::neighbours(sim.cube, room),
                               [&](const qv_cube::Neighbour& next) { return sim.lit.has(next.room); });
}

using Activity = std::optional<qv_ai::bot::Activity>;

void count(const Sim& sim, const Fighter& fighter, const Activity& activity, Waste kind, bool now, Watch& watch,
           Tally& tally) {
    tally.wasted[kind] += now;
    if (tells_waste && now && !watch.wastes[kind])
        fmt::print("seed {} tick {} fighter {} {} in room {}: {}\n", sim.seed, sim.tick, fighter.number, wastes[kind],
                   fighter.room,
                   !activity                  ? ""
                   : activity->detail.empty() ? activity->name
                                              : activity->detail);
    watch.wastes[kind] = now;
}

bool is_in_gate(const Sim& sim, const Fighter& fighter) {
    const auto& arena = sim.config->arena;
    const Vec3 at = qv_sim::arena::room_coords(site(sim), fighter.room, fighter.motion.position);
    const float rim = std::min({at.x, at.y, arena.room_flat_size - at.x, arena.room_flat_size - at.y});
    const bool across = std::min(at.x, arena.room_flat_size - at.x) == rim;
    return rim < 1.5f && std::abs((across ? at.y : at.x) - arena.gate_center_offset) < arena.gate_width / 2;
}

bool raises_mate(const Perception& seen) {
    return std::ranges::any_of(seen.allies,
                               [&](const Ally& ally) { return ally.fall && ally.fall->raiser == seen.self.number; });
}

// Whether it sees a standing enemy nearby.
bool faces_enemy(const Perception& seen) {
    constexpr float near = 15;
    return std::ranges::any_of(seen.fighters, [&](const SeenFighter& enemy) {
        return !enemy.fallen && enemy.room == seen.self.room && distance(enemy.position, seen.self.position) <= near;
    });
}

bool uses_hands(const Self& self, const Command& command) {
    return command.fire || command.strike || command.ultimate || self.reload_left > 0 || self.switch_left > 0 ||
           self.hand != HandState::weapon_up || self.shield.phase != ShieldPhase::closed;
}

bool has_company(const Sim& sim, const Fighter& fighter) {
    return std::ranges::any_of(sim.fighters, [&](const Fighter& other) {
        return other.in_play && other.number != fighter.number &&
               distance(other.motion.position, fighter.motion.position) < 1.5f;
    });
}

void watch(const Sim& sim, const Perception& seen, const Command& command, const Activity& activity, Watch& watch,
           Tally& tally) {
    const Fighter& fighter = sim.fighters[seen.self.number];
    const bool waits = activity && activity->waiting;
    const auto wasted = [&](Waste kind, bool now) { count(sim, fighter, activity, kind, now, watch, tally); };
    const auto& motion = fighter.motion;
    const bool moved = distance(motion.position, watch.stood_at) > 0.5f;
    watch.stood = moved || waits ? 0 : watch.stood + 1;
    if (moved) watch.stood_at = motion.position;
    wasted(idle, watch.stood >= 300);

    const bool pushes = length(command.wish) > 0.1f;
    if (!pushes || distance(motion.position, watch.pushed_from) > 0.5f) {
        watch.pushed = 0;
        watch.pushed_from = motion.position;
    }
    const bool stuck = ++watch.pushed > 60;
    wasted(pushing, stuck);
    wasted(crowding, stuck && has_company(sim, fighter) && is_in_gate(sim, fighter));

    const float turn = dot(cross(watch.facing, motion.facing), motion.up);
    const bool goes_on = std::abs(turn) > 0.01f && turn * watch.turned >= 0;
    watch.turned = goes_on ? watch.turned + std::asin(std::clamp(turn, -1.0f, 1.0f)) * 57.3f : 0;
    watch.facing = motion.facing;
    wasted(spinning, std::abs(watch.turned) > 720);

    const bool acts = uses_hands(seen.self, command) || distance(motion.position, watch.froze_at) > 0.5f;
    if (acts) watch.froze_at = motion.position;
    watch.idle_before_enemy = acts || raises_mate(seen) || !faces_enemy(seen) ? 0 : watch.idle_before_enemy + 1;
    tally.frozen += watch.idle_before_enemy == 120;
    wasted(freezing, watch.idle_before_enemy >= 120);

    tally.wasted[burning] += !sim.lit.has(fighter.room) && has_lit_neighbour(sim, fighter.room) && fighter.hurt_at &&
                             sim.tick - *fighter.hurt_at < 60;
}

// Who hit whom, and since when.
struct Feud {
    Tick since = 0, last = 0;
};
struct Story {
    std::vector<Pilot> pilots;
    std::vector<Tick> first_hits;  // by fighter
    Tick began = 0;                // the fight
    std::vector<Feud> feuds;       // by victim and attacker
    std::vector<std::optional<Tick>> raised_at;
    RoomSet fought;

    Feud& between(FighterId victim, FighterId attacker) { return feuds[victim * pilots.size() + attacker]; }
    std::size_t level(FighterId fighter) const { return static_cast<std::size_t>(pilots[fighter]); }
};

void note_hit(const Damaged& hit, Tick now, Story& story, Tally& tally) {
    if (hit.cause.by_fighter() && hit.cause.fighter != hit.fighter)
        for (const FighterId met : {hit.fighter, hit.cause.fighter})
            story.first_hits[met] = std::min(story.first_hits[met], now - story.began);
    if (hit.cause.kind != CauseKind::weapon || !hit.cause.by_fighter()) return;
    ++tally.hits[story.level(hit.cause.fighter)];
    Feud& feud = story.between(hit.fighter, hit.cause.fighter);
    if (feud.last == 0 || now - feud.last > 900) feud.since = now;
    feud.last = now;
}

void note_death(const Died& died, const Sim& sim, Story& story, Tally& tally) {
    const auto& cause = died.cause;
    ++tally.deaths[story.level(died.fighter)];
    ++tally.causes[static_cast<std::size_t>(cause.kind)];
    story.fought.add(sim.fighters[died.fighter].room);
    if (cause.kind != CauseKind::weapon || !cause.by_fighter()) return;
    ++tally.weapons[static_cast<std::size_t>(cause.weapon)];
    ++tally.fights;
    tally.fight_ticks += sim.tick - story.between(died.fighter, cause.fighter).since;
}

void note_fall(const Event& event, Tick now, Story& story, Tally& tally) {
    constexpr Tick soon = 90;
    if (const auto* raised = std::get_if<Raised>(&event)) {
        ++tally.raised;
        story.raised_at[raised->fighter] = now;
    }
    const auto* fell = std::get_if<Fell>(&event);
    if (!fell) return;
    ++tally.fell;
    const auto& raised_at = story.raised_at[fell->fighter];
    tally.down_again += raised_at && now - *raised_at <= soon;
}

template <class Kind>
void count_deed(const Event& event, Deed deed, Tally& tally) {
    tally.deeds[deed] += std::holds_alternative<Kind>(event);
}

void note(const Event& event, const Sim& sim, Story& story, Tally& tally) {
    count_deed<ShieldOpening>(event, shield, tally);
    count_deed<ShieldStopped>(event, stopped, tally);
    count_deed<GrenadeThrown>(event, throws, tally);
    count_deed<UltimateStarted>(event, ultimate, tally);
    count_deed<Reloaded>(event, reload, tally);
    note_fall(event, sim.tick, story, tally);
    const auto* harm = std::get_if<Damaged>(&event);
    tally.deeds[blasts] += harm && harm->cause.kind == CauseKind::grenade && harm->cause.fighter != harm->fighter;
    if (const auto* shot = std::get_if<Shot>(&event)) ++tally.shots[story.level(shot->fighter)];
    if (const auto* hit = std::get_if<Damaged>(&event)) note_hit(*hit, sim.tick, story, tally);
    if (const auto* died = std::get_if<Died>(&event)) note_death(*died, sim, story, tally);
}

Tally play(const Contest::Game& game, std::uint64_t seed, const std::vector<Pilot>& order) {
    const auto config = qv_sim::config::shared();
    const auto& levels = qv_ai::profile::embedded().levels_for(config->modes.bots_key(game.mode), game.size);
    Story story;
    Contest contest(game, seed, [&](const Fighter& fighter) {
        // Mates have the same level; races are dealt in order, so the levels begin with another team in every match.
        story.pilots.push_back(order[(fighter.team + seed) % order.size()]);
        return qv_ai::bot::brain_for(story.pilots.back(), config, levels, seed, fighter.number);
    });
    const Sim& sim = contest.sim;
    story.feuds.resize(sim.fighters.size() * sim.fighters.size());
    story.first_hits.resize(sim.fighters.size(), qv_base::never);
    story.raised_at.resize(sim.fighters.size());
    std::vector<Watch> watches(sim.fighters.size());
    Tally tally{.matches = 1};
    while (!contest.is_over()) {
        contest.think();
        for (const auto& fighter : sim.fighters) {
            const auto& seen = contest.perceptions[fighter.number];
            const bool plays = fighter.is_standing() && seen.phase != MatchPhase::scramble;
            if (seen.phase == MatchPhase::scramble) story.began = sim.tick;
            if (!plays || story.pilots[fighter.number] <= Pilot::Gunner) continue;
            const auto activity = contest.brains[fighter.number]->activity();
            ++tally.bot_ticks;
            tally.healthy += fighter.health >= healthy;
            tally.waits += fighter.health >= healthy && activity->waiting;
            tally.full_bar += seen.self.bar_full && !seen.self.ultimate_runs;
            if (!seen.self.rooted)
                watch(sim, seen, contest.commands[fighter.number], activity, watches[fighter.number], tally);
        }
        contest.step();
        for (const auto& event : sim.events) note(event, sim, story, tally);
    }
    tally.ticks = sim.tick;
    tally.first_hits = std::move(story.first_hits);
    for (const auto& fighter : sim.fighters) {
        tally.harmless += fighter.kills == 0;
        ++tally.bots[story.level(fighter.number)];
        tally.kills[story.level(fighter.number)] += fighter.kills;
    }
    if (sim.results && sim.results->winner) {
        ++tally.wins[story.level(*sim.results->winner)];
        ++tally.races[static_cast<std::size_t>(sim.fighters[*sim.results->winner].race)];
    } else {
        ++tally.undecided;
    }
    tally.rooms = qv_cube::room_count(game.size);
    tally.quiet_rooms = tally.rooms - static_cast<double>(story.fought.size());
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

std::string winners(const Tally& tally) {
    std::array<std::string_view, qv_sim::config::race_count> names;
    for (std::size_t i = 0; i < names.size(); ++i) names[i] = qv_base::name_of(static_cast<qv_sim::config::Race>(i));
    return shares(names, tally.races);
}

double median_in_seconds(std::vector<Tick> times) {
    const auto middle = times.begin() + std::ssize(times) / 2;
    std::ranges::nth_element(times, middle);
    return *middle / 60.0;
}

void print(const Game& game, const Tally& tally, double seconds) {
    fmt::print("\n{}: {} matches of {:.1f} minutes, {} undecided, {:.0f} µs a tick\n", game.name, tally.matches,
               tally.ticks / tally.matches / 3600, tally.undecided, seconds * 1e6 / tally.ticks);
    for (std::size_t level = 0; level < level_count; ++level) {
        if (tally.bots[level] == 0) continue;
        fmt::print(
            "  {:<7} {:5.2f} kills, {:5.2f} deaths a bot, {:2.0f}% of shots hit; won {:5.1f}% of the matches, one bot "
            "in {:.0f}\n",
            qv_base::name_of(static_cast<Pilot>(level)), tally.kills[level] / tally.bots[level],
            tally.deaths[level] / tally.bots[level], 100 * tally.hits[level] / std::max(tally.shots[level], 1.0),
            100 * tally.wins[level] / tally.matches, tally.wins[level] > 0 ? tally.bots[level] / tally.wins[level] : 0);
    }
    fmt::print("  won by {}\n", winners(tally));
    fmt::print("  died of {}\n  weapons {}\n", shares(causes, tally.causes), shares(weapons, tally.weapons));
    fmt::print(
        "  half of the fighters give or take their first hit within {:.0f} s; {:.0f}% end without a kill; the healthy "
        "stand and wait {:.0f}% of their time\n",
        median_in_seconds(tally.first_hits), 100 * tally.harmless / static_cast<double>(tally.first_hits.size()),
        100 * tally.waits / tally.healthy);
    fmt::print("  {:.1f} s from the first hit to a kill; in {:.0f}% of the rooms nobody died\n",
               tally.fight_ticks / std::max(tally.fights, 1.0) / 60, 100 * tally.quiet_rooms / tally.rooms);
    if (tally.fell > 0)
        fmt::print(
            "  {:.0f}% of the fallen were raised by their mates; {:.0f} of these {:.0f} fell again within 1.5 s\n",
            100 * tally.raised / tally.fell, tally.down_again, tally.raised);
    const double minutes = tally.bot_ticks / 3600;
    fmt::print(
        "  a bot and minute: {:.2f} shields ({:.2f} hits stopped), {:.2f} grenades ({:.2f} hit somebody), {:.2f} "
        "ultimates ({:.0f}% of the time one was ready), {:.1f} reloads\n",
        tally.deeds[shield] / minutes, tally.deeds[stopped] / minutes, tally.deeds[throws] / minutes,
        tally.deeds[blasts] / minutes, tally.deeds[ultimate] / minutes, 100 * tally.full_bar / tally.bot_ticks,
        tally.deeds[reload] / minutes);
    const auto wasted = [&](Waste kind) { return 100 * tally.wasted[kind] / tally.bot_ticks; };
    fmt::print(
        "  of all time: idle {:.2f}%, pushing {:.2f}%, spinning {:.2f}%, crowding a gate {:.2f}%, burning {:.2f}%; "
        "frozen before an enemy {:.1f} times a match\n",
        wasted(idle), wasted(pushing), wasted(spinning), wasted(crowding), wasted(burning),
        tally.frozen / tally.matches);
}

}  // namespace

int main(int argc, char** argv) {
    const std::string_view asked = argc > 1 ? argv[1] : "500";
    const std::size_t colon = asked.find(':');
    const std::uint64_t first = colon == asked.npos ? 0 : std::strtoull(asked.data(), nullptr, 10);
    const std::size_t matches = std::strtoull(asked.data() + (colon == asked.npos ? 0 : colon + 1), nullptr, 10);
    const std::string_view wanted = argc > 2 ? argv[2] : "br2,br3,br4,duo2,duo3,duo4,dm2,dm3,dm4";
    std::vector<Pilot> order;
    for (const char letter : std::string_view(argc > 3 ? argv[3] : "enh"))
        order.push_back(letter == 'e'   ? Pilot::Easy
                        : letter == 'n' ? Pilot::Normal
                        : letter == 'h' ? Pilot::Hard
                                        : Pilot::Gunner);
    std::vector<qv_sim::config::Race> races;
    for (const std::string_view word : std::span(argv, static_cast<std::size_t>(argc)).subspan(std::min(argc, 4))) {
        const auto race = qv_base::type_of<qv_sim::config::Race>.enumeration->number_of(word);
        if (!race && word != "waste") return fmt::print("no such race\n"), 2;
        if (race) races.push_back(static_cast<qv_sim::config::Race>(*race));
        tells_waste |= !race;
    }
    const unsigned cores = std::max(std::thread::hardware_concurrency() / 2, 1u);
    for (const auto& game : games) {
        if (wanted.find(game.name) == std::string_view::npos) continue;
        Contest::Game played = game.game;
        played.races = races;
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
                        tallies[match] = play(played, first + match, order);
                        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &to);
                        busy += (to.tv_sec - from.tv_sec) * 1'000'000'000 + to.tv_nsec - from.tv_nsec;
                    }
                });
        }
        Tally sum;
        for (const auto& tally : tallies) sum.add(tally);
        print(game, sum, static_cast<double>(busy) / 1e9);
        std::fflush(stdout);  // a row can take minutes
    }
}
