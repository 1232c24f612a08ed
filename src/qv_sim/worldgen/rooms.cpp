#include "qv_sim/worldgen/rooms.hpp"

#include <algorithm>
#include <atomic>
#include <future>
#include <numeric>
#include <optional>
#include <thread>
#include <utility>

#include "qv_base/invariant.hpp"
#include "qv_base/log.hpp"
#include "qv_cube/geometry.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/layouts.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/map/room_frame.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/worldgen/check.hpp"
#include "qv_sim/worldgen/pieces.hpp"
#include "qv_sim/worldgen/placement.hpp"

namespace qv_sim::worldgen {

namespace {

constexpr qv_base::Log log{"qv_sim::worldgen"};

constexpr std::uint64_t rooms_domain = 3;  // of the streams of a match
constexpr std::uint32_t free_attempts = 8;
constexpr Vec2 spawn_pocket = {4.5f, 4.5f};  // its middle, in the template
constexpr float spawn_pocket_jitter = 0.7f;
constexpr config::Span general_zone_limits = {0, 0.40f};

bool is_droppable(const config::Piece& piece) {
    return !std::holds_alternative<config::Place>(piece) && !std::holds_alternative<config::Deco>(piece);
}

// A room before it is furnished.
struct Shell {
    const config::Config& config;
    map::RoomFrame frame;
    std::array<map::Wall, 4> walls;
    config::Biome biome;
    std::uint8_t variant;

    Shell(int size, const config::Config& rules, qv_cube::Room room, config::Biome its_biome, std::uint8_t its_variant)
        : config(rules), biome(its_biome), variant(its_variant) {
        const geom::Shape shape = geom::make_shape(size, flat(), config.arena.edge_radius);
        frame = map::room_frame(shape, config.arena, room);
        walls = map::room_walls(shape, config.arena, frame);
    }

