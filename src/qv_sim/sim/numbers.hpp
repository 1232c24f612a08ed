#pragma once

#include <memory>

#include "qv_sim/sim/box.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {
struct RegenerationNumbers;
struct StaminaNumbers;
struct WeaponNumbers;
}  // namespace qv_sim::game

namespace qv_sim::sim {

// What rules need in every tick and the configuration holds in another form. Each module defines its own record, so a
// new number rebuilds one rule; a number that is read as it is written stays in the configuration.
struct Numbers {
    Box<game::RegenerationNumbers> regeneration;
    Box<game::StaminaNumbers> stamina;
    Box<game::WeaponNumbers> weapons;

    explicit Numbers(const config::Config& config);
    ~Numbers();
};

}  // namespace qv_sim::sim
