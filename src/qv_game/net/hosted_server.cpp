#include "qv_game/net/hosted_server.hpp"

#include <algorithm>
#include <chrono>
#include <random>

#include "qv_base/log.hpp"
#include "qv_game/net/discovery.hpp"
#include "qv_netplay/identity.hpp"
#include "qv_netplay/room_server.hpp"

namespace qv_game {
namespace {

using qv_net::second;
using qv_net::Time;

constexpr qv_base::Log log{"qv_game::net"};
constexpr Time longest_wait = second / 20;  // so that it ends soon when it has to
constexpr Time patience = 60 * second;      // with a window that stands still, say because something holds the screen

qv_netplay::RoomServerSettings settings_for(const qv_match::RuleSet& rules) {
    std::random_device random;
    return {.rules = rules,
            .net = {.owner_timeout = patience,
                    .start_delay = qv_base::saturate<Time>(static_cast<double>(qv_match::genesis_seconds()) * 1e6),
                    .kind = qv_net::ServerKind::hosted_by_client,
                    .identity = qv_netplay::identity_of(rules),
                    .seed = std::uint64_t{random()} << 32 | random()}};
}

void serve(const qv_match::RuleSet& rules, qv_netplay::UdpSocket socket, const std::atomic<bool>& over,
           std::atomic<bool>& in_use) {
    const auto start = std::chrono::steady_clock::now();
    const auto now = [&] {
        return static_cast<Time>(
                   std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now() - start)
                       .count()) +
               1;
    };
    qv_netplay::RoomServer server(settings_for(rules), socket);
    while (!over) {
        if (const auto error = server.step(now())) {
            log.warning("net server: {}", error.message());
            in_use = false;
            return;
        }
        for (const auto& event : std::exchange(server.events, {})) log.info("net server: {}", line_of(event));
        in_use = server.net().sessions() > 0 || !server.net().rooms().empty();
        socket.wait(std::min(qv_net::since(now(), server.next_deadline()), longest_wait));
    }
    server.say_goodbye();
}

}  // namespace

std::expected<std::unique_ptr<HostedServer>, std::string> HostedServer::start(const qv_match::RuleSet& rules,
                                                                              std::uint16_t port) {
    std::string why;
    for (int i = 0; i < host_ports; ++i) {
        const auto wanted = static_cast<std::uint16_t>(port + i);
        auto socket = qv_netplay::UdpSocket::bind(qv_net::ipv4(0, 0, 0, 0, wanted));
        if (!socket) {
            why = socket.error().message();
            continue;
        }
        std::unique_ptr<HostedServer> server(new HostedServer);
        server->port_ = socket->address().port;
        server->thread_ = std::thread([rules, socket = std::move(*socket), &it = *server]() mutable {
            serve(rules, std::move(socket), it.over_, it.in_use_);
        });
        return server;
    }
    return std::unexpected(why);
}

HostedServer::~HostedServer() {
    over_ = true;
    if (thread_.joinable()) thread_.join();
}

}  // namespace qv_game
