#include "qv_sim/game/wall_phase.hpp"

#include "qv_base/numbers.hpp"
#include "qv_sim/arena/passage.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

constexpr float pressing = 0.5f;  // the least share of its wish that has to lead into the wall

bool can_phase(const Sim& sim, const Fighter& fighter) {
    return has_biome_features(sim) && fighter.is_standing() && has_trait(sim, fighter, config::RaceTrait::WallPhase) &&
           sim.tick >= fighter.phase_ready_at && mode::phase_at(sim.mode->plan, sim.tick) != MatchPhase::scramble;
}

}  // namespace

void phase_through_wall(Sim& sim, Fighter& fighter, Vec2 wish) {
    if (wish == Vec2{} || !can_phase(sim, fighter)) return;
    auto& motion = fighter.motion;
    const auto here = site(sim);
    const auto wall = arena::find_wall_contact(here, fighter.room, motion.position);
    if (!wall || !phase_sides(sim, fighter.number)[map::index(wall->side)]) return;
    const auto [forward, right] = geom::frame_basis(motion.up, motion.facing);
    const auto way = geom::normalised(right * wish.x + forward * wish.y);
    if (!way || !(dot(*way, wall->into_room) < -pressing)) return;
    const auto crossing = arena::crossing_at(here, fighter.room, wall->side, wall->along);
    if (!crossing) return;

    const Vec3 from = motion.position;
    const Vec3 up = geom::up_at(sim.arena->shape, crossing->far);
    const Vec3 as_high = crossing->far + up * std::max(geom::nearest_floor(sim.arena->shape, from).height, 0.0f);
    motion.position = arena::can_stand(here, as_high, body(sim, fighter)) ? as_high : crossing->far;
    motion.velocity = geom::rotation_between(motion.up, up, motion.velocity);
    motion.facing = geom::rotation_between(motion.up, up, motion.facing);
    motion.up = up;
    fighter.phase_ready_at = qv_base::add_ticks(sim.tick, sim.config->biomes.regolith.phase_cooldown);
    sim.events.push_back(WallPassed{fighter.number, from, motion.position});
}

std::array<bool, 4> phase_sides(const Sim& sim, FighterId number) {
    std::array<bool, 4> sides{};
    const auto& fighter = sim.fighters[number];
    if (!can_phase(sim, fighter)) return sides;
    const auto here = site(sim);
    for (const auto& neighbour : qv_cube::neighbours(sim.cube, fighter.room))
        sides[map::index(arena::side_towards(here, fighter.room, neighbour))] =
            arena::is_soft_border(*sim.arena, fighter.room, neighbour) &&
            !arena::is_veiled(here, fighter.room, neighbour);
    return sides;
}

}  // namespace qv_sim::game
