#include "qv_sim/game/fallen.hpp"

#include <algorithm>

#include "qv_base/invariant.hpp"
#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/deaths.hpp"
#include "qv_sim/game/grenades.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/radiation.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {
namespace {

const config::FallenConfig& fallen_config(const Sim& sim) { return sim.config->modes.battle_royale.fallen; }

bool can_raise(const Sim& sim, const Fighter& helper, const Fighter& fallen) {
    const float radius = fallen_config(sim).raise_radius;
    return are_allies(sim, helper.number, fallen.number) && helper.is_standing() &&
           distance(helper.motion.position, fallen.motion.position) <= radius;
}

// Whoever began goes on for as long as possible; after that, the first able partner starts over.
std::optional<FighterId> raiser_of(const Sim& sim, const Fighter& fallen) {
    const auto& present = fallen.fall->raiser;
    if (present && can_raise(sim, sim.fighters[*present], fallen)) return present;
    for (const auto& helper : sim.fighters)
        if (can_raise(sim, helper, fallen)) return helper.number;
    return std::nullopt;
}

void raise(Sim& sim, Fighter& fighter, FighterId raiser) {
    const auto& how = fallen_config(sim);
    const auto full = sim.numbers->stamina->full;
    fighter.fall.reset();
    fighter.health = std::clamp(hundredths(how.raised_health), 1, fighter.full_health);
    const auto part = std::uint64_t{full} * how.raised_stamina.part / std::max(how.raised_stamina.whole, 1u);
    fighter.stamina = static_cast<std::uint32_t>(std::min<std::uint64_t>(part, full));
    fighter.winded = fighter.stamina == 0;
    fighter.crouched = false;
    sim.events.push_back(Raised{fighter.number, raiser});
    mode::on_raise(sim, fighter.number);
}

void tend(Sim& sim, Fighter& fighter) {
    auto& fall = *fighter.fall;
    const auto raiser = raiser_of(sim, fighter);
    if (raiser != fall.raiser) fall.raised_for = 0;
    fall.raiser = raiser;
    if (!raiser) {
        if (sim.tick >= fall.term_end) finish(sim, fighter.number, FallenEnd::term);
        return;
    }
    fall.raised_for = qv_base::add_ticks(fall.raised_for, 1);
    if (fall.raised_for >= fallen_config(sim).raise_time) raise(sim, fighter, *raiser);
}

}  // namespace

bool can_fall(const Sim& sim, FighterId fighter) {
    if (!config::traits_of(sim.mode->kind).fallen) return false;
    return std::ranges::any_of(sim.fighters, [&](const Fighter& other) {
        return are_allies(sim, fighter, other.number) && other.is_standing();
    });
}

// All effects and doses end here: a fighter is raised with so little health that they would fell it again at once.
void fall(Sim& sim, FighterId number, const Blow& blow) {
    auto& fighter = sim.fighters[number];
    fighter.health = std::max(hundredths(fallen_config(sim).reserve), 1);
    fighter.fall =
        Fall{.fell_at = sim.tick, .term_end = qv_base::add_ticks(sim.tick, fallen_config(sim).term), .blow = blow};
    stop_powers(sim, number);
    clear_effects(*sim.laid, number);
    end_doses(sim, number);
    sim.events.push_back(Fell{number, blow.cause, blow.head});
    drop_grenade(sim, fighter);
    fighter.end<Deeds>();
    fighter.crouched = true;
    mode::on_fall(sim, number);
}

void finish(Sim& sim, FighterId number, FallenEnd how, std::optional<Cause> cause) {
    const auto& fighter = sim.fighters[number];
    qv_base::invariant(fighter.fall.has_value(), "only the fallen are finished");
    const Blow blow = fighter.fall->blow;
    sim.events.push_back(FallenDied{number, how, cause});
    kill(sim, number, blow);
}

void finish_team(Sim& sim, Team team) {
    for (const auto& fighter : sim.fighters)
        if (fighter.team == team && fighter.in_play && fighter.fall) finish(sim, fighter.number, FallenEnd::team_out);
}

void tend_fallen(Sim& sim, TickContext&) {
    if (sim.team_size < 2) return;
    for (auto& fighter : sim.fighters)
        if (fighter.in_play && fighter.fall) tend(sim, fighter);
}

}  // namespace qv_sim::game
