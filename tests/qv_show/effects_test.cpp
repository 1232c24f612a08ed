#include <algorithm>
#include <gtest/gtest.h>

#include "qv_show/effects/cube/genesis.hpp"
#include "qv_show/effects/cube/veils.hpp"
#include "qv_show/effects/flashes/moment.hpp"
#include "qv_show/effects/flashes/shots.hpp"
#include "qv_show/effects/flashes/splashes.hpp"
#include "qv_show/effects/glows/lasting.hpp"
#include "qv_show/flashes.hpp"
#include "qv_sim/geom/shape.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {
namespace {

TEST(Veils, PulseFasterBeforeTheTurnFlashWhenItStartsAndFadeAfterIt) {
    const Twist twist{.warn = 100, .seal = 400, .commit = 500};
    const auto pulses = [&](int from, int to) {
        int count = 0;
        for (int t = from; t < to; ++t)
            count += veil_light(twist, static_cast<float>(t)).rim < 0.5f &&
                     veil_light(twist, static_cast<float>(t + 1)).rim >= 0.5f;
        return count;
    };
    EXPECT_LT(pulses(100, 200), pulses(299, 399));
    for (const auto part : {&VeilLight::veil, &VeilLight::rim}) {
        Flashes flashes;
        for (int t = 100; t < 540; ++t) {
            flashes.see(t, veil_light(twist, static_cast<float>(t)).*part);
            EXPECT_FALSE(flashes.harms(t)) << t;
            const float next = veil_light(twist, static_cast<float>(t + 1)).*part;
            EXPECT_LT(next - veil_light(twist, static_cast<float>(t)).*part, 0.35f) << t;
        }
    }
    EXPECT_EQ(veil_light(twist, 100).rim, 0);
    EXPECT_GT(veil_light(twist, 400).veil, 1);
    EXPECT_EQ(veil_light(twist, 450).rim, 1);
    EXPECT_EQ(veil_light(twist, 515).rim, 0.5f);
    EXPECT_EQ(veil_light(twist, 530).veil, 0);
}

TEST(Genesis, BeamsComeOneAfterAnotherThenCutsThenAFlashThenTheCubeAlone) {
    using Kind = GenesisPiece::Kind;
    const struct {
        int size;
        float created;
        std::ptrdiff_t beams, bands, plates;
    } cases[] = {
        {3, 0.05f, 0, 0, 0},  {3, 0.17f, 1, 0, 0},  {3, 0.29f, 2, 0, 0}, {3, 0.5f, 3, 0, 6},  {2, 0.5f, 3, 0, 3},
        {10, 0.5f, 3, 0, 27}, {3, 0.556f, 3, 3, 6}, {3, 0.6f, 3, 3, 0},  {3, 0.99f, 0, 0, 0},
    };
    for (const auto& [size, created, beams, bands, plates] : cases) {
        const auto pieces = genesis_pieces(qv_sim::geom::make_shape(size, 20, 8), 4, created);
        const auto count = [&](Kind kind) { return std::ranges::count(pieces, kind, &GenesisPiece::kind); };
        SCOPED_TRACE(created);
        EXPECT_EQ(count(Kind::beam), beams);
        EXPECT_EQ(count(Kind::band), bands);
        EXPECT_EQ(count(Kind::flare), bands / 3);
        EXPECT_EQ(count(Kind::plate), plates);
    }
}

TEST(Turns, TakeAlongWhatHappenedInTheirLayerAsThePictureShowedIt) {
    const auto shape = qv_sim::geom::make_shape(3, 20, 8);
    const qv_cube::Move move{.direction = 1, .axis = 1, .layer = 2};
    const TapeFrame at_its_end{.shape = shape, .turning = Turning{move, 1}};
    const Vec3 above{12, 39, -7}, below{12, -39, -7};
    Event event = WallPassed{.from = above, .to = below};
    carry(shape, move, event);
    const auto& passed = std::get<WallPassed>(event);
    EXPECT_LT(length(passed.from - in_picture(at_its_end, above)), 0.001f);
    EXPECT_GT(length(passed.from - above), 10);
    EXPECT_EQ(passed.to, below);
}

TEST(Splashes, LeapUpFallBackAndLeaveNothingBehind) {
    const auto highest = [](float age, float force) {
        Glows glows;
        add_splash({.up = {0, 1, 0}, .seed = 5, .age = age, .force = force}, glows);
        float height = -1;
        for (const Glow& glow : glows.all) height = std::max(height, glow.place.translation.y);
        return height;
    };
    EXPECT_GT(highest(10, 1), highest(2, 1));
    EXPECT_GT(highest(10, 2), highest(10, 1));
    EXPECT_LT(highest(30, 1), highest(15, 1));
    EXPECT_EQ(highest(36, 1), -1);
}

TEST(Lasting, LightsComeSoftlyAndFadeAwayWhereTheirFighterIs) {
    Sim sim;
    TapeFrame frame{.fighters = std::vector<Body>(1)};
    const Eye eye;
    const Quality quality;
    const std::vector<float> opacity(1, 1.0f);
    Lasting lasting;
    const auto seen = [&](bool on) {
        const Scene scene{
            .sim = sim, .frame = frame, .opacity = opacity, .eye = eye, .quality = quality, .seconds = 0.1f};
        Glows glows;
        if (on)
            lasting.keep(scene, glows, FighterId(0), LastingState::healing, [&] {
                glows.haze(frame.fighters[0].feet, 1, {1, 1, 1});
            });
        lasting.fade(scene, glows);
        return glows.all;
    };
    EXPECT_TRUE(seen(false).empty());
    const float first = seen(true).at(0).opacity, second = seen(true).at(0).opacity;
    EXPECT_GT(first, 0);
    EXPECT_GT(second, first);
    EXPECT_LT(second, 1);
    EXPECT_EQ(seen(true).at(0).opacity, 1);
    frame.fighters[0].feet = {0.5f, 0, 0};
    const Glow left = seen(false).at(0);
    EXPECT_GT(left.opacity, 0.5f);
    EXPECT_LT(left.opacity, 1);
    EXPECT_EQ(left.place.translation, frame.fighters[0].feet);
    for (int i = 0; i < 2; ++i) EXPECT_FALSE(seen(false).empty());
    EXPECT_TRUE(seen(false).empty());
}

TEST(Shots, LeaveTheMuzzleAndJoinThePathOfTheBullet) {
    constexpr float speed = 180;
    const TapeFrame frame;
    const Quality quality;
    const Eye eye;
    const std::optional<fighters::HandPoint> muzzle{{{0, -0.3f, 0.4f}, {1, 0, 0}}};
    const auto streak = [&](float flown) {
        Sim sim;
        sim.bullets.push_back({.shooter = FighterId(0),
                               .position = {flown, 0, 0},
                               .direction = {1, 0, 0},
                               .speed = speed,
                               .flown = flown});
        Glows glows;
        show_bullets({.sim = sim, .frame = frame, .player = FighterId(0), .eye = eye, .quality = quality}, {&muzzle, 1},
                     glows);
        const engine::Affine place = glows.all.at(0).place.affine();
        return std::pair{place.point({0, 0, 0}), place.point({0, 0, -1})};
    };
    // Three ticks after the shot, the streak of the fastest bullet still begins near the muzzle.
    const auto [head, foot] = streak(3 * speed / 60);
    EXPECT_LT(length(head - Vec3{9, 0, 0}), 0.01f);
    EXPECT_LT(length(foot - muzzle->at), 1.25f);
    EXPECT_LT(length(streak(30).second - Vec3{30 - 2.6f * speed / 60, 0, 0}), 0.01f);
}

TEST(Shots, OnlyThePlayersOwnFlashStaysBrightCloseToTheEyes) {
    Sim sim;
    sim.fighters.resize(2);
    const TapeFrame frame{.fighters = std::vector<Body>(2)};
    const Eye eye{.mode = CameraMode::first, .near = 1};
    const Quality quality;
    const std::vector<float> opacity(2, 1.0f);
    const Scene scene{.sim = sim,
                      .frame = frame,
                      .player = FighterId(0),
                      .viewed = FighterId(0),
                      .opacity = opacity,
                      .eye = eye,
                      .quality = quality};
    for (const FighterId shooter : {FighterId(0), FighterId(1)}) {
        Glows glows;
        flash({scene, glows}, {}, {.fighter = shooter, .weapon = qv_sim::config::Weapon::Pistol});
        EXPECT_FALSE(glows.all.empty());
        for (const Glow& glow : glows.all) EXPECT_EQ(glow.held, shooter == scene.viewed);
    }
}

TEST(Shots, HideNothingWhereTheyHitCloseToTheEyes) {
    Sim sim;
    sim.fighters.resize(1);
    const TapeFrame frame{.fighters = std::vector<Body>(1)};
    const Eye eye;
    const Quality quality{.full_effects = false};
    const std::vector<float> opacity(1, 1.0f);
    const Scene scene{.sim = sim, .frame = frame, .opacity = opacity, .eye = eye, .quality = quality};
    for (const float away : {0.6f, 1.5f, 5.0f}) {
        Glows glows;
        impact({scene, glows}, {.point = {0, 0, -away}, .struck = {.kind = StruckKind::piece}});
        const auto haze = std::ranges::find(glows.all, Shape::haze, &Glow::shape);
        ASSERT_NE(haze, glows.all.end());
        EXPECT_LT(haze->place.scale.x, 0.08f * length(haze->place.translation));
    }
}

TEST(Shots, ABeamStartsAtTheMuzzleEvenWhileItsLayerTurns) {
    const auto shape = qv_sim::geom::make_shape(3, 20, 8);
    const Sim sim;
    const TapeFrame frame{.shape = shape, .turning = Turning{{.direction = 1, .axis = 1, .layer = 2}, 0.3f}};
    const Eye eye;
    const Quality quality;
    const Scene scene{.sim = sim, .frame = frame, .eye = eye, .quality = quality};
    Beam beam{.from = {12, 39, -7}};
    const Vec3 muzzle = in_picture(frame, beam.from) + Vec3{0.8f, -0.2f, 0.3f};
    start_at_muzzle(scene, muzzle, beam);
    EXPECT_LT(length(in_picture(frame, beam.from) - muzzle), 0.001f);
}

TEST(Shots, FromOutsideOnlyTheDeadSeeWhereOthersShoot) {
    Sim sim;
    for (std::uint8_t i = 0; i < 2; ++i) {
        Fighter fighter;
        fighter.number = FighterId(i);
        fighter.in_play = true;
        fighter.health = 100;
        sim.fighters.push_back(fighter);
        sim.bullets.push_back({.shooter = FighterId(i), .direction = {1, 0, 0}, .speed = 100, .flown = 20});
    }
    const TapeFrame frame;
    const Quality quality;
    Eye eye{.follows = true};
    const auto seen = [&] {
        Glows glows;
        show_bullets({.sim = sim,
                      .frame = frame,
                      .player = FighterId(0),
                      .viewed = FighterId(0),
                      .eye = eye,
                      .quality = quality},
                     {}, glows);
        return glows.all.size();
    };
    const std::size_t both = seen();
    eye.outside = 1;
    EXPECT_EQ(2 * seen(), both);
    sim.fighters[0].health = 0;
    EXPECT_EQ(seen(), both);
}

}  // namespace
}  // namespace qv_show::effects
