#pragma once

#include <string>
#include <string_view>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// What players read before they choose an ability.
struct AbilityCard {
    std::string_view title;
    std::string_view icon;
    std::string text;
};
AbilityCard ability_card(const config::Config& config, config::Ability ability);

}  // namespace qv_sim::game
