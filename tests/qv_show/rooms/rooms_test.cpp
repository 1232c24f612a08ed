#include "qv_sim/worldgen/rooms.hpp"

#include <gtest/gtest.h>

#include "qv_show/haze.hpp"
#include "qv_show/rooms/afar/afar.hpp"
#include "qv_show/rooms/floor/drifts.hpp"
#include "qv_show/rooms/floor/floor.hpp"
#include "qv_show/rooms/floor/foot_shade.hpp"
#include "qv_show/rooms/floor/ground_pictures.hpp"
#include "qv_show/rooms/floor/plain_floor.hpp"
#include "qv_show/rooms/lamps/baked.hpp"
#include "qv_show/rooms/lamps/dimming.hpp"
#include "qv_show/rooms/lamps/lamps.hpp"
#include "qv_show/rooms/things/plain_parts.hpp"
#include "qv_show/rooms/things/plain_things.hpp"
#include "qv_show/rooms/things/stand.hpp"
#include "qv_show/rooms/things/wardrobe.hpp"
#include "qv_show/rooms/walls/walls.hpp"
#include "qv_show/rooms/zones/zones.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::rooms {

namespace {

// All rooms have this layout.
std::shared_ptr<const Arena> arena_with(int size, const qv_sim::arena::Layout& layout) {
    const auto config = qv_sim::config::shared();
    const auto count = static_cast<std::size_t>(qv_cube::room_count(size));
    return qv_sim::arena::make_arena(size, config->arena, {0.4f, 1.8f}, std::vector(count, layout),
                                     std::vector<std::shared_ptr<const qv_sim::nav::Grid>>(count));
}
std::shared_ptr<const Arena> bare_arena(int size) { return arena_with(size, {}); }

// The corners of a floor without the banks along its walls, which come last.
std::vector<Vec3> without_banks(Mesh floor, const Arena& arena, std::size_t room) {
    floor.positions.resize(floor.positions.size() - drifts(arena, qv_cube::Room(room)).positions.size());
    return floor.positions;
}

}  // namespace

TEST(Floors, LieOnTheSurfaceAndMeetOnTheRidges) {
    for (const int size : {2, 3}) {
        const auto arena = bare_arena(size);
        for (std::size_t room = 0; room < arena->frames.size(); ++room) {
            const auto& frame = arena->frames[room];
            float least = 1;
            for (const Vec3 point : without_banks(floor_mesh(*arena, qv_cube::Room(room)), *arena, room)) {
                EXPECT_NEAR(height_at(arena->shape, point), 0, 1e-3f);
                least = std::min(least, face_shares(arena->shape, point)[frame.normal_axis]);
            }
            const int ridges = frame.ridge[0] + frame.ridge[1];
            EXPECT_NEAR(least, 1.0f / static_cast<float>(1 + ridges), 1e-3f)
                << "its own half, or third, of the rounding";
            EXPECT_EQ(fading_floor(*arena, qv_cube::Room(room)).positions.empty(), ridges == 0);
        }
    }
}

TEST(Drifts, CreepUpSomeOfEachWallAndKeepAwayFromGatesAndPools) {
    const auto arena = bare_arena(3);
    std::size_t all = 0, bare = 0;
    for (std::size_t room = 0; room < arena->frames.size(); ++room) {
        const Mesh banks = drifts(*arena, qv_cube::Room(room));
        for (const WallPath& path : wall_paths(*arena, qv_cube::Room(room)))
            for (std::size_t i = 1; i < path.points.size(); ++i)
                for (const float share : {0.1f, 0.3f, 0.5f, 0.7f, 0.9f}) {
                    const Vec3 foot = path.points[i - 1].at + (path.points[i].at - path.points[i - 1].at) * share;
                    const auto near = [&](Vec3 point) { return distance(point, foot) < 0.5f; };
                    ++all;
                    bare += std::ranges::none_of(banks.positions, near);
                }
        for (const Vec3 point : banks.positions) {
            ASSERT_LT(height_at(arena->shape, point), 0.5f);
            for (const GateEnd& end : gate_ends(*arena, qv_cube::Room(room)))
                EXPECT_GT(distance(point, end.foot), 0.6f);
        }
        for (const Vec3 normal : banks.normals) EXPECT_NEAR(length(normal), 1, 1e-3f);
    }
    EXPECT_GT(bare * 5, all);
    EXPECT_LT(bare * 5, all * 4);
    const qv_sim::geom::Rect pool{{0, 0}, {20, 6}};
    qv_sim::arena::Layout layout;
    layout.zones.push_back({qv_sim::config::ZoneKind::Lava, pool});
    const auto flooded = arena_with(2, layout);
    for (const Vec3 point : drifts(*flooded, 0).positions) {
        const Vec3 at = to_room(flooded->frames[0], point);
        EXPECT_GT(gap(pool, Vec2{at.x, at.y}), 0);
    }
}

