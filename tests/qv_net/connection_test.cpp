#include <gtest/gtest.h>

#include "qv_net/bad_line.hpp"

namespace qv_net::test {
namespace {

// What a server answers to one datagram, without a network in between.
std::vector<Datagram> answers(Server& server, Time now, const Address& from, const Datagram& datagram) {
    server.receive(now, from, *write_datagram(datagram));
    std::vector<Datagram> all;
    for (const auto& mail : std::exchange(server.outgoing, {})) all.push_back(*read_datagram(mail.bytes));
    return all;
}

template <class Kind>
Kind answer(Server& server, Time now, const Address& from, const Datagram& datagram) {
    const auto all = answers(server, now, from, datagram);
    return all.empty() || !std::holds_alternative<Kind>(all[0]) ? Kind{} : std::get<Kind>(all[0]);
}

std::uint32_t connect(Server& server, Time now, const Address& from, std::uint64_t nonce = 1) {
    const auto challenge = answer<Challenge>(server, now, from, Hello{.nonce = nonce});
    return answer<Accept>(server, now, from, Hello{.nonce = nonce, .cookie = challenge.cookie}).token;
}

TEST(Connection, CookiesProveTheSender) {
    Server server({.seed = 7, .key = {{7, 1}}});
    const auto anna = client_address(0);
    const auto cookie = answer<Challenge>(server, 1, anna, Hello{.nonce = 5}).cookie;
    EXPECT_NE(cookie, 0u);
    EXPECT_EQ(server.sessions(), 0u);

    const Hello hello{.nonce = 5, .cookie = cookie};
    EXPECT_NE(answer<Challenge>(server, 1, client_address(1), hello).cookie, 0u);  // not another's cookie
    EXPECT_NE(answer<Challenge>(server, 20 * second, anna, hello).cookie, 0u);     // nor an old one
    const auto token = answer<Accept>(server, 10 * second, anna, hello).token;
    EXPECT_NE(token, 0u);
    EXPECT_EQ(answer<Accept>(server, 10 * second, anna, hello).token, token);
    EXPECT_EQ(server.sessions(), 1u);
}

TEST(Connection, OnlyMatchingProgramsPlayTogether) {
    Server server({.identity = {1, 2}});
    const struct {
        Hello hello;
        RejectReason reason;
    } cases[] = {
        {{.protocol = 43, .identity = {9, 9}}, RejectReason::protocol},
        {{.identity = {9, 2}}, RejectReason::build},
        {{.identity = {1, 9}}, RejectReason::settings},
    };
    for (const auto& c : cases) {
        const auto reject = answer<Reject>(server, 1, client_address(0), c.hello);
        EXPECT_EQ(reject.reason, c.reason);
        EXPECT_EQ(reject.identity, (Identity{1, 2}));
    }
}

TEST(Connection, OneMachineCantTakeEverything) {
    Server server({.max_sessions = 20, .max_sessions_per_ip = 3});
    const auto from = [](int machine, int port) {
        return ipv4(10, 0, 0, static_cast<std::uint8_t>(machine), static_cast<std::uint16_t>(port));
    };
    for (int port = 1; port <= 4; ++port) EXPECT_EQ(connect(server, 1, from(1, port)) != 0, port <= 3);
    EXPECT_EQ(server.counters.refused_per_ip, 1u);
    // Nor may it keep coming and going.
    int let_in = 0;
    for (std::uint64_t nonce = 2; nonce <= 50; ++nonce) let_in += connect(server, 3 * second, from(3, 1), nonce) != 0;
    EXPECT_EQ(let_in, 12);
    EXPECT_NE(connect(server, 5 * second, from(3, 1), 99), 0u);
    // With IPv6 one machine has as many addresses as it likes.
    for (std::uint8_t i = 1; i <= 4; ++i) {
        Address address{.v6 = true, .ip = {0x20, 1, 0, 0, 0, 0, 0, 1, i}, .port = 9};
        EXPECT_EQ(connect(server, 1, address) != 0, i <= 3);
    }

    int answered = 0;
    for (int i = 0; i < 250; ++i) answered += !answers(server, 1, from(2, 1), Discover{}).empty();
    EXPECT_EQ(answered, 200);
    EXPECT_TRUE(answers(server, 2'000, from(2, 7), Discover{}).empty());
    EXPECT_FALSE(answers(server, 2'600, from(2, 7), Discover{}).empty());
}

// Somebody connects, speaks, is silent, leaves and plays at random, from many ports of one machine.
TEST(Connection, NoTimingHoldsMoreThanTwiceTheLimitOfAMachine) {
    constexpr std::size_t limit = 3, ports = 40;
    const Address machines[] = {ipv4(10, 0, 0, 1, 0), ipv4(127, 0, 0, 1, 0), {.v6 = true, .ip = {0x20, 1}}};
    for (const auto& machine : machines) {
        Server server({.max_sessions_per_ip = limit, .host_timeout = 60 * second, .key = {{1, 1}}});
        std::array<std::uint32_t, ports> tokens{};
        std::uint64_t seed = 1;
        const auto random = [&] { return qv_base::mix64(seed += qv_base::splitmix_step); };
        std::uint16_t number = 0;
        std::size_t most = 0;
        Time now = 1;
        for (int step = 0; step < 5'000; ++step) {
            now += random() % second;
            server.poll(now);
            const auto port = random() % ports;
            Address from = machine;
            from.port = static_cast<std::uint16_t>(port + 1);
            if (from.v6) from.ip[15] = static_cast<std::uint8_t>(port);
            const auto send = [&](const Message& message) {
                server.receive(now, from, *write_message(tokens[port], message));
            };
            const RoomCode room = server.rooms().empty() ? 1 : server.rooms().begin()->first;
            switch (random() % 8) {
                case 0: send(Bye{}); break;
                case 1: send(RoomRequest{++number, CreateRoom{.seats = 4}}); break;
                case 2: send(RoomRequest{++number, JoinRoom{room, {}}}); break;
                case 3: server.start_match(room, {}, now); break;
                case 4:
                case 5: send(Ping{now, 0}); break;
                default: tokens[port] = connect(server, now, from, random());
            }
            server.outgoing.clear();
            server.events.clear();
            most = std::max(most, server.sessions());
        }
        EXPECT_EQ(most, 2 * limit) << to_text(machine);
    }
}

TEST(Connection, ForgedSendersDontFillTheMemory) {
    MachineThrottles machines;
    const Rate rate{1, 1};
    EXPECT_TRUE(machines.pass(client_address(1), rate, 3, 1));
    for (int i = 10; i < 12; ++i) EXPECT_TRUE(machines.pass(client_address(i), rate, 3, 1));
    EXPECT_FALSE(machines.pass(client_address(1), rate, 3, 1));  // still known, and the latest again
    EXPECT_TRUE(machines.pass(client_address(12), rate, 3, 1));  // 10 is forgotten
    EXPECT_FALSE(machines.pass(client_address(1), rate, 3, 1));
    EXPECT_TRUE(machines.pass(client_address(10), rate, 3, 1));
}

TEST(Connection, IsInARoomAfterThreeRoundTrips) {
    Connections world({.delay = 50'000});
    auto& client = world.add_client();
    client.ask(CreateRoom{.seats = 4}, world.now);
    world.run(3 * 100'000 + 10);
    ASSERT_TRUE(client.room());
    EXPECT_EQ(client.room()->seats, 4);
    world.run(second);
    EXPECT_NEAR(static_cast<double>(client.clock().network_round_trip()), 100'000, 100);
    EXPECT_NEAR(static_cast<double>(client.clock().offset()), 0, 100);
}

TEST(Connection, EndsWithSilenceOrAGoodbye) {
    Connections world(good_line);
    auto& anna = world.add_client();
    auto& bert = world.add_client();
    world.run(second);
    world.net.lines[client_address(0)].lost = 1000;
    bert.close();
    world.run(second);
    EXPECT_EQ(world.server.sessions(), 1u);
    world.run(8 * second);
    EXPECT_EQ(anna.phase(), Client::Phase::connected);
    world.run(2 * second);
    EXPECT_EQ(heard<LinkClosed>(anna.events)->reason, ByeReason::timeout);
    world.run(5 * second);
    EXPECT_EQ(world.server.sessions(), 0u);

    Client lonely({.server = server_address}, 1);
    for (Time now = 1; now < 6 * second; now += 50'000) lonely.poll(now);
    EXPECT_EQ(lonely.outgoing.size(), 20u);
    EXPECT_TRUE(heard<NoAnswer>(lonely.events));
}

TEST(Connection, AHostMayBeSilentForLonger) {
    Server server({.host_timeout = 60 * second});
    connect(server, 1, ipv4(127, 0, 0, 1, 5000));
    connect(server, 1, client_address(0));
    for (const auto& [time, left] : {std::pair(14, 2u), {16, 1u}, {59, 1u}, {61, 0u}}) {
        server.poll(static_cast<Time>(time) * second);
        EXPECT_EQ(server.sessions(), left) << time;
    }
}

TEST(Connection, AddressesAreReadAndWritten) {
    for (const auto* text : {"0.0.0.0:46224", "255.1.2.3:0", "[::]:46224", "[fe80::1%3]:7"}) {
        const auto address = read_address(text);
        ASSERT_TRUE(address) << text;
        EXPECT_EQ(to_text(*address), text);
    }
    for (const auto* text : {"", "1.2.3.4", "1.2.3:5", "::1:5", "1.2.3.4:70000", "[::1]", "1.2.3.4:5x"})
        EXPECT_FALSE(read_address(text)) << text;
}

TEST(Connection, MachinesAreToldApart) {
    const auto same = [](std::string_view a, std::string_view b) {
        return machine_of(*read_address(a)) == machine_of(*read_address(b));
    };
    EXPECT_TRUE(same("1.2.3.4:5", "1.2.3.4:6"));
    EXPECT_FALSE(same("[::ffff:1.2.3.4]:5", "[::ffff:1.2.3.5]:5"));
    EXPECT_TRUE(same("[2001:db8::1]:5", "[2001:db8::2]:5"));
    EXPECT_FALSE(same("[fe80::1%3]:5", "[fe80::2%3]:5"));
    EXPECT_EQ(to_text(as_v6(*read_address("1.2.3.4:5"))), "[::ffff:1.2.3.4]:5");
}

}  // namespace
}  // namespace qv_net::test