    float flat() const { return config.arena.room_flat_size; }
    float least_from_spawn() const { return config.weapons.loot.min_spawn_distance; }
};

std::vector<Vec2> gates_in_template(const Shell& shell, Placement placement) {
    std::vector<Vec2> gates;
    for (std::size_t i = 0; i < shell.walls.size(); ++i) {
        const auto side = static_cast<map::RoomSide>(i);
        const float along = (shell.walls[i].gate_from + shell.walls[i].gate_to) / 2;
        const float place = map::is_far(side) ? shell.flat() : 0;
        gates.push_back(
            to_template(placement, shell.flat(), map::across(side) == 0 ? Vec2{place, along} : Vec2{along, place}));
    }
    return gates;
}

Draft empty_draft(const Shell& shell, Placement placement, Vec2 spawn) {
    Draft draft(shell.flat(), spawn, gates_in_template(shell, placement));
    draft.layout.biome = shell.biome;
    draft.layout.variant = shell.variant;
    return draft;
}

std::shared_ptr<const nav::Grid> grid_of(const Shell& shell, const arena::Layout& layout) {
    return std::make_shared<const nav::Grid>(
        nav::build_grid({shell.flat(), shell.config.arena.edge_radius, shell.walls, shell.config.fighter.capsule_radius,
                         shell.config.fighter.capsule_height, layout.pieces, layout.zones}));
}

struct Attempt {
    Room room;
    std::string_view fault;
};

Attempt build(const Shell& shell, const std::vector<config::Piece>& pieces, const std::vector<bool>& enabled,
              rng::Stream stream, bool needs_cover) {
    const auto ways = placements(shell.frame);
    const Placement placement = ways.size() > 1 ? stream.pick(ways) : ways.front();
    const float first = stream.unit(), second = stream.unit();
    const Vec2 spawn = to_room(placement, shell.flat(), spawn_pocket) +
                       Vec2{first + first - 1, second + second - 1} * spawn_pocket_jitter;

    Draft draft = empty_draft(shell, placement, to_template(placement, shell.flat(), spawn));
    const auto& variant = shell.config.templates[static_cast<std::size_t>(shell.biome)].variants[shell.variant];
    draft.drift = random_point(config::AreaDisc{{}, variant.drift}, shell.flat(), stream);
    const bool laid = run_pieces(draft, pieces, enabled, shell.least_from_spawn(), stream);
    transform_layout(placement, shell.flat(), draft.layout);

    Attempt attempt{{std::move(draft.layout), {}}, "an item found no place"};
    attempt.room.grid = grid_of(shell, attempt.room.layout);
    if (!laid) return attempt;

    RoomLimits limits{general_zone_limits, shell.least_from_spawn(), needs_cover};
    for (std::size_t i = 0; i < pieces.size(); ++i)
        if (const auto* field = std::get_if<config::Field>(&pieces[i]); field && enabled[i])
            limits.zone_share = field->limits;
    attempt.fault = fault(attempt.room.layout, *attempt.room.grid, shell.walls, limits);
    return attempt;
}

// Whether everything in it can be reached, however few obstacles it has.
bool is_playable(const Shell& shell, const Room& room) {
    return fault(room.layout, *room.grid, shell.walls, {general_zone_limits, shell.least_from_spawn(), false}).empty();
}

rng::Stream attempt_stream(std::uint64_t seed, qv_cube::Room room, std::uint32_t attempt) {
    const std::uint64_t index = attempt | std::uint64_t{room & 0xFFu} << 8 | std::uint64_t{1} << 16 |
                                std::uint64_t{static_cast<std::uint32_t>(room) >> 8} << 56;
    return rng::Stream::keyed(seed, rooms_domain, index);
}

// The rooms of a test arena: two corridors through the middle, crates beside them.
constexpr float corridor_width = 3.0f;
constexpr int most_crates = 8;
constexpr float crate_gap = 1.8f;
const config::ItemTemplate crates[] = {
    {config::PropKind::Crate, config::ItemBox{{1.5f, 2.5f}, {1.5f, 2.5f}, {1.3f, 1.3f}}},
    {config::PropKind::Crate, config::ItemBox{{1.5f, 2.5f}, {1.5f, 2.5f}, {2.2f, 2.2f}}}};

Draft plain_draft(const Shell& shell) {
    const float middle = shell.flat() / 2, far = shell.flat() - corridor_width;
    Draft draft = empty_draft(shell, {}, spawn_pocket);
    draft.lanes = {{{0, middle}, {shell.flat(), middle}, corridor_width / 2},
                   {{middle, 0}, {middle, shell.flat()}, corridor_width / 2}};
    std::size_t marker = std::size_t(arena::Marker::Firearm);
    for (Vec2 arm : {Vec2{far, middle}, Vec2{middle, far}, Vec2{corridor_width, middle}, Vec2{middle, corridor_width}})
        if (marker < arena::marker_count && length(arm - spawn_pocket) >= shell.least_from_spawn())
            draft.layout.markers[marker++] = arm;
    qv_base::invariant(marker == arena::marker_count, "two corridor arms are far enough from the spawn");
    return draft;
}

Room finish_room(const Shell& shell, arena::Layout layout) {
    auto grid = grid_of(shell, layout);
    return {std::move(layout), std::move(grid)};
}

Room plain_room(const Shell& shell, rng::Stream stream) {
    Draft draft = plain_draft(shell);
    for (int i = 0; i < most_crates; ++i)
        scatter_one(draft, crates[i % 2], config::AreaRoom{}, crate_gap, tries_item, stream);
    return finish_room(shell, std::move(draft.layout));
}

}  // namespace

std::vector<std::uint8_t> layout_table(int size, const config::Config& config, std::span<const config::Biome> biomes,
                                       std::uint64_t seed) {
    const qv_cube::Geometry& geometry = qv_cube::geometry(size);
    const auto variants = static_cast<std::uint32_t>(std::clamp<std::uint64_t>(config.biomes.layout_variants, 1, 255));
    rng::Stream stream = rng::Stream::from_seed(seed, rooms_domain);
    std::vector<std::uint8_t> table(biomes.size());
    std::vector<std::uint8_t> order(variants);
    for (std::size_t biome = 0; biome < config::biome_count; ++biome)
        for (auto kind : {qv_cube::BlockKind::corner, qv_cube::BlockKind::edge, qv_cube::BlockKind::centre}) {
            if (size < 3 && kind != qv_cube::BlockKind::corner) continue;
            std::iota(order.begin(), order.end(), std::uint8_t{0});
            for (std::uint32_t i = variants - 1; i > 0; --i) std::swap(order[i], order[stream.below(i + 1)]);
            std::size_t next = 0;
            for (std::size_t room = 0; room < biomes.size(); ++room)
                if (static_cast<std::size_t>(biomes[room]) == biome &&
                    geometry.block_kinds[geometry.room_blocks[room]] == kind)
                    table[room] = order[next++ % variants];
        }
    return table;
}

// A template that gives no playable room in eight attempts loses its pieces one by one, the last one first. A room with
// nothing in it can always be played in.
Room generate_room(int size, const config::Config& config, qv_cube::Room room, config::Biome biome,
                   std::uint8_t variant, std::uint64_t seed) {
    const Shell shell(size, config, room, biome, variant);
    if (config.biomes.layouts == config::LayoutSource::Plain) return plain_room(shell, attempt_stream(seed, room, 0));

    const auto& variants = config.templates[static_cast<std::size_t>(biome)].variants;
    qv_base::invariant(variant < variants.size(), "a biome has the variant that a room is built from");
    const std::vector<config::Piece>& pieces = variants[variant].pieces;
    std::vector<bool> enabled(pieces.size(), true);
    int attempts = 0;
    std::string_view refused;
    const auto build_once = [&](rng::Stream stream, bool needs_cover) {
        Attempt attempt = build(shell, pieces, enabled, stream, needs_cover);
        if (++attempts == 1) refused = attempt.fault;
        attempt.room.attempts = attempts;
        attempt.room.refused = refused;
        return attempt;
    };
    std::optional<Room> sparse_room;  // the best of those that only lack obstacles
    for (std::uint32_t a = 0; a < free_attempts; ++a) {
        Attempt attempt = build_once(attempt_stream(seed, room, a), true);
        if (attempt.fault.empty()) return std::move(attempt.room);
        if (attempt.fault == too_few_obstacles && is_playable(shell, attempt.room) &&
            (!sparse_room || attempt.room.layout.pieces.size() > sparse_room->layout.pieces.size()))
            sparse_room = std::move(attempt.room);
    }
    const rng::Stream last_stream = attempt_stream(seed, room, free_attempts);
    for (std::size_t i = pieces.size(); i-- > 0;) {
        if (!is_droppable(pieces[i])) continue;
        enabled[i] = false;
        Attempt attempt = build_once(last_stream, true);
        if (attempt.fault.empty()) return std::move(attempt.room);
    }
    if (sparse_room) return std::move(*sparse_room);
    log.warning("{} \"{}\" can't be played in as room {}, which stays bare", qv_base::name_of(biome),
                variants[variant].name, room);
    return std::move(build_once(last_stream, false).room);
}

Room furnish_room(int size, const config::Config& config, qv_cube::Room room, config::Biome biome,
                  std::vector<arena::Piece> pieces) {
    const Shell shell(size, config, room, biome, 0);
    arena::Layout layout = plain_draft(shell).layout;
    layout.pieces = std::move(pieces);
    return finish_room(shell, std::move(layout));
}

Room cleared_room(int size, const config::Config& config, qv_cube::Room room, const Room& full) {
    arena::Layout layout = full.layout;
    layout.pieces.clear();
    layout.decorations.clear();
    return finish_room(Shell(size, config, room, layout.biome, layout.variant), std::move(layout));
}

std::vector<Room> generate_rooms(int size, const config::Config& config, std::span<const config::Biome> biomes,
                                 std::uint64_t seed) {
    const std::vector<std::uint8_t> table = layout_table(size, config, biomes, seed);
    std::vector<Room> rooms(biomes.size());
    std::atomic<std::size_t> next = 0;
    const auto work = [&] {
        for (std::size_t room; (room = next++) < rooms.size();)
            rooms[room] = generate_room(size, config, qv_cube::Room(room), biomes[room], table[room], seed);
    };
    const std::size_t cores = std::max(std::thread::hardware_concurrency(), 1u);
    std::vector<std::future<void>> helpers(std::min(cores, rooms.size() / 8 + 1) - 1);
    for (auto& helper : helpers) helper = std::async(work);  // if there is no thread for one, the others do its share
    work();
    for (auto& helper : helpers) helper.get();  // rethrows what the helper threw
    return rooms;
}

std::shared_ptr<const arena::Arena> make_arena(int size, const config::Config& config, std::vector<Room> rooms) {
    std::vector<arena::Layout> layouts;
    std::vector<std::shared_ptr<const nav::Grid>> grids;
    for (Room& room : rooms) {
        layouts.push_back(std::move(room.layout));
        grids.push_back(std::move(room.grid));
    }
    return arena::make_arena(size, config.arena, {config.fighter.capsule_radius, config.fighter.capsule_height},
                             std::move(layouts), std::move(grids));
}

}  // namespace qv_sim::worldgen