TEST(Dimming, AnEclipseComesAndGoesWithoutAJump) {
    Sim sim;
    sim.lit.add(0);
    sim.tick = 500;
    sim.laid->eclipses = {{.rooms = sim.lit, .end = 560}};
    Dimming dimming{.level = {1}, .dark_since = {{}}};
    const TapeFrame frame;
    const Eye eye;
    const Quality quality;
    const Scene scene{.sim = sim, .frame = frame, .eye = eye, .quality = quality, .seconds = 1 / 60.0f};
    float darkest = 1;
    for (; sim.tick < 800; ++sim.tick) {
        if (sim.tick == 600)
            sim.laid->eclipses = {{.rooms = sim.lit, .end = 700}};  // another, before all light is back
        const float level = level_of(scene, dimming, 0);
        EXPECT_LE(std::abs(level - dimming.level[0]), 0.07f) << sim.tick;
        dimming.level[0] = level;
        darkest = std::min(darkest, level);
    }
    EXPECT_EQ(darkest, 0);
    EXPECT_EQ(dimming.level[0], 1);
}

TEST(Dimming, ARoomThatFlickersFadesWithoutAJump) {
    Sim sim;
    sim.lit.add(0);
    const qv_sim::sim::Blackout blackout{.rooms = sim.lit, .announce = 100, .flicker = 310, .at = 610};
    sim.mode->plan.blackouts = sim.calendar->blackouts = {blackout};
    Dimming dimming{.level = {1}, .dark_since = {{}}};
    const TapeFrame frame;
    const Eye eye;
    const Quality quality;
    const Scene scene{.sim = sim, .frame = frame, .eye = eye, .quality = quality, .seconds = 1 / 60.0f};
    float darkest = 1;
    for (sim.tick = 300; sim.tick < 720; ++sim.tick) {
        if (sim.tick == blackout.at) {
            EXPECT_LT(darkest, 0.5f) << "it flickers before";
            sim.lit = {};
            sim.calendar->blackouts.clear();
        }
        const float level = level_of(scene, dimming, 0);
        if (sim.tick >= blackout.at) EXPECT_LE(std::abs(level - dimming.level[0]), 0.03f) << sim.tick;
        dimming.level[0] = level;
        darkest = std::min(darkest, level);
    }
    EXPECT_EQ(dimming.level[0], 0);
}

TEST(Walls, LeaveTheGatesOpen) {
    const auto arena = bare_arena(3);
    for (std::size_t room = 0; room < arena->frames.size(); ++room) {
        const WallMeshes walls = room_walls(*arena, qv_cube::Room(room));
        const auto& frame = arena->frames[room];
        const auto sides = qv_sim::map::room_walls(arena->shape, arena->config, frame);
        for (const Vec3 point : walls.metal.positions) {
            if (height_at(arena->shape, point) < 0.1f) continue;  // thresholds
            const Vec3 at = to_room(frame, point);
            for (std::size_t side = 0; side < 2; ++side) {  // the seams that every room has
                const float along = at[1 - side];
                const bool in_gate =
                    at[side] < 0.3f && along > sides[side].gate_from + 0.01f && along < sides[side].gate_to - 0.01f;
                EXPECT_FALSE(in_gate) << at.x << " " << at.y;
            }
        }
    }
}

TEST(Cuts, ShowTheBacksOfTheWallsOnThem) {
    const auto arena = bare_arena(3);
    const float offset = -arena->shape.room_size / 2;
    for (std::size_t axis = 0; axis < 3; ++axis)
        for (const float way : {-1.0f, 1.0f}) {
            float highest = 0;
            for (const Vec3 point : cut_face(*arena, axis, offset, way).metal.positions) {
                EXPECT_NEAR(point[axis], offset - way * 0.02f, 1e-3f) << "on the side that it closes";
                highest = std::max(highest, height_at(arena->shape, point));
            }
            EXPECT_NEAR(highest, arena->config.wall_height, 1e-2f);
        }
}

