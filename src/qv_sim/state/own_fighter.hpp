#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::state {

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
    Vec3 heading;                      // of its charge; not sent, since it follows from the commands
};

OwnFighter own_fighter(const Sim& sim, FighterId fighter);
std::vector<std::uint8_t> write_own(const OwnFighter& own);
// Fields that the record does not contain keep their value in the match.
std::optional<OwnFighter> read_own(const Sim& sim, FighterId fighter, std::span<const std::uint8_t> record);
void put_own(Sim& sim, const OwnFighter& own);

// What partners know of each other: health, and the details of a fall.
struct Partner {
    std::int32_t health = 0;
    std::optional<Fall> fall;
};
std::vector<std::uint8_t> write_partner(const Partner& partner);
std::optional<Partner> read_partner(const Sim& sim, std::span<const std::uint8_t> record);
void put_partner(Sim& sim, FighterId fighter, const Partner& partner);

}  // namespace qv_sim::state
