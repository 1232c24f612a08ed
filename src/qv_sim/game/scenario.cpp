#include "qv_sim/game/scenario.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/invariant.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/items.hpp"
#include "qv_sim/game/places.hpp"
#include "qv_sim/game/population.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {

using config::Weapon;

namespace {

template <class... Args>
void require(bool holds, fmt::format_string<Args...> text, Args&&... args) {
    if (!holds) qv_base::invariant_broken(fmt::format(text, std::forward<Args>(args)...));
}

void require_fighter(const Sim& sim, FighterId fighter, std::string_view what) {
    require(fighter < sim.fighters.size(), "Scenario::{}: no fighter {}", what, fighter);
}

Guardian& living_guardian(Sim& sim, GuardianId number, std::string_view what) {
    auto* guardian = find_guardian(sim, number);
    require(guardian != nullptr, "Scenario::{}: no such guardian alive", what);
    return *guardian;
}

}  // namespace

void put_fighter(Sim& sim, FighterId number, Vec3 position, Vec3 look) {
    require_fighter(sim, number, "place_fighter");
    const auto floor = geom::nearest_floor(sim.arena->shape, position);
    place(sim, number, floor.point, geom::frame_basis(floor.up, look).forward);
    auto& motion = sim.fighters[number].motion;
    motion.grounded = motion.grounded_before = true;
    TickContext between_ticks;
    update_places(sim, between_ticks);
}

void set_health(Sim& sim, FighterId number, std::int32_t hundredths) {
    require_fighter(sim, number, "set_health");
    auto& fighter = sim.fighters[number];
    require(fighter.is_alive(), "Scenario::set_health: fighter {} is dead", number);
    fighter.health = std::clamp(hundredths, 1, fighter.full_health);
}

void set_stamina(Sim& sim, FighterId number, std::uint32_t sixtieths) {
    require_fighter(sim, number, "set_stamina");
    auto& fighter = sim.fighters[number];
    const auto& numbers = *sim.numbers->stamina;
    fighter.stamina = std::min(sixtieths, numbers.full);
    if (fighter.stamina == 0) fighter.winded = true;
    if (fighter.stamina > 0 && fighter.stamina >= numbers.run_again) fighter.winded = false;
}

void set_ultimate(Sim& sim, FighterId number, std::uint32_t charge) {
    require_fighter(sim, number, "set_ultimate");
    sim.fighters[number].ultimate.charge = std::min(charge, full_bar(sim));
}

void set_weapons(Sim& sim, FighterId number, const Loadout& loadout) {
    require_fighter(sim, number, "set_weapons");
    const auto most_grenades = sim.config->weapons.grenade.max_carried;
    require(loadout.grenades <= most_grenades, "Scenario::set_weapons: {} grenades over the limit {}", loadout.grenades,
            most_grenades);
    const bool carried =
        loadout.in_hand == Weapon::Sword || loadout.guns[static_cast<std::size_t>(loadout.in_hand) - 1];
    require(carried, "Scenario::set_weapons: {} in hand is not carried", qv_base::name_of(loadout.in_hand));
    for (std::size_t i = 0; i < loadout.guns.size(); ++i) {
        if (!loadout.guns[i]) continue;
        const auto weapon = static_cast<Weapon>(i + 1);
        const auto [loaded, reserve] = *loadout.guns[i];
        const std::uint32_t magazine = firearm(sim, weapon).magazine;
        require(loaded <= magazine, "Scenario::set_weapons: {} rounds in a magazine of {}", loaded, magazine);
        const auto sum = std::uint64_t{loaded} + reserve;
        const std::uint32_t most = max_rounds(sim, weapon);
        require(sum <= most, "Scenario::set_weapons: {} rounds over the limit {}", sum, most);
    }
    auto& fighter = sim.fighters[number];
    fighter.guns = loadout.guns;
    fighter.in_hand = loadout.in_hand;
    fighter.grenades = loadout.grenades;
}

ItemId lay_item(Sim& sim, config::ItemKind kind, std::uint32_t amount, Vec3 point) {
    require(kind != config::ItemKind::Sword, "Scenario::add_pickup: the sword is not an item");
    if (kind >= config::ItemKind::Medkit)
        return put_on_floor(sim, kind, kind == config::ItemKind::Medkit ? 0 : 1, point);
    const auto weapon = static_cast<Weapon>(kind);
    const std::uint32_t most = max_rounds(sim, weapon);
    require(amount >= 1 && amount <= most, "Scenario::add_pickup: a {} needs 1..={} rounds, got {}",
            qv_base::name_of(weapon), most, amount);
    return put_on_floor(sim, kind, amount, point);
}

void clear_items(Sim& sim) {
    sim.items.clear();
    sim.item_timers.clear();
    sim.refills.clear();
}

std::uint32_t throw_grenade(Sim& sim, FighterId owner, Vec3 from, Vec3 velocity, Tick blast_at) {
    require_fighter(sim, owner, "throw_grenade");
    const auto number = sim.next_grenade++;
    sim.flying.push_back(
        {.number = number, .owner = owner, .position = from, .velocity = velocity, .blast_at = blast_at});
    sim.grenades_due = std::min(sim.grenades_due, blast_at);
    return number;
}

GuardianId add_guardian(Sim& sim, Vec3 point, Vec3 facing) {
    auto& guardians = *sim.guardians;
    if (guardians.appeared < 65535) ++guardians.appeared;
    const GuardianId number(guardians.appeared);
    guardians.all.push_back(make_guardian(sim, number, geom::nearest_floor(sim.arena->shape, point).point, facing));
    guardians.all.back().state = GuardianState::waits;
    return number;
}

void hold_guardian(Sim& sim, GuardianId number, bool held) {
    living_guardian(sim, number, "hold_guardian").scripted = held;
}

void turn_guardian(Sim& sim, GuardianId number, Vec3 towards) {
    auto& motion = living_guardian(sim, number, "turn_guardian").motion;
    motion.facing = geom::frame_basis(motion.up, towards - motion.position).forward;
}

void heal_guardian(Sim& sim, GuardianId number, std::int32_t hundredths) {
    living_guardian(sim, number, "heal_guardian").health = std::clamp(hundredths, 1, full_guardian_health(sim));
}

void order_beam(Sim& sim, GuardianId number, Vec3 at) {
    const auto& guardian = living_guardian(sim, number, "order_guardian_beam");
    require(guardian.scripted, "Scenario::order_guardian_beam: guardian {} does not stand still", number);
    sim.guardians->orders.push_back({.guardian = number, .towards = at, .beam = true});
}

void light_room(Sim& sim, Room room, bool lit) {
    if (lit)
        sim.lit.add(room);
    else
        sim.lit.remove(room);
}

}  // namespace qv_sim::game
