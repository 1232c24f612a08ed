#pragma once

#include <atomic>
#include <cstdint>
#include <expected>
#include <memory>
#include <string>

#include "qv_match/rules.hpp"
#include "qv_netplay/machine.hpp"
#include "qv_netplay/room_server.hpp"

namespace qv_game {

// A server inside the game, for a match among friends. When it is destroyed, it says goodbye to everybody who is still
// there.
class HostedGame : public qv_netplay::Service {
  public:
    // Takes the first free one of eight ports from `port` on. The server runs in the background until its last owner
    // releases it.
    static std::expected<std::shared_ptr<HostedGame>, std::string> begin(
        const std::shared_ptr<qv_netplay::Machine>& machine, const qv_match::RuleSet& rules, std::uint16_t port);
    HostedGame(std::shared_ptr<qv_netplay::Machine> machine, const qv_match::RuleSet& rules,
               qv_netplay::Transport& socket);
    ~HostedGame() override { server_.say_goodbye(); }
    std::optional<qv_net::Time> step(qv_net::Time now) override;

    std::uint16_t port() const { return port_; }
    bool in_use() const { return in_use_; }                           // by anybody, even if he has yet to come back
    const qv_netplay::RoomServer& server() const { return server_; }  // for callers that step it themselves

  private:
    std::shared_ptr<qv_netplay::Machine> machine_;
    qv_netplay::RoomServer server_;
    std::uint16_t port_;
    std::atomic<bool> in_use_ = false;
};

}  // namespace qv_game
