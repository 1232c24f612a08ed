#include <gtest/gtest.h>

#include "qv_netplay/gathering.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/state/digest.hpp"

namespace qv_netplay::test {
namespace {

TEST(NetPlay, AWholeMatchOverABadLine) {
    Gathering game(bad_line, {.rules = short_match_rules()});
    const auto room = game.fill_room(3);
    game.run(15 * second);
    ASSERT_TRUE(game.server.match(room));
    for (const auto& guest : game.guests) {
        const auto& match = *guest.player->match();
        EXPECT_NEAR(match.sim.tick, game.server.match(room)->sim.tick, 15);
        EXPECT_EQ(match.seat_names, game.server.match(room)->seat_names);
    }
    game.log();
    for (int i = 0; i < 600 && game.server.matches() > 0; ++i) game.run(second);
    const auto log = game.log();
    EXPECT_NE(log.find("бой окончен"), log.npos);
    EXPECT_EQ(log.find("прерван"), log.npos) << log;
    game.run(second);
    for (const auto& guest : game.guests) {
        ASSERT_TRUE(guest.player->match()->sim.results);
        const auto outcome = qv_net::test::heard<qv_net::Outcome>(guest.player->events);
        ASSERT_TRUE(outcome);
        EXPECT_EQ(results_digest(*guest.player->match()->sim.results), outcome->digest);
        EXPECT_EQ(guest.player->replica()->counters.refused, 0u);
        EXPECT_LT(guest.player->replica()->counters.off, guest.player->replica()->counters.compared / 50);
    }
}

TEST(NetPlay, ALostPlayerIsBackInASecond) {
    Gathering game({.delay = 25'000});
    const auto room = game.fill_room(2, {.seed = 3, .game_type = 1});
    game.run(15 * second);
    const auto& host = *game.server.match(room);
    auto& player = *game.guests[1].player;
    const auto own = player.replica()->own();
    EXPECT_FALSE(host.brains[own]);

    game.net.lines[client_address(1)].lost = 1000;
    game.run(6 * second);
    EXPECT_TRUE(host.brains[own]);  // a bot plays meanwhile
    game.run(2 * second);
    game.net.lines.clear();
    game.run(second);
    EXPECT_FALSE(host.brains[own]);
    EXPECT_NEAR(player.match()->sim.tick, host.sim.tick, 15);
    game.run(5 * second);
    EXPECT_LT(distance(player.match()->sim.fighters[own].motion.position, host.sim.fighters[own].motion.position), 3);
    EXPECT_EQ(player.replica()->counters.refused, 0u);
}

// What a player may not know isn't in any byte that it gets: neither as such, nor by how many there are or when.
TEST(NetPlay, TheUnseenIsSilent) {
    std::vector<std::vector<Bytes>> heard;
    std::vector<std::uint64_t> digests;
    for (const bool lively : {false, true}) {
        Gathering game(good_line);
        game.end.tapped = client_address(0);
        const auto room = game.fill_room(2, {.seed = 5, .pilot = Pilot::Idle});
        for (auto& guest : game.guests) guest.hands = [](const Host&) { return sim::Command{}; };
        game.guests[1].hands = [&](const Host& host) {
            const auto tick = host.sim.tick;
            if (!lively || tick < 360) return sim::Command{};
            // A step forward and one back: what lies on the floor is known to all.
            return sim::Command{.wish = {0, tick % 20 < 10 ? 1.0f : -1.0f},
                                .jump = tick % 100 == 0,
                                .crouch = tick % 300 > 250,
                                .strike = tick % 90 == 0,
                                .wave = tick % 200 == 0};
        };
        game.run(14 * second);
        ASSERT_TRUE(game.server.match(room));
        const auto& sim = game.server.match(room)->sim;
        digests.push_back(qv_sim::state::digest(sim));
        heard.push_back(std::move(game.end.tap));
    }
    EXPECT_NE(digests[0], digests[1]);
    ASSERT_EQ(heard[0].size(), heard[1].size());
    for (std::size_t i = 0; i < heard[0].size(); ++i) ASSERT_EQ(heard[0][i], heard[1][i]) << "datagram " << i;
}

TEST(NetPlay, ARoomThatCantBePlayedSaysWhy) {
    Gathering game(good_line);
    game.fill_room(1, {.cube = 6});
    game.run(second);
    EXPECT_EQ(qv_net::test::heard<qv_net::RoomError>(game.guests[0].player->events)->fault,
              qv_net::RoomFault::bad_settings);
    EXPECT_NE(game.log().find("так не сыграть (на Кубе 6×6×6"), std::string::npos);
    EXPECT_EQ(game.server.matches(), 0u);
}

TEST(NetPlay, AMatchEndsWithItsRoom) {
    Gathering game(good_line);
    game.fill_room(1);
    game.run(8 * second);
    EXPECT_EQ(game.server.matches(), 1u);
    game.guests[0].player->link.ask(qv_net::LeaveRoom{}, game.now);
    game.run(second);
    EXPECT_EQ(game.server.matches(), 0u);
    EXPECT_NE(game.log().find("итог: прерван"), std::string::npos);
}

}  // namespace
}  // namespace qv_netplay::test
