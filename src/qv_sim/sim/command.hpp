#pragma once

#include <cstdint>
#include <optional>

#include "qv_base/vec.hpp"
#include "qv_cube/move.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/ids.hpp"

namespace qv_sim::sim {

// What a fighter does in one tick. A default Command does nothing.
//
// `wish`, `look`, `jump`, `fire` and `crouch` are held for as long as they are sent. All others act in every tick that
// carries them, so send a press in one tick only.
struct Command {
    Vec2 wish;  // to the right and forward, as the fighter looks; a full run is 1 long
    Vec3 look;  // a unit vector; zero keeps the facing
    bool jump = false;
    bool fire = false;
    bool reload = false;
    std::uint8_t weapon = 0;  // number of the weapon to draw, plus 1; 0 keeps the one in hand
    bool crouch = false;
    bool use_ability = false;
    std::optional<config::Ability> ability;  // the choice of a fighter that has none yet
    bool ultimate = false;
    bool grenade = false;
    bool strike = false;
    std::optional<qv_cube::Move> twist;
    bool wave = false;

    friend bool operator==(const Command&, const Command&) = default;
};

}  // namespace qv_sim::sim
