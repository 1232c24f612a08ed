#include "qv_sim/config/races.hpp"

#include <fmt/format.h>

#include "qv_base/invariant.hpp"
#include "qv_sim/config/checks.hpp"

namespace qv_sim::config {

const RaceConfig& RacesConfig::race(Race race) const {
    auto found = races.find(race);
    if (found == races.end()) qv_base::invariant_broken(fmt::format("the settings name no race {}", shown(race)));
    return found->second;
}

}  // namespace qv_sim::config
