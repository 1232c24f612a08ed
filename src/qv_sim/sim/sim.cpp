#include "qv_sim/sim/sim.hpp"

#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/line.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/orders.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/rewind.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::sim {

Sim::Sim()
    : calendar(Calendar{}),
      mode(mode::Mode{}),
      laid(Laid{}),
      guardians(Guardians{}),
      biomes(Biomes{}),
      rewind(Rewind{}) {}
Sim::Sim(const Sim&) = default;
Sim::Sim(Sim&&) noexcept = default;
Sim& Sim::operator=(const Sim&) = default;
Sim& Sim::operator=(Sim&&) noexcept = default;
Sim::~Sim() = default;

arena::Site site(const Sim& sim) {
    arena::Site site{*sim.arena, sim.cube};
    if (const auto* turning = sim.calendar->turning_at(sim.tick))
        site.veils = map::veils_beside(sim.cube.size, turning->move.axis, turning->move.layer);
    return site;
}

}  // namespace qv_sim::sim
