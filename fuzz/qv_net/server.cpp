#include <cstddef>
#include <cstdint>
#include <cstring>

#include "qv_net/bad_line.hpp"

// What three connected clients, two of them in a match, send to a server. The input is a sequence of messages: the
// sender, the time that passes, the length, then the message without its token.

using namespace qv_net;

namespace {

struct Speaker {
    Address address;
    std::uint32_t token = 0;
};

std::uint32_t connect(Server& server, const Address& from) {
    server.receive(1, from, *write_datagram(Hello{}));
    const auto challenge = std::get<Challenge>(*read_datagram(server.outgoing.back().bytes));
    server.receive(1, from, *write_datagram(Hello{.cookie = challenge.cookie}));
    return std::get<Accept>(*read_datagram(server.outgoing.back().bytes)).token;
}

void say(Server& server, const Speaker& speaker, const Message& message) {
    server.receive(1, speaker.address, *write_message(speaker.token, message));
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    constexpr Rate unlimited{1'000'000, 1'000'000};
    Server server({.datagrams = unlimited, .requests = unlimited, .key = Key{1, 2}});
    Speaker speakers[3];
    for (int i = 0; i < 3; ++i) speakers[i] = {test::client_address(i), connect(server, test::client_address(i))};
    say(server, speakers[0], RoomRequest{1, CreateRoom{.seats = 3}});
    const auto room = server.rooms().begin()->first;
    say(server, speakers[1], RoomRequest{1, JoinRoom{room, {}}});
    server.start_match(room, {.spec = {1}}, 1);

    Time now = 1;
    Tick tick = 0;
    qv_base::ByteReader reader({data, size});
    while (!reader.rest().empty()) {
        const auto& speaker = speakers[reader.fixed<std::uint8_t>() % 3];
        const Time passed = reader.fixed<std::uint8_t>();
        now += passed * passed * 100;
        const auto message = reader.take(std::min<std::size_t>(reader.fixed<std::uint8_t>(), reader.rest().size()));
        Bytes bytes(message.begin(), message.end());
        if (!bytes.empty()) bytes.insert(bytes.begin() + 1, 4, 0);
        if (!bytes.empty()) std::memcpy(&bytes[1], &speaker.token, sizeof(speaker.token));
        server.receive(now, speaker.address, bytes);
        server.poll(now);
        for (SeatNumber seat = 0; seat < 2; ++seat) {
            server.take_input(room, seat, tick);
            server.send_news(room, seat, Bytes{1});
            server.send_state(room, seat, {.tick = tick, .records = {}});
        }
        if (passed == 255) server.end_match(room, {});
        ++tick;
        server.outgoing.clear();
        server.events.clear();
    }
    return 0;
}
