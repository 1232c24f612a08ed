#include <functional>
#include <gtest/gtest.h>
#include <thread>

#include "own_ports.hpp"
#include "qv_game/menu/menu.hpp"
#include "qv_game/menu/network/net_step.hpp"
#include "qv_game/net/session.hpp"
#include "qv_game/words.hpp"
#include "qv_netplay/room_options.hpp"

namespace qv_game {
namespace {

using Screen = NetGame::Screen;

// A player who has nothing but his menu.
struct Friend {
    Friend() {
        menu.choices.rules = std::make_shared<qv_match::RuleSet>(qv_netplay::short_match_rules());
        menu.choices.settings.own_network = true;
        menu.pages.emplace_back(NetworkPage{});
    }
    void frame() {
        session.frame({});
        for (const auto& notice : std::exchange(session.notices, {}))
            for (auto& action : handle_notice(menu.choices, notice)) session.carry_out(action);
    }
    std::string_view press(qv_show::NetRow row, Act act = Act::enter) {
        std::get<NetworkPage>(menu.pages.back()) = {row};
        return carry_out(menu.take(Action{.act = act}));
    }
    void type(qv_show::NetRow row, std::string_view text) {
        const auto number = static_cast<std::uint16_t>(row);
        carry_out(menu.take(Action{.act = Act::click, .at = {.page = qv_show::Page::network, .row = number}}));
        for (const char c : text) carry_out(menu.take(Action{.act = Act::type, .letter = static_cast<char32_t>(c)}));
    }
    std::string_view carry_out(const Reply& reply) {
        for (const auto& request : reply.requests) {
            auto action = std::get<NetAction>(request);
            if (auto* host = std::get_if<HostGame>(&action)) host->port = own_ports();
            session.carry_out(action);
        }
        return reply.sound;
    }
    NetGame& net() { return menu.choices.net; }

