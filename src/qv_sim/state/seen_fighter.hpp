#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "qv_sim/movement/motion.hpp"
#include "qv_sim/sim/fighter_parts.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::state {

// What everybody sees of a fighter. read_seen rejects invalid bytes, so whatever it returns can be put into the match.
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
    bool ultimate = false;  // running, like the ability below
    bool rooted = false;
    bool ability_on = false;
    std::uint8_t wave_left = 0;
};
using SeenRecord = std::array<std::uint8_t, 29>;

SeenFighter seen_fighter(const Sim& sim, FighterId fighter);
SeenRecord write_seen(const SeenFighter& seen);
std::optional<SeenFighter> read_seen(const Sim& sim, std::span<const std::uint8_t> record);
void place_fighter(Sim& sim, FighterId fighter, const SeenFighter& seen);  // kills it if it is out of play by now

}  // namespace qv_sim::state