TEST(Grounds, TileAndKeepToGentleColours) {
    for (std::size_t number = 0; number < ground_count; ++number) {
        const GroundTextures ground = paint_ground(number, 64);
        EXPECT_EQ(ground.colours.mip_levels, 7u);
        EXPECT_EQ(ground.colours.pixels.size(), ground.normals.pixels.size());
        for (std::size_t c = 0; c < 3; ++c) {
            EXPECT_GT(ground.average[c], 0.002f) << number;
            EXPECT_LT(ground.average[c], 0.5f) << number;
        }
    }
}

// In room 0.
bool covers(const Arena& arena, const Mesh& mesh, Vec2 at) {
    for (std::size_t i = 0; i < mesh.indices.size(); i += 3) {
        int left = 0;
        for (std::size_t k = 0; k < 3; ++k) {
            const Vec3 a = to_room(arena.frames[0], mesh.positions[mesh.indices[i + k]]);
            const Vec3 b = to_room(arena.frames[0], mesh.positions[mesh.indices[i + (k + 1) % 3]]);
            left += (b.x - a.x) * (at.y - a.y) > (b.y - a.y) * (at.x - a.x);
        }
        if (left % 3 == 0) return true;
    }
    return false;
}

// Where round pools meet, no wedge of dry ground is left between them; where there is no lava, none is shown.
TEST(Pools, FlowTogether) {
    qv_sim::arena::Layout layout;
    for (const float u : {6.0f, 9.0f})
        layout.zones.push_back({qv_sim::config::ZoneKind::Lava, qv_sim::geom::Disc{{u, 8}, 2}});
    const auto arena = arena_with(2, layout);
    const ZoneMeshes pools = zone_meshes(*arena, 0, qv_sim::config::ZoneKind::Lava);
    const float crossing = 8 + std::sqrt(4 - 1.5f * 1.5f);
    EXPECT_TRUE(covers(*arena, pools.cap, {7.5f, 8}));
    EXPECT_TRUE(covers(*arena, pools.cap, {7.5f, crossing - 0.3f}));
    EXPECT_TRUE(covers(*arena, pools.rim, {7.5f, crossing + 0.1f}));
    for (const Vec2 dry : {Vec2{7.5f, 10}, Vec2{3.8f, 8}, Vec2{6, 10.1f}}) {
        EXPECT_FALSE(covers(*arena, pools.cap, dry));
        EXPECT_FALSE(covers(*arena, pools.rim, dry));
    }
}

TEST(Pools, FloodWhatIsTooSmallForAnIsland) {
    using qv_sim::geom::Disc;
    const auto middle_is_wet = [](float apart) {
        qv_sim::arena::Layout layout;
        for (const Vec2 way : {Vec2{1, 0}, {-1, 0}, {0, 1}, {0, -1}})
            layout.zones.push_back({ZoneKind::Lava, Disc{Vec2{10, 10} + way * apart, 0.88f * apart}});
        const auto arena = arena_with(2, layout);
        return covers(*arena, zone_meshes(*arena, 0, ZoneKind::Lava).cap, {10, 10});
    };
    EXPECT_TRUE(middle_is_wet(2.4f));
    EXPECT_FALSE(middle_is_wet(5.5f));
}

// Each lights up by itself, and where two cross, the ground belongs to the first.
TEST(Tracks, EndAtTheOneThatTheyCross) {
    using qv_sim::geom::Rect;
    qv_sim::arena::Layout layout;
    layout.zones = {{ZoneKind::Track, Rect{{5, 8}, {15, 10}}}, {ZoneKind::Track, Rect{{9, 5}, {11, 15}}}};
    const auto arena = arena_with(2, layout);
    const Mesh first = zone_meshes(*arena, 0, ZoneKind::Track, 0).cap,
               other = zone_meshes(*arena, 0, ZoneKind::Track, 1).cap;
    EXPECT_TRUE(covers(*arena, first, {9.7f, 9.1f}));
    EXPECT_FALSE(covers(*arena, other, {9.7f, 9.1f}));
    for (const Vec2 at : {Vec2{9.7f, 7.9f}, Vec2{9.7f, 10.1f}}) EXPECT_TRUE(covers(*arena, other, at));
}

