#include "qv_game/net/session.hpp"

#include <functional>
#include <gtest/gtest.h>
#include <thread>

#include "own_ports.hpp"
#include "qv_netplay/room_options.hpp"

namespace qv_game {
namespace {

// Two games on this machine, over its own network. Nothing here depends on how long anything takes.
struct Sessions : testing::Test {
    static SessionOptions options() {
        return {.rules = std::make_shared<qv_match::RuleSet>(qv_netplay::short_match_rules())};
    }
    Session host{options()}, guest{options()};

    bool until(const std::function<bool()>& fits) {
        for (int i = 0; i < 200'000 && !fits(); ++i) {
            for (auto* each : {&host, &guest}) each->frame({});
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return fits();
    }
    template <class Notice>
    std::optional<Notice> told(Session& session) {
        std::optional<Notice> found;
        until([&] {
            for (auto& notice : std::exchange(session.notices, {}))
                if (auto* it = std::get_if<Notice>(&notice); it && !found) found = std::move(*it);
            return found.has_value();
        });
        return found;
    }
};

TEST_F(Sessions, FriendsMeetInAHostedGame) {
    host.carry_out(HostGame{.port = own_ports(), .players = 4});
    const auto hosted = told<Hosted>(host);
    ASSERT_TRUE(hosted);
    ASSERT_TRUE(told<ServerAccepts>(host));
    host.carry_out(AskRoom{qv_net::CreateRoom{.seats = 4, .persona = {"Bob", {}}}});
    const auto room = told<qv_net::RoomState>(host);
    ASSERT_TRUE(room);

    guest.carry_out(ConnectTo{qv_net::ipv4(127, 0, 0, 1, hosted->port), {}});
    ASSERT_TRUE(told<ServerAccepts>(guest));
    guest.carry_out(WatchRooms{true});
    const auto list = told<qv_net::RoomList>(guest);
    ASSERT_TRUE(list);
    EXPECT_EQ(list->rooms.at(0).name, "Bob");
    guest.carry_out(AskRoom{qv_net::JoinRoom{room->room, {"Bob", {}}}});
    EXPECT_EQ(told<qv_net::RoomState>(guest)->members.at(1).name, "Bob2");

    host.carry_out(AskRoom{qv_net::StartMatch{}});
    EXPECT_EQ(told<BattleStarts>(guest)->seat, 1);
    const auto match = guest.begun();
    ASSERT_TRUE(match && match->sim());
    EXPECT_GT(match->countdown().value_or(1), 0.0f);  // a slow machine may have it behind it
    EXPECT_TRUE(until([&] { return match->link().kind == LinkKind::round_trip; }));
    EXPECT_TRUE(guest.ticket());
    EXPECT_FALSE(host.ticket());  // its server goes with it

    // Who hosts may leave: the others play on until they go, or until his program ends.
    host.carry_out(LeaveNetwork{});
    const auto inherited = told<qv_net::RoomState>(guest);
    ASSERT_TRUE(inherited);
    EXPECT_EQ(inherited->owner, inherited->own);
    EXPECT_TRUE(inherited->in_match);
    EXPECT_TRUE(host.serves_friends());
    host = Session(options());
    EXPECT_EQ(told<SessionEnded>(guest)->reason, qv_net::ByeReason::shutdown);
    EXPECT_FALSE(guest.ticket());
}

TEST_F(Sessions, WhoEndsTheGameInARoomHasLeftIt) {
    host.carry_out(HostGame{.port = own_ports(), .players = 4});
    const auto hosted = told<Hosted>(host);
    ASSERT_TRUE(hosted && told<ServerAccepts>(host));
    host.carry_out(AskRoom{qv_net::CreateRoom{.seats = 4}});
    const auto room = told<qv_net::RoomState>(host);
    ASSERT_TRUE(room);
    guest.carry_out(ConnectTo{qv_net::ipv4(127, 0, 0, 1, hosted->port), {}});
    ASSERT_TRUE(told<ServerAccepts>(guest));
    guest.carry_out(AskRoom{qv_net::JoinRoom{room->room, {}}});
    ASSERT_EQ(told<qv_net::RoomState>(host)->members.size(), 2u);

    const auto ended = std::chrono::steady_clock::now();
    { const Session gone = std::exchange(guest, Session(options())); }
    EXPECT_EQ(told<qv_net::RoomState>(host)->members.size(), 1u);
    EXPECT_LT(std::chrono::steady_clock::now() - ended, std::chrono::seconds(15)) << "only silence told of it";
}

TEST_F(Sessions, AHostedGameEndsWithItsLastPlayer) {
    host.carry_out(HostGame{.port = own_ports(), .players = 4});
    ASSERT_TRUE(told<ServerAccepts>(host));
    host.carry_out(LeaveNetwork{});
    EXPECT_TRUE(until([&] { return !host.serves_friends(); }));
}

TEST_F(Sessions, WhatGoesWrongIsTold) {
    guest.carry_out(ReturnToBattle{});
    EXPECT_TRUE(told<ReturnFailed>(guest));
    guest.carry_out(LookUpName{std::string(64, 'x'), 46224, 7});  // refused without asking the network
    EXPECT_EQ(told<NameNotFound>(guest)->number, 7u);

    guest.carry_out(LookUpName{"localhost", 46224, 8});
    std::optional<NetNotice> answer;
    until([&] {
        for (auto& notice : std::exchange(guest.notices, {}))
            if (std::holds_alternative<NameFound>(notice) || std::holds_alternative<NameNotFound>(notice))
                answer = std::move(notice);
        return answer.has_value();
    });
    ASSERT_TRUE(answer);
    if (const auto* found = std::get_if<NameFound>(&*answer))
        EXPECT_EQ(found->address, qv_net::ipv4(127, 0, 0, 1, 46224));
    else
        GTEST_SKIP() << "this machine doesn't know itself as localhost";
}

}  // namespace
}  // namespace qv_game
