#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>

#include "qv_net/client.hpp"
#include "qv_netplay/machine.hpp"

namespace qv_game {

// A seat in a battle on somebody else's server, written down so that it can be taken back even after this program
// ended.
struct Ticket {
    qv_net::KeptSeat seat;
    qv_net::Time start = 0;  // of the battle, by the server's clock
    std::int64_t saved = 0;  // Unix seconds
};

std::string write_ticket(const Ticket& ticket);
// None for a text with any fault in it, and for a seat that nobody can still be waiting at.
std::optional<Ticket> read_ticket(const std::string& text, std::int64_t now);

// The file that holds it, if there is one. Games that run side by side have files of their own, and one that begins
// anew takes up what another left when it broke down.
class TicketFile {
  public:
    // Without a path nothing is written.
    TicketFile(qv_netplay::Machine& machine, const std::filesystem::path& path);

    const std::optional<Ticket>& ticket() const { return ticket_; }
    void keep(Ticket ticket);
    void renew();       // now and then, while one plays
    void forget_old();  // a seat that nobody waits at any more
    void erase();

  private:
    qv_netplay::Machine* machine_;
    std::filesystem::path path_;
    std::shared_ptr<const void> held_;  // for as long as this game runs
    std::optional<Ticket> ticket_;
};

}  // namespace qv_game
