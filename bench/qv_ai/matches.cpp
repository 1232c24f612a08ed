// Plays seeded matches of a game mode to their end and prints one line per match and a summary.
//
//   bench_qv_ai_matches [GAME [SEEDS [SIZE [FIRST SEED [PILOT [events|minds]]]]]]
//
//   GAME     br (the default), duo, dm, single, training, tutorial, menu or card
//   SIZE     the edge of the Cube, from 2; how large it may be depends on the game
//   PILOT    who plays: idle, wander, gunner (the default), easy, normal, hard, or hostile, which sends nonsense as a
//            broken client might
//   events   also prints all events, one per line after its tick: `… br 1 2 7 gunner events | grep BulletEnd`
//   minds    prints instead what every bot is doing, each time that changes: `… br 1 2 7 hard minds | grep 'fighter 3'`
//
// It fails when a match has no valid end, when something impossible happens, or when a loaded match goes on
// differently. The digest of a match covers its rooms and every tick: builds of any compiler must agree on it.

#include <algorithm>
#include <array>
#include <atomic>
#include <bit>
#include <cmath>
#include <cstdlib>
#include <fmt/format.h>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <thread>

#include "qv_ai/bot/brain.hpp"
#include "qv_ai/profile/document.hpp"
#include "qv_base/hash.hpp"
#include "qv_base/invariant.hpp"
#include "qv_base/ron/write.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/perceive.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/event_fields.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/perception.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/state/digest.hpp"
#include "qv_sim/state/save.hpp"

namespace {

using namespace qv_sim::sim;
using qv_ai::bot::Pilot;
using qv_sim::config::GameMode;

constexpr std::array causes{"darkness",  "sudden death", "lava",  "weapon", "grenade",  "guardian", "track",
                            "radiation", "nettles",      "vines", "ram",    "ultimate", "strike"};
static_assert(causes.size() == cause_kind_count);

struct Game {
    GameMode mode;
    std::uint8_t team_size = 1;
};
std::optional<Game> find_game(std::string_view name) {
    if (name == "duo") return Game{GameMode::BattleRoyale, 2};
    if (name == "menu") return Game{GameMode::MenuBackdrop};
    if (name == "card") return Game{GameMode::CardBackdrop};
    const auto mode = qv_sim::config::shared()->modes.find_by_key(name);
    return mode ? std::optional(Game{*mode}) : std::nullopt;
}

// How long matches that nobody wins are watched.
constexpr Tick quiet_minutes = 2 * 3600;

struct Played {
    std::optional<Results> results;
    Tick ticks = 0;
    std::array<int, cause_kind_count> deaths{};
    std::uint64_t digest = 0;
    std::string fault;
    std::string story;  // its events, when they are wanted
};

struct Watch {
    std::uint8_t size = 2;
    std::optional<Pilot> pilot;  // none: hostile
    bool events = false;
    bool minds = false;
};

// One line, so that grep can find it.
std::string line_of(const Event& event) {
    std::string line;
    for (const char c : qv_base::ron::write_value(qv_base::type_of<Event>, &event)) {
        const bool blank = c == ' ' || c == '\n';
        if (c == ')' && line.ends_with(", ")) line.resize(line.size() - 2);
        if (!blank) line += c;
        if (blank && !line.ends_with(' ') && !line.ends_with('(')) line += ' ';
    }
    return line;
}

// The scripted pilots look at nobody; not working out what they could see saves most of the time.
void tell(const Fighter& fighter, Perception& perception) {
    perception.self.up = fighter.motion.up;
    perception.self.facing = fighter.motion.facing;
    perception.self.guns = fighter.guns;
}

// One line each time a bot does something else.
struct Diary {
    std::string last;

