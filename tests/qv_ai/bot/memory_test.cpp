#include "qv_ai/bot/memory.hpp"

#include <gtest/gtest.h>

#include "qv_ai/bot/play.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_ai::bot {

namespace {

using namespace qv_sim::sim;

// What fighter 0 remembers of the others.
struct Watcher {
    Watcher() : play(3) {
        stand(play.sim, 0, 0, {3, 14});
        stand(play.sim, 1, 0, {14, 14});
        stand(play.sim, 2, 0, {1, 14});  // behind it
        memory.span = 300;
    }
    void look(int ticks = 1) {
        for (int i = 0; i < ticks; ++i) {
            idle(play.sim, 1);
            qv_sim::game::perceive(play.sim, 0, play.seen[0]);
            change(play.seen[0]);
            take_in(memory, here());
        }
    }
    Here here() { return here_at(play.seen[0], *play.sim.arena, *play.sim.config, profile::embedded().base.hard); }

    Play play;
    Memory memory;
    std::function<void(Perception&)> change = [](Perception&) {};
};

}  // namespace

TEST(BotMemory, KeepsWhomItSawForAWhile) {
    Watcher watcher;
    auto& [play, memory, change] = watcher;
    watcher.look(12);
    ASSERT_NE(track_of(memory, 1), nullptr);
    EXPECT_EQ(track_of(memory, 2), nullptr);
    const Tick met = track_of(memory, 1)->first_seen;

    const Vec3 last = play.fighter(1).motion.position;
    stand(play.sim, 1, 20, {10, 10});
    watcher.look(200);
    EXPECT_FALSE(track_of(memory, 1)->seen_now);
    EXPECT_TRUE(is_known(memory, *track_of(memory, 1), play.seen[0].tick));
    EXPECT_EQ(track_of(memory, 1)->last().position, last);
    EXPECT_TRUE(has_enemy_in(memory, watcher.here(), 0));
    watcher.look(110);
    EXPECT_FALSE(is_known(memory, *track_of(memory, 1), play.seen[0].tick));

    stand(play.sim, 1, 0, {14, 14});
    watcher.look(12);
    EXPECT_GT(track_of(memory, 1)->first_seen, met);  // another meeting
}

TEST(BotMemory, CountsTheDamageUntilItsTargetMustHaveDied) {
    Watcher watcher;
    watcher.change = [](Perception& seen) { seen.dealt = {{4000, 1}}; };
    watcher.look();
    EXPECT_EQ(track_of(watcher.memory, 1)->damage, 4000);
    watcher.look();
    EXPECT_FLOAT_EQ(health_of(watcher.here(), *track_of(watcher.memory, 1)), 20);
    watcher.look();
    EXPECT_FLOAT_EQ(health_of(watcher.here(), *track_of(watcher.memory, 1)), 100);
}

TEST(BotMemory, RidesAlongWhenALayerTurns) {
    Watcher watcher;
    watcher.look(12);
    const Spot spot = track_of(watcher.memory, 1)->spot;
    const Vec3 before = track_of(watcher.memory, 1)->last().position;
    stand(watcher.play.sim, 0, 20, {10, 10});
    for (std::uint8_t axis = 0; axis < 3; ++axis) qv_cube::turn(watcher.play.sim.cube, {0, axis, 0});
    watcher.look();
    const Vec3 after = track_of(watcher.memory, 1)->last().position;
    EXPECT_NE(after, before);
    EXPECT_NEAR(distance(after, point_of(watcher.here(), spot)), 0, 0.01f);
}

TEST(BotMemory, BelievesTheOtherBodyOnceOneIsATrick) {
    Watcher watcher;
    watcher.change = [](Perception& seen) {
        if (seen.fighters.size() != 1) return;
        auto twin = seen.fighters[0];
        twin.position += seen.self.facing * 3;
        seen.fighters.push_back(twin);
    };
    watcher.look(12);
    const Vec3 real = watcher.play.fighter(1).motion.position;
    Track& track = *track_of(watcher.memory, 1);
    EXPECT_LT(distance(track.last().position, real), 0.1f);
    mark_decoy(watcher.memory, track, watcher.play.seen[0].tick, 240);
    watcher.look(6);
    EXPECT_TRUE(track.seen_now);
    EXPECT_GT(distance(track.last().position, real), 2.9f);

    // A shot from there shows that it was real after all.
    watcher.change = [&](Perception& seen) {
        const Vec3 way = real + seen.self.up * 1.5f - seen.self.eye;
        seen.sounds.push_back({way / length(way), {}});
    };
    watcher.look(12);
    EXPECT_LT(distance(track.last().position, real), 0.1f);
}

}  // namespace qv_ai::bot
