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

// Numbers that rules need in every tick, converted from the configuration once. Each rule defines its own record, so a
// new number rebuilds only that rule. Numbers that need no conversion are read from the configuration.
struct Numbers {
    Box<game::RegenerationNumbers> regeneration;
    Box<game::StaminaNumbers> stamina;
    Box<game::WeaponNumbers> weapons;

    explicit Numbers(const config::Config& config);
    ~Numbers();
};

}  // namespace qv_sim::sim