    void write(const Sim& sim, const Fighter& fighter, const qv_ai::bot::Brain& brain, std::string& story) {
        const auto activity = brain.activity();
        if (!activity) return;
        std::string line(activity->name);
        if (!activity->detail.empty() && activity->detail != activity->name)
            line += fmt::format(" ({})", activity->detail);
        if (activity->waiting) line += ", waits";
        if (activity->room) line += fmt::format(", room {}", *activity->room);
        if (activity->target) line += fmt::format(", target {}", *activity->target);
        if (line == last) return;
        last = line;
        story += fmt::format("{:>6} fighter {} in room {}, {} HP: {}\n", sim.tick, fighter.number, fighter.room,
                             fighter.health / 100, line);
    }
};

// What a broken or malicious client might send.
Command hostile_command(qv_sim::rng::Stream& stream) {
    constexpr float strange[] = {0, 1, -1, 1e30f, -1e-30f, INFINITY, -INFINITY, NAN};
    const auto number = [&] { return stream.coin() ? stream.range(-1, 1) : stream.pick(strange); };
    const auto often = [&] { return stream.coin(); };
    Command command{.wish = {number(), number()}, .look = {number(), number(), number()}};
    command.jump = often();
    command.fire = often();
    command.reload = stream.below(50) == 0;
    command.weapon = static_cast<std::uint8_t>(stream.below(20) == 0 ? stream.below(256) : 0);
    command.crouch = stream.below(10) == 0;
    command.use_ability = stream.below(50) == 0;
    command.ability = static_cast<qv_sim::config::Ability>(stream.below(qv_sim::config::ability_count));
    command.ultimate = often();
    command.grenade = stream.below(50) == 0;
    command.strike = stream.below(20) == 0;
    command.wave = stream.below(100) == 0;
    if (stream.below(20) == 0)
        command.twist = {static_cast<std::uint8_t>(stream.below(3)), static_cast<std::uint8_t>(stream.below(4)),
                         static_cast<std::uint8_t>(stream.below(5))};
    return command;
}

std::uint64_t digest_rooms(const qv_sim::arena::Arena& arena) {
    qv_base::Fnv1a hash;
    const auto add = [&](auto value) { hash.bytes(std::bit_cast<std::array<std::uint8_t, sizeof value>>(value)); };
    for (const auto& layout : arena.layouts) {
        for (const auto& marker : layout.markers) add(marker);
        for (const auto& piece : layout.pieces) add(piece.solid.center), add(piece.solid.half);
        for (const auto& zone : layout.zones) add(qv_sim::geom::bounds(zone.shape));
    }
    return hash.value;
}

// What must be true after every tick, whatever the fighters do. `health` is that of the tick before: only damage and
// healing that are reported may change it.
std::string fault_of(const Sim& sim, std::vector<std::int32_t> health) {
    FighterSet anew;
    for (const auto& event : sim.events) {
        if (const auto* harm = std::get_if<Damaged>(&event)) health[harm->fighter] -= harm->amount;
        if (const auto* healed = std::get_if<Healed>(&event)) health[healed->fighter] += healed->amount;
        if (const auto* fell = std::get_if<Fell>(&event)) anew.add(fell->fighter);
        if (const auto* raised = std::get_if<Raised>(&event)) anew.add(raised->fighter);
        if (const auto* respawned = std::get_if<Respawned>(&event)) anew.add(respawned->fighter);
    }
    for (const auto& fighter : sim.fighters) {
        const auto is = [&](std::string_view what) { return fmt::format("fighter {} {}", fighter.number, what); };
        const auto& at = fighter.motion.position;
        if (!qv_base::is_finite(at)) return is("is nowhere");
        if (!fighter.in_play) continue;
        if (fighter.health <= 0) return is("plays dead");
        if (!anew.has(fighter.number) && fighter.health != health[fighter.number]) return is("changes without a cause");
        if (length(at) > 40.0f * sim.cube.size) return is("flew away");
        if (qv_sim::geom::height_at(sim.arena->shape, at) < -0.05f) return is("sank into the floor");
        if (fighter.room != qv_sim::arena::room_under(site(sim), at)) return is("is in another room");
    }
    return {};
}

// Now and then a match is saved and loaded: for two seconds both must go the same way.
struct Proof {
    Sim fresh;
    std::optional<Sim> again = {};

