#include <benchmark/benchmark.h>

#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/bullets.hpp"
#include "qv_sim/game/combat.hpp"
#include "qv_sim/game/population.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim {

namespace {

using config::Weapon;

// 24 fighters, six in a room.
sim::Sim battle(Weapon weapon) {
    auto sim = *sim::Sim::with_teams({.config = config::shared(), .seed = 1, .mode = config::GameMode::BattleRoyale});
    for (auto& fighter : sim.fighters) {
        const auto i = fighter.number;
        const auto room = sim::Room(i / 6);
        const auto stand = [&](float u) {
            return arena::floor_point(site(sim), room, {u, 4 + 2 * static_cast<float>(i % 6)});
        };
        game::place(sim, i, stand(i % 2 ? 4 : 16), stand(10));
        fighter.in_hand = weapon;
    }
    sim.commands.assign(sim.fighters.size(), {.fire = true});
    return sim;
}

// The attacks and bullets of one tick in which everybody turns on the spot and never stops firing.
void tick_of_fire(benchmark::State& state) {
    const auto weapon = static_cast<Weapon>(state.range(0));
    auto sim = battle(weapon);
    double flying = 0;
    const auto [sin, cos] = geom::sin_cos_deg(3);
    for (auto _ : state) {
        sim::TickContext tick{.first_new_bullet = sim.bullets.size()};
        ++sim.tick;
        for (auto& fighter : sim.fighters) {
            auto& facing = fighter.motion.facing;
            facing = facing * cos + cross(facing, fighter.motion.up) * sin;
            *fighter.gun(weapon) = sim::Rounds{4, 0};
            auto& cooling = fighter.cooling[static_cast<std::size_t>(weapon)];
            if (cooling > 0) --cooling;
        }
        game::run_attacks(sim, tick);
        flying += static_cast<double>(sim.bullets.size());
        game::fly_bullets(sim, tick);
        sim.damage.clear();
        sim.events.clear();
        sim.heard.clear();
        sim.beams.clear();
    }
    state.counters["bullets"] = benchmark::Counter(flying, benchmark::Counter::kAvgIterations);
}
BENCHMARK(tick_of_fire)->DenseRange(1, 5);

}  // namespace

}  // namespace qv_sim

BENCHMARK_MAIN();
