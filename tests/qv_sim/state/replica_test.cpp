#include "qv_sim/state/replica.hpp"

#include <gtest/gtest.h>
#include <map>

#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/shots.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/small_match.hpp"
#include "qv_sim/state/digest.hpp"
#include "qv_sim/state/events.hpp"
#include "qv_sim/state/guardian_record.hpp"
#include "qv_sim/state/own_fighter.hpp"
#include "qv_sim/state/random_play.hpp"
#include "qv_sim/state/seen_fighter.hpp"

namespace qv_sim::state {
namespace {

constexpr FighterId own = 3;

// What a client without any delay gets of a tick.
void correct(const Sim& authority, Sim& replica) {
    std::vector<std::uint8_t> events;
    for (const auto& event : authority.events)
        if (is_sent_to(event, own)) write_event(event, events);
    const auto read = read_events(events, limits_of(replica));
    ASSERT_TRUE(read);
    for (const auto& event : *read) EXPECT_TRUE(apply_event(replica, event, authority.tick)) << event.index();

    for (const auto& bullet : authority.bullets)
        if (bullet.flown <= bullet.speed / 60 && bullet.shooter != own) put_bullet(replica, bullet, 0);
    for (const auto& fighter : authority.fighters)
        if (fighter.number != own)
            place_fighter(replica, fighter.number,
                          *read_seen(replica, write_seen(seen_fighter(authority, fighter.number))));
    const auto record = read_own(replica, own, write_own(own_fighter(authority, own)));
    ASSERT_TRUE(record);
    put_own(replica, *record);
}

// A shot of somebody else that ended in its first tick never reached the replica. Nor does it know that its fighter is
// hurt in the very tick in which it waves.
bool is_a_guess(const Event& event) {
    return std::holds_alternative<BulletEnd>(event) || std::holds_alternative<Ricochet>(event) ||
           std::holds_alternative<Waved>(event);
}

TEST(Replica, FollowsTheAuthority) {
    using enum config::GameMode;
    int misplaced = 0, all_ticks = 0;  // others are in the way: what they do is not known
    for (const auto& [mode, team_size] : {std::pair{BattleRoyale, 1}, {BattleRoyale, 2}, {Deathmatch, 1}}) {
        auto authority = match_of(mode, 11, 2, static_cast<std::uint8_t>(team_size));
        for (auto& fighter : authority.fighters) fighter.health = 1'500;  // many soon die or fall
        auto replica = authority;
        int ticks = 0;
        std::map<std::size_t, int> missed;  // of what is not sent, by kind
        for (; ticks < 6'000 && !authority.results; ++ticks) {
            authority.events.clear();
            replica.events.clear();
            const auto commands = random_commands(authority);
            authority.step(commands);
            replica.step_replica(own, commands[own]);

            for (const auto& event : replica.events) {
                EXPECT_FALSE(is_sent_to(event, own)) << "told twice: " << event.index();
                if (!is_a_guess(event)) --missed[event.index()];
            }
            for (const auto& event : authority.events)
                if (!is_sent_to(event, own) && !is_a_guess(event)) ++missed[event.index()];
            misplaced +=
                distance(authority.fighters[own].motion.position, replica.fighters[own].motion.position) > 0.02f;
            ASSERT_EQ(authority.cube, replica.cube);
            ASSERT_EQ(authority.lit, replica.lit);
            correct(authority, replica);
        }
        all_ticks += ticks;
        for (const auto& [kind, count] : missed) EXPECT_EQ(count, 0) << "kind " << kind;
    }
    EXPECT_LT(misplaced, all_ticks / 50);
}

TEST(Replica, RefusesWhatDoesNotFit) {
    auto sim = sim::small_match(2);
    const auto before = sim;
    const Bullet bullet{.shooter = 1, .weapon = config::Weapon::Pistol, .position = {7, 7, 30}, .direction = {0, 0, 1}};
    const auto at_speed = [&](float speed) {
        auto it = bullet;
        it.speed = speed;
        return it;
    };
    EXPECT_FALSE(respawn(sim, 0, 24));
    EXPECT_FALSE(respawn(sim, 0, 1));  // it is in play
    EXPECT_FALSE(put_at(sim, 2, {}, {}));
    EXPECT_FALSE(put_at(sim, 1, {NAN, 0, 0}, {}));
    EXPECT_FALSE(put_item(sim, {.kind = config::ItemKind::Sword}));
    EXPECT_FALSE(put_grenade(sim, {.owner = 2}));
    EXPECT_FALSE(put_bullet(sim, at_speed(0), 0));
    EXPECT_FALSE(put_bullet(sim, at_speed(INFINITY), 0));
    EXPECT_FALSE(remove_guardian(sim, 1));
    EXPECT_FALSE(apply_event(sim, Respawned{1, 24}, 0));
    EXPECT_EQ(first_difference(sim, before), "");
    EXPECT_TRUE(put_bullet(sim, at_speed(100), 6));
    EXPECT_NEAR(sim.bullets.at(0).position.z, 40, 0.01f);
}

TEST(Replica, CreditsAKillThatAStateShowedFirst) {
    auto sim = sim::small_match(2);
    mark_dead(sim, 1, 5);
    apply_event(sim, Died{1, sim::by_weapon(0, config::Weapon::Pistol)}, 5);
    EXPECT_EQ(sim.fighters[0].kills, 1);
    EXPECT_EQ(sim.fighters[1].deaths, 1);
}

TEST(Replica, CorrectsAPredictedBullet) {
    auto sim = sim::small_match(2);
    const auto at = [](FighterId shooter, float x) {
        return Bullet{.shooter = shooter, .weapon = config::Weapon::Rifle, .position = {x, 0, 0}, .speed = 50};
    };
    sim.bullets = {at(1, 0), at(1, 5), at(0, 6)};
    auto told = at(1, 6);
    told.shot = 77;
    EXPECT_TRUE(correct_bullet(sim, told));
    EXPECT_EQ(sim.bullets, (std::vector{at(1, 0), told, at(0, 6)}));
    sim.bullets.resize(0);
    EXPECT_FALSE(correct_bullet(sim, told));
}

TEST(Replica, LosesErasedGrenadesEvenItsOwnPlayers) {
    auto sim = sim::small_match(2);
    const std::uint32_t thrown = 7 | game::predicted;
    const auto lies_at = [](std::uint32_t number, float x) {
        return Grenade{.number = number, .owner = 1, .position = {x, 0, 0}, .rest = Rest{}};
    };
    for (const auto& grenade : {lies_at(3, 0), lies_at(thrown, 9), lies_at(thrown + 1, 5)})
        EXPECT_TRUE(put_grenade(sim, grenade));
    apply_event(sim, AbilityEffect{0, sim::ErasedThing::grenade, 3, {5, 0, 0}}, 0);
    EXPECT_EQ(sim.lying.size(), 2u);
    apply_event(sim, AbilityEffect{0, sim::ErasedThing::grenade, 4, {8, 0, 0}}, 0);
    ASSERT_EQ(sim.lying.size(), 1u);
    EXPECT_EQ(sim.lying[0].number, thrown + 1);
}

TEST(Replica, StandsStillOnceTheMatchIsOver) {
    auto sim = match_of(config::GameMode::Deathmatch, 1);
    set_results(sim, {.winner = 2});
    sim.step_replica(0, {});
    EXPECT_EQ(sim.tick, 0u);
}

}  // namespace
}  // namespace qv_sim::state
