#pragma once

#include <optional>
#include <vector>

#include "qv_game/net/notices.hpp"
#include "qv_netplay/machine.hpp"

namespace qv_game {

inline constexpr std::uint16_t first_port = 46224;  // the first of eight that games are hosted on
inline constexpr std::uint16_t host_ports = 8;

// Finds the servers on the local network while the search is on.
class Discovery {
  public:
    explicit Discovery(qv_netplay::Machine& machine) : machine_(&machine) {}

    void search(bool on);
    void forget(const qv_net::Address& closed);  // even if it has answered a moment ago
    // Returns all servers that have answered recently, whenever that list changes.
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