    Menu menu;
    Session session{{.rules = std::make_shared<qv_match::RuleSet>(qv_netplay::short_match_rules())}};
};

TEST(NetworkPages, LeadFriendsIntoOneBattle) {
    Friend host, guest;
    const auto until = [&](const std::function<bool()>& done) {
        for (int i = 0; i < 200'000; ++i) {
            if (done()) return true;
            host.frame();
            guest.frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    };
    host.type(qv_show::NetRow::name, "Ann");
    host.press(qv_show::NetRow::host);
    ASSERT_TRUE(until([&] { return host.net().screen == Screen::room; }));
    EXPECT_TRUE(host.net().owns_room());

    EXPECT_EQ(guest.press(qv_show::NetRow::join), error_sound);  // nothing is typed yet
    guest.type(qv_show::NetRow::address, "127.0.0.1:" + std::to_string(*host.net().hosted));
    guest.type(qv_show::NetRow::code, "000000");
    guest.press(qv_show::NetRow::join);
    ASSERT_TRUE(until([&] { return guest.net().screen == Screen::error; }));
    EXPECT_EQ(guest.net().error.front(), words("net.err.room_not_found"));
    guest.press(qv_show::NetRow::back);

    guest.press(qv_show::NetRow::address);
    ASSERT_TRUE(until([&] { return guest.net().rooms && !guest.net().rooms->rooms.empty(); }));
    guest.press(qv_show::NetRow::room);
    ASSERT_TRUE(until([&] { return guest.net().screen == Screen::room; }));
    EXPECT_FALSE(guest.net().owns_room());

    // The fighter is chosen among the heroes.
    guest.press(qv_show::NetRow::race);
    auto& heroes = std::get<HeroSelect>(guest.menu.pages.back());
    heroes.race = 4;
    EXPECT_NE(view(heroes, guest.menu.choices).hint.find("Enter — done"), std::string::npos);
    guest.carry_out(guest.menu.take(Action{.act = Act::enter}));
    EXPECT_TRUE(until([&] { return host.net().room->members.back().race == 5; }));

    host.press(qv_show::NetRow::cube, Act::right);
    const auto cube = [&] { return qv_netplay::RoomOptions::read(guest.net().room->options, {}).cube; };
    EXPECT_TRUE(until([&] { return cube() == 3; }));
    host.press(qv_show::NetRow::start);
    EXPECT_TRUE(until([&] { return guest.session.new_match().has_value(); }));
    EXPECT_EQ(guest.net().screen, Screen::starting);
}

TEST(NetworkPages, LeadFromAnErrorToTheFieldToCorrect) {
    Friend player;
    const auto page = [&] { return valid_focus(std::get<NetworkPage>(player.menu.pages.back()), player.menu.choices); };
    const auto fails = [&](const NetNotice& notice) {
        player.net().screen = Screen::connecting;
        handle_notice(player.menu.choices, notice);
        EXPECT_EQ(player.net().screen, Screen::error);
        // By the mouse, then a key.
        for (const Act act : {Act::point, Act::enter})
            player.menu.take(Action{
                .act = act,
                .at = {.page = qv_show::Page::network, .row = static_cast<std::uint16_t>(qv_show::NetRow::back)}});
        EXPECT_EQ(player.net().screen, Screen::lobby);
        return page().row;
    };
    player.type(qv_show::NetRow::address, "192.0.2.1");
    player.menu.take(Action{.act = Act::enter});
    EXPECT_EQ(fails(NobodyAnswers{}), qv_show::NetRow::address);
    // Letters and Enter go to it, wherever the mouse is.
    player.menu.take(
        Action{.act = Act::point,
               .at = {.page = qv_show::Page::network, .row = static_cast<std::uint16_t>(qv_show::NetRow::back)}});
    player.menu.take(Action{.act = Act::type, .letter = '2'});
    EXPECT_EQ(player.net().address, "192.0.2.12");
    player.menu.take(Action{.act = Act::enter});
    EXPECT_EQ(player.net().screen, Screen::rooms);
    player.menu.take(Action{.act = Act::back});

    player.press(qv_show::NetRow::join);
    EXPECT_EQ(page().row, qv_show::NetRow::code);
    player.type(qv_show::NetRow::code, "123456");
    player.menu.take(Action{.act = Act::enter});
    handle_notice(player.menu.choices, ServerAccepts{});
    EXPECT_EQ(fails(qv_net::RoomError{.fault = qv_net::RoomFault::not_found}), qv_show::NetRow::code);
    EXPECT_EQ(fails(HostFailed{}), qv_show::NetRow::host);
}

// Its answer may still be on the way when he leaves.
TEST(NetworkPages, IgnoreAServerThatThePlayerHasLeft) {
    Friend player;
    for (const Screen screen : {Screen::lobby, Screen::error})
        for (const NetNotice& notice : {NetNotice(ServerAccepts{}), NetNotice(NobodyAnswers{}), NetNotice(SeatLost{}),
                                        NetNotice(qv_net::RoomState{}), NetNotice(BattleStarts{})}) {
            player.net().screen = screen;
            EXPECT_TRUE(handle_notice(player.menu.choices, notice).empty());
            EXPECT_EQ(player.net().screen, screen);
            EXPECT_FALSE(player.net().room);
        }
}

TEST(NetworkPages, ForgetARefusalWhenTheyClose) {
    Friend player;
    EXPECT_EQ(player.press(qv_show::NetRow::join), error_sound);
    EXPECT_FALSE(player.net().message.empty());
    player.press(qv_show::NetRow::back);
    EXPECT_TRUE(player.net().message.empty());
}

TEST(NetworkPages, AskForSmallerRoomsUntilTheServerAgrees) {
    Friend player;
    player.menu.choices.settings.looks = {{qv_match::Race::Plants, {{"face", "succulent"}}}};
    player.net().seats = 5;
    connect(player.menu.choices, NetGame::Aim::create, "127.0.0.1");
    const auto asked = [&](const NetNotice& notice) {
        const auto next = handle_notice(player.menu.choices, notice);
        return next.empty() ? qv_net::CreateRoom{}
                            : std::get<qv_net::CreateRoom>(std::get<SendRoomOp>(next.front()).op);
    };
    const qv_net::RoomError refusal{.fault = qv_net::RoomFault::bad_value};
    const auto first = asked(ServerAccepts{});
    EXPECT_EQ(first.seats, 5);
    EXPECT_EQ(first.persona.look, (qv_base::Bytes{0, 1}));
    EXPECT_EQ(asked(refusal).seats, 2);
    EXPECT_EQ(asked(refusal).seats, 1);
    EXPECT_EQ(asked(refusal).seats, 0);
    EXPECT_EQ(player.net().screen, Screen::error);
    EXPECT_EQ(player.net().seats, 5);
}

TEST(NetworkPages, LeadWhereAFriendPlaysNow) {
    Friend player;
    const auto focus = [&] { return std::get<NetworkPage>(player.menu.pages.back()).row; };
    player.net().screen = Screen::connecting;
    handle_notice(player.menu.choices, SeatLost{});
    EXPECT_TRUE(offers_games_nearby(player.menu.choices));
    player.press(qv_show::NetRow::nearby);
    EXPECT_EQ(player.net().screen, Screen::lobby);
    EXPECT_EQ(focus(), qv_show::NetRow::game);

    const qv_net::ServerInfo in_battle{.kind = qv_net::ServerKind::hosted_by_client, .rooms = 1, .max_rooms = 8};
    player.net().found = {{.info = in_battle}};
    player.press(qv_show::NetRow::game);
    EXPECT_EQ(focus(), qv_show::NetRow::code);

    // Not on his own network, if he has played through the online service.
    player.menu.choices.settings.own_network = false;
    player.net().online_host = "play-1.example";
    player.net().screen = Screen::connecting;
    handle_notice(player.menu.choices, SeatLost{});
    EXPECT_FALSE(offers_games_nearby(player.menu.choices));
}

TEST(NetworkPages, KeepTheAddressOfTheOnlineService) {
    Friend player;
    player.menu.choices.settings.own_network = false;
    player.net().online_host = "play-1.example";
    player.type(qv_show::NetRow::code, "123");
    for (const Act act : {Act::up, Act::erase}) player.menu.take(Action{.act = act});  // to the address
    player.menu.take(Action{.act = Act::type, .letter = '4'});
    EXPECT_EQ(player.net().code, "123");
    EXPECT_EQ(player.net().address, "");
    const auto shown = view(std::get<NetworkPage>(player.menu.pages.back()), player.menu.choices).beside;
    EXPECT_EQ(std::ranges::find(shown, qv_show::NetRow::address, &qv_show::NetworkView::Line::row)->value.text,
              player.net().online_host);
    player.menu.take(Action{.act = Act::enter});
    EXPECT_EQ(player.net().screen, Screen::rooms);
    EXPECT_EQ(player.net().server, player.net().online_host);
}

// Even if he plays through the online service otherwise.
TEST(NetworkPages, JoinTheFriendWhoseAddressWasOnTheCommandLine) {
    Friend player;
    player.menu.choices.settings.own_network = false;
    player.net().online_host = "play-1.example";
    auto& page = std::get<NetworkPage>(player.menu.pages.back());
    apply_net_options(page, player.menu.choices, {.net_join = qv_net::read_address("192.0.2.1:46224")});
    for (const char digit : {'1', '2', '3', '4', '5', '6'})
        player.menu.take(Action{.act = Act::type, .letter = static_cast<char32_t>(digit)});
    player.menu.take(Action{.act = Act::enter});
    EXPECT_EQ(player.net().server, "192.0.2.1:46224");
}

// In both languages, with everything that can be on a page.
TEST(NetworkPages, StandAboveTheHint) {
    Friend player;
    Menu& menu = player.menu;
    NetGame& net = player.net();
    net.found.resize(9);
    net.offer.emplace();
    net.rooms.emplace().rooms.resize(9);
    net.room.emplace().members.resize(7);
    net.room->options = qv_netplay::RoomOptions{.teams = 2}.to_bytes();
    for (const Language language : {Language::english, Language::russian}) {
        set_language(language);
        for (const Screen screen : {Screen::lobby, Screen::rooms, Screen::room}) {
            net.screen = screen;
            net.message = words("net.locked.host_settings");
            menu.draw({1280, 720});
            for (const auto& piece : menu.tree->pieces())
                if (piece.kind == engine::ui::Piece::Kind::words && piece.words != words("net.hint") &&
                    piece.words != words("net.hint.room")) {
                    EXPECT_LT(piece.place.bottom(), 720 - qv_show::parts::hint_height) << piece.words;
                    EXPECT_LT(piece.place.right(), 1280) << piece.words;
                }
        }
    }
    set_language(Language::english);
}

}  // namespace
}  // namespace qv_game
