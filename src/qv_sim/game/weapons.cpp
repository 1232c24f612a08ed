#include "qv_sim/game/weapons.hpp"

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

WeaponNumbers weapon_numbers(const config::Config& config) {
    WeaponNumbers numbers;
    for (const auto& [weapon, firearm] : config.weapons.firearms) {
        const auto i = static_cast<std::size_t>(weapon);
        numbers.firearms[i] = firearm;
        numbers.most_rounds[i] =
            qv_base::saturate<std::uint32_t>(std::uint64_t{firearm.magazine} * config.weapons.max_magazines);
    }
    return numbers;
}

const config::FirearmConfig& firearm(const Sim& sim, config::Weapon weapon) {
    return sim.numbers->weapons->firearms[static_cast<std::size_t>(weapon)];
}

std::uint32_t most_rounds(const Sim& sim, config::Weapon weapon) {
    return sim.numbers->weapons->most_rounds[static_cast<std::size_t>(weapon)];
}

}  // namespace qv_sim::game
