#include <cstddef>
#include <cstdint>
#include <cstring>

#include "qv_net/bad_line.hpp"

// What a server sends to a client in a match. The input is a sequence of messages: the time that passes, the length,
// then the message without its token.

using namespace qv_net;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    constexpr std::uint32_t token = 77;
    Client client({.server = test::server_address}, 1);
    const auto hello = std::get<Hello>(*read_datagram(client.outgoing.front().bytes));
    client.receive(1, test::server_address, *write_datagram(Accept{hello.nonce, token, 1}));
    client.receive(1, test::server_address, *write_message(token, MatchStart{.spec = {1}}));

    Time now = 1;
    qv_base::ByteReader reader({data, size});
    while (!reader.rest().empty()) {
        const Time passed = reader.fixed<std::uint8_t>();
        now += passed * passed * 100;
        const auto message = reader.take(std::min<std::size_t>(reader.fixed<std::uint8_t>(), reader.rest().size()));
        Bytes bytes(message.begin(), message.end());
        if (!bytes.empty()) bytes.insert(bytes.begin() + 1, 4, 0);
        if (!bytes.empty()) std::memcpy(&bytes[1], &token, sizeof(token));
        client.receive(now, test::server_address, bytes);
        client.poll(now);
        for (const auto& mail : client.outgoing)
            if (mail.bytes.size() > most_datagram_bytes || !read_datagram(mail.bytes)) std::abort();
        client.outgoing.clear();
        client.events.clear();
    }
    return 0;
}
