#include "qv_sim/game/items.hpp"

#include <gtest/gtest.h>

#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/range.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {
namespace {

using config::ItemKind;

TEST(Items, GetTheNextFreeNumber) {
    struct Case {
        std::vector<ItemId> taken;
        ItemId next, gets;
    };
    const Case cases[] = {{{}, 9, 9}, {{5, 6, 7}, 5, 8}, {{5, 7}, 6, 6}, {{0, 1, 65535}, 65535, 2}};
    for (const auto& [taken, next, gets] : cases) {
        auto sim = sim::small_match(1);
        for (const auto number : taken) sim.items.push_back({.number = number});
        sim.next_item = next;
        EXPECT_EQ(put_on_floor(sim, ItemKind::Medkit, 0, {}), gets);
        EXPECT_EQ(sim.next_item, gets + 1);
        EXPECT_TRUE(std::ranges::is_sorted(sim.items, {}, &Item::number));
    }
}

TEST(Items, OnAFullFloorTheOldestGivesWay) {
    auto sim = sim::small_match(1);
    for (int number = 0; number < 65536; ++number) sim.items.push_back({.number = ItemId(number)});
    sim.next_item = 7;
    EXPECT_EQ(put_on_floor(sim, ItemKind::Medkit, 0, {}), 7);
    EXPECT_EQ(sim.items.size(), 65536u);
    EXPECT_EQ(sim.items[7].kind, ItemKind::Medkit);
    EXPECT_EQ(events_of<ItemVanished>(sim).size(), 1u);
}

TEST(Items, AreTakenAsFarAsTheyAreOfUse) {
    struct Case {
        const char* what;
        ItemKind kind;
        std::uint32_t amount;
        void (*change)(Fighter&);
        std::optional<PickedUp> told;
    };
    const auto nothing = [](Fighter&) {};
    const Case cases[] = {
        {"rounds up to the limit", ItemKind::Pistol, 12,
         [](Fighter& f) {
             f.guns[0] = Rounds{12, 6};
         },
         PickedUp{0, 0, ItemKind::Pistol, 6, false, false}},
        {"no more", ItemKind::Pistol, 12,
         [](Fighter& f) {
             f.guns[0] = Rounds{12, 12};
         },
         std::nullopt},
        {"a new gun", ItemKind::Rifle, 14, nothing, PickedUp{0, 0, ItemKind::Rifle, 14, true, true}},
        {"a medkit", ItemKind::Medkit, 0, [](Fighter& f) { f.health = 7000; },
         PickedUp{0, 0, ItemKind::Medkit, 3000, false, true}},
        {"not by the healthy", ItemKind::Medkit, 0, nothing, std::nullopt},
        {"a grenade", ItemKind::Grenade, 1, nothing, PickedUp{0, 0, ItemKind::Grenade, 1, false, true}},
        {"two are enough", ItemKind::Grenade, 1, [](Fighter& f) { f.grenades = 2; }, std::nullopt},
        {"not by mannequins", ItemKind::Grenade, 1, [](Fighter& f) { f.conduct = Conduct::stands; }, std::nullopt},
    };
    for (const auto& [what, kind, amount, change, expected] : cases) {
        auto sim = sim::small_match(1);
        auto& fighter = sim.fighters[0];
        change(fighter);
        put_on_floor(sim, kind, amount, fighter.motion.position + fighter.motion.facing * 0.9f);
        idle(sim, 1);
        const auto taken = events_of<PickedUp>(sim);
        ASSERT_EQ(taken.size(), expected ? 1u : 0u) << what;
        if (!expected) continue;
        EXPECT_EQ(taken[0].amount, expected->amount) << what;
        EXPECT_EQ(taken[0].new_weapon, expected->new_weapon) << what;
        EXPECT_EQ(taken[0].gone, expected->gone) << what;
        EXPECT_EQ(sim.items.empty(), expected->gone) << what;
        if (expected->new_weapon) {
            EXPECT_EQ(fighter.gun(config::Weapon::Rifle)->value(), (Rounds{10, 4}))
                << "what the magazine can't hold is kept";
        }
        if (!expected->gone) {
            EXPECT_EQ(sim.items[0].amount, amount - expected->amount) << what;
        }
    }
}

TEST(Items, GoToAnotherFighterFirstEachTick) {
    for (const Tick tick : {6u, 7u}) {
        auto sim = shooting_range({0.8f});
        put_on_floor(sim, ItemKind::Grenade, 1, sim.fighters[0].motion.position);
        sim.tick = tick - 1;
        idle(sim, 1);
        EXPECT_EQ(events_of<PickedUp>(sim).at(0).fighter, tick % 2);
    }
}

TEST(Items, ComeBackInADeathmatch) {
    for (const bool restocks : {false, true}) {
        auto sim = sim::small_match(1);
        sim.mode->kind = restocks ? config::GameMode::Deathmatch : config::GameMode::BattleRoyale;
        const auto number = put_on_floor(sim, ItemKind::Grenade, 1, sim.fighters[0].motion.position);
        sim.refills.push_back({.room = 7, .kind = ItemKind::Grenade, .amount = 1, .lying = number});
        idle(sim, 1);
        EXPECT_TRUE(sim.items.empty());
        EXPECT_FALSE(sim.refills[0].lying);
        ASSERT_EQ(sim.refills[0].due.has_value(), restocks);
        if (!restocks) continue;
        sim.refills[0].due = sim.tick + 1;
        idle(sim, 1);
        EXPECT_EQ(events_of<ItemReturned>(sim).at(0).room, 7);
        EXPECT_EQ(sim.refills[0].lying, sim.items.at(0).number);
    }
}

TEST(Items, TakenInPartComeBackWhole) {
    auto sim = sim::small_match(1);
    auto& fighter = sim.fighters[0];
    sim.mode->kind = config::GameMode::Deathmatch;
    fighter.guns[0] = Rounds{12, 6};
    const auto number = put_on_floor(sim, ItemKind::Pistol, 12, fighter.motion.position);
    sim.refills.push_back({.room = 0, .kind = ItemKind::Pistol, .amount = 12, .lying = number});
    idle(sim, 1);
    stand(sim, 0, 0, {2, 2});
    EXPECT_EQ(sim.items.at(0).amount, 6u);
    idle(sim, 30 * 60);
    ASSERT_EQ(sim.items.size(), 1u);
    EXPECT_EQ(sim.items[0].amount, 12u);
    EXPECT_EQ(events_of<ItemVanished>(sim).size(), 1u);
}

TEST(Items, AreWhatTheDeadLeave) {
    auto sim = sim::small_match(1);
    auto& fighter = sim.fighters[0];
    fighter.in_play = false;
    fighter.guns = {Rounds{0, 0}, std::nullopt, Rounds{6, 8}};
    fighter.grenades = 2;
    sim.mode->kind = config::GameMode::Deathmatch;
    sim.drop_orders.push_back(DropLoadout{0});
    TickContext tick;
    carry_out_drops(sim, tick);
    ASSERT_EQ(sim.items.size(), 3u);
    EXPECT_EQ(sim.items[0].kind, ItemKind::Shotgun);
    EXPECT_EQ(sim.items[0].amount, 14u);
    for (const auto& item : sim.items) EXPECT_NEAR(distance(item.point, fighter.motion.position), 0, 0.01f);
    EXPECT_EQ(sim.item_timers.size(), 3u);
    EXPECT_EQ(fighter.grenades, 0);
    sim.tick = sim.item_timers[0].at - 1;
    idle(sim, 1);
    EXPECT_EQ(events_of<ItemVanished>(sim).size(), 3u);
    EXPECT_TRUE(sim.items.empty() && sim.item_timers.empty());
}

TEST(Items, OfAGuardianLieInARing) {
    auto sim = sim::small_match(1);
    const auto motion = sim.fighters[0].motion;
    for (const auto kind : {ItemKind::Pistol, ItemKind::Rifle, ItemKind::Railgun})
        sim.drop_orders.push_back(DropLoot{4, motion.position, motion.up, motion.facing, kind, 3});
    TickContext tick;
    carry_out_drops(sim, tick);
    ASSERT_EQ(sim.items.size(), 3u);
    for (const auto& item : sim.items) EXPECT_NEAR(distance(item.point, motion.position), 0.7f, 0.01f);
    EXPECT_NEAR(distance(sim.items[0].point, sim.items[1].point), 0.7f * std::sqrt(3.0f), 0.01f);
}

}  // namespace
}  // namespace qv_sim::game
