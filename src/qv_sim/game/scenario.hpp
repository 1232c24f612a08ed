#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/fighter_parts.hpp"
#include "qv_sim/sim/fwd.hpp"

// What films and stages change in a match directly, between two ticks. Invalid arguments are programming errors and
// break an invariant.
namespace qv_sim::game {

void put_fighter(Sim& sim, FighterId fighter, Vec3 position, Vec3 look);
void set_health(Sim& sim, FighterId fighter, std::int32_t hundredths);
void set_stamina(Sim& sim, FighterId fighter, std::uint32_t sixtieths);
void set_ultimate(Sim& sim, FighterId fighter, std::uint32_t charge);

struct Loadout {
    Guns guns;
    config::Weapon in_hand = config::Weapon::Sword;
    std::uint8_t grenades = 0;
};
void set_weapons(Sim& sim, FighterId fighter, const Loadout& loadout);

ItemId lay_item(Sim& sim, config::ItemKind kind, std::uint32_t amount, Vec3 point);
void clear_items(Sim& sim);
std::uint32_t throw_grenade(Sim& sim, FighterId owner, Vec3 from, Vec3 velocity, Tick blast_at);

// A guardian that is held stands still and does only what it is told.
GuardianId add_guardian(Sim& sim, Vec3 point, Vec3 facing);
void hold_guardian(Sim& sim, GuardianId guardian, bool held);
void turn_guardian(Sim& sim, GuardianId guardian, Vec3 towards);
void heal_guardian(Sim& sim, GuardianId guardian, std::int32_t hundredths);
void order_beam(Sim& sim, GuardianId guardian, Vec3 at);

void light_room(Sim& sim, Room room, bool lit);

}  // namespace qv_sim::game
