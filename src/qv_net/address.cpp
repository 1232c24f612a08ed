#include "qv_net/address.hpp"

#include <algorithm>
#include <arpa/inet.h>
#include <charconv>
#include <fmt/format.h>
#include <span>

namespace qv_net {
namespace {

// All of `text`, or nothing.
template <class T>
bool read_number(std::string_view text, T& number) {
    const auto* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    return error == std::errc{} && stop == end;
}

constexpr std::array<std::uint8_t, 12> mapped{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF};

}  // namespace

Address as_v4(const Address& address) {
    if (!address.v6 || !std::ranges::equal(mapped, std::span(address.ip).first(mapped.size()))) return address;
    return ipv4(address.ip[12], address.ip[13], address.ip[14], address.ip[15], address.port);
}

Address as_v6(const Address& address) {
    if (address.v6) return address;
    Address longer{.v6 = true, .port = address.port};
    std::ranges::copy(mapped, longer.ip.begin());
    std::copy_n(address.ip.begin(), 4, longer.ip.begin() + mapped.size());
    return longer;
}

std::string to_text(const Address& address) {
    std::array<char, INET6_ADDRSTRLEN> ip{};
    inet_ntop(address.v6 ? AF_INET6 : AF_INET, address.ip.data(), ip.data(), ip.size());
    if (!address.v6) return fmt::format("{}:{}", ip.data(), address.port);
    if (address.scope == 0) return fmt::format("[{}]:{}", ip.data(), address.port);
    return fmt::format("[{}%{}]:{}", ip.data(), address.scope, address.port);
}

std::optional<Address> read_address(std::string_view text) {
    const auto colon = text.rfind(':');
    if (colon == text.npos) return std::nullopt;
    Address address;
    if (!read_number(text.substr(colon + 1), address.port)) return std::nullopt;

    std::string ip(text.substr(0, colon));
    if (ip.starts_with('[') && ip.ends_with(']')) {
        address.v6 = true;
        ip = ip.substr(1, ip.size() - 2);
        if (const auto percent = ip.find('%'); percent != ip.npos) {
            if (!read_number(std::string_view(ip).substr(percent + 1), address.scope)) return std::nullopt;
            ip.resize(percent);
        }
    }
    if (inet_pton(address.v6 ? AF_INET6 : AF_INET, ip.c_str(), address.ip.data()) != 1) return std::nullopt;
    return as_v4(address);
}

}  // namespace qv_net
