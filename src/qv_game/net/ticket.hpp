#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>

#include "qv_net/client.hpp"
#include "qv_netplay/machine.hpp"

namespace qv_game {

// A seat in a battle on somebody else's server, saved so that the player can return to it even after restarting the
// program.
struct Ticket {
    qv_net::KeptSeat seat;
    qv_net::Time start = 0;  // of the battle, by the server's clock
    std::int64_t saved = 0;  // Unix seconds
};

std::string write_ticket(const Ticket& ticket);
// None if anything in the text is wrong, or if the seat is too old to be still kept.
std::optional<Ticket> read_ticket(const std::string& text, std::int64_t now);

// The file that holds the ticket, if there is one. Instances that run at the same time have files of their own, and a
// new one takes over what a crashed one has left.
class TicketFile {
  public:
    // Without a path nothing is written.
    TicketFile(qv_netplay::Machine& machine, const std::filesystem::path& path);

    const std::optional<Ticket>& ticket() const { return ticket_; }
    void keep(Ticket ticket);
    void renew();       // called every frame; saves it again now and then
    void forget_old();  // drops a seat that is too old to be still kept
    void erase();

  private:
    qv_netplay::Machine* machine_;
    std::filesystem::path path_;
    std::shared_ptr<const void> file_lock_;  // for as long as this game runs
    std::optional<Ticket> ticket_;
};

}  // namespace qv_game
