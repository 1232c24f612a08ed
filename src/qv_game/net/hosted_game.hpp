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

// A server inside the game, for a match among friends. With it goes a goodbye to everybody who is still there.
class HostedGame : public qv_netplay::Service {
  public:
    // The first free one of eight ports from `port` on. It is served beside this program until the last one lets go of
    // it.
    static std::expected<std::shared_ptr<HostedGame>, std::string> begin(
        const std::shared_ptr<qv_netplay::Machine>& machine, const qv_match::RuleSet& rules, std::uint16_t port);
    HostedGame(std::shared_ptr<qv_netplay::Machine> machine, const qv_match::RuleSet& rules,
               qv_netplay::Transport& socket);
    ~HostedGame() override { server_.say_goodbye(); }
    std::optional<qv_net::Time> step(qv_net::Time now) override;

    std::uint16_t port() const { return port_; }
    bool in_use() const { return in_use_; }                           // by anybody, also one who may come back
    const qv_netplay::RoomServer& server() const { return server_; }  // for who steps it himself

  private:
    std::shared_ptr<qv_netplay::Machine> machine_;
    qv_netplay::RoomServer server_;
    std::uint16_t port_;
    std::atomic<bool> in_use_ = false;
};

}  // namespace qv_game
