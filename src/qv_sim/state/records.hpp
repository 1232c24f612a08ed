#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/guardian.hpp"

// What the network says of fighters and guardians in every tick. Who reads bytes gives nothing when they make no sense
// in this match; who puts a record into a match expects one that was read for it.
namespace qv_sim::state {

using Bytes = std::span<const std::uint8_t>;

// What everybody sees of a fighter.
struct SeenFighter {
    movement::Motion motion;
    bool in_play = false;
    bool crouched = false;
    bool concealed = false;
    bool hot = false;
    bool fallen = false;
    std::optional<std::uint8_t> health_share;  // of 255; none for full health
    config::Weapon in_hand{};
    Shield shield;
    HandState hand{};
    std::uint8_t swing = 0;
    std::optional<config::Ability> ability;
    bool ultimate = false;  // at work, as the ability below
    bool rooted = false;
    bool ability_on = false;
    std::uint8_t wave_left = 0;
};
using SeenRecord = std::array<std::uint8_t, 29>;

SeenFighter seen_fighter(const Sim& sim, FighterId fighter);
SeenRecord write_seen(const SeenFighter& seen);
std::optional<SeenFighter> read_seen(const Sim& sim, Bytes record);
void place_fighter(Sim& sim, FighterId fighter, const SeenFighter& seen);  // who is out of play by now, dies

// All that a player knows of its own fighter.
struct EffectEnds {
    std::array<Tick, 7> ends{};  // of those that end by themselves
    std::uint8_t present = 0;    // a bit for each of the first five of them and of those that last
    float speed = 1;
    Tick speed_end = 0;

    friend bool operator==(const EffectEnds&, const EffectEnds&) = default;
};
struct OwnFighter {
    Fighter fighter;
    FighterSet sensed;  // by a Minotaur, through walls
    EffectEnds effects;
    std::array<FighterSet, 2> marked;  // by the kind of the mark
};

OwnFighter own_fighter(const Sim& sim, FighterId fighter);
std::vector<std::uint8_t> write_own(const OwnFighter& own);
// What the bytes don't tell stays as it is in the match.
std::optional<OwnFighter> read_own(const Sim& sim, FighterId fighter, Bytes record);
void put_own(Sim& sim, const OwnFighter& own);

// What partners know of each other: health, and the fall of who lies.
struct Partner {
    std::int32_t health = 0;
    std::optional<Fall> fall;
};
std::vector<std::uint8_t> write_partner(const Partner& partner);
std::optional<Partner> read_partner(const Sim& sim, Bytes record);
void put_partner(Sim& sim, FighterId fighter, const Partner& partner);

// Every player knows every guardian.
using GuardianRecord = std::array<std::uint8_t, 44>;
GuardianRecord write_guardian(const Guardian& guardian);
std::optional<Guardian> read_guardian(Bytes record);
void put_guardian(Sim& sim, const Guardian& seen);

}  // namespace qv_sim::state