TEST(Ornaments, LieInWaterButNeitherOnLavaNorInAGateNorInAThing) {
    using qv_sim::geom::Disc;
    qv_sim::arena::Layout layout;
    layout.zones = {{ZoneKind::Lava, Disc{{5, 5}, 2}}, {ZoneKind::Water, Disc{{15, 5}, 2}}};
    layout.pieces = {{.solid = {.center = {5, 15, 1}, .half = {1, 1, 1}}}};
    for (const Vec2 at : {Vec2{5, 5}, {15, 5}, {10, 15}, {0, 10}, {5.9f, 15}})
        layout.decorations.push_back({.prop = qv_sim::config::PropKind::Ember, .at = at, .size = 0.5f});
    const auto left = ornaments(*arena_with(2, layout), 0);
    ASSERT_EQ(left.size(), 2u);
    EXPECT_EQ(left[0].at, Vec2(15, 5));
    EXPECT_EQ(left[1].at, Vec2(10, 15));
}

TEST(Ornaments, StandAsSimpleBodiesWhereTheyHaveNoModel) {
    using qv_sim::config::PropKind;
    qv_sim::arena::Layout layout{.biome = qv_sim::config::Biome::QuantumField};
    layout.decorations = {{.prop = PropKind::BarrierEmitter, .at = {5, 5}},
                          {.prop = PropKind::PointCloud, .at = {10, 10}}};
    const auto arena = arena_with(2, layout);
    engine::asset::Library library("assets");
    library.blocking = true;
    Wardrobe wardrobe(library, *arena, false);
    library.deliver();
    const auto dressed = wardrobe.dress(*arena, 0, {.details = 42});
    EXPECT_EQ(dressed.things, 1u);
    ASSERT_EQ(dressed.bare_ornaments.size(), 1u);
    EXPECT_FALSE(plain_ornaments(*arena, 0, dressed.bare_ornaments).solid.positions.empty());
}

TEST(Grass, GrowsBesideWhatStands) {
    using qv_sim::config::PropKind;
    qv_sim::arena::Layout layout;
    layout.zones.push_back({qv_sim::config::ZoneKind::Grass, qv_sim::geom::Disc{{10, 10}, 4}});
    const std::size_t everywhere =
        zone_meshes(*arena_with(2, layout), 0, qv_sim::config::ZoneKind::Grass).dressing.positions.size();
    layout.pieces = {
        {.prop = PropKind::FallenLog, .solid = {qv_sim::geom::Form::Cylinder, 0, {9, 9, 0.5f}, {2, 0.5f, 0.5f}}},
        {.prop = PropKind::TreeTrunk, .solid = {qv_sim::geom::Form::Cylinder, 2, {11, 12, 3}, {0.8f, 0.8f, 3}}}};
    const auto arena = arena_with(2, layout);
    const Mesh blades = zone_meshes(*arena, 0, qv_sim::config::ZoneKind::Grass).dressing;
    EXPECT_GT(blades.positions.size() * 10, everywhere * 6);
    for (const Vec3 point : blades.positions)
        for (const auto& piece : layout.pieces)
            ASSERT_GT(nearest(piece.solid, to_room(arena->frames[0], point)).distance, roots_of(piece));
}

TEST(FootShade, LiesAroundWhatStandsButNotOnPools) {
    qv_sim::arena::Layout layout;
    layout.zones.push_back({qv_sim::config::ZoneKind::Water, qv_sim::geom::Disc{{10, 6}, 2}});
    const auto darkness = [&](Vec2 at) {
        const auto arena = arena_with(2, layout);
        const Mesh shade = foot_shade(*arena, 0);
        float dark = 0;
        for (std::size_t i = 0; i < shade.positions.size(); ++i) {
            const Vec3 corner = to_room(arena->frames[0], shade.positions[i]);
            if (length(Vec2{corner.x, corner.y} - at) < 0.01f) dark = std::max(dark, shade.colours[i].w);
        }
        return dark;
    };
    EXPECT_EQ(darkness({10, 10}), 0) << "an empty room";
    layout.pieces = {{.solid = {.center = {10, 10, 1}, .half = {1, 1, 1}}}};
    const float foot = darkness({10, 11}), near = darkness({10, 11 + 1 / 3.0f});
    EXPECT_GT(foot, 0.7f);
    EXPECT_GT(foot, 1.5f * near);
    EXPECT_GT(near, 0);
    EXPECT_EQ(darkness({10, 12}), 0);
    layout.pieces.push_back({.solid = {.center = {10, 12 + 2 / 3.0f, 1}, .half = {1, 1, 1}}});
    EXPECT_NEAR(darkness({10, 11 + 1 / 3.0f}), near, 1e-4f) << "halfway between two";
    layout.pieces = {{.solid = {.center = {10, 10, 5}, .half = {1, 1, 1}}},
                     {.solid = {.center = {10, 6, 1}, .half = {1, 1, 1}}}};
    EXPECT_EQ(darkness({10, 10}), 0) << "below something high up";
    EXPECT_EQ(darkness({10, 7}), 0) << "in a pool";
}

