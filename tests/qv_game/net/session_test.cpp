#include "qv_game/net/session.hpp"

#include <functional>
#include <gtest/gtest.h>

#include "engine/app/app.hpp"
#include "qv_game/battle/matches.hpp"
#include "qv_netplay/room_options.hpp"
#include "qv_netplay/world.hpp"

namespace qv_game {
namespace {

// Two games on machines of their own.
struct Sessions : testing::Test {
    static SessionOptions on(std::shared_ptr<qv_netplay::Machine> machine) {
        return {.rules = std::make_shared<qv_match::RuleSet>(qv_netplay::short_match_rules()),
                .machine = std::move(machine)};
    }
    qv_netplay::test::World world;
    std::shared_ptr<qv_netplay::test::WorldMachine> home = world.add_machine(), away = world.add_machine();
    Session host{on(home)}, guest{on(away)};

    bool until(const std::function<bool()>& fits) {
        for (const auto end = world.now + 60 * qv_net::second; world.now < end && !fits();) {
            for (auto* each : {&host, &guest}) each->frame({});
            world.run(qv_net::second / 60);
        }
        return fits();
    }
    template <class Notice>
    std::optional<Notice> next_notice(Session& session) {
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
    host.carry_out(HostGame{.players = 4});
    const auto hosted = next_notice<Hosted>(host);
    ASSERT_TRUE(hosted);
    ASSERT_TRUE(next_notice<ServerAccepts>(host));
    host.carry_out(SendRoomOp{qv_net::CreateRoom{.seats = 4, .persona = {"Bob", {}}}});
    const auto room = next_notice<qv_net::RoomState>(host);
    ASSERT_TRUE(room);

    guest.carry_out(ConnectTo{home->address(hosted->port), {}});
    ASSERT_TRUE(next_notice<ServerAccepts>(guest));
    guest.carry_out(WatchRooms{true});
    const auto list = next_notice<qv_net::RoomList>(guest);
    ASSERT_TRUE(list);
    EXPECT_EQ(list->rooms.at(0).name, "Bob");
    guest.carry_out(SendRoomOp{qv_net::JoinRoom{room->room, {"Bob", {}}}});
    EXPECT_EQ(next_notice<qv_net::RoomState>(guest)->members.at(1).name, "Bob2");

    host.carry_out(SendRoomOp{qv_net::StartMatch{}});
    EXPECT_EQ(next_notice<BattleStarts>(guest)->seat, 1);
    const auto match = guest.new_match();
    ASSERT_TRUE(match && match->sim());
    EXPECT_GT(match->countdown().value_or(0), 0.0f);
    ClientState client{.battle = begin_battle(*match)};
    client.battle->created = 0;
    client.battle->rehearsed = true;  // there is no graphics card
    engine::ecs::World parts;
    parts.insert(engine::app::Clock{});
    engine::ecs::Reader reader;
    const auto created = [&] {
        create_world(client, engine::ecs::View(parts, reader));
        return client.battle->created;
    };
    EXPECT_LT(created(), 1);
    EXPECT_TRUE(until([&] { return !match->countdown(); }));
    EXPECT_EQ(created(), 1) << "the world is still being created while others fight";
    const auto has_link = [&] { return match->link().kind == LinkKind::round_trip; };
    EXPECT_TRUE(until(has_link));
    away->lose_ports();
    EXPECT_TRUE(until([&] { return !has_link(); }));
    EXPECT_TRUE(until(has_link)) << "only another port leads back";
    EXPECT_TRUE(guest.ticket());
    EXPECT_FALSE(host.ticket());  // its server goes with it

    // The host may leave: the others play on until they go, or until his program ends.
    guest.notices.clear();
    host.carry_out(LeaveNetwork{});
    const auto inherited = next_notice<qv_net::RoomState>(guest);
    ASSERT_TRUE(inherited);
    EXPECT_EQ(inherited->owner, inherited->own);
    EXPECT_TRUE(inherited->in_match);
    EXPECT_TRUE(host.serves_friends());
    host = Session(on(home));
    EXPECT_EQ(next_notice<SessionEnded>(guest)->reason, qv_net::ByeReason::shutdown);
    EXPECT_FALSE(guest.ticket());
}

TEST_F(Sessions, QuittingTheGameLeavesTheRoom) {
    host.carry_out(HostGame{.players = 4});
    const auto hosted = next_notice<Hosted>(host);
    ASSERT_TRUE(hosted && next_notice<ServerAccepts>(host));
    host.carry_out(SendRoomOp{qv_net::CreateRoom{.seats = 4}});
    const auto room = next_notice<qv_net::RoomState>(host);
    ASSERT_TRUE(room);
    guest.carry_out(ConnectTo{home->address(hosted->port), {}});
    ASSERT_TRUE(next_notice<ServerAccepts>(guest));
    guest.carry_out(SendRoomOp{qv_net::JoinRoom{room->room, {}}});
    ASSERT_EQ(next_notice<qv_net::RoomState>(host)->members.size(), 2u);

    const auto ended = world.now;
    { const Session gone = std::exchange(guest, Session(on(away))); }
    EXPECT_EQ(next_notice<qv_net::RoomState>(host)->members.size(), 1u);
    EXPECT_LT(world.now - ended, qv_net::second) << "it was noticed only by its silence";
}

TEST_F(Sessions, AHostedGameEndsWithItsLastPlayer) {
    host.carry_out(HostGame{.port = 0, .players = 4});  // on any free port
    ASSERT_TRUE(next_notice<ServerAccepts>(host));
    host.carry_out(LeaveNetwork{});
    EXPECT_TRUE(until([&] { return !host.serves_friends(); }));
}

TEST_F(Sessions, ErrorsAreReported) {
    guest.carry_out(ReturnToBattle{});
    EXPECT_TRUE(next_notice<ReturnFailed>(guest));
    guest.carry_out(LookUpName{"nobody", 46224, 7});
    EXPECT_EQ(next_notice<NameNotFound>(guest)->number, 7u);
    world.names["home"] = home->address();
    guest.carry_out(LookUpName{"home", 46224, 8});
    EXPECT_EQ(next_notice<NameFound>(guest)->address, home->address(46224));
}

}  // namespace
}  // namespace qv_game
