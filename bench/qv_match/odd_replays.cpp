// Plays random recordings of matches (trials.hpp says how to start and repeat it):
//
//     bench_qv_match_odd_replays [SEED [COUNT]]
//
// The seats are given out at random, and their players send whatever a command can hold. A recording that can be read
// must be refused with a reason or play to its end, in the same way each time.
#include "qv_base/altered.hpp"
#include "qv_base/log.hpp"
#include "qv_match/host.hpp"
#include "qv_match/journal.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/state/digest.hpp"

namespace {

using namespace qv_match;
using trials::below;
using trials::Draws;
using trials::once_in;
using trials::require;

template <class Kind>
Kind any(Draws& draws, std::size_t count) {
    return static_cast<Kind>(below(draws, count));
}

float number(Draws& draws) {
    return once_in(draws, 20) ? static_cast<float>(qv_base::altering::number(draws, 1))
                              : static_cast<float>(below(draws, 201)) / 100 - 1;
}

// What is pressed is held for a while, so that things happen.
void change(Draws& draws, sim::Command& command) {
    command = {.wish = {number(draws), number(draws)},
               .look = {number(draws), number(draws), number(draws)},
               .jump = once_in(draws, 8),
               .fire = once_in(draws, 2),
               .reload = once_in(draws, 8),
               .weapon = any<std::uint8_t>(draws, qv_sim::config::weapon_count + 1),
               .crouch = once_in(draws, 4),
               .use_ability = once_in(draws, 4),
               .ability = any<qv_sim::config::Ability>(draws, qv_sim::config::ability_count),
               .ultimate = once_in(draws, 4),
               .grenade = once_in(draws, 8),
               .strike = once_in(draws, 8),
               .wave = once_in(draws, 20)};
    if (once_in(draws, 4)) command.twist = qv_cube::move_from_byte(any<std::uint8_t>(draws, 256));
}

std::uint64_t played(const Journal& journal) {
    auto host = Host::make(journal.spec, RuleSet::shared());
    require(host.has_value() || !host.error().text.empty(), "refused without a reason");
    if (!host) return fmt::print("{}\n", host.error().text), 0;
    host->journal = std::make_shared<const Journal>(journal);
    while (!host->is_over()) host->step();
    for (const auto& fighter : host->sim.fighters)
        require(qv_base::is_finite(fighter.motion.position), fmt::format("fighter {} is nowhere", fighter.number));
    return qv_sim::state::digest(host->sim);
}

void play(trials::Trial& trial) {
    qv_base::set_log_level("", qv_base::LogLevel::off);
    auto& draws = trial.draws;
    Journal journal{.ticks = static_cast<std::uint32_t>(below(draws, 4000))};
    auto& spec = journal.spec;
    // Rarely one that the game mode does not allow.
    const auto up_to = [&](std::size_t most) { return once_in(draws, 30) ? below(draws, 16) : below(draws, most); };
    spec = {.seed = draws() >> below(draws, 64), .mode = static_cast<GameMode>(up_to(qv_sim::config::game_modes))};
    const auto traits = qv_sim::config::traits_of(spec.mode);
    spec.size = static_cast<std::uint8_t>(2 + (once_in(draws, 2) ? 0 : up_to(traits.largest_cube - std::size_t{1})));
    spec.team_size = static_cast<std::uint8_t>(1 + up_to(traits.largest_team));
    if (is_known(spec.mode)) spec.fill(RuleSet::shared(), any<Pilot>(draws, 6));
    for (std::size_t i = std::size_t{1} << below(draws, 5); i > 0; --i) {
        auto own = trial.choice();
        if (!own || spec.seats.empty()) continue;
        const std::size_t number = below(*own, spec.seats.size());
        Seat& seat = spec.seats[number];
        seat = {.kind = any<SeatKind>(*own, 4), .pilot = any<Pilot>(*own, 6)};
        if (once_in(*own, 2)) seat.race = any<Race>(*own, qv_sim::config::race_count);
        if (once_in(*own, 3)) seat.team = any<std::uint8_t>(*own, 6);
        fmt::print("seat {}: {}, race {}, team {}\n", number, static_cast<int>(seat.kind),
                   seat.race ? qv_base::name_of(*seat.race) : "any", seat.team.value_or(0));
    }
    fmt::print("mode {} on a Cube of {}, teams of {}, seed {}, {} ticks\n", static_cast<int>(spec.mode), spec.size,
               spec.team_size, spec.seed, journal.ticks);

    std::vector<sim::Command> hands;
    for (const Seat& seat : spec.seats)
        if (!seat.is_bot()) hands.emplace_back();
    for (std::uint32_t tick = 0; tick < journal.ticks; ++tick)
        for (auto& command : hands) {
            if (once_in(draws, 30)) change(draws, command);
            journal.commands.push_back(command);
        }
    const auto read = Journal::from_bytes(journal.to_bytes());
    if (!read) return fmt::print("{}\n", read.error());
    require(read->commands == journal.commands, "it is read differently");
    require(played(*read) == played(*read), "it plays differently the second time");
}

}  // namespace

int main(int argc, char** argv) {
    RuleSet::shared();
    return trials::run(argc, argv, play);
}
