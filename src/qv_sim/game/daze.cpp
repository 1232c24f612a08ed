#include "qv_sim/game/daze.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

constexpr std::uint64_t daze_domain = 7;
constexpr float nearest_mirage = 2;  // metres from the middle of the room

}  // namespace

void daze(Sim& sim, FighterId number, Tick time) {
    auto& fighter = sim.fighters[number];
    auto& daze = fighter.daze;
    if (has_trait(sim, fighter, config::RaceTrait::SporeDecoy)) return;
    const Tick until = qv_base::add_ticks(sim.tick, time);
    if (is_dazed(sim, number) && daze.room == fighter.room) {
        daze.until = std::max(daze.until, until);
        return;
    }
    auto stream = rng::Stream::keyed(sim.seed, daze_domain, std::uint64_t{sim.tick} * 256 + number);
    daze = {.until = until, .began = sim.tick, .room = fighter.room};
    daze.turn = stream.range(0, 360);
    daze.reach = stream.range(nearest_mirage, sim.arena->shape.room_size / 4);
}

bool is_dazed(const Sim& sim, FighterId fighter) { return sim.tick < sim.fighters[fighter].daze.until; }

std::vector<Vec3> mirages(const Sim& sim, FighterId number) {
    std::vector<Vec3> points;
    if (!is_dazed(sim, number)) return points;
    const auto& daze = sim.fighters[number].daze;
    const auto here = site(sim);
    const auto count = sim.config->biomes.mycelium.mirages;
    const float middle = sim.arena->shape.room_size / 2;
    for (std::uint32_t i = 0; i < count; ++i) {
        const auto [sin, cos] =
            geom::sin_cos_deg(daze.turn + 360.0f * static_cast<float>(i) / static_cast<float>(count));
        points.push_back(arena::floor_point(here, daze.room, {middle + daze.reach * cos, middle + daze.reach * sin}));
    }
    return points;
}

}  // namespace qv_sim::game
