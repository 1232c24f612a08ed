#include "qv_game/net/discovery.hpp"

#include <algorithm>
#include <array>

#include "qv_base/log.hpp"

namespace qv_game {
namespace {

using qv_net::second;
using qv_net::Time;

constexpr qv_base::Log log{"qv_game::net"};
constexpr Time query_interval = second;
constexpr Time answer_lifetime = 3 * second;
constexpr std::size_t most_servers = 32;  // anybody can answer

}  // namespace

void Discovery::search(bool on) {
    if (on == (socket_ != nullptr)) return;
    found_.clear();
    told_.clear();
    asked_at_ = 0;
    socket_.reset();
    if (!on) return;
    auto socket = machine_->bind(qv_net::ipv4(0, 0, 0, 0, 0));
    if (!socket) return log.warning("net: cannot look for servers nearby: {}", socket.error().message());
    socket_ = std::move(*socket);
    nonce_ = machine_->random();
}

void Discovery::forget(const qv_net::Address& closed) {
    if (!socket_) return;
    hear(asked_at_);
    std::erase_if(found_, [&](const Found& it) { return it.server.address == closed; });
}

std::optional<FoundServers> Discovery::step(Time now) {
    if (!socket_) return std::nullopt;
    if (asked_at_ == 0 || now - asked_at_ >= query_interval) ask(now);
    hear(now);
    std::erase_if(found_, [&](const Found& it) { return now - it.heard_at > answer_lifetime; });
    std::vector<FoundServer> servers;
    for (const auto& it : found_) servers.push_back(it.server);
    std::ranges::sort(servers, {}, &FoundServer::address);
    if (servers == told_) return std::nullopt;
    told_ = servers;
    return FoundServers{std::move(servers)};
}

void Discovery::ask(Time now) {
    asked_at_ = now;
    const auto bytes = *qv_net::write_datagram(qv_net::Discover{nonce_});
    for (std::uint16_t i = 0; i < host_ports; ++i)
        for (const auto& everybody : machine_->broadcast_addresses(static_cast<std::uint16_t>(first_port + i)))
            socket_->send({everybody, bytes});
}

void Discovery::hear(Time now) {
    std::array<std::uint8_t, qv_net::most_datagram_bytes + 1> buffer;
    for (int i = 0; i < 1000; ++i) {
        const auto received = socket_->receive(buffer);
        if (!received || !*received) return;
        const auto datagram = qv_net::read_datagram(std::span(buffer).first((*received)->size));
        const auto* info = datagram ? std::get_if<qv_net::ServerInfo>(&*datagram) : nullptr;
        if (!info || info->nonce != nonce_) continue;
        // A server on this machine answers from each of its addresses.
        auto from = (*received)->from;
        if (machine_->is_own_address(from)) from = qv_net::ipv4(127, 0, 0, 1, from.port);
        const auto known = std::ranges::find(found_, from, [](const Found& it) { return it.server.address; });
        if (known != found_.end())
            *known = {{from, *info}, now};
        else if (found_.size() < most_servers)
            found_.push_back({{from, *info}, now});
    }
}

}  // namespace qv_game