// Players bump into what they see: the bodies of plain things fill their forms and don't stick out of them by much.
TEST(PlainThings, LookLikeTheirCollisionShapes) {
    for (std::size_t kind = 0; kind < qv_sim::config::prop_kind_count; ++kind) {
        const auto thing = static_cast<qv_sim::config::PropKind>(kind);
        ASSERT_FALSE(plain_parts(thing).empty()) << qv_base::name_of(thing);
        qv_sim::arena::Layout layout;
        qv_sim::geom::Solid solid;
        solid.half = {2, 0.6f, 1};
        solid.center = {10, 10, 1};
        layout.pieces.push_back({.prop = thing, .solid = solid});
        const auto arena = arena_with(2, layout);
        const PlainThings built = plain_things(*arena, 0);
        engine::asset::Bounds bounds;
        for (const Mesh* mesh : {&built.solid, &built.glowing})
            for (const Vec3 point : mesh->positions) {
                const Vec3 at = to_room(arena->frames[0], point);
                if (at.z < 1.1f) bounds.include(at);  // higher up, a crown may hang
            }
        const Vec3 low = bounds.low - Vec3{8, 9.4f, 0}, high = bounds.high - Vec3{12, 10.6f, 0};
        const PlainPart& body = plain_parts(thing).front();
        if (body.shape > PlainPart::Shape::crystal || body.size.x < 0.5f) continue;  // only for show
        for (const float off : {low.x, low.y, high.x, high.y})
            EXPECT_LT(std::abs(off), 0.5f) << qv_base::name_of(thing);
    }
}

TEST(PlainThings, HaveASeparateCrownUnlessTheyAreLow) {
    for (const float half : {0.75f, 3.0f}) {  // of a stem's height
        qv_sim::arena::Layout layout;
        qv_sim::geom::Solid solid;
        solid.form = qv_sim::geom::Form::Cylinder;
        solid.axis = 2;
        solid.half = {1, 1, half};
        solid.center = {10, 10, half};
        layout.pieces.push_back({.prop = qv_sim::config::PropKind::MushroomStem, .solid = solid});
        const auto arena = arena_with(2, layout);
        const auto width = [](const Mesh& mesh) {
            engine::asset::Bounds bounds;
            for (const Vec3 point : mesh.positions) bounds.include(point);
            const Vec3 size = bounds.half_size();
            return std::min({std::max(size.x, size.y), std::max(size.y, size.z), std::max(size.z, size.x)});
        };
        EXPECT_LT(width(plain_body(*arena, 0, 0).solid), 1.1f);
        const float crown = plain_crown_size(*arena, 0, 0);
        ASSERT_EQ(crown > 0, half > 1);
        if (crown > 0) EXPECT_NEAR(width(plain_crown(*arena, 0, 0)), crown, 0.3f);
    }
}

TEST(Stands, ShowTheirFrontsToTheRoomAndKeepersLookAtTheirAltar) {
    using qv_sim::config::PropKind;
    qv_sim::geom::Solid post, box;
    post.form = qv_sim::geom::Form::Cylinder;
    post.axis = 2;
    post.half = {0.6f, 0.6f, 1};
    post.center = {5, 4, 1};
    box.half = {1, 0.5f, 1};
    box.center = {5, 2, 1};
    qv_sim::geom::Solid far = box;
    far.center = {15, 18, 1};
    qv_sim::arena::Layout layout;
    layout.pieces = {{.prop = PropKind::HoodedStatue, .solid = post},
                     {.prop = PropKind::StarAltar, .solid = box},
                     {.prop = PropKind::ControlConsole, .solid = box},
                     {.prop = PropKind::ControlConsole, .solid = far}};
    const auto arena = arena_with(2, layout);
    for (qv_cube::Room room = 0; room < 24; ++room) {
        const auto front = [&](std::size_t piece) {
            const auto place = stand_of(*arena, room, piece).place;
            return to_room(arena->frames[room], place.translation + rotate(place.rotation, {0, 0, 1})) -
                   to_room(arena->frames[room], place.translation);
        };
        EXPECT_NEAR(front(0).y, -1, 1e-3f);
        EXPECT_NEAR(front(2).y, 1, 1e-3f);
        EXPECT_NEAR(front(3).y, -1, 1e-3f);
    }
}

