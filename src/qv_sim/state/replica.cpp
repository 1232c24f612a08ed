#include "qv_sim/state/replica.hpp"

#include <algorithm>
#include <cmath>

#include "qv_sim/game/deaths.hpp"
#include "qv_sim/game/grenades.hpp"
#include "qv_sim/game/items.hpp"
#include "qv_sim/game/lines.hpp"
#include "qv_sim/game/motion.hpp"
#include "qv_sim/game/population.hpp"
#include "qv_sim/game/quantum_field.hpp"
#include "qv_sim/game/shots.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/game/turns.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/orders.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::state {
namespace {

constexpr float slowest_bullet = 1;  // m/s

bool is_fighter(const Sim& sim, FighterId fighter) { return fighter < sim.fighters.size(); }
bool is_room(const Sim& sim, Room room) { return room < qv_cube::room_count(sim.cube.size); }

// Runs a rule only for its effect on the match. Its events and orders are dropped: those come from the authority.
template <class Rule>
void without_events(Sim& sim, const Rule& rule) {
    const auto events = sim.events.size();
    rule();
    sim.events.erase(sim.events.begin() + static_cast<std::ptrdiff_t>(events), sim.events.end());
    sim.drop_orders.clear();
}

void end_life(Sim& sim, FighterId fighter, const Blow& blow, Tick tick) {
    if (!sim.fighters[fighter].in_play) return;
    sim.fighters[fighter].hand = {};  // the authority reports what it drops
    without_events(sim, [&] { game::kill(sim, fighter, blow); });
    sim.fighters[fighter].died_at = tick;
    mode::rules_of(sim).tally(sim);
}

template <class List, class Number>
auto by_number(List& list, Number number) {
    return std::ranges::find_if(list, [=](const auto& it) { return it.number == number; });
}

template <class List, class Number>
bool remove(List& list, Number number) {
    const auto found = by_number(list, number);
    if (found == list.end()) return false;
    list.erase(found);
    return true;
}

bool can_fly(const Sim& sim, const Bullet& bullet) {
    return is_fighter(sim, bullet.shooter) && bullet.weapon != config::Weapon::Sword && is_finite(bullet.position) &&
           is_finite(bullet.direction) && bullet.speed >= slowest_bullet && std::isfinite(bullet.speed);
}

// Grenades that the local player threw have numbers that only this copy knows, so the nearest one is taken.
void erase_grenade(Sim& sim, std::uint32_t number, Vec3 point) {
    if (remove_grenade(sim, number)) return;
    const Grenade* nearest = nullptr;
    for (const auto* list : {&sim.flying, &sim.lying})
        for (const auto& grenade : *list)
            if (grenade.number & game::predicted &&
                (!nearest || distance(grenade.position, point) < distance(nearest->position, point)))
                nearest = &grenade;
    if (nearest) remove_grenade(sim, nearest->number);
}

// --- What each kind of event does ---

struct Change {
    Sim& sim;
    Tick tick;

    bool operator()(const Died& it) const {
        const auto killer = game::credited_fighter(sim, it.fighter, it.cause);
        if (sim.fighters[it.fighter].in_play) {
            end_life(sim, it.fighter, {it.cause, it.head}, tick);
        } else if (killer != no_fighter) {  // a state showed it dead before this event arrived
            const auto& by = sim.fighters[killer];
            set_score(sim, killer, static_cast<std::uint16_t>(by.kills + 1), by.deaths);
        }
        return true;
    }
    bool operator()(const Respawned& it) const { return respawn(sim, it.fighter, it.room); }
    bool operator()(const Placed& it) const { return put_at(sim, it.fighter, it.at, it.look); }
    bool operator()(const Jumped& it) const {
        if (it.image) game::leave_image(sim, sim.fighters[it.fighter], arena::room_under(site(sim), it.from), it.from);
        return true;
    }
    bool operator()(const Raised& it) const {
        sim.fighters[it.fighter].fall.reset();
        return true;
    }
    bool operator()(const PlayerTwist& it) const {
        game::adopt_turn(sim, it.fighter, it.move, tick);
        return true;
    }
    bool operator()(const ItemVanished& it) const {
        remove_item(sim, it.item);
        return true;
    }
    bool operator()(const PickedUp& it) const {
        if (it.gone) remove_item(sim, it.item);
        return true;
    }
    bool operator()(const GuardianDied& it) const {
        remove_guardian(sim, it.guardian);
        return true;
    }
    bool operator()(const GrenadeExploded& it) const {
        remove_grenade(sim, it.number);
        return true;
    }
    bool operator()(const AbilityEffect& it) const {
        if (it.thing == ErasedThing::grenade) erase_grenade(sim, it.number, it.point);
        return true;
    }
    bool operator()(const LineSaid& it) const {
        game::show_line(sim, it.line);
        return true;
    }
    bool operator()(const LineWithdrawn& it) const {
        game::remove_line(sim, it.slot, it.audience);
        return true;
    }
    bool operator()(const auto&) const { return true; }
};

}  // namespace

