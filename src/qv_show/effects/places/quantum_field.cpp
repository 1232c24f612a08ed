#include "qv_show/effects/places/quantum_field.hpp"

#include <algorithm>
#include <cmath>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/game/quantum_field.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using qv_base::Vec2;
using qv_sim::arena::Site;

constexpr Vec3 violet{0.9f, 0.42f, 2.1f};
constexpr float furthest = 45;  // metres to the eye

struct Spot {
    Vec3 at, up;
};

struct Field {
    const Scene& scene;
    Glows& glows;
    float seconds = 0;

    Spot spot(Room room, Vec2 at) const {
        const Vec3 floor = floor_point(Site{*scene.sim.arena, scene.frame.cube}, room, at);
        return {in_picture(scene.frame, floor),
                in_picture(scene.frame, floor, qv_sim::geom::up_at(scene.frame.shape, floor))};
    }
    bool is_near(const Spot& spot) const { return distance(spot.at, scene.eye.place.translation) < furthest; }
};

void raise_pane(const Field& field, const Barrier& barrier) {
    const Spot from = field.spot(barrier.room, barrier.from), to = field.spot(barrier.room, barrier.to);
    if (!field.is_near(from)) return;
    const float high = field.scene.sim.config->fighter.capsule_height;
    const Vec3 along = to.at - from.at, up = engine::normalized(from.up + to.up);
    const Vec3 middle = (from.at + to.at) * 0.5f + up * (high / 2);
    const float breath = 0.85f + 0.15f * std::sin(2 * field.seconds);
    field.glows.pane(middle, engine::normalized(cross(along, up)), up, {length(along) / 2, high / 2},
                     violet * (0.8f * breath));
    for (const float height : {0.03f, high})
        field.glows.bar(from.at + up * height, to.at + up * height, 0.014f, violet * 1.6f);
}

// Rings rise from a tile that is ready; on one that recharges, a ring grows.
void light_tile(const Field& field, Room room, Vec2 at, float ready) {
    const Spot spot = field.spot(room, at);
    if (!field.is_near(spot)) return;
    if (ready < 1) {
        field.glows.hoop(spot.at + spot.up * 0.05f, spot.up, 0.9f * ready, violet * 0.7f);
        return;
    }
    for (int i = 0; i < 2; ++i) {
        const float way = 0.4f * field.seconds + 0.5f * static_cast<float>(i), share = way - std::floor(way);
        field.glows.hoop(spot.at + spot.up * (0.05f + 0.9f * share), spot.up, 0.9f - 0.35f * share,
                         violet * (0.9f * (1 - share)));
    }
}

void light_tiles(const Field& field) {
    const auto& sim = field.scene.sim;
    const auto whole = static_cast<float>(std::max(sim.config->biomes.quantum_field.tile_cooldown.count, 1u));
    for (std::size_t room = 0; room < sim.arena->layouts.size(); ++room) {
        const auto& layout = sim.arena->layouts[room];
        if (layout.biome != qv_sim::config::Biome::QuantumField) continue;
        for (std::size_t i = 0; i < layout.zones.size(); ++i) {
            const auto pair = qv_sim::game::tile_pair(layout, static_cast<std::uint8_t>(i));
            if (!pair) continue;
            float ready = 1;
            for (const TileRest& rest : sim.biomes->quantum_field.tile_rests)
                if (rest.room == Room(room) && rest.pair == *pair && rest.ready_at > sim.tick)
                    ready = 1 - static_cast<float>(rest.ready_at - sim.tick) / whole;
            light_tile(field, Room(room), qv_sim::geom::center(layout.zones[i].shape), ready);
        }
    }
}

// The mouth of a wormhole faces the way out, so that it is clear from afar where both ends lead. Only fighters who are
// at home here can enter it, so only they see it.
void add_wormhole_mouth(const Field& field, const WormholeFoot& foot) {
    constexpr float before = 0.27f, height = 1.05f;
    constexpr engine::Vec2 half{0.51f, 0.8925f};
    const Spot spot = field.spot(foot.room, foot.at);
    if (!field.is_near(spot)) return;
    const Site site{*field.scene.sim.arena, field.scene.frame.cube};
    const Vec3 out = in_picture(field.scene.frame, floor_point(site, foot.room, foot.at),
                                qv_sim::arena::world_direction(site, foot.room, foot.way_out));
    field.glows.mouth(spot.at + out * before + spot.up * height, out, spot.up, half);
    // High enough that the floor cuts nothing off.
    field.glows.haze(spot.at + out * (2 * before) + spot.up * 0.7f, 0.75f, violet * 0.35f);
}

}  // namespace

void add_quantum_field(const Scene& scene, Glows& glows) {
    const Field field{scene, glows, scene.frame.seconds()};
    const auto& quantum = scene.sim.biomes->quantum_field;
    if (quantum.feet.empty() || scene.eye.outside > 0.5f) return;
    for (const Barrier& barrier : quantum.barriers) raise_pane(field, barrier);
    light_tiles(field);
    const auto home = scene.sim.config->races.race(scene.sim.fighters[scene.viewed].race).home_biome;
    if (home != qv_sim::config::Biome::QuantumField) return;
    const std::size_t paired = quantum.feet.size() / 2 * 2;  // the last one may lead nowhere
    for (std::size_t i = 0; i < paired; ++i) add_wormhole_mouth(field, quantum.feet[i]);
}

}  // namespace qv_show::effects
