#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "qv_ai/bot/brain.hpp"
#include "qv_sim/config/kinds.hpp"

namespace qv_film {

enum class Pace : std::uint8_t { unchanged, run, walk, stand };

// Keys that are held for the player's fighter, on top of what its pilot does.
struct HeldKeys {
    Pace pace = Pace::unchanged;
    bool crouch = false;
    bool fire = false;
    bool jump = false;
    bool scope = false;  // only affects the view
    bool use_ability = false;
    bool ultimate = false;
    bool strike = false;
    bool grenade = false;
    std::optional<qv_sim::config::Ability> ability;  // the one to play with
    std::optional<std::uint8_t> ultimate_charge;     // percent, when the match begins

    bool presses_keys() const {
        return pace != Pace::unchanged || crouch || fire || jump || use_ability || ultimate || strike || grenade ||
               ability;
    }
};

// The pilot's brain with the keys held.
std::unique_ptr<qv_ai::bot::Brain> with_held_keys(std::unique_ptr<qv_ai::bot::Brain> pilot, const HeldKeys& hold);

}  // namespace qv_film
