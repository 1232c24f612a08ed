#include "qv_game/net/hosted_game.hpp"

#include "qv_base/log.hpp"
#include "qv_game/net/discovery.hpp"
#include "qv_netplay/identity.hpp"

namespace qv_game {
namespace {

using qv_net::second;
using qv_net::Time;

constexpr qv_base::Log log{"qv_game::net"};
constexpr Time patience = 60 * second;  // with a host whose window hangs, say because something blocks the screen

qv_netplay::RoomServerSettings settings_for(const qv_match::RuleSet& rules, qv_netplay::Machine& machine) {
    return {.rules = rules,
            .net = {.host_timeout = patience,
                    .start_delay = qv_base::saturate<Time>(static_cast<double>(qv_match::genesis_seconds()) * 1e6),
                    .kind = qv_net::ServerKind::hosted_by_client,
                    .identity = qv_netplay::identity_of(rules),
                    .seed = machine.random(),
                    .key = {{machine.random(), machine.random()}}}};
}

}  // namespace

std::expected<std::shared_ptr<HostedGame>, std::string> HostedGame::begin(
    const std::shared_ptr<qv_netplay::Machine>& machine, const qv_match::RuleSet& rules, std::uint16_t port) {
    std::string why;
    for (int i = 0; i < host_ports; ++i)
        for (const bool v6 : {true, false}) {  // IPv6 serves both, but may be switched off
            const qv_net::Address wanted{.v6 = v6, .port = static_cast<std::uint16_t>(port + i)};
            auto game = machine->serve(wanted, [&](qv_netplay::Transport& socket) {
                return std::make_unique<HostedGame>(machine, rules, socket);
            });
            if (game) return std::static_pointer_cast<HostedGame>(std::move(*game));
            why = game.error().message();
        }
    return std::unexpected(why);
}

HostedGame::HostedGame(std::shared_ptr<qv_netplay::Machine> machine, const qv_match::RuleSet& rules,
                       qv_netplay::Transport& socket)
    : machine_(std::move(machine)),
      server_(settings_for(rules, *machine_), socket, machine_.get()),
      port_(socket.address().port) {}

std::optional<Time> HostedGame::step(Time now) {
    if (const auto error = server_.step(now)) {
        log.warning("net server: {}", error.message());
        in_use_ = false;
        return std::nullopt;
    }
    for (const auto& event : std::exchange(server_.events, {})) log.info("net server: {}", line_of(event));
    in_use_ = server_.net().sessions() > 0 || !server_.net().rooms().empty();
    return server_.next_deadline();
}

}  // namespace qv_game
