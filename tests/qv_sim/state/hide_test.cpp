#include "qv_sim/state/hide.hpp"

#include <gtest/gtest.h>

#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/game/view.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/orders.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/state/digest.hpp"
#include "qv_sim/state/random_play.hpp"
#include "qv_sim/state/save.hpp"

namespace qv_sim::state {
namespace {

constexpr FighterId player = 0;

// The fighters that are shown to the player or may step out before it hears of them.
FighterSet shown(const Sim& sim) {
    constexpr Tick ahead = 23;
    auto view = game::make_view(sim);
    const auto sight = game::view_of(sim, view, player, ahead, ahead);
    FighterSet found;
    for (const auto& fighter : sim.fighters)
        if (game::shows(sim, sight, fighter.number)) found.add(fighter.number);
    return found;
}

// Makes another match that the player can't tell from the first: changes what one fighter that it does not see is, has
// and did.
void change_what_is_hidden(Sim& sim, FighterId hidden, const Fighter& elsewhere) {
    auto& it = sim.fighters[hidden];
    it.motion = elsewhere.motion;
    it.room = elsewhere.room;
    it.health = 1'234;
    it.stamina /= 2;
    it.grenades = 3;
    it.in_hand = config::Weapon::Sword;
    it.guns = {};
    it.ability = config::Ability::Eraser;
    it.held.found = {player};
    it.held.end = sim.tick + 100;
    it.ultimate = {500, sim.tick + 50};
    it.hand = {HandState::held, 0, 0, true, true, sim.tick + 40, false};
    it.daze.until = sim.tick + 9;
    it.shots += 5;
    it.damage_dealt += 100;

    game::apply_effect(sim, hidden, hidden, EffectKind::speed, 2, 60);
    sim.laid->marks.push_back({{player}, {hidden}, sim.tick + 50, hidden, MarkKind::health});
    sim.laid->turrets.push_back({hidden, elsewhere.motion.position, elsewhere.motion.up});
    sim.laid->statues.push_back({.owner = hidden, .room = elsewhere.room});
    sim.laid->links.push_back({.owner = hidden, .target = player, .end = sim.tick + 9});
    sim.laid->drain_rests[hidden] = 7;
    sim.biomes->radiation.exposures[hidden].left = 70;
    sim.biomes->radiation.geiger[hidden] = 2;
    sim.biomes->garden[hidden].run_ticks = 50;
    sim.biomes->labyrinth[hidden].run = 50;
    sim.biomes->sensed.push_back({hidden, player});
    sim.biomes->quantum_field.ghosts.push_back({.fighter = hidden});
    sim.bullets.push_back({.shooter = hidden, .weapon = config::Weapon::Pistol});
    sim.flying.push_back({.owner = hidden, .blast_at = sim.tick + 1});
    sim.item_timers.push_back({sim.tick + 40, 1});
    sim.returns.push_back({hidden.value, sim.tick + 40});
    sim.next_shot += 9;
    sim.next_grenade += 2;
}

TEST(Hide, APlayerIsNotSentWhatItMayNotSee) {
    auto sim = match_of(config::GameMode::BattleRoyale, 5, 2, 2);
    int changed = 0;
    for (int round = 0; round < 10; ++round) {
        play(sim, 200);
        const auto known = shown(sim);
        std::vector<FighterId> unseen;
        for (const auto& fighter : sim.fighters)
            if (fighter.in_play && !known.has(fighter.number) && !game::are_allies(sim, player, fighter.number) &&
                fighter.number != player)
                unseen.push_back(fighter.number);
        if (unseen.size() < 2) continue;
        ++changed;

        auto other = sim;
        change_what_is_hidden(other, unseen[0], sim.fighters[unseen[1]]);
        ASSERT_NE(digest(sim), digest(other));
        EXPECT_EQ(known, shown(other));
        EXPECT_EQ(first_difference(redacted_for(sim, player, known), redacted_for(other, player, known)), "");
        EXPECT_EQ(save_for(sim, player, known), save_for(other, player, known));
        EXPECT_NE(save_for(sim, player, {unseen[0]}), save_for(other, player, {unseen[0]}));
    }
    EXPECT_GT(changed, 3);
}

// A client can go on with what it was sent.
TEST(Hide, WhatIsLeftCanBePlayedOn) {
    const auto fresh = match_of(config::GameMode::BattleRoyale, 5, 2, 2);
    auto sim = fresh;
    for (int round = 0; round < 20; ++round) {
        play(sim, 150);
        auto replica = fresh;
        ASSERT_TRUE(restore(replica, *read_match(save_for(sim, player, {1, 2, 3}))));
        for (int i = 0; i < 100; ++i) replica.step_replica(player, random_commands(replica)[player]);
        EXPECT_EQ(replica.tick, sim.tick + 100);
    }
}

}  // namespace
}  // namespace qv_sim::state
