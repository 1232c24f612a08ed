#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace qv_net {

// Where a datagram comes from or goes to. Addresses sort IPv4 first, then by their bytes and port.
struct Address {
    bool v6 = false;
    std::array<std::uint8_t, 16> ip{};  // the first four bytes of it for IPv4
    std::uint16_t port = 0;
    std::uint32_t flow = 0;  // of IPv6, as is the scope
    std::uint32_t scope = 0;
    std::uint8_t asked = 0;  // on a server: which of its own addresses the other writes to, as its socket numbers them

    friend auto operator<=>(const Address&, const Address&) = default;
};

constexpr Address ipv4(std::uint8_t a, std::uint8_t b, std::uint8_t c, std::uint8_t d, std::uint16_t port) {
    return {.ip = {a, b, c, d}, .port = port};
}

// The machine behind an address, for limits per machine: it can use any port, and with IPv6 any address with the same
// first eight bytes. Link-local addresses all begin alike, so those count whole.
constexpr Address machine_of(const Address& address) {
    Address machine{.v6 = address.v6, .ip = address.ip};
    const bool link_local = address.ip[0] == 0xFE && (address.ip[1] & 0xC0) == 0x80;  // fe80::/10
    if (machine.v6 && !link_local)
        for (std::size_t i = 8; i < machine.ip.size(); ++i) machine.ip[i] = 0;
    return machine;
}

constexpr bool is_loopback(const Address& address) {
    constexpr std::array<std::uint8_t, 16> v6{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1};
    return address.v6 ? address.ip == v6 : address.ip[0] == 127;
}

// An IPv6 socket maps IPv4 addresses to ::ffff:a.b.c.d, both ways. Everything else uses a.b.c.d.
Address as_v4(const Address& address);  // others stay as they are
Address as_v6(const Address& address);

// "192.168.0.7:46224", "[fe80::1%3]:46224"
std::string to_text(const Address& address);
std::optional<Address> read_address(std::string_view text);

}  // namespace qv_net
