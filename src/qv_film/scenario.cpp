#include "qv_film/scenario.hpp"

#include <algorithm>

#include "qv_film/stage/run.hpp"
#include "qv_film/world.hpp"
#include "qv_match/journal.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/setup.hpp"

namespace qv_film {
namespace {

using qv_match::Host;
using qv_match::HostError;
using qv_match::MatchSpec;
using qv_match::RuleSet;
using qv_match::SeatKind;

std::expected<Host, HostError> make_match(const Scenario& scenario, const RuleSet& rules) {
    MatchSpec spec{.seed = scenario.seed,
                   .size = scenario.size,
                   .team_size = scenario.team_size,
                   .mode = scenario.mode,
                   .seats = {{.race = scenario.race, .team = scenario.seat}}};
    spec.fill(rules, scenario.bots, scenario.chapter);
    return Host::make(std::move(spec), rules, {.chapter = scenario.chapter, .step = scenario.step});
}

std::expected<Host, HostError> make_replay(const JournalPtr& journal, const RuleSet& rules) {
    auto host = Host::make(journal->spec, rules);
    if (host) host->journal = journal;
    return host;
}

void put_autopilot(Started& started, const Scenario& scenario) {
    if (!scenario.autopilot) return;
    auto& host = started.host;
    host.hand_to_bot(started.player, *scenario.autopilot);
    auto& brain = host.brains[host.seat_fighters[started.player]];
    brain = with_held_keys(std::move(brain), scenario.hold);
}

void charge_ultimate(Started& started, const Scenario& scenario) {
    if (!scenario.hold.ultimate_charge) return;
    auto& sim = started.host.sim;
    const std::uint64_t full = qv_sim::game::full_bar(sim);
    qv_sim::game::set_ultimate(sim, started.host.seat_fighters[started.player],
                               static_cast<std::uint32_t>(full * *scenario.hold.ultimate_charge / 100));
}

}  // namespace

std::expected<Started, std::string> start(const Scenario& scenario, const RuleSet& rules) {
    if (const auto* film = std::get_if<FilmPtr>(&scenario.script)) return start_film(*film, rules);
    const auto* journal = std::get_if<JournalPtr>(&scenario.script);
    auto host = journal ? make_replay(*journal, rules) : make_match(scenario, rules);
    if (!host) return std::unexpected(std::move(host.error().text));

    Started started{.host = std::move(*host)};
    const auto& seats = started.host.spec.seats;
    const auto player = std::ranges::find_if(seats, [](const auto& seat) { return !seat.is_bot(); });
    if (player != seats.end()) started.player = static_cast<qv_match::SeatNumber>(player - seats.begin());
    if (journal) return started;
    charge_ultimate(started, scenario);
    if (const auto* scene = std::get_if<stage::Scene>(&scenario.script)) {
        started.stage =
            std::make_shared<stage::StageRun>(*scene, started.host.seat_fighters[started.player], scenario.hold);
        started.host.script = started.stage;
        return started;
    }
    put_autopilot(started, scenario);
    return started;
}

Scenario with_fitting_seed(Scenario scenario, const RuleSet& rules) {
    constexpr std::uint64_t last_seed = 20;
    const auto* scene = std::get_if<stage::Scene>(&scenario.script);
    const std::uint64_t best = scene ? stage::match_of(*scene).seed : 1;
    for (std::uint64_t seed = 0; seed <= last_seed; ++seed) {
        scenario.seed = seed == 0 ? best : seed;
        auto started = start(scenario, rules);
        if (!started || !started->stage) break;
        auto& stage = *started->stage;
        stage.is_trial = true;
        while (!stage.plan && stage.fault.empty()) started->host.step();
        if (stage.plan) return scenario;
    }
    scenario.seed = 1;
    return scenario;
}

}  // namespace qv_film
