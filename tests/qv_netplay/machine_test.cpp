#include "qv_netplay/machine.hpp"

#include <array>
#include <gtest/gtest.h>
#include <thread>

#include "own_ports.hpp"
#include "qv_netplay/udp_socket.hpp"

namespace qv_netplay {
namespace {

// Sends back whatever arrives.
struct Echo : Service {
    Echo(Transport& its_socket, std::atomic<int>& its_steps) : socket(its_socket), steps(its_steps) {}
    ~Echo() override { steps = -1; }
    std::optional<Time> step(Time now) override {
        ++steps;
        std::array<std::uint8_t, 16> buffer{};
        while (const auto letter = socket.receive(buffer).value())
            socket.send({letter->from, {buffer.begin(), buffer.begin() + letter->size}});
        return now + qv_net::second / 100;
    }
    Transport& socket;
    std::atomic<int>& steps;
};

// Asks an Echo until it answers.
std::optional<Address> who_answers(Transport& own, const Address& asked) {
    std::array<std::uint8_t, 16> buffer{};
    for (int i = 0; i < 10'000; ++i) {
        if (i % 100 == 0) own.send({asked, {7}});
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        if (const auto answer = own.receive(buffer).value()) {
            EXPECT_EQ(buffer[0], 7);
            return answer->from;
        }
    }
    return std::nullopt;
}

TEST(ThisMachine, ServesInTheBackground) {
    const auto machine = this_machine();
    const auto own = machine->bind(qv_net::ipv4(127, 0, 0, 1, 0)).value();
    std::atomic<int> steps = 0;
    const auto port = own_ports();
    const auto at = qv_net::ipv4(127, 0, 0, 2, port);  // one of this machine's many
    auto served = machine->serve(qv_net::ipv4(0, 0, 0, 0, port),
                                 [&](Transport& socket) { return std::make_unique<Echo>(socket, steps); });
    ASSERT_TRUE(served) << served.error().message();
    EXPECT_FALSE(machine->bind(at)) << "the address is taken";

    EXPECT_EQ(who_answers(*own, at), at);
    EXPECT_GT(steps, 0);
    served->reset();
    EXPECT_EQ(steps, -1);
}

// A forged datagram to another address must not change where a player's answers come from.
TEST(ThisMachine, AnswersFromTheAddressThatWasAsked) {
    auto server = UdpSocket::bind({}).value();
    server.answer_from_asked();
    auto client = UdpSocket::bind({}).value();
    const auto port = server.address().port;
    const std::array asked{qv_net::ipv4(127, 0, 0, 2, port), qv_net::ipv4(127, 0, 0, 3, port)};
    std::array<std::uint8_t, 16> buffer{};
    std::vector<Address> senders;
    for (const auto& address : asked) client.send({address, {7}});
    while (const auto question = server.receive(buffer).value()) senders.push_back(question->from);
    ASSERT_EQ(senders.size(), asked.size());
    for (const auto& sender : senders) server.send({sender, {7}});
    for (const auto& address : asked) EXPECT_EQ(client.receive(buffer).value()->from, address);
}

TEST(ThisMachine, FindsGamesThatListenOnIpv6) {
    const auto machine = this_machine();
    std::atomic<int> steps = 0;
    const auto port = own_ports();
    const auto served = machine->serve({.v6 = true, .port = port},
                                       [&](Transport& socket) { return std::make_unique<Echo>(socket, steps); });
    if (!served) GTEST_SKIP() << "this machine has no IPv6";
    const auto everybody = qv_net::ipv4(127, 255, 255, 255, port);
    const auto dead = qv_net::ipv4(127, 0, 0, 1, static_cast<std::uint16_t>(port + 1));
    EXPECT_EQ(first_to_answer({dead, qv_net::ipv4(127, 0, 0, 3, port)}), qv_net::ipv4(127, 0, 0, 3, port));

    const auto own = machine->bind({}).value();
    EXPECT_TRUE(who_answers(*own, everybody));
}

TEST(ThisMachine, FinishesItsWorkAndWritesInOrder) {
    auto machine = this_machine();
    std::atomic<int> done = 0;
    std::string written;
    auto found = machine->look_up(std::string(64, 'x'), 1);  // refused without asking the network
    for (const char letter : {'a', 'b', 'c', 'd', 'e'}) {
        machine->begin([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            ++done;
        });
        machine->write([&written, letter] { written += letter; });
    }
    auto made = machine->make([] { return 7; });
    machine.reset();
    EXPECT_EQ(done, 5);
    EXPECT_EQ(written, "abcde");
    ASSERT_TRUE(is_ready(made));
    EXPECT_EQ(made.get(), 7);
    EXPECT_FALSE(found.get());
}

}  // namespace
}  // namespace qv_netplay