TEST(PlainThings, LeaveOutWhatStandsWithinABall) {
    using qv_sim::geom::Form;
    qv_sim::arena::Layout layout;
    layout.pieces = {{.solid = {.form = Form::Ball, .center = {10, 10, 1}, .half = {1.5f, 1.5f, 1.5f}}},
                     {.solid = {.form = Form::Cylinder, .center = {10.4f, 10, 1}, .half = {1.1f, 1.1f, 1}}},
                     {.solid = {.form = Form::Cylinder, .center = {10.4f, 10, 2}, .half = {1.1f, 1.1f, 2}}},
                     {.solid = {.form = Form::Cylinder, .center = {12, 10, 1}, .half = {1.1f, 1.1f, 1}}}};
    for (const std::size_t piece : {0u, 1u, 2u, 3u}) EXPECT_EQ(is_hidden(layout, piece), piece == 1) << piece;
}

TEST(Stands, WallsOfALabyrinthMeetInOneCorner) {
    using qv_sim::config::PropKind;
    qv_sim::arena::Layout layout;
    layout.pieces = {{.prop = PropKind::MazeWall, .solid = {.center = {8, 10, 1.4f}, .half = {2.5f, 0.5f, 1.4f}}},
                     {.prop = PropKind::MazeWall, .solid = {.center = {10, 12, 1.5f}, .half = {0.5f, 2.5f, 1.5f}}}};
    const auto arena = arena_with(2, layout);
    const Stand corner = stand_of(*arena, 0, 0), ends = stand_of(*arena, 0, 1);
    EXPECT_NEAR(ends.size.y, corner.size.y, 0.02f);
    EXPECT_NEAR(ends.size.x, 4.1f, 0.01f);
    EXPECT_GT(corner.size.x, 5);
}

// Whatever shots bounce off shines by itself, as crystals do; a crystal that stops them does not.
TEST(PlainThings, ShowWhatShotsBounceOff) {
    using qv_sim::config::PropKind;
    for (const PropKind thing : {PropKind::Crystal, PropKind::Mesa})
        for (const bool mirrors : {true, false}) {
            qv_sim::arena::Layout layout;
            qv_sim::geom::Solid solid;
            solid.half = {1, 1, 1};
            solid.center = {10, 10, 1};
            layout.pieces.push_back(
                {.prop = thing,
                 .solid = solid,
                 .material = mirrors ? qv_sim::arena::Material::Crystal : qv_sim::arena::Material::Plain});
            EXPECT_EQ(!plain_things(*arena_with(2, layout), 0).glowing.positions.empty(), mirrors)
                << qv_base::name_of(thing);
        }
}

TEST(PlainFloors, LieWhereFightersWalk) {
    const auto arena = bare_arena(3);
    for (std::size_t room = 0; room < arena->frames.size(); room += 5)
        for (const Vec3 point : without_banks(plain_floor(*arena, qv_cube::Room(room)), *arena, room))
            ASSERT_NEAR(height_at(arena->shape, point), 0, 1e-3f);
}

TEST(Rooms, KeepTheLightAndTheShadowsThatNeverMove) {
    const float middle = bare_arena(2)->shape.room_size / 2;
    qv_sim::arena::Layout layout;
    qv_sim::arena::Piece tower;
    tower.solid.center = {middle - 5, middle, 3};
    tower.solid.half = {0.5f, 1.5f, 3};
    layout.pieces.push_back(tower);
    const auto with = arena_with(2, layout), without = bare_arena(2);
    const auto& frame = with->frames[0];
    const Vec3 up = engine::normalized(to_block(frame, Vec3{1, 1, 1}) - to_block(frame, Vec3{1, 1, 0}));
    const auto light_at = [&](const auto& arena, float u, float height = 0) {
        Mesh spot;
        spot.positions.push_back(to_block(frame, Vec3{u, middle, height}));
        spot.normals.push_back(up);
        return baked(*arena, 0, spot, true).colours[0].y;
    };
    const float behind = light_at(with, middle - 6);
    EXPECT_GT(light_at(with, middle + 4), 0.8f) << "under the lamp";
    EXPECT_LT(behind, 0.75f * light_at(without, middle - 6)) << "behind the tower";
    EXPECT_GT(behind, 0.2f) << "shadows are not black";
    EXPECT_GT(light_at(with, middle - 5, 5.7f), 1.5f * behind) << "a dent in the top of the tower";
    EXPECT_GT(light_at(without, middle + 4, lamp_height + 1), 0.8f) << "a crown above the lamps";
}

