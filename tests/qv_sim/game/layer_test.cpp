#include "qv_sim/game/layer.hpp"

#include <gtest/gtest.h>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/rewind.hpp"
#include "qv_sim/mode/matches.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/rewind.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {

namespace {

TEST(Layer, WhatLiesInItRidesWithItsRooms) {
    for (const int size : {2, 3})
        for (const bool back : {false, true}) {
            Sim sim = match(config::GameMode::BattleRoyale, size);
            const Sim before = sim;
            const qv_cube::Move move{back, 1, 1};
            for (int turn = 1; turn <= 4; ++turn) {
                TickContext tick;
                turn_layer_contents(sim, tick, move);
                qv_cube::turn(sim.cube, move);
                EXPECT_GT(tick.carried.size(), 0u);
                EXPECT_LT(tick.carried.size(), 24u);
                for (const auto& fighter : sim.fighters) {
                    const auto& stood = before.fighters[fighter.number].motion;
                    EXPECT_EQ(arena::room_under(site(sim), fighter.motion.position), fighter.room);
                    const bool is_home = turn == 4 || !tick.carried.has(fighter.number);
                    EXPECT_EQ(fighter.motion == stood, is_home);
                }
            }
            EXPECT_EQ(sim.items, before.items);
        }
}

// Shots that are judged by the past, and those that copies are about to fire, still hit whom they would have hit.
TEST(Layer, ThePastAndWaitingShotsTurnToo) {
    Sim sim = match(config::GameMode::BattleRoyale);
    set_rewind_depth(sim, 2);
    idle_until(sim, 5);
    for (const auto& fighter : sim.fighters)
        sim.shot_orders.push_back({.shooter = fighter.number, .from = fighter.motion.position});
    TickContext tick;
    turn_layer_contents(sim, tick, {0, 1, 1});
    for (const auto& fighter : sim.fighters) {
        EXPECT_EQ(sim.shot_orders[fighter.number].from, fighter.motion.position);
        for (std::size_t slot = 0; slot < 2; ++slot)
            EXPECT_EQ(sim.rewind->poses[slot * sim.fighters.size() + fighter.number].motion, fighter.motion);
    }
}

}  // namespace

}  // namespace qv_sim::game
