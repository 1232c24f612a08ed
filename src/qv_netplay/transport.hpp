#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <span>
#include <system_error>

#include "qv_net/client.hpp"

namespace qv_netplay {

using qv_net::Address;
using qv_net::Mail;
using qv_net::Time;

struct Received {
    std::size_t size = 0;
    Address from;
    Time read_delay = 0;  // how long ago it arrived
};

// Sends and receives datagrams, without ever blocking.
struct Transport {
    virtual ~Transport() = default;
    // An error means that the socket no longer works.
    virtual std::expected<std::optional<Received>, std::error_code> receive(std::span<std::uint8_t> buffer) = 0;
    // What can't be sent is counted and dropped, as on any network: one bad address must not affect the others.
    virtual void send(const Mail& mail) = 0;
    virtual Address address() const = 0;  // with the port actually bound

    std::uint64_t unsent = 0;
};

}  // namespace qv_netplay
