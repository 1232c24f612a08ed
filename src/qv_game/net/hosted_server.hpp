#pragma once

#include <atomic>
#include <cstdint>
#include <expected>
#include <memory>
#include <string>
#include <thread>

#include "qv_match/rules.hpp"

namespace qv_game {

// A server inside the game, on a thread of its own, for a match among friends. It ends, with a goodbye to everybody who
// is still there, when this does.
class HostedServer {
  public:
    // The first free one of eight ports from `port` on.
    static std::expected<std::unique_ptr<HostedServer>, std::string> start(const qv_match::RuleSet& rules,
                                                                           std::uint16_t port);
    HostedServer(const HostedServer&) = delete;
    HostedServer& operator=(const HostedServer&) = delete;
    ~HostedServer();

    std::uint16_t port() const { return port_; }
    bool in_use() const { return in_use_; }  // by anybody, also one who may come back

  private:
    HostedServer() = default;

    std::uint16_t port_ = 0;
    std::atomic<bool> over_ = false, in_use_ = false;
    std::thread thread_;
};

}  // namespace qv_game