    std::string step(const Sim& sim, std::span<const Command> commands) {
        constexpr Tick every = 20 * 60, long_enough = 2 * 60;
        if (sim.results || sim.tick % every > long_enough) again.reset();
        if (again) {
            again->step(commands);
            again->events.clear();
            if (qv_sim::state::digest(sim) != qv_sim::state::digest(*again))
                return "goes on otherwise: " + qv_sim::state::first_difference(sim, *again);
        }
        if (sim.results || sim.tick % every != 0) return {};
        auto saved = qv_sim::state::read_match(qv_sim::state::save(sim));
        again = fresh;
        return saved && qv_sim::state::restore(*again, std::move(*saved)) ? "" : "can't be taken up again";
    }
};

Played play(const Game& game, std::uint64_t seed, const Watch& watch) {
    const auto& pilot = watch.pilot;
    Played played;
    auto made = Sim::with_teams({.config = qv_sim::config::shared(),
                                 .seed = seed,
                                 .size = watch.size,
                                 .mode = game.mode,
                                 .player = static_cast<qv_sim::config::Race>(seed % 12),
                                 .teams = {.team_size = game.team_size}});
    if (!made) return {.fault = "is not played on a Cube of this size"};
    Sim& sim = *made;
    const auto& levels = qv_ai::profile::embedded().levels_for(sim.config->modes.bots_key(game.mode), watch.size);
    std::vector<std::unique_ptr<qv_ai::bot::Brain>> brains;
    for (const auto& fighter : sim.fighters)
        brains.push_back(qv_ai::bot::brain_for(pilot.value_or(Pilot::Idle), sim.config, levels, seed, fighter.number));
    std::vector<Diary> diaries(watch.minds ? sim.fighters.size() : 0);
    auto nonsense = qv_sim::rng::Stream::from_seed(seed, 0);
    const bool scripted = pilot <= Pilot::Gunner;
    for (auto& fighter : sim.fighters) fighter.played_by_person = !pilot;

    const bool is_won = qv_sim::config::traits_of(game.mode).multiplayer;
    const Tick last = is_won ? 200'000 : quiet_minutes;
    Proof proof{sim};
    std::vector<Command> commands(sim.fighters.size());
    std::vector<Perception> perceptions(sim.fighters.size());
    played.digest = digest_rooms(*sim.arena);
    while (!sim.results && sim.tick < last && played.fault.empty()) {
        for (const auto& fighter : sim.fighters) {
            auto& perception = perceptions[fighter.number];
            auto& brain = *brains[fighter.number];
            if (scripted)
                tell(fighter, perception);
            else
                qv_sim::game::perceive(sim, fighter.number, perception);
            commands[fighter.number] = pilot ? brain.think(perception, *sim.arena) : hostile_command(nonsense);
            if (watch.minds) diaries[fighter.number].write(sim, fighter, brain, played.story);
        }
        std::vector<std::int32_t> health;
        for (const auto& fighter : sim.fighters) health.push_back(fighter.health);
        sim.step(commands);
        played.digest = qv_base::mix64(played.digest ^ qv_sim::state::digest(sim));
        for (const auto& event : sim.events) {
            if (const auto* died = std::get_if<Died>(&event)) ++played.deaths[static_cast<int>(died->cause.kind)];
            if (watch.events) played.story += fmt::format("{:>6} {}\n", sim.tick, line_of(event));
        }
        played.fault = fault_of(sim, std::move(health));
        if (played.fault.empty()) played.fault = proof.step(sim, commands);
        sim.events.clear();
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

Played play_safely(const Game& game, std::uint64_t seed, const Watch& watch) {
    try {
        return play(game, seed, watch);
    } catch (const qv_base::InvariantBroken& broken) {
        return {.fault = broken.what()};
    }
}

std::string list(const std::array<int, cause_kind_count>& deaths) {
    std::string text;
    for (std::size_t i = 0; i < causes.size(); ++i)
        if (deaths[i] > 0) text += fmt::format("{} {}  ", causes[i], deaths[i]);
    return text;
}

}  // namespace

int main(int argc, char** argv) {
    const auto word = [&](int i, std::string_view otherwise) {
        return argc > i ? std::string_view(argv[i]) : otherwise;
    };
    const auto number = [&](int i, std::size_t otherwise) {
        return argc > i ? std::strtoull(argv[i], nullptr, 10) : otherwise;
    };
    const auto game = find_game(word(1, "br"));
    if (!game) return fmt::print("no such game mode\n"), 2;
    const auto pilots = word(5, "gunner");
    Watch watch{.size = static_cast<std::uint8_t>(number(3, 2)),
                .events = word(6, "") == "events",
                .minds = word(6, "") == "minds"};
    if (const auto known = qv_base::type_of<Pilot>.enumeration->number_of(pilots))
        watch.pilot = static_cast<Pilot>(*known);
    else if (pilots != "hostile")
        return fmt::print("no such pilot\n"), 2;
    const std::uint64_t first = number(4, 0);

    std::vector<Played> matches(number(2, 10));
    std::atomic<std::size_t> next = 0;
    {
        std::vector<std::jthread> players;
        for (int player = 0; player < 4; ++player)
            players.emplace_back([&] {
                for (std::size_t i; (i = next++) < matches.size();) matches[i] = play_safely(*game, first + i, watch);
            });
    }

    for (const auto& played : matches) fmt::print("{}", played.story);

    std::size_t faults = 0, without_winner = 0;
    std::array<int, cause_kind_count> deaths{};
    fmt::print("{:>6}  {:<14} {:>7}  {:<16}  died of\n", "seed", "won", "length", "digest");
    for (std::size_t i = 0; i < matches.size(); ++i) {
        const auto& played = matches[i];
        faults += !played.fault.empty();
        without_winner += played.results && !played.results->winner;
        std::ranges::transform(deaths, played.deaths, deaths.begin(), std::plus());
        fmt::print("{:>6}  {:<14} {:>4}:{:02}  {:016x}  {}\n", first + i, winner_of(played), played.ticks / 3600,
                   played.ticks / 60 % 60, played.digest, list(played.deaths));
    }
    fmt::print("\n{} matches, {} faults, {} without a winner; died of {}\n", matches.size(), faults, without_winner,
               list(deaths));
    return faults > 0;
}
