#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_cube/graph.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/geom/body.hpp"
#include "qv_sim/nav/route.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

// Whom a guardian hunts, and when it raises its shield.
namespace qv_sim::game {
namespace {

void count_down(auto& counter) {
    if (counter > 0) --counter;
}

void advance_shield(const Sim& sim, Guardian& guardian) {
    auto& [phase, left] = guardian.shield;
    const auto& numbers = *sim.numbers->stamina;
    if (phase == ShieldPhase::opening || phase == ShieldPhase::open)
        guardian.stamina -= std::min(guardian.stamina, numbers.shield_cost);
    else
        guardian.stamina = std::min(numbers.full, guardian.stamina + numbers.rest_gain);

    if (phase != ShieldPhase::opening && phase != ShieldPhase::closing) return;
    count_down(left);
    if (left == 0) phase = phase == ShieldPhase::opening ? ShieldPhase::open : ShieldPhase::closed;
}

bool can_reach(const Sim& sim, const Guardian& guardian, const Fighter& fighter) {
    if (fighter.room == guardian.room) return true;
    std::vector<Room> rooms;
    nav::find_route(site(sim), qv_cube::room_graph(sim.cube), sim.lit,
                    {.from = guardian.room, .to = fighter.room, .goal = fighter.motion.position}, rooms);
    return !rooms.empty();
}

std::optional<FighterId> choose_target(const Sim& sim, const Guardian& guardian) {
    struct Candidate {
        float distance;
        FighterId fighter;
    };
    std::vector<Candidate> candidates;
    for (const auto& fighter : sim.fighters)
        if (fighter.is_standing())
            candidates.push_back({distance(middle(sim, fighter), middle(sim, guardian)), fighter.number});
    std::ranges::sort(candidates, [](const Candidate& a, const Candidate& b) {
        return a.distance != b.distance ? a.distance < b.distance : a.fighter < b.fighter;
    });
    for (const auto& candidate : candidates)
        if (can_reach(sim, guardian, sim.fighters[candidate.fighter])) return candidate.fighter;
    return std::nullopt;
}

// Whether a fighter aims a firearm at it.
bool is_aimed_at_by(const Sim& sim, const Guardian& guardian, const Fighter& fighter) {
    if (!fighter.is_standing() || fighter.in_hand == config::Weapon::Sword) return false;
    const auto& config = sim.config->guardian;
    const Vec3 eye = eyes(sim, fighter);
    const Vec3 feet = guardian.motion.position, up = guardian.motion.up;
    if (!(distance(eye, middle(sim, guardian)) <= config.aim_range)) return false;
    return geom::cast_at_tube(eye, fighter.motion.facing, feet, feet + up * config.capsule_height,
                              config.tube_radius) &&
           arena::line_clear(site(sim), arena::For::Sight, eye, middle(sim, guardian));
}

void sense(const Sim& sim, Guardian& guardian) {
    guardian.sense_in = qv_base::saturate<std::uint16_t>(sim.config->guardian.sense_interval.count);
    guardian.route.clear();
    const bool keeps =
        sim.calendar->turning_at(sim.tick) && guardian.target && sim.fighters[*guardian.target].is_standing();
    if (!keeps) guardian.target = choose_target(sim, guardian);
    if (guardian.target)
        guardian.state = GuardianState::hunts;
    else if (guardian.state != GuardianState::waits)
        guardian.state = GuardianState::returns;

    for (const auto& fighter : sim.fighters) {
        if (!is_aimed_at_by(sim, guardian, fighter)) continue;
        guardian.threat = fighter.number;
        guardian.threat_at = sim.tick;
        return;
    }
}

void raise_or_lower_shield(Sim& sim, Guardian& guardian) {
    const auto& config = sim.config->guardian;
    const auto full = static_cast<float>(sim.numbers->stamina->full);
    const auto stamina = static_cast<float>(guardian.stamina);
    const bool threatened =
        guardian.threat_at && qv_base::ticks_between(*guardian.threat_at, sim.tick) < config.shield_hold;
    const auto begin = [&](ShieldPhase phase, Tick time) {
        guardian.shield = {phase, qv_base::saturate<std::uint8_t>(time)};
    };
    if (guardian.shield.phase == ShieldPhase::closed && threatened && stamina >= config.shield_raise * full) {
        begin(ShieldPhase::opening, sim.config->fighter.shield.open_time);
        sim.events.push_back(GuardianShieldUp{guardian.number});
    } else if (guardian.shield.phase == ShieldPhase::open && (!threatened || stamina <= config.shield_lower * full)) {
        begin(ShieldPhase::closing, sim.config->fighter.shield.close_time);
        sim.events.push_back(GuardianShieldDown{guardian.number});
    }
}

}  // namespace

void think_guardians(Sim& sim, TickContext&) {
    for (auto& guardian : sim.guardians->all) {
        count_down(guardian.swing_rest);
        count_down(guardian.beam_rest);
        count_down(guardian.sense_in);
        advance_shield(sim, guardian);
        if (guardian.scripted) continue;
        if (guardian.target && !sim.fighters[*guardian.target].is_standing()) guardian.target.reset();
        if (guardian.sense_in == 0) sense(sim, guardian);
        if (guardian.state != GuardianState::rises) raise_or_lower_shield(sim, guardian);
    }
}

}  // namespace qv_sim::game
