// Plays matches by documents with random changes (trials.hpp says how to start and repeat it):
//
//     bench_qv_match_odd_rules [SEED [COUNT]]
//
// Whatever the checks of a configuration accept is played, by bots and by hands that press everything, to its end if
// that comes soon, and is saved and loaded on the way. What they refuse must be refused with a reason.
#include "qv_base/log.hpp"
#include "qv_match/host.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/odd_documents.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/tutorial.hpp"
#include "qv_sim/geom/shape.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/state/digest.hpp"
#include "qv_sim/state/random_play.hpp"
#include "qv_sim/state/save.hpp"

namespace {

using namespace qv_sim;
using qv_base::Tick;
using trials::below;
using trials::once_in;
using trials::require;

void check(const sim::Sim& match) {
    for (const auto& fighter : match.fighters) {
        require(qv_base::is_finite(fighter.motion.position), fmt::format("fighter {} is nowhere", fighter.number));
        require(qv_base::is_finite(fighter.motion.facing), fmt::format("fighter {} looks nowhere", fighter.number));
        require(fighter.health >= 0, fmt::format("fighter {} has {} of health", fighter.number, fighter.health));
        if (!fighter.is_alive()) continue;
        const float height = geom::height_at(match.arena->shape, fighter.motion.position);
        require(height > -0.1f,
                fmt::format("tick {}: fighter {} is {} m under the floor", match.tick, fighter.number, -height));
    }
    for (const auto& guardian : match.guardians->all)
        require(qv_base::is_finite(guardian.motion.position), "a guardian is nowhere");
}

// Saves a match, loads it and plays on.
void check_saved_match(const sim::Sim& match) {
    auto saved = state::read_match(state::save(match));
    require(saved.has_value(), "the saved match can't be read");
    sim::Sim again = match;
    require(state::restore(again, std::move(*saved)), "the saved match can't be taken up");
    require(state::digest(again) == state::digest(match), "the saved match is another one");
    sim::Sim copy = match;
    state::play(copy, 60);
    state::play(again, 60);
    const std::string difference = state::first_difference(copy, again);
    require(difference.empty(), "the saved match goes on differently: " + difference);
    state::play_copy(copy, 60);
}

void play(trials::Trial& trial) {
    qv_base::set_log_level("", qv_base::LogLevel::off);
    auto& draws = trial.draws;
    const auto rules = qv_match::RuleSet::of(share(config::odd_documents(trial)));

    qv_match::MatchSpec spec{.seed = draws() % 1000, .mode = static_cast<config::GameMode>(below(draws, 7))};
    const auto traits = config::traits_of(spec.mode);
    spec.size = static_cast<std::uint8_t>(2 + below(draws, once_in(draws, 2) ? 1 : traits.largest_cube - 1));
    spec.team_size = static_cast<std::uint8_t>(1 + below(draws, traits.largest_team));
    const auto chapters = rules.config->modes.tutorial.course->chapters.size();
    const auto chapter = static_cast<std::uint16_t>(below(draws, chapters));
    for (std::size_t players = below(draws, 5); players > 0; --players) spec.seats.push_back({});
    spec.fill(rules, static_cast<qv_match::Pilot>(below(draws, 6)), chapter);
    fmt::print("{} on a Cube of {}, teams of {}, seed {}, chapter {}\n", qv_base::name_of(spec.mode), spec.size,
               spec.team_size, spec.seed, chapter);

    auto host = qv_match::Host::make(spec, rules, {.chapter = chapter});
    if (!host) throw std::runtime_error("no match: " + host.error().text);
    const Tick ticks = once_in(draws, 4) ? 60'000 : 600 + static_cast<Tick>(below(draws, 3000));
    const Tick saved_at = static_cast<Tick>(below(draws, 2000));
    while (host->sim.tick < ticks && !host->is_over()) {
        const auto commands = state::random_commands(host->sim);
        for (std::size_t seat = 0; seat < spec.seats.size(); ++seat)
            if (!spec.seats[seat].is_bot())
                host->put_input(static_cast<qv_match::SeatNumber>(seat), host->sim.tick,
                                commands[host->seat_fighters[seat]]);
        host->step();
        check(host->sim);
        if (host->sim.tick == saved_at) check_saved_match(host->sim);
    }
    const auto& modes = rules.config->modes;
    const auto& plan = host->sim.mode->plan;
    const Tick end = traits.by_kills ? plan.scramble_end + modes.deathmatch.time_limit : plan.sudden_end;
    const Tick over = qv_base::add_ticks(end, rules.config->flow.end_delay + 2);
    require(host->is_over() || host->sim.tick < over, fmt::format("the match goes on after tick {}", over));
}

}  // namespace

int main(int argc, char** argv) {
    qv_match::RuleSet::shared();
    return trials::run(argc, argv, play);
}
