#pragma once

#include <cstdint>

#include "qv_sim/sim/fwd.hpp"

// What a fighter's hands do with weapons and grenades. The attacks themselves are in combat.cpp.
namespace qv_sim::game {

// --- Every tick, in this order ---
void count_down(Fighter& fighter);
void finish_reload(Sim& sim, Fighter& fighter);
void advance_grenade_hand(const Sim& sim, Fighter& fighter);
void draw_weapon(Sim& sim, Fighter& fighter, std::uint8_t choice);  // as in Command::weapon
void use_grenade_hand(Sim& sim, Fighter& fighter, const Command& command);
void start_reload(Sim& sim, Fighter& fighter, bool asked);

// --- For combat ---
// Nobody fires, strikes or pulls a pin while an effect forbids it or while diving.
bool may_attack(const Sim& sim, const Fighter& fighter);
bool is_diving(const Fighter& fighter);  // and so keeps hold of a live grenade
// Whether the weapon in hand is up and ready. Behind a photon shield, two-handed ones are not.
bool weapon_ready(const Fighter& fighter);
// After a shot, blow or throw: it gives the fighter away.
void note_attack(Sim& sim, Fighter& fighter);
// After a grenade was thrown or went off in the hand.
void use_up_grenade(Sim& sim, Fighter& fighter);

}  // namespace qv_sim::game
