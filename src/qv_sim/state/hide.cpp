#include "qv_sim/state/hide.hpp"

#include "qv_sim/game/grenades.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/line.hpp"
#include "qv_sim/sim/orders.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::state {
namespace {

// What everybody knows of a fighter, wherever it is.
Fighter public_fields(const Fighter& fighter) {
    Fighter it;
    it.number = fighter.number;
    it.race = fighter.race;
    it.team = fighter.team;
    it.full_health = fighter.full_health;
    it.in_play = fighter.in_play;
    it.died_at = fighter.died_at;
    it.health = fighter.in_play ? fighter.full_health : 0;
    it.kills = fighter.kills;
    it.deaths = fighter.deaths;
    return it;
}

// What a player sees of a fighter in sight.
Fighter in_sight(const Fighter& fighter) {
    auto it = public_fields(fighter);
    it.health = fighter.health;
    it.motion = fighter.motion;
    it.crouched = fighter.crouched;
    it.room = fighter.room;
    it.zone = fighter.zone;
    it.zone_piece = fighter.zone_piece;
    it.in_hand = fighter.in_hand;
    if (auto* gun = it.gun(it.in_hand)) gun->emplace();
    it.hand.state = fighter.hand.state;
    it.ability = fighter.ability;
    it.shield = fighter.shield;
    it.wave_left = fighter.wave_left;
    return it;
}

// The player does not know where it is. It gets the player's position, and `unseen` makes the rules ignore it there.
Fighter out_of_sight(const Fighter& fighter, const Fighter& player) {
    auto it = public_fields(fighter);
    it.motion = player.motion;
    it.room = player.room;
    it.unseen = true;
    return it;
}

void hide_fighters(Sim& sim, FighterId player, const FighterSet& known) {
    for (auto& fighter : sim.fighters) {
        if (fighter.number == player) continue;
        const auto fall = fighter.fall;
        const bool ally = game::are_allies(sim, player, fighter.number);
        fighter = ally || known.has(fighter.number) ? in_sight(fighter) : out_of_sight(fighter, sim.fighters[player]);
        if (ally) fighter.fall = fall;
    }
}

template <class List, class Of>
void keep_own(List& list, FighterId player, Of owner) {
    std::erase_if(list, [=](const auto& entry) { return entry.*owner != player; });
}

// What others laid is sent with the world parts as soon as the player sees it.
void hide_laid(Laid& laid, FighterId player) {
    keep_own(laid.effects, player, &Effect::fighter);
    std::erase_if(laid.marks, [=](const Mark& mark) { return !mark.seers.has(player); });
    for (auto& mark : laid.marks) mark.seers = {player};
    keep_own(laid.turrets, player, &Turret::owner);
    keep_own(laid.charges, player, &Charge::owner);
    keep_own(laid.roots, player, &Roots::owner);
    keep_own(laid.statues, player, &Statue::owner);
    keep_own(laid.tangles, player, &Tangle::owner);
    keep_own(laid.links, player, &Link::owner);
    keep_own(laid.helpers, player, &Helper::owner);
    keep_own(laid.rings, player, &EraserRing::owner);
    laid.drain_rests.assign(laid.drain_rests.size(), 0);
    for (std::size_t i = 0; i < laid.factors.size(); ++i) game::refresh_factors(laid, FighterId(i));
    laid.earliest_end = 0;  // the next tick recomputes it
    laid.next_helper = 0;
}

template <class Entry>
void keep_only(std::vector<Entry>& entries, FighterId player) {
    for (std::size_t i = 0; i < entries.size(); ++i)
        if (i != player) entries[i] = {};
}

void hide_biomes(Biomes& biomes, FighterId player) {
    keep_only(biomes.garden, player);
    keep_only(biomes.labyrinth, player);
    keep_only(biomes.radiation.exposures, player);
    keep_only(biomes.radiation.geiger, player);
    keep_own(biomes.radiation.geiger_changes, player, &GeigerChange::fighter);
    keep_own(biomes.radiation.outbursts, player, &Outburst::target);
    keep_own(biomes.quantum_field.ghosts, player, &Ghost::fighter);
    biomes.quantum_field.tile_rests.clear();
    keep_own(biomes.sensed, player, &Sensed::by);
}

void hide_guardians(Guardians& guardians) {
    for (auto& it : guardians.all) {
        Guardian shown;
        shown.number = it.number;
        shown.motion = it.motion;
        shown.health = it.health;
        shown.shield = it.shield;
        shown.room = it.room;
        shown.aim = it.aim;
        it = std::move(shown);
    }
    guardians.due.clear();
    guardians.last_room.reset();
}

bool reads(const Audience& audience, FighterId player) {
    if (audience.kind == AudienceKind::fighter) return audience.fighter == player;
    return audience.kind != AudienceKind::set || audience.set.has(player);
}

void hide_things(Sim& sim, FighterId player) {
    keep_own(sim.bullets, player, &Bullet::shooter);
    keep_own(sim.shot_orders, player, &ShotOrder::shooter);
    keep_own(sim.flying, player, &Grenade::owner);
    keep_own(sim.lying, player, &Grenade::owner);
    sim.grenades_due = game::next_blast(sim);
    sim.next_shot = sim.next_grenade = 0;  // they would reveal how much the others fire
}

// What only the authority's rules read.
void hide_orders(Sim& sim, FighterId player) {
    std::erase_if(sim.returns, [=](const Timer& timer) { return timer.number != player; });
    std::erase_if(sim.lines, [=](const Line& line) { return !reads(line.audience, player); });
    sim.respawns.clear();
    sim.relocations.clear();
    sim.item_timers.clear();
    sim.drop_orders.clear();
    sim.refills.clear();
    sim.staged.reset();
    sim.moved_between_ticks = {};
}

}  // namespace

Sim redacted_for(const Sim& sim, FighterId fighter, const FighterSet& known) {
    Sim seen = sim;
    hide_fighters(seen, fighter, known);
    hide_laid(*seen.laid, fighter);
    hide_biomes(*seen.biomes, fighter);
    hide_guardians(*seen.guardians);
    hide_things(seen, fighter);
    hide_orders(seen, fighter);
    return seen;
}

}  // namespace qv_sim::state
