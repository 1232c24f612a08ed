#include <gtest/gtest.h>
#include <map>
#include <set>

#include "qv_base/invariant.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::sim {

namespace {

using config::GameMode;
using config::Race;

MatchSetup setup_of(GameMode mode, std::uint8_t size = 2, std::uint64_t seed = 1) {
    return {.config = config::shared(), .seed = seed, .size = size, .mode = mode};
}

TEST(Construction, ABattleRoyaleFillsTheCube) {
    for (const int size : {2, 3, 4}) {
        const auto sim = Sim::with_teams(setup_of(GameMode::BattleRoyale, static_cast<std::uint8_t>(size)));
        ASSERT_TRUE(sim);
        const auto alone = Sim::with_teams(setup_of(GameMode::Single, static_cast<std::uint8_t>(size)));
        EXPECT_EQ(alone->items.size(), sim->items.size());
        EXPECT_EQ(sim->fighters.size(), 24u);
        std::set<Room> rooms;
        for (const auto& fighter : sim->fighters) {
            EXPECT_TRUE(fighter.is_standing());
            EXPECT_EQ(fighter.health, 10000);
            rooms.insert(fighter.room);
        }
        EXPECT_EQ(rooms.size(), 24u) << "everybody starts in a room of its own";

        std::map<config::ItemKind, int> items;
        for (const auto& item : sim->items) ++items[item.kind];
        const int all = qv_cube::room_count(size);
        EXPECT_EQ(items[config::ItemKind::Medkit], all);
        EXPECT_EQ(items[config::ItemKind::Grenade], all / 2);
        EXPECT_EQ(static_cast<int>(sim->items.size()), all * 5 / 2);
    }
}

TEST(Construction, SizesAndTeams) {
    EXPECT_TRUE(Sim::with_teams(setup_of(GameMode::Single, 10)));
    for (const auto mode : {GameMode::BattleRoyale, GameMode::Deathmatch, GameMode::Tutorial, GameMode::MenuBackdrop}) {
        const auto refused = Sim::with_teams(setup_of(mode, 5));
        ASSERT_FALSE(refused);
        EXPECT_EQ(refused.error().size, 5);
    }
    auto pairs = setup_of(GameMode::Deathmatch);
    pairs.teams.team_size = 2;
    EXPECT_THROW((void)Sim::with_teams(pairs), qv_base::InvariantBroken);
}

TEST(Teams, RequestsComeFirstThenRacesThenTheRest) {
    using enum Race;
    const std::vector races{Geodes, Geodes, Quantums, Geodes, Quantums};
    EXPECT_EQ(game::group_teams(races, {.team_size = 1}), (std::vector<Team>{0, 1, 2, 3, 4}));
    EXPECT_EQ(game::group_teams(races, {.team_size = 2}), (std::vector<Team>{0, 0, 1, 2, 1}));
    const std::vector<std::pair<FighterId, FighterId>> asked{{2, 2}, {0, 9}, {3, 0}, {0, 1}};
    EXPECT_EQ(game::group_teams(races, {2, asked}), (std::vector<Team>{0, 1, 2, 0, 2}));
    EXPECT_THROW(game::group_teams(races, {.team_size = 3}), qv_base::InvariantBroken);
}

}  // namespace

}  // namespace qv_sim::sim