bool apply_event(Sim& sim, const Event& event, Tick tick) {
    if (!std::visit(Change{sim, tick}, static_cast<const AnyEvent&>(event))) return false;
    sim.events.push_back(event);
    return true;
}

void mark_dead(Sim& sim, FighterId fighter, Tick tick) { end_life(sim, fighter, {}, tick); }

bool respawn(Sim& sim, FighterId fighter, Room room) {
    if (!is_fighter(sim, fighter) || !is_room(sim, room)) return false;
    if (!game::arm(sim, {.fighter = fighter, .room = room})) return false;
    game::update_ground(sim, sim.fighters[fighter]);
    mode::rules_of(sim).tally(sim);
    return true;
}

bool put_at(Sim& sim, FighterId fighter, Vec3 position, Vec3 look) {
    if (!is_fighter(sim, fighter) || !is_finite(position) || !is_finite(look)) return false;
    game::place(sim, fighter, position, look);
    return true;
}

bool shift(Sim& sim, FighterId fighter, Vec3 by) {
    if (!is_fighter(sim, fighter) || !is_finite(by)) return false;
    sim.fighters[fighter].motion.position += by;
    game::update_ground(sim, sim.fighters[fighter]);
    return true;
}

void set_score(Sim& sim, FighterId fighter, std::uint16_t kills, std::uint16_t deaths) {
    auto& it = sim.fighters[fighter];
    const bool scored = it.kills != kills;
    it.kills = kills;
    it.deaths = deaths;
    if (scored) mode::rules_of(sim).tally(sim);
}

bool put_item(Sim& sim, const Item& item) {
    if (!is_finite(item.point) || item.kind == config::ItemKind::Sword) return false;
    const auto place = std::ranges::lower_bound(sim.items, item.number, {}, &Item::number);
    if (place != sim.items.end() && place->number == item.number)
        *place = item;
    else
        sim.items.insert(place, item);
    return true;
}

bool remove_item(Sim& sim, ItemId item) { return remove(sim.items, item); }

bool put_grenade(Sim& sim, const Grenade& grenade) {
    if (!is_fighter(sim, grenade.owner) || !is_finite(grenade.position) || !is_finite(grenade.velocity)) return false;
    remove_grenade(sim, grenade.number);
    (grenade.rest ? sim.lying : sim.flying).push_back(grenade);
    sim.grenades_due = game::next_blast(sim);
    return true;
}

bool remove_grenade(Sim& sim, std::uint32_t number) { return remove(sim.flying, number) || remove(sim.lying, number); }

// A shot that has hit something by now is not worth showing.
bool put_bullet(Sim& sim, const Bullet& bullet, Tick age) {
    if (!can_fly(sim, bullet)) return false;
    const float way = bullet.speed / 60 * static_cast<float>(age);
    const auto met =
        game::trace(sim, arena::For::Shot, bullet.position, bullet.direction, way, {.shooter = bullet.shooter});
    if (met.struck.kind != StruckKind::nothing) return false;
    sim.bullets.push_back(bullet);
    sim.bullets.back().position += bullet.direction * way;
    sim.bullets.back().flown += way;
    return true;
}

bool correct_bullet(Sim& sim, const Bullet& bullet) {
    if (!can_fly(sim, bullet)) return false;
    Bullet* nearest = nullptr;
    for (auto& other : sim.bullets)
        if (other.shooter == bullet.shooter &&
            (!nearest || distance(other.position, bullet.position) < distance(nearest->position, bullet.position)))
            nearest = &other;
    if (nearest) *nearest = bullet;
    return nearest != nullptr;
}

bool remove_guardian(Sim& sim, GuardianId guardian) { return remove(sim.guardians->all, guardian); }

void set_results(Sim& sim, const Results& results) {
    mode::rules_of(sim).show_end(sim, results);
    sim.staged.reset();
    sim.mode->decision.reset();
    sim.results = sim::Box(results);
}

}  // namespace qv_sim::state
