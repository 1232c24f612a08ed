#pragma once

#include <optional>
#include <vector>

#include "qv_game/net/notices.hpp"
#include "qv_netplay/machine.hpp"

namespace qv_game {

inline constexpr std::uint16_t first_port = 46224;  // of the eight that games are hosted at
inline constexpr std::uint16_t host_ports = 8;

// Finds the servers in the own network, while somebody wants to know.
class Discovery {
  public:
    explicit Discovery(qv_netplay::Machine& machine) : machine_(&machine) {}

    void search(bool on);
    void forget(const qv_net::Address& closed);  // whatever it has answered a moment ago
    // All that have answered lately, whenever that changes.
    std::optional<FoundServers> step(qv_net::Time now);

  private:
    struct Found {
        FoundServer server;
        qv_net::Time heard_at = 0;
    };
    void ask(qv_net::Time now);
    void hear(qv_net::Time now);

    qv_netplay::Machine* machine_;
    std::unique_ptr<qv_netplay::Transport> socket_;
    std::uint64_t nonce_ = 0;
    qv_net::Time asked_at_ = 0;
    std::vector<Found> found_;
    std::vector<FoundServer> told_;
};

}  // namespace qv_game
