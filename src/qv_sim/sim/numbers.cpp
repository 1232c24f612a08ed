#include "qv_sim/sim/numbers.hpp"

#include "qv_sim/game/regeneration.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/game/weapons.hpp"

namespace qv_sim::sim {

Numbers::Numbers(const config::Config& config)
    : regeneration(game::regeneration_numbers(config)),
      stamina(game::stamina_numbers(config)),
      weapons(game::weapon_numbers(config)) {}
Numbers::~Numbers() = default;

}  // namespace qv_sim::sim
