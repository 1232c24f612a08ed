#include "qv_sim/arena/arena.hpp"

#include <gtest/gtest.h>

#include "qv_sim/arena/test_arena.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/geom/turned.hpp"

namespace qv_sim::arena {
namespace {

void expect_near(Vec3 a, Vec3 b, float tolerance = 1e-3f) {
    EXPECT_LT(distance(a, b), tolerance) << "(" << a.x << ", " << a.y << ", " << a.z << ") is not (" << b.x << ", "
                                         << b.y << ", " << b.z << ")";
}

qv_cube::Room room_at_home(int size, qv_cube::Face face, qv_cube::Cell cell) {
    return *qv_cube::room_at(qv_cube::Cube{.size = static_cast<std::uint8_t>(size)}, face, cell);
}

// A scrambled Cube.
qv_cube::Cube scrambled(int size) {
    qv_cube::Cube cube{.size = static_cast<std::uint8_t>(size)};
    auto stream = rng::Stream::from_seed(7, static_cast<std::uint64_t>(size));
    for (int i = 0; i < 30; ++i) qv_cube::turn(cube, stream.pick(qv_cube::geometry(size).moves));
    return cube;
}

}  // namespace

TEST(Arena, GatesStandWhereTwoRoomsMeet) {
    const auto arena = bare_arena(2);
    const qv_cube::Cube cube{.size = 2};
    const Site site{*arena, cube};
    const auto room = room_at_home(2, qv_cube::Face::z_pos, {1, 1, 1});
    const auto ridge = gate_ends(site, room, map::RoomSide::u_end);
    expect_near(ridge.from, {25.657f, 7.5f, 25.657f});
    expect_near(ridge.to, {25.657f, 12.5f, 25.657f});
    const auto seam = gate_ends(site, room, map::RoomSide::u_start);
    expect_near(seam.from, {0, 7.5f, 28});
    expect_near(seam.to, {0, 12.5f, 28});
}

TEST(Arena, BothRoomsOfABorderHaveTheSameGate) {
    for (const int size : {2, 3, 4, 5}) {
        const auto arena = bare_arena(size);
        const auto cube = scrambled(size);
        const Site site{*arena, cube};
        for (qv_cube::Room room = 0; room < qv_cube::room_count(size); ++room)
            for (const auto& across : qv_cube::neighbours(cube, room)) {
                const auto here = gate_ends(site, room, side_towards(site, room, across));
                for (const auto& back : qv_cube::neighbours(cube, across.room)) {
                    if (back.room != room) continue;
                    const auto there = gate_ends(site, across.room, side_towards(site, across.room, back));
                    expect_near((here.from + here.to) / 2, (there.from + there.to) / 2);
                }
            }
    }
}

TEST(Arena, AFloorPointHasItsCoordinatesAndItsRoom) {
    for (const int size : {2, 3, 10}) {
        const auto arena = bare_arena(size);
        const auto cube = scrambled(size);
        const Site site{*arena, cube};
        for (qv_cube::Room room = 0; room < qv_cube::room_count(size); ++room)
            for (const Vec2 at : {Vec2{10, 10}, Vec2{0.5f, 19}, Vec2{19.9f, 3}, Vec2{24, 10}, Vec2{22, 23}}) {
                const auto& ridge = arena->frames[room].ridge;
                if ((at.x > 20 && !ridge[0]) || (at.y > 20 && !ridge[1])) continue;
                const Vec3 point = floor_point(site, room, at);
                expect_near(room_coords(site, room, point), {at.x, at.y, 0});
                EXPECT_EQ(room_under(site, point), room);
            }
    }
}

TEST(Arena, AShotOverARidgeMeetsTheFenceButNotItsGate) {
    const auto arena = bare_arena(2);
    const qv_cube::Cube cube{.size = 2};
    const Site site{*arena, cube};
    // Along the tangent of the ridge, from the upper face to the x face.
    const float slope = 0.70710677f;
    const auto shoot = [&](float along, float height) {
        const float top = 20 + (8 + height) * slope;
        const Vec3 middle{top, along, top}, direction{slope, 0, -slope};
        return cast_ray(site, For::Shot, middle - direction * 3, direction, 6);
    };
    const auto low = shoot(3, 3.9f);
    ASSERT_TRUE(low);
    EXPECT_EQ(low->obstacle, Obstacle::Fence);
    expect_near(low->normal, {-slope, 0, slope});
    EXPECT_NEAR(low->distance, 2.75f, 1e-3f);
    EXPECT_FALSE(shoot(3, 4.1f));
    EXPECT_FALSE(shoot(10, 3.9f));
    EXPECT_FALSE(shoot(10, 4.1f));
}

TEST(Arena, ARayMeetsTheNearestThing) {
    std::vector<Layout> layouts(24);
    const auto room = room_at_home(2, qv_cube::Face::z_pos, {1, 1, 1});
    layouts[room].pieces.push_back(
        {config::PropKind::Crystal, {geom::Form::Box, 2, {15, 10, 1}, {1, 1, 1}, {}}, Material::Crystal, Cover::Full});
    const auto arena = bare_arena(2, layouts);
    qv_cube::Cube cube{.size = 2};
    const struct {
        Vec3 from, direction;
        std::optional<Obstacle> meets;
        float distance;
        Vec3 normal;
    } cases[] = {
        {{10, 10, 29}, {1, 0, 0}, Obstacle::Prop, 4, {-1, 0, 0}},
        {{10, 10, 31}, {1, 0, 0}, {}, 0, {}},
        {{10, 10, 29}, {0, 0, -1}, Obstacle::Floor, 1, {0, 0, 1}},
        {{10, 10, 29}, {0, 0, 1}, {}, 0, {}},
        {{10, 3, 29}, {-1, 0, 0}, Obstacle::SeamWall, 9.75f, {1, 0, 0}},
        {{10, 10, 29}, {-1, 0, 0}, {}, 0, {}},                              // through the gate
        {{0.2f, 11, 29}, {0, 1, 0}, Obstacle::SeamWall, 1.5f, {0, -1, 0}},  // the side of a gate
        {{0.1f, 5, 40}, {0, 0, -1}, Obstacle::SeamWall, 8, {0, 0, 1}},      // the top of a wall
        {{15.5f, 10.5f, 29}, {0, 0, 1}, Obstacle::Prop, 0, {1, 0, 0}},      // from inside
        {{10, 10, std::numeric_limits<float>::quiet_NaN()}, {1, 0, 0}, {}, 0, {}},
    };
    for (const auto& c : cases) {
        const auto hit = cast_ray({*arena, cube}, For::Shot, c.from, c.direction, 12);
        SCOPED_TRACE(&c - cases);
        ASSERT_EQ(hit.has_value(), c.meets.has_value());
        if (!hit) continue;
        EXPECT_EQ(hit->obstacle, *c.meets);
        EXPECT_NEAR(hit->distance, c.distance, 1e-3f);
        expect_near(hit->normal, c.normal);
    }
    const auto crystal = cast_ray({*arena, cube}, For::Shot, {10, 10, 29}, {1, 0, 0}, 12);
    EXPECT_EQ(crystal->material, Material::Crystal);
    EXPECT_EQ(crystal->room, room);

    // The crystal travels with its layer.
    const qv_cube::Move move{0, 2, 1};
    qv_cube::turn(cube, move);
    const auto turned = [&](Vec3 v) { return geom::turned(qv_cube::quarter_turn(move), v); };
    EXPECT_FALSE(cast_ray({*arena, cube}, For::Shot, {10, 10, 29}, {1, 0, 0}, 12));
    EXPECT_TRUE(cast_ray({*arena, cube}, For::Shot, turned({10, 10, 29}), turned({1, 0, 0}), 12));
}

TEST(Arena, NothingSeesOrShootsThroughTheVeilsOfATurningLayer) {
    const auto arena = bare_arena(3);
    const qv_cube::Cube cube{.size = 3};
    const auto crossings = [&](int layer) {
        std::vector<float> found;
        for (float x = -25; x < 25; x += 5) {
            const Site site{*arena, cube, map::veils_beside(3, 0, layer)};
            if (const auto hit = cast_ray(site, For::Shot, {x + 2, 0, 45}, {1, 0, 0}, 5))
                found.push_back(x + 2 + hit->distance);
            EXPECT_EQ(line_clear(site, For::Sight, {x + 2, 0, 45}, {x + 7, 0, 45}),
                      found.empty() || found.back() < x + 2);
        }
        return found;
    };
    EXPECT_EQ(crossings(1), (std::vector<float>{-10, 10}));
    EXPECT_EQ(crossings(0), (std::vector<float>{-10}));
    EXPECT_EQ(crossings(2), (std::vector<float>{10}));
}

TEST(Arena, ThePurposeOfARayDecidesWhatStopsIt) {
    const auto arena = bare_arena(2);
    const qv_cube::Cube cube{.size = 2};
    const Site site{*arena, cube};
    for (const LineRules& meets : line_rules_table) {
        const auto passes = [&](Vec3 from, Vec3 to) {
            const bool clear = line_clear(site, meets.purpose, from, to);
            EXPECT_EQ(clear,
                      !cast_ray(site, meets.purpose, from, (to - from) / distance(from, to), distance(from, to)));
            return clear;
        };
        const bool perceives = meets.purpose == For::Sight || meets.purpose == For::Sound;
        EXPECT_EQ(passes({5, 10, 27.6f}, {15, 10, 27.6f}), perceives || meets.purpose == For::Blast);
        EXPECT_FALSE(passes({5, 10, 27.4f}, {15, 10, 27.4f}));
        EXPECT_EQ(passes({5, 3, 33}, {-5, 3, 33}), meets.purpose != For::Step);  // over a wall
        EXPECT_FALSE(passes({5, 3, 29}, {-5, 3, 29}));
        EXPECT_FALSE(passes({29.6f, 17.5f, -16.2f}, {12.9f, 28.9f, -6.1f}));  // aslant, under an edge
    }
    EXPECT_TRUE(line_clear(site, For::Sight, {5, 10, 29}, {5, 10, 29}));
}

// A slow search that looks at points, with which the quick one must agree.
TEST(Arena, RaysAgreeWithPointsAlongThem) {
    for (const int size : {2, 3}) {
        const auto arena = cluttered_arena(size, 5);
        const auto cube = scrambled(size);
        const Site site{*arena, cube};
        auto stream = rng::Stream::from_seed(11, 0);
        const auto point = [&] {
            const auto room = qv_cube::Room(stream.below(static_cast<std::uint32_t>(arena->frames.size())));
            const Vec3 floor = floor_point(site, room, {stream.range(0, 27), stream.range(0, 27)});
            return floor + geom::up_at(arena->shape, floor) * stream.range(0.1f, 5);
        };
        const auto free = [&](Vec3 at) {
            const float height = geom::height_at(arena->shape, at);
            const auto near = nearest_obstacle(site, at, at, 0);
            const bool over_wall = near && near->obstacle != Obstacle::Prop && height > arena->walls.height;
            return height > 0 && (!near || over_wall);  // walls have a top for rays only
        };
        for (int i = 0; i < 3000; ++i) {
            const Vec3 from = point(), towards = point() - from;
            if (length(towards) < 0.1f || !free(from)) continue;
            const Vec3 direction = towards / length(towards);
            const auto hit = cast_ray(site, For::Shot, from, direction, 30);
            const float end = hit ? hit->distance : 30;
            for (float at = 0; at < end - 0.01f; at += 0.05f)
                ASSERT_TRUE(free(from + direction * at)) << i << " " << at;
            if (hit) {
                ASSERT_FALSE(free(from + direction * end - hit->normal * 0.002f)) << i;
                ASSERT_NEAR(length(hit->normal), 1, 1e-3f);
                ASSERT_LE(dot(hit->normal, direction), 1e-3f);
            }
        }
    }
}

}  // namespace qv_sim::arena
