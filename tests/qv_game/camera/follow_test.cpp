#include "qv_game/camera/follow.hpp"

#include <gtest/gtest.h>

#include "qv_game/battle/battle.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_game {
namespace {

struct FollowTest : testing::Test {
    std::unique_ptr<Battle> battle = [] {
        qv_film::Scenario scenario;
        scenario.seed = 7;
        scenario.bots = qv_ai::bot::Pilot::Idle;
        scenario.play_to = 310;
        return std::move(*begin_battle(scenario, qv_match::RuleSet::shared()));
    }();
    FollowWish wish{.viewed = battle->player, .view = battle->intent.view, .aspect = 1.5f, .eased = false};

    Eye eye() {
        FollowCamera fresh;
        return follow(fresh, *battle->sim(), battle->shown, wish);
    }
    bool shows(const Eye& seen, float height) const {
        const Body& body = battle->shown.fighters[battle->player];
        const Vec3 part =
            engine::rotate(engine::inverse(seen.place.rotation), body.feet + body.up * height - seen.place.translation);
        const float tall = std::tan(seen.angle / 2) * -part.z;
        return std::abs(part.y) < tall && std::abs(part.x) < tall * wish.aspect;
    }
};

TEST_F(FollowTest, FromOutsideTheWholeCubeIsInThePicture) {
    const float half = battle->shown.shape.flat_half;
    for (const float aspect : {0.5f, 2.0f})
        for (const CameraMode mode : {CameraMode::orbit, CameraMode::overview}) {
            wish.aspect = aspect;
            wish.fixed = mode;
            const Eye seen = eye();
            EXPECT_EQ(seen.mode, mode);
            EXPECT_EQ(seen.outside, 1);
            const float tall = std::tan(seen.angle / 2);
            for (int corner = 0; corner < 8; ++corner) {
                const Vec3 point{corner & 1 ? half : -half, corner & 2 ? half : -half, corner & 4 ? half : -half};
                const Vec3 at = engine::rotate(engine::inverse(seen.place.rotation), point - seen.place.translation);
                ASSERT_LT(at.z, 0);
                EXPECT_LT(std::abs(at.y / -at.z), tall);
                EXPECT_LT(std::abs(at.x / -at.z), tall * aspect);
            }
        }
}

TEST_F(FollowTest, TheOverviewShowsThePlayersFaceEvenWhileItTurns) {
    wish.fixed = CameraMode::overview;
    TapeFrame& frame = battle->shown;
    const auto face = qv_sim::geom::spot_under(frame.shape, frame.fighters[wish.viewed].feet).face;
    const std::uint8_t axis = qv_cube::axis_of(face);
    const float side = static_cast<float>(qv_cube::sign(qv_cube::side_of(face)));
    const float half = frame.shape.flat_half;
    for (const float done : {0.1f, 0.5f, 0.8f}) {
        frame.turning = {.move = {.axis = axis, .layer = static_cast<std::uint8_t>(side > 0 ? 1 : 0)}, .done = done};
        const Eye seen = eye();
        for (int corner = 0; corner < 4; ++corner) {
            Vec3 point;
            point[axis] = side * (half + frame.shape.edge_radius);
            point[(axis + 1) % 3] = corner & 1 ? half : -half;
            point[(axis + 2) % 3] = corner & 2 ? half : -half;
            const Vec3 at =
                engine::rotate(engine::inverse(seen.place.rotation), in_picture(frame, point) - seen.place.translation);
            EXPECT_LT(std::abs(at.y / -at.z), std::tan(seen.angle / 2)) << done;
        }
    }
}

TEST_F(FollowTest, AWallBehindTheFighterStopsTheCamera) {
    Sim sim = *battle->sim();
    const Vec3 eyes = qv_sim::game::eyes(sim, sim.fighters[battle->player]);
    float most = 0;
    // Wherever the player looks, nothing is between the camera and the fighter.
    for (int angle = 0; angle < 360; angle += 10) {
        const auto frame = qv_sim::geom::frame_basis(battle->shown.fighters[battle->player].up, {0.3f, 0.5f, 0.7f});
        wish.view = frame.forward * std::cos(engine::radians(static_cast<float>(angle))) +
                    frame.side * std::sin(engine::radians(static_cast<float>(angle)));
        const Vec3 camera = eye().place.translation;
        EXPECT_FALSE(sweep_sphere(qv_sim::sim::site(sim), eyes, camera, 0.15f)) << angle;
        FollowWish cut = wish;  // from another fighter
        cut.eased = true;
        FollowCamera other;
        EXPECT_EQ(follow(other, sim, battle->shown, cut).place.translation, camera) << angle;
        most = std::max(most, distance(eyes, camera));
    }
    EXPECT_NEAR(most, 4.2f, 0.1f);
}

// Wherever the player stands and looks, even with walls all round, the wall right in front of the camera fills less
// than a third of the picture, and the fighter's head is in it.
TEST_F(FollowTest, NoWallFillsThePicture) {
    const Sim& sim = *battle->sim();
    Body& body = battle->shown.fighters[battle->player];
    const auto site = qv_sim::sim::site(sim);
    int pictures = 0, filled = 0, without_him = 0;
    const auto look = [&](int turn) {
        const auto frame = qv_sim::geom::frame_basis(body.up, {0.3f, 0.5f, 0.7f});
        const float angle = engine::radians(90.0f * static_cast<float>(turn));
        wish.view = frame.forward * std::cos(angle) + frame.side * std::sin(angle);
        const Eye seen = eye();
        ASSERT_EQ(seen.near, 0) << "the camera never moves to his eyes";
        int near = 0;
        for (int column = 0; column < 8; ++column)
            for (int row = 0; row < 4; ++row) {
                const Vec3 way{0.15f * static_cast<float>(2 * column - 7), 0.15f * static_cast<float>(2 * row - 3), -1};
                const Vec3 ray = engine::normalized(engine::rotate(seen.place.rotation, way));
                const auto hit = cast_ray(site, qv_sim::arena::For::Sight, seen.place.translation, ray, 1.7f);
                near += hit && hit->obstacle != qv_sim::arena::Obstacle::Prop;
            }
        ++pictures;
        filled += near > 9;
        without_him += !shows(seen, 1.6f);
    };
    for (Room room = 0; room < 24; ++room)
        for (int place = 0; place < 64; ++place) {
            const auto at = [](int step) { return 3 + 2 * static_cast<float>(step); };
            body.feet = floor_point(site, room, {at(place % 8), at(place / 8)});
            body.up = qv_sim::geom::up_at(battle->shown.shape, body.feet);
            if (can_stand(site, body.feet, sim.arena->fighter))
                for (int turn = 0; turn < 4; ++turn) look(turn);
        }
    ASSERT_GT(pictures, 3000);
    EXPECT_LT(filled, pictures / 200);
    EXPECT_LT(without_him, pictures / 15);
}

// At two full turns a second, near the walls of all rooms, even on a machine that draws only a few frames.
TEST_F(FollowTest, FastTurnsNeverShowTheNextRoomThroughAWall) {
    const Sim& sim = *battle->sim();
    Body& body = battle->shown.fighters[battle->player];
    const auto site = qv_sim::sim::site(sim);
    wish.eased = true;
    for (const float frames : {60.0f, 6.0f}) {  // per second
        wish.seconds = 1 / frames;
        int pictures = 0, through = 0;
        for (Room room = 0; room < 24; ++room)
            for (const Vec2 at : {Vec2{1, 1}, Vec2{2, 2}, Vec2{2, 6}, Vec2{2, 14}, Vec2{2, 18}}) {
                body.feet = floor_point(site, room, at);
                body.up = qv_sim::geom::up_at(battle->shown.shape, body.feet);
                if (!can_stand(site, body.feet, sim.arena->fighter)) continue;
                const auto frame = qv_sim::geom::frame_basis(body.up, {0.3f, 0.5f, 0.7f});
                FollowCamera kept;
                for (float angle = 0; angle < 30 * 720 / frames; angle += 720 / frames) {
                    wish.view = frame.forward * std::cos(engine::radians(angle)) +
                                frame.side * std::sin(engine::radians(angle));
                    const Vec3 camera = follow(kept, sim, battle->shown, wish).place.translation;
                    const auto hit = sweep_sphere(site, body.feet + body.up * 1.6f, camera, 0.02f);
                    ++pictures;
                    through += hit && hit->obstacle != qv_sim::arena::Obstacle::Prop;
                }
            }
        ASSERT_GT(pictures, 1000);
        EXPECT_LT(through, pictures / 500) << frames;
    }
}

// At one full turn a second, beside the things of all rooms.
TEST_F(FollowTest, AFullTurnKeepsTheFighterInSightAndTheCameraEntersNothing) {
    const Sim& sim = *battle->sim();
    Body& body = battle->shown.fighters[battle->player];
    const auto site = qv_sim::sim::site(sim);
    wish.eased = true;
    wish.seconds = 1 / 60.0f;
    int pictures = 0, without_him = 0, inside = 0, leaps = 0;
    for (Room room = 0; room < 24; ++room)
        for (int place = 0; place < 16; ++place) {
            const auto at = [](int step) { return 4 + 4 * static_cast<float>(step); };
            body.feet = floor_point(site, room, {at(place % 4), at(place / 4)});
            body.up = qv_sim::geom::up_at(battle->shown.shape, body.feet);
            if (!can_stand(site, body.feet, sim.arena->fighter)) continue;
            const auto frame = qv_sim::geom::frame_basis(body.up, {0.3f, 0.5f, 0.7f});
            FollowCamera kept;
            std::optional<Vec3> last;
            for (float angle = 0; angle < 360; angle += 6) {
                wish.view =
                    frame.forward * std::cos(engine::radians(angle)) + frame.side * std::sin(engine::radians(angle));
                const Eye seen = follow(kept, sim, battle->shown, wish);
                const auto hidden = [&](float high) {
                    return sweep_sphere(site, body.feet + body.up * high, seen.place.translation, 0.02f);
                };
                ++pictures;
                inside += sweep_sphere(site, seen.place.translation, seen.place.translation, 0.03f).has_value();
                without_him += hidden(1.2f) && hidden(1.65f);
                const Vec3 now =
                    engine::rotate(engine::inverse(seen.place.rotation), seen.place.translation - body.feet);
                leaps += last && angle > 60 && distance(now, *last) > 0.5f;
                last = now;
            }
        }
    ASSERT_GT(pictures, 10000);
    EXPECT_LT(without_him, pictures / 200);
    EXPECT_EQ(inside, 0);
    EXPECT_LT(leaps, pictures / 100);
}

// A run through all rooms leads past many pillars and gates. The camera can't foresee how it starts.
TEST_F(FollowTest, TheCameraGlidesPastWhatComesBetween) {
    const Sim& sim = *battle->sim();
    Body& body = battle->shown.fighters[battle->player];
    const auto site = qv_sim::sim::site(sim);
    wish.eased = true;
    wish.seconds = 1 / 60.0f;
    constexpr std::size_t settling_frames = 15;
    int pictures = 0, inside = 0, leaps = 0, without_him = 0;
    int rushes = 0;  // a metre nearer or farther within 0.15 s
    int lunges = 0;  // a fifth nearer within one picture
    const auto run = [&](Room room, float row, bool looks_aside) {
        FollowCamera kept;
        std::optional<Vec3> last;
        std::vector<float> away;
        for (float way = 1; way < 19; way += 0.1f) {
            body.feet = floor_point(site, room, {way, row});
            body.up = qv_sim::geom::up_at(battle->shown.shape, body.feet);
            if (!can_stand(site, body.feet, sim.arena->fighter)) {
                last.reset();
                kept = {};
                away.clear();
                continue;
            }
            const Vec2 ahead = looks_aside ? Vec2{way, row + 1} : Vec2{way + 1, row};
            wish.view = engine::normalized(floor_point(site, room, ahead) - body.feet);
            const Eye seen = follow(kept, sim, battle->shown, wish);
            const Vec3 camera = seen.place.translation, now = camera - body.feet;
            ++pictures;
            without_him += !shows(seen, 1.6f);
            inside += sweep_sphere(site, camera, camera, 0.03f).has_value();
            leaps += away.size() > settling_frames && distance(now, *last) > 0.4f;
            last = now;
            lunges += away.size() > settling_frames && length(now) < 0.8f * away.back();
            away.push_back(length(now));
            rushes += away.size() > settling_frames + 9 && std::abs(away.back() - away[away.size() - 10]) > 1;
        }
    };
    for (Room room = 0; room < 24; ++room)
        for (float row = 2; row < 19; ++row)
            for (const bool looks_aside : {false, true}) run(room, row, looks_aside);
    EXPECT_EQ(inside, 0);
    EXPECT_LT(leaps, pictures / 1000);
    EXPECT_LT(rushes, pictures / 1000);
    EXPECT_EQ(lunges, 0);
    EXPECT_LT(without_him, pictures / 10);
}

// A bot turns by 12 degrees within two ticks, then not at all for four.
TEST_F(FollowTest, AWatchedBotTurnsSteadily) {
    wish.watched = wish.eased = true;
    wish.seconds = 1 / 60.0f;
    const auto frame = qv_sim::geom::frame_basis(battle->shown.fighters[wish.viewed].up, {0.3f, 0.5f, 0.7f});
    FollowCamera kept;
    std::optional<Vec3> last;
    float angle = 0, least = 1e3f, most = 0;  // degrees that the picture turns in a frame
    for (int tick = 0; tick < 90; ++tick) {
        angle += tick % 6 < 2 ? 6.0f : 0.0f;
        wish.view = frame.forward * std::cos(engine::radians(angle)) + frame.side * std::sin(engine::radians(angle));
        const Vec3 now =
            engine::rotate(follow(kept, *battle->sim(), battle->shown, wish).place.rotation, Vec3{0, 0, -1});
        const float turned = last ? length(now - *last) * 180 / engine::pi : 0;
        if (tick > 60) least = std::min(least, turned), most = std::max(most, turned);
        last = now;
    }
    EXPECT_GT(least, 1);
    EXPECT_LT(most, 3.5f);

    // The layer under the bot turns and locks in while it looks the same way.
    TapeFrame& shown = battle->shown;
    const auto face = qv_sim::geom::spot_under(shown.shape, shown.fighters[wish.viewed].feet).face;
    const bool high = qv_cube::sign(qv_cube::side_of(face)) > 0;
    const qv_cube::Move move{.axis = qv_cube::axis_of(face), .layer = static_cast<std::uint8_t>(high ? 1 : 0)};
    for (float done = 0; done < 1; done += 0.01f) {
        shown.turning = {.move = move, .done = done};
        last = engine::rotate(follow(kept, *battle->sim(), shown, wish).place.rotation, Vec3{0, 0, -1});
    }
    shown.turning.reset();
    const Vec3 now = engine::rotate(follow(kept, *battle->sim(), shown, wish).place.rotation, Vec3{0, 0, -1});
    EXPECT_LT(length(now - *last) * 180 / engine::pi, 3.5f);
}

TEST_F(FollowTest, ThePictureDoesNotSpinWhenABotLooksDownAtBothSides) {
    wish.watched = wish.eased = true;
    wish.seconds = 1 / 60.0f;
    const Vec3 up = battle->shown.fighters[wish.viewed].up;
    const Vec3 ahead = qv_sim::geom::frame_basis(up, {0.3f, 0.5f, 0.7f}).forward;
    FollowCamera kept;
    std::optional<Vec3> last;
    float most = 0;  // degrees that the picture turns in a frame
    for (int tick = 0; tick < 120; ++tick) {
        const float angle = engine::radians(tick / 30 % 2 == 0 ? -80.0f : -100.0f);
        wish.view = ahead * std::cos(angle) + up * std::sin(angle);
        const Vec3 right = engine::rotate(follow(kept, *battle->sim(), battle->shown, wish).place.rotation, {1, 0, 0});
        if (last) most = std::max(most, std::acos(std::clamp(dot(right, *last), -1.0f, 1.0f)) * 180 / engine::pi);
        last = right;
    }
    EXPECT_LT(most, 8);
}

// Even with a wall at his back, and whatever he looked at.
TEST_F(FollowTest, TheDeadAreInThePicture) {
    Sim sim = *battle->sim();
    sim.fighters[wish.viewed].health = 0;
    Body& body = battle->shown.fighters[wish.viewed];
    const auto site = qv_sim::sim::site(sim);
    for (const Vec2 at : {Vec2{1, 1}, Vec2{2, 6}, Vec2{10, 10}}) {
        body.feet = floor_point(site, 0, at);
        body.up = qv_sim::geom::up_at(battle->shown.shape, body.feet);
        const auto frame = qv_sim::geom::frame_basis(body.up, {0.3f, 0.5f, 0.7f});
        for (float angle = 0; angle < 360; angle += 30)
            for (const float rise : {-1.0f, 0.0f, 1.0f}) {
                wish.view = engine::normalized(frame.forward * std::cos(engine::radians(angle)) +
                                               frame.side * std::sin(engine::radians(angle)) + body.up * rise);
                FollowCamera fresh;
                EXPECT_TRUE(shows(follow(fresh, sim, battle->shown, wish), 0.1f))
                    << at.x << " " << angle << " " << rise;
            }
    }
}

TEST_F(FollowTest, NobodyLooksThroughAScopeFromBehindHisBack) {
    wish.scope = true;
    const Eye seen = eye();
    EXPECT_EQ(seen.near, 1);
    EXPECT_LT(
        distance(seen.place.translation, qv_sim::game::eyes(*battle->sim(), battle->sim()->fighters[battle->player])),
        0.01f);
    EXPECT_NEAR(std::tan(seen.angle / 2), std::tan(wish.angle / 2) / 2, 1e-4f);
}

TEST_F(FollowTest, BeforeTheFightAllSeeTheCubeAndThenTheirFighter) {
    TapeFrame& frame = battle->shown;
    frame.tick = 100;
    EXPECT_EQ(eye().outside, 1);
    frame.tick = 300;
    const Eye near = eye();
    EXPECT_EQ(near.outside, 0);
    EXPECT_EQ(near.mode, CameraMode::shoulder);
}

}  // namespace
}  // namespace qv_game
