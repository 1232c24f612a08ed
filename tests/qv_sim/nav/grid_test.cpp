#include "qv_sim/nav/grid.hpp"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

#include "qv_sim/config/props.hpp"
#include "qv_sim/nav/path.hpp"
#include "qv_sim/nav/walk.hpp"

namespace qv_sim::nav {

namespace {

constexpr float infinity = std::numeric_limits<float>::infinity();

// A corner room: seam walls at u = 0 and v = 0, ridges on the far sides, every gate 5 m wide in the middle.
Ground corner_room() {
    const map::Wall seam{qv_cube::Border::seam, 7.5f, 12.5f, 20}, ridge{qv_cube::Border::ridge, 7.5f, 12.5f, 24.6f};
    return {.flat = 20,
            .edge_radius = 8,
            .walls = {seam, seam, ridge, ridge},
            .body_radius = 0.4f,
            .body_height = 1.8f,
            .pieces = {},
            .zones = {}};
}

arena::Piece crate(Vec2 at, Vec2 half, float height = 2) {
    geom::Solid solid;
    solid.half = {half.x, half.y, height / 2};
    solid.center = {at.x, at.y, height / 2};
    return {config::PropKind::Crate, solid, {}, arena::cover_of(height)};
}

arena::Zone pool(config::ZoneKind kind, Vec2 min, Vec2 max) { return {kind, geom::Rect{min, max}}; }

}  // namespace

TEST(Grid, ABodyFitsWhereWallsAndCratesLeaveAir) {
    Ground ground = corner_room();
    const std::array pieces = {crate({10, 10}, {1, 1}), crate({15, 15}, {1, 1}, 0.2f)};
    ground.pieces = pieces;
    const Grid grid = build_grid(ground);

    struct Case {
        Vec2 at;
        bool free;
    };
    for (auto [at, free] : {Case{{0.25f, 3}, false}, Case{{0.25f, 10}, true}, Case{{1.1f, 3}, true},
                            Case{{10, 10}, false}, Case{{11.3f, 10}, false}, Case{{11.8f, 10}, true},
                            Case{{15, 15}, false},                       // even a low slab is in a walker's way
                            Case{{25, 10}, true}, Case{{25, 3}, false},  // over the ridge only through its gate
                            Case{{25.7f, 10}, false}, Case{{NAN, 10}, false}, Case{{5, -infinity}, false}})
        EXPECT_EQ(free_at(grid, at), free) << at.x << ", " << at.y;
    EXPECT_EQ(nearest_free_cell(grid, {10, 10}), (Vec2{11.75f, 9.75f}));
}

TEST(Grid, TheFirstZoneWinsAndHasAHalo) {
    Ground ground = corner_room();
    const std::array zones = {pool(config::ZoneKind::Lava, {4, 4}, {6, 6}),
                              pool(config::ZoneKind::Grass, {5, 5}, {8, 8})};
    ground.zones = zones;
    const Grid grid = build_grid(ground);
    EXPECT_EQ(zone_at(grid, {5.5f, 5.5f}), config::ZoneKind::Lava);
    EXPECT_EQ(zone_at(grid, {7, 7}), config::ZoneKind::Grass);
    EXPECT_EQ(zone_at(grid, {3.6f, 5}), std::nullopt);
    EXPECT_EQ(zone_near(grid, {3.6f, 5}), config::ZoneKind::Lava);
    EXPECT_EQ(zone_at(grid, {21, 5}), std::nullopt);
}

TEST(Path, GoesRoundWallsAndCostlyGround) {
    Ground ground = corner_room();
    const std::array pieces = {crate({10, 8}, {0.5f, 6})};
    const std::array zones = {pool(config::ZoneKind::Lava, {9, 14.5f}, {11, 18})};
    ground.pieces = pieces;
    ground.zones = zones;
    const Grid grid = build_grid(ground);
    Search search;
    const auto path_length = [&] {
        float sum = 0;
        for (std::size_t i = 1; i < search.points.size(); ++i) sum += length(search.points[i] - search.points[i - 1]);
        return sum;
    };

    ASSERT_TRUE(find_path(grid, {}, false, search, {5, 12}, {15, 12}));
    EXPECT_EQ(search.points.back(), (Vec2{15, 12}));
    const float through_lava = path_length();
    for (Vec2 point : search.points) EXPECT_GT(point.y, 11);  // round the near end

    ASSERT_TRUE(find_path(grid, {.lava = 30}, false, search, {5, 12}, {15, 12}));
    EXPECT_GT(path_length(), through_lava);
    for (Vec2 point : search.points) EXPECT_NE(zone_at(grid, point), config::ZoneKind::Lava);

    EXPECT_FALSE(find_path(grid, {.lava = infinity}, false, search, {5, 12}, {10, 16}));  // into what is forbidden
    EXPECT_TRUE(find_path(grid, {.lava = infinity}, false, search, {10, 16}, {15, 12}));  // but out of it
    EXPECT_FALSE(find_path(grid, {}, false, search, {5, 12}, {10, 8}));
    EXPECT_TRUE(search.points.empty());

    ASSERT_TRUE(find_path(grid, {}, false, search, {9.8f, 8}, {5, 8}));  // from within the crate
    EXPECT_EQ(search.points.size(), 2u);
    ASSERT_TRUE(find_path(grid, {}, false, search, {5.1f, 5.1f}, {5.4f, 5.4f}));
    EXPECT_EQ(search.points, (std::vector{Vec2{5.4f, 5.4f}}));
}

TEST(Walk, TellsWhichExitsAreShut) {
    Ground ground = corner_room();
    const std::array pieces = {crate({10, 19}, {9, 0.5f}), crate({19, 10}, {0.5f, 9})};
    const std::array zones = {pool(config::ZoneKind::Lava, {0, 7}, {1, 13})};
    ground.pieces = pieces;
    ground.zones = zones;
    const Grid grid = build_grid(ground);
    const auto open = [&](map::RoomSide side, std::optional<config::ZoneKind> without) {
        return reaches_exit(grid, reachable_cells(grid, {4.5f, 4.5f}, without), ground.walls[map::index(side)], side);
    };
    EXPECT_TRUE(open(map::RoomSide::u_start, {}));
    EXPECT_FALSE(open(map::RoomSide::u_start, config::ZoneKind::Lava));
    EXPECT_TRUE(open(map::RoomSide::v_start, config::ZoneKind::Lava));
    EXPECT_FALSE(open(map::RoomSide::u_end, {}));
    EXPECT_FALSE(open(map::RoomSide::v_end, {}));
}

}  // namespace qv_sim::nav
