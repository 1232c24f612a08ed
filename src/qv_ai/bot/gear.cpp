#include <algorithm>
#include <cmath>

#include "qv_ai/bot/fight.hpp"
#include "qv_ai/bot/hands.hpp"
#include "qv_ai/bot/kill_time.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/weapons.hpp"

// Which weapon is in hand, when to reload it, when the shield is up, and when the ultimate is worth using.
namespace qv_ai::bot {

namespace {

using qv_sim::config::Race;
using qv_sim::sim::Command;
using qv_sim::sim::HandState;
using qv_sim::sim::ShieldPhase;

constexpr Tick calm = 60;          // ticks after the last hit until the shield comes down
constexpr float spare_shield = 2;  // seconds above the reserve to raise it

// ---- Weapons ----

void draw(Mind& mind, const Here& here, Command& command) {
    const Weapon wanted = mind.tactic.weapon, in_hand = here.self().in_hand;
    if (wanted == in_hand) return;
    const bool carried = wanted == Weapon::Sword || here.self().guns[static_cast<std::size_t>(wanted) - 1];
    const Tick rail_rest = here.self().cooling[static_cast<std::size_t>(Weapon::Railgun)];
    const bool too_soon =
        wanted == Weapon::Railgun && rail_rest > here.config.weapons.switch_time && loaded_of(here, in_hand) > 0;
    // A gun that was just drawn stays in hand for a moment, as long as it is loaded.
    const bool settles = here.now() - mind.hands.gear.switched_at < 90 && loaded_of(here, in_hand) > 0;
    if (!carried || too_soon || (settles && mind.tactic.mode != Mode::rush)) return;
    command.weapon = static_cast<std::uint8_t>(static_cast<int>(wanted) + 1);
    mind.hands.gear.switched_at = here.now();
}

// ---- The shield ----

bool is_aimed_at(const Mind& mind, const Here& here) {
    const Track* target = track_of(mind.memory, mind.tactic.target);
    if (!target || !target->seen_now || target->fallen || target->in_hand == Weapon::Sword) return false;
    return dot(target->facing, direction_to(here, target->last().position)) < -0.9f;
}

bool is_threatened(const Mind& mind, const Here& here) {
    if (qv_sim::game::is_two_handed(here.self().in_hand)) return false;  // it needs a free hand
    const Cue* hit = hit_within(mind.memory, here.now(), calm);
    const bool comes = std::ranges::any_of(here.seen.bullets, [&](const qv_sim::sim::SeenBullet& bullet) {
        return time_to_impact(here, bullet).has_value();
    });
    return hit || comes || (mind.combat.meeting.shield && is_aimed_at(mind, here));
}

void hold_shield(Mind& mind, const Here& here, Command& command) {
    auto& gear = mind.hands.gear;
    if (here.self().ability != qv_sim::config::Ability::Shield) return;
    const bool beam = charging_guardian(here);
    if (!beam && !is_threatened(mind, here))
        gear.threatened_since.reset();
    else if (!gear.threatened_since)
        gear.threatened_since = here.now();

    const auto& shield = here.config.fighter.shield;
    const float left = stamina_share(here) - here.profile.shield_reserve;
    const bool is_up =
        here.self().shield.phase == ShieldPhase::open || here.self().shield.phase == ShieldPhase::opening;
    const float enough = is_up ? 0 : spare_shield * shield.stamina_cost / here.config.fighter.stamina_full;
    const bool reacted =
        gear.threatened_since && (beam || here.now() - *gear.threatened_since >= ticks(here.profile.shield_react));
    const bool wanted = reacted && (beam ? here.self().stamina > 0 : left > enough);
    const bool settled = here.self().shield.phase != ShieldPhase::closing && here.now() - gear.pressed_at > 12;
    if (wanted == is_up || !settled) return;
    command.use_ability = true;
    gear.pressed_at = here.now();
}

// ---- The ultimate ----

struct Enemies {
    int in_range = 0, in_half_range = 0, seen_in_range = 0;
};
Enemies enemies_within(const Mind& mind, const Here& here, float range) {
    Enemies enemies;
    for (const auto& track : mind.memory.tracks) {
        if (!is_known(mind.memory, track, here.now()) || track.fallen) continue;
        const float off = distance(track.last().position, here.self().position);
        enemies.in_range += off <= range;
        enemies.in_half_range += off <= range / 2;
        enemies.seen_in_range += track.seen_now && off <= range;
    }
    return enemies;
}

bool has_enemy_on_own_face(const Mind& mind, const Here& here) {
    const auto face = qv_cube::face_of(mind.ways.graph, here.self().room);
    return std::ranges::any_of(mind.memory.tracks, [&](const Track& track) {
        return is_known(mind.memory, track, here.now()) && !track.fallen &&
               qv_cube::face_of(mind.ways.graph, track.spot.room) == face;
    });
}

bool is_worth_it(const Mind& mind, const Here& here, bool fires) {
    const auto& ultimate = here.config.races.race(here.self().race).ultimate;
    const auto enemies = enemies_within(mind, here, ultimate.radius);
    const bool hurt = health_share(here) < 0.5f, sees = mind.tactic.target && mind.tactic.seen;
    const bool is_hit = hit_within(mind.memory, here.now(), 60);
    const auto* gun = here.config.weapons.firearm(here.self().in_hand);
    switch (here.self().race) {
        case Race::Humans: return sees && fires && gun && gun->bullet_speed > 0;
        case Race::Reptilians: return sees && hurt;
        case Race::Robots:  // a turret cannot run from a guardian
            if (mind.memory.guardian_now) return false;
            return enemies.in_range >= 2 || (enemies.in_range == 1 && !hurt);
        case Race::Geodes: return hurt && is_hit;
        case Race::Mycelians: return enemies.seen_in_range > 0;
        case Race::Plants:
        case Race::Quantums:  // roots hold the attackers; entanglement makes them share the harm
            return hurt && is_hit && enemies.in_range > 0;
        case Race::Selenites:
        case Race::Isotopes: return enemies.in_half_range > 0;
        case Race::Cybers: return sees && (fires || is_hit);
        case Race::Cult: return hurt && has_enemy_on_own_face(mind, here);
        case Race::Minotaurs: return sees && mind.tactic.distance < here.site.arena.config.room_flat_size / 2;
    }
    return false;
}

}  // namespace

void handle_gear(Mind& mind, const Here& here, Command& command) {
    const auto& self = here.self();
    if (self.hand == HandState::weapon_up || self.hand == HandState::raising) {
        draw(mind, here, command);
        command.reload = mind.tactic.reload && self.in_hand != Weapon::Sword;
    }
    hold_shield(mind, here, command);
    const bool own_turn = (here.now() + self.number) % 6 == 0;
    const bool free = self.hand != HandState::held && self.hand != HandState::swinging;
    const bool fires = command.fire || here.now() - mind.hands.trigger.last_shot < 30;
    command.ultimate = own_turn && free && self.bar_full && !self.ultimate_runs && is_worth_it(mind, here, fires);
}

}  // namespace qv_ai::bot
