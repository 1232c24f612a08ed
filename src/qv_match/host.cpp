#include "qv_match/host.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <fmt/ranges.h>

#include "qv_ai/bot/fetch.hpp"
#include "qv_match/journal.hpp"
#include "qv_match/names.hpp"
#include "qv_match/seating.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/perceive.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/setup.hpp"

namespace qv_match {
namespace {

using qv_sim::sim::FighterId;
using qv_sim::sim::MatchSetup;

constexpr std::uint8_t smallest = 2, largest = 10, largest_played = 4;

std::string cube_text(std::uint8_t size) { return fmt::format("Cube {0}×{0}×{0}", size); }

std::unexpected<HostError> refuse(HostFault fault, std::string text) {
    return std::unexpected(HostError{fault, std::move(text)});
}

std::expected<void, HostError> check(const MatchSpec& spec, const RuleSet& rules) {
    const auto number = static_cast<int>(spec.mode);
    if (!qv_sim::config::is_known(spec.mode))
        return refuse(HostFault::mode,
                      fmt::format("there is no game mode number {}: there are {}", number, qv_sim::config::game_modes));

    const auto traits = qv_sim::config::traits_of(spec.mode);
    if (traits.largest_cube == smallest && spec.size != smallest)
        return refuse(HostFault::mode_cube, fmt::format("the game mode number {} plays on the {} only, not on the {}",
                                                        number, cube_text(smallest), cube_text(spec.size)));

    const std::vector<int> team_sizes = traits.largest_team == 2 ? std::vector{1, 2} : std::vector{1};
    if (std::ranges::find(team_sizes, spec.team_size) == team_sizes.end())
        return refuse(HostFault::mode_teams,
                      fmt::format("the game mode number {} is not played in teams of {}, only of {}", number,
                                  spec.team_size, team_sizes));

    const auto have = rules.settings_fingerprint(spec.mode, spec.size, spec.team_size);
    if (have != spec.fingerprint)
        return refuse(HostFault::settings,
                      fmt::format("the settings differ from those of the spec: {:016x} instead of {:016x}",
                                  spec.fingerprint, have));
    return {};
}

HostError map_error(std::uint8_t size) {
    const auto why =
        size < smallest || size > largest
            ? fmt::format("no map with a Cube of edge {}: the edge is from {} to {} blocks", size, smallest, largest)
            : fmt::format(
                  "a match on the map {} cannot be played yet (not playable yet): the map is built, but this "
                  "build plays matches on the Cubes up to {}×{}×{} only",
                  cube_text(size), largest_played, largest_played, largest_played);
    return {HostFault::map, "the map of the spec cannot be played: " + why};
}

}  // namespace

Host::Host() = default;
Host::Host(Host&&) noexcept = default;
Host& Host::operator=(Host&&) noexcept = default;
Host::~Host() = default;

std::expected<Host, HostError> Host::make(MatchSpec spec, const RuleSet& rules, const MatchSetup& more) {
    if (auto checked = check(spec, rules); !checked) return std::unexpected(std::move(checked.error()));
    if (spec.size < smallest || spec.size > largest) return std::unexpected(map_error(spec.size));

    MatchSetup setup = setup_of(spec, rules, more);
    auto seated = qv_match::seat_fighters(spec, setup);
    if (!seated) return std::unexpected(std::move(seated.error()));
    setup.teams = {.team_size = spec.team_size};
    if (spec.team_size > 1) setup.teams.pairs = pair_players(spec.seats, *seated);

    auto made = sim::Sim::with_teams(setup);
    if (!made) return std::unexpected(map_error(made.error().size));

    Host host;
    host.sim = std::move(*made);
    host.events.swap(host.sim.events);
    host.spec = std::move(spec);
    host.rules = rules;
    host.seat_fighters = std::move(*seated);

    const std::size_t count = host.sim.fighters.size();
    host.fighter_seats.resize(count);
    host.brains.resize(count);
    host.sights_.resize(count);
    host.commands_.resize(count);
    const auto& levels = rules.levels(host.spec.mode, host.spec.size);
    for (std::size_t i = 0; i < count; ++i) {
        const Seat& seat = host.spec.seats[i];
        const FighterId fighter = host.seat_fighters[i];
        host.fighter_seats[fighter] = static_cast<SeatNumber>(i);
        host.sim.fighters[fighter].played_by_person = !seat.is_bot();
        if (seat.is_bot()) host.seat_brain(fighter, seat.pilot, levels);
    }
    host.name_seats(host.spec.seed, {});
    return host;
}

void Host::seat_brain(FighterId fighter, Pilot pilot, const qv_ai::profile::Levels& levels) {
    brains[fighter] = qv_ai::bot::brain_for(pilot, rules.config, levels, spec.seed, fighter);
    sights_[fighter] = {};
}

void Host::name_seats(std::uint64_t seed, std::span<const std::pair<SeatNumber, std::string>> chosen) {
    seat_names = qv_match::seat_names(draw_bot_names(seed, seat_fighters.size()), chosen);
}

void Host::put_input(SeatNumber seat, Tick tick, const sim::Command& command) {
    if (seat >= seat_fighters.size() || brains[seat_fighters[seat]] || tick < sim.tick) return;
    const auto waiting =
        std::ranges::find_if(inputs_, [&](const Input& input) { return input.seat == seat && input.tick == tick; });
    if (waiting != inputs_.end())
        waiting->command = command;
    else
        inputs_.push_back({seat, tick, command});
}

void Host::hand_to_bot(SeatNumber seat, Pilot pilot) {
    if (seat >= seat_fighters.size() || brains[seat_fighters[seat]]) return;
    seat_brain(seat_fighters[seat], pilot, rules.levels(spec.mode, spec.size));
    sim.fighters[seat_fighters[seat]].played_by_person = false;
    std::erase_if(inputs_, [&](const Input& input) { return input.seat == seat; });
}

void Host::take_back(SeatNumber seat) {
    if (seat >= seat_fighters.size() || spec.seats[seat].is_bot()) return;
    brains[seat_fighters[seat]].reset();
    sim.fighters[seat_fighters[seat]].played_by_person = true;
}

// Mannequins and fighters moved by the tutorial don't think. Nor do the dead where nobody respawns.
void Host::ask_brains() {
    const bool last_one_wins = qv_sim::config::traits_of(spec.mode).last_one_wins;
    for (const auto& fighter : sim.fighters) {
        if (const std::size_t next = fighter.number + std::size_t{1}; next < brains.size())
            qv_ai::bot::prefetch_brain(brains[next].get());
        auto& brain = brains[fighter.number];
        auto& command = commands_[fighter.number];
        command = {};
        if (!brain || fighter.conduct != sim::Conduct::plays || (last_one_wins && !fighter.in_play)) continue;
        std::swap<sim::Sight>(perception_, sights_[fighter.number]);
        qv_sim::game::perceive(sim, fighter.number, perception_);
        command = brain->think(perception_, *sim.arena);
        std::swap<sim::Sight>(perception_, sights_[fighter.number]);
    }
}

void Host::take_inputs() {
    for (const Input& input : inputs_)
        if (input.tick == sim.tick && sim.fighters[seat_fighters[input.seat]].in_play)
            commands_[seat_fighters[input.seat]] = input.command;
}

void Host::write_record() {
    for (std::size_t seat = 0; seat < spec.seats.size(); ++seat)
        if (!spec.seats[seat].is_bot()) record.push_back(commands_[seat_fighters[seat]]);
}

bool Host::is_over() const { return sim.results || (journal && sim.tick >= journal->ticks); }

const sim::Results* Host::step() {
    events.clear();
    if (sim.results) return &*sim.results;
    if (journal && !journal->feed(*this)) return nullptr;

    if (!script || !script->step(sim, commands_)) {
        ask_brains();
        take_inputs();
    }
    std::erase_if(inputs_, [&](const Input& input) { return input.tick <= sim.tick; });
    if (records) write_record();

    const sim::Results* results = sim.step(commands_);
    events.swap(sim.events);
    return results;
}

}  // namespace qv_match
