#include "qv_sim/game/quantum_field.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/motion.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/nav/grid.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

using config::Biome;
using config::ZoneKind;

constexpr std::uint64_t room_domain = 16;

// --- The rooms ---

WormholeFoot foot_of(const Sim& sim, Room room) {
    const float size = sim.arena->shape.room_size;
    const Vec2 middle{size / 2, size / 2};
    auto stream = rng::Stream::keyed(sim.seed, room_domain, room);
    const float u = stream.range(0, size);
    const float v = stream.range(0, size);
    const Vec2 at = nav::nearest_free_cell(*sim.arena->grids[room], {u, v}).value_or(middle);
    return {room, at, geom::normalised({middle.x - at.x, middle.y - at.y, 0}).value_or(Vec3{1, 0, 0})};
}

// Emitters form pairs, in the order of the layout.
void lay_panes(const arena::Layout& layout, Room room, std::vector<Barrier>& barriers) {
    std::optional<Vec2> first;
    for (const auto& decoration : layout.decorations) {
        if (decoration.prop != config::PropKind::BarrierEmitter) continue;
        if (first) barriers.push_back({room, *first, decoration.at});
        first = first ? std::nullopt : std::optional(decoration.at);
    }
}

// --- Tiles ---

// Tiles also form pairs in the order of the layout: 0 and 1, 2 and 3, … An odd last one leads nowhere.
std::optional<std::uint8_t> tile_number(const arena::Layout& layout, std::uint8_t piece) {
    if (piece >= layout.zones.size() || layout.zones[piece].kind != ZoneKind::Tile) return std::nullopt;
    return static_cast<std::uint8_t>(
        std::ranges::count(layout.zones.begin(), layout.zones.begin() + piece, ZoneKind::Tile, &arena::Zone::kind));
}

const arena::Zone* find_tile(const arena::Layout& layout, int number) {
    for (const auto& zone : layout.zones)
        if (zone.kind == ZoneKind::Tile && number-- == 0) return &zone;
    return nullptr;
}

// Where a fighter stood before this tick moved it; none if it was in the air.
std::optional<Vec3> stood_at(const Fighter& fighter) {
    const auto& motion = fighter.motion;
    if (!motion.grounded_before) return std::nullopt;
    return motion.position - motion.velocity / config::ticks_per_second;
}

bool steps_onto(const Sim& sim, const Fighter& fighter, const arena::Zone& tile) {
    const auto before = stood_at(fighter);
    return !before || zone_at(sim, fighter.room, *before) != &tile;
}

// --- Jumps ---

// False if a fighter can't stand there.
bool carry(Sim& sim, Fighter& fighter, Room room, Vec2 at, bool wormhole) {
    auto& motion = fighter.motion;
    const Vec3 from = motion.position;
    const Vec3 to = arena::floor_point(site(sim), room, at);
    if (!arena::can_stand(site(sim), to, sim.arena->fighter)) return false;

    const bool leaves_image = is_host(sim, fighter, Biome::QuantumField);
    if (leaves_image) leave_image(sim, fighter, fighter.room, from);
    motion.position = to;
    motion.up = geom::up_at(sim.arena->shape, to);
    update_ground(sim, fighter);
    sim.events.push_back(Jumped{fighter.number, from, to, wormhole, leaves_image});
    return true;
}

bool jump_by_tile(Sim& sim, Fighter& fighter) {
    const auto& layout = sim.arena->layouts[fighter.room];
    const auto number = tile_number(layout, fighter.zone_piece);
    if (!number || !steps_onto(sim, fighter, layout.zones[fighter.zone_piece])) return false;
    const auto* partner = find_tile(layout, *number ^ 1);
    if (!partner) return false;

    auto& rests = sim.biomes->quantum_field.tile_rests;
    std::erase_if(rests, [&](TileRest rest) { return rest.ready_at <= sim.tick; });
    const Room room = fighter.room;
    const auto pair = static_cast<std::uint8_t>(*number / 2);
    if (std::ranges::any_of(rests, [&](TileRest rest) { return rest.room == room && rest.pair == pair; })) return false;
    if (!carry(sim, fighter, room, geom::center(partner->shape), false)) return false;
    rests.push_back({room, pair, qv_base::add_ticks(sim.tick, sim.config->biomes.quantum_field.tile_cooldown)});
    return true;
}

void jump_by_wormhole(Sim& sim, Fighter& fighter) {
    const auto& feet = sim.biomes->quantum_field.feet;
    const auto here = site(sim);
    const float reach = sim.config->biomes.quantum_field.wormhole_reach;
    for (std::size_t i = 0; i < feet.size(); ++i) {
        if (feet[i].room != fighter.room || (i ^ 1) >= feet.size()) continue;
        const Vec3 foot = arena::floor_point(here, feet[i].room, feet[i].at);
        const auto before = stood_at(fighter);
        if (!(distance(fighter.motion.position, foot) < reach) || (before && distance(*before, foot) < reach)) continue;

        const auto& other = feet[i ^ 1];
        if (!carry(sim, fighter, other.room, other.at, true)) return;
        auto& motion = fighter.motion;
        motion.facing = arena::world_direction(here, other.room, other.way_out);
        motion.velocity = motion.facing * length(motion.velocity);
        return;
    }
}

}  // namespace

void leave_image(Sim& sim, const Fighter& fighter, Room room, Vec3 at) {
    const auto here = site(sim);
    sim.biomes->quantum_field.ghosts.push_back(
        {.fighter = fighter.number,
         .room = room,
         .place = arena::room_coords(here, room, at),
         .facing = arena::room_direction(here, room, fighter.motion.facing),
         .crouched = fighter.crouched,
         .style = static_cast<std::uint8_t>(fighter.in_hand),
         .end = qv_base::add_ticks(sim.tick, sim.config->biomes.quantum_field.ghost_time)});
}

std::optional<std::uint8_t> tile_pair(const arena::Layout& layout, std::uint8_t zone) {
    const auto number = tile_number(layout, zone);
    if (!number || !find_tile(layout, *number ^ 1)) return std::nullopt;
    return static_cast<std::uint8_t>(*number / 2);
}

void build_quantum_field(Sim& sim) {
    auto& field = sim.biomes->quantum_field;
    field.feet.clear();
    field.barriers.clear();
    if (!has_biome_features(sim)) return;
    for (std::size_t i = 0; i < sim.arena->layouts.size(); ++i) {
        const auto room = Room(i);
        if (biome_of(sim, room) != Biome::QuantumField) continue;
        field.feet.push_back(foot_of(sim, room));
        lay_panes(sim.arena->layouts[room], room, field.barriers);
    }
}

void jump_through_field(Sim& sim, Fighter& fighter) {
    if (!fighter.motion.grounded || jump_by_tile(sim, fighter)) return;
    if (is_host(sim, fighter, Biome::QuantumField)) jump_by_wormhole(sim, fighter);
}

}  // namespace qv_sim::game