TEST(Rooms, KeepTheirShapeButFewCornersWhenSeenFromAfar) {
    qv_sim::arena::Layout layout;
    qv_sim::arena::Piece tower;
    tower.solid.center = {10, 10, 4};
    tower.solid.half = {2, 2, 4};
    layout.pieces.push_back(tower);
    layout.zones.push_back({.kind = qv_sim::config::ZoneKind::Water, .shape = qv_sim::geom::Disc{{4, 4}, 2}});
    for (const int size : {2, 10}) {
        const auto arena = arena_with(size, layout);
        const Mesh sketch = room_from_afar(*arena, 0, nullptr);
        const WallMeshes walls = room_walls(*arena, 0);
        EXPECT_LT(sketch.indices.size() * 5, walls.metal.indices.size() + plain_floor(*arena, 0).indices.size());
        engine::asset::Bounds seen, whole;
        float top = 0;
        for (const Vec3 point : sketch.positions) {
            const Vec3 at = to_room(arena->frames[0], point);
            seen.include(at);
            if (std::abs(at.x - 10) < 3 && std::abs(at.y - 10) < 3) top = std::max(top, at.z);
        }
        for (const Vec3 point : walls.metal.positions) whole.include(to_room(arena->frames[0], point));
        EXPECT_NEAR(top, 8, 0.5f) << "the tower";
        EXPECT_NEAR(seen.low.x, whole.low.x, 0.3f);
        EXPECT_NEAR(seen.high.y, whole.high.y, 0.3f);
    }
}

TEST(Lamps, HangOverTheirRoomAndBesideItsGates) {
    const auto arena = bare_arena(3);
    for (std::size_t room = 0; room < arena->frames.size(); ++room) {
        std::size_t at_gates = 0;
        for (const HungLamp& lamp : lamps_of(*arena, qv_cube::Room(room))) {
            const Vec3 at = lamp.light.position;
            EXPECT_GT(height_at(arena->shape, at), 3) << "nobody bumps into it";
            const float to_floor = height_at(arena->shape, at + lamp.light.direction * lamp.light.range);
            EXPECT_LT(to_floor, 0) << "its light ends on the floor";
            at_gates += lamp.fitting == Fitting::gate;
        }
        EXPECT_EQ(at_gates, 8u) << "two for each of the four ways out";
    }
    qv_sim::arena::Layout closed;
    closed.pieces.push_back(
        {qv_sim::config::PropKind::Wall, {qv_sim::geom::Form::Box, 2, {0, 10, 3}, {0.5f, 10, 3}, {}}});
    EXPECT_EQ(lamps_of(*arena_with(3, closed), 0).size() + 2, lamps_of(*arena, 0).size()) << "none in a closed wall";
}

TEST(Haze, HidesWhatIsFarAwayInsideTheCube) {
    Quality quality;
    Eye eye;
    EXPECT_FALSE(haze_of(quality, eye)) << "only for those who want it";
    quality.fog = true;
    const auto haze = haze_of(quality, eye);
    EXPECT_FLOAT_EQ(haze_visibility(haze, eye, {28, 0, 0}), 1);
    EXPECT_FLOAT_EQ(haze_visibility(haze, eye, {31.5f, 0, 0}), 0.5f);
    EXPECT_FLOAT_EQ(haze_visibility(haze, eye, {0, 36, 0}), 0);
    eye.outside = 0.1f;
    EXPECT_FALSE(haze_of(quality, eye));
}

TEST(Lamps, BurnLowNearAGuardian) {
    EXPECT_FLOAT_EQ(lamp_near_guardian(10.5f, 1), 0.3f);
    EXPECT_FLOAT_EQ(lamp_near_guardian(16.25f, 1), 0.65f);
    EXPECT_FLOAT_EQ(lamp_near_guardian(22, 1), 1);
    EXPECT_FLOAT_EQ(lamp_near_guardian(5, 0.5f), 0.65f) << "while it comes out";
}

}  // namespace qv_show::rooms
