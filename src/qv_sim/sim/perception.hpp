#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "qv_cube/cube.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fighter_parts.hpp"
#include "qv_sim/sim/ids.hpp"
#include "qv_sim/sim/phase.hpp"

// Everything that a bot may know. perceive() (game/perceive.hpp) refreshes it in every tick, except for its Sight,
// which lasts until the next sight update.
namespace qv_sim::sim {

// What it knows of itself.
struct Self {
    FighterId number = no_fighter;
    config::Race race{};
    Room room = 0;
    config::Biome biome{};  // of the room

    Vec3 position, velocity, up, facing;
    Vec3 eye;
    bool grounded = false;
    bool crouched = false;

    bool in_play = false;
    bool fallen = false;
    std::int32_t health = 0;
    std::int32_t full_health = 0;
    std::uint32_t stamina = 0;
    bool winded = false;

    config::Weapon in_hand{};
    Guns guns;
    std::uint8_t grenades = 0;
    HandState hand{};
    std::array<Tick, config::weapon_count> cooling{};
    Tick switch_left = 0;
    Tick reload_left = 0;
    std::uint32_t bloom = 0;
    std::uint32_t shots = 0;  // fired so far

    std::optional<config::Ability> ability;
    Shield shield;
    bool bar_full = false;
    bool ultimate_runs = false;

    std::optional<config::ZoneKind> zone;
    Tick cover_left = 0;  // how long it can still hide
    bool concealed = false;
    bool exposed = false;
    bool may_dive = false;
    bool dazed = false;  // it aims worse
    bool rooted = false;
    bool may_attack = true;  // nothing forbids it
    Tick skin_ready_at = 0;
    Tick phase_ready_at = 0;
    std::optional<Tick> hot_until;
};

struct Ally {
    FighterId number = no_fighter;
    Vec3 position;
    Room room = 0;
    std::int32_t health = 0;
    config::Race race{};
    bool in_play = false;
    std::optional<Fall> fall;  // says who is raising it, and for how long
};

struct SeenFighter {
    FighterId number = no_fighter;
    config::Race race{};
    Vec3 position, velocity, up, facing;
    bool crouched = false;
    bool fallen = false;
    Room room = 0;
    config::Weapon in_hand{};
    ShieldPhase shield{};
    std::uint8_t blow_in = 0;  // ticks until its blow lands, 0 for none
};

struct SeenGuardian {
    GuardianId number = 0;
    Vec3 position, velocity, up;
    Room room = 0;
    std::int32_t health = 0;
    bool shielded = false;
    std::uint16_t beam_charge = 0;
    Vec3 aim;
    bool aims_at_me = false;
};

struct SeenItem {
    ItemId number = 0;
    config::ItemKind kind{};
    Vec3 point;
};

struct SeenBullet {
    Vec3 position, velocity;
};

// A beam of this tick that crossed its view.
struct SeenBeam {
    FighterId shooter = no_fighter;
    Vec3 from, to;
};

struct SeenGrenade {
    std::uint32_t number = 0;
    FighterId owner = no_fighter;
    Vec3 position, velocity, up;
    Tick blast_at = 0;
    bool seen = false;  // false: out of sight, but its own or close by
};

struct Sound {
    Vec3 direction;  // approximate
    config::Weapon weapon{};
};

// Damage that it did in this tick.
struct DealtDamage {
    std::int32_t amount = 0;
    FighterId target = no_fighter;
};

// What it saw in the last sight update. A fighter with a decoy may be listed twice, with nothing to tell them apart.
struct Sight {
    FighterId fighter = no_fighter;  // whose eyes
    std::optional<Tick> sight_tick;
    std::vector<SeenFighter> fighters;
    std::vector<SeenGuardian> guardians;
    std::vector<SeenItem> items;
    std::vector<Vec3> traces;  // of the fallen
};

struct Perception : Sight {
    Tick tick = 0;

    config::GameMode mode{};
    MatchPhase phase{};
    std::uint8_t living_enemies = 0;
    qv_cube::Cube cube;
    RoomSet lit;
    RoomSet avoid;  // rooms that are about to go dark
    std::optional<Twist> turning;
    Forecast forecast;

    Self self;
    std::optional<std::uint16_t> core;  // the piece of its room that radiates
    std::vector<Ally> allies;
    std::vector<DealtDamage> dealt;
    std::optional<Vec3> hit_from;  // where a hit of this tick came from

    // Of this tick.
    std::vector<Sound> sounds;
    std::vector<SeenBullet> bullets;
    std::vector<SeenBeam> beams;
    std::vector<SeenGrenade> grenades;
};

}  // namespace qv_sim::sim
