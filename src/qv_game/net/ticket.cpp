#include "qv_game/net/ticket.hpp"

#include <charconv>
#include <fmt/format.h>
#include <sstream>

#include "qv_base/files.hpp"
#include "qv_base/log.hpp"

namespace qv_game {
namespace {

constexpr qv_base::Log log{"qv_game::net"};
constexpr std::string_view first_line = "quarvel rejoin ticket 1";
constexpr std::int64_t ticket_lifetime = 599;  // seconds
constexpr std::int64_t renewed_after = 60;
constexpr int most_games = 8;

// The clock may have been set back a little since then.
bool is_valid(const Ticket& ticket, std::int64_t now) {
    return ticket.saved - now <= 60 && now - ticket.saved <= ticket_lifetime;
}

template <class Number>
bool read(std::istream& lines, std::string_view name, Number& number, int base = 10) {
    std::string line;
    if (!std::getline(lines, line) || !line.starts_with(name)) return false;
    const auto* end = line.data() + line.size();
    const auto [stop, error] = std::from_chars(line.data() + name.size(), end, number, base);
    return error == std::errc{} && stop == end;
}

}  // namespace

std::string write_ticket(const Ticket& ticket) {
    const auto& seat = ticket.seat;
    return fmt::format("{}\nserver {}\nroom {}\nseat {}\nmatch {}\nsecret {:016x}\nstart {}\nsaved {}\n", first_line,
                       to_text(seat.server), seat.room, seat.seat, seat.match, seat.secret, ticket.start, ticket.saved);
}

std::optional<Ticket> read_ticket(const std::string& text, std::int64_t now) {
    constexpr std::string_view server = "server ";
    Ticket ticket;
    auto& seat = ticket.seat;
    std::istringstream lines(text);
    std::string line;
    if (!std::getline(lines, line) || line != first_line) return std::nullopt;
    if (!std::getline(lines, line) || !line.starts_with(server)) return std::nullopt;
    const auto address = qv_net::read_address(std::string_view(line).substr(server.size()));
    const bool whole = address && read(lines, "room ", seat.room) && read(lines, "seat ", seat.seat) &&
                       read(lines, "match ", seat.match) && read(lines, "secret ", seat.secret, 16) &&
                       read(lines, "start ", ticket.start) && read(lines, "saved ", ticket.saved) &&
                       !std::getline(lines, line);
    if (!whole || !is_valid(ticket, now)) return std::nullopt;
    seat.server = *address;
    return ticket;
}

TicketFile::TicketFile(qv_netplay::Machine& machine, const std::filesystem::path& path) : machine_(&machine) {
    if (path.empty()) return;
    std::error_code error;
    std::filesystem::create_directories(path.parent_path(), error);
    for (int game = 1; game <= most_games && !ticket_; ++game) {
        const std::string own = game == 1 ? path.string() : fmt::format("{}-{}", path.string(), game);
        const auto text = qv_base::read_text_file(own);
        if (file_lock_ && !text) continue;
        auto held = qv_base::lock_file(own + ".lock");
        if (!held) continue;
        if (text) ticket_ = read_ticket(*text, machine_->unix_seconds());
        if (file_lock_ && !ticket_) continue;
        file_lock_ = std::move(held);
        path_ = own;
    }
    if (ticket_)
        log.info("net: a rejoin ticket is kept: room {} on {}, seat {}", ticket_->seat.room,
                 to_text(ticket_->seat.server), ticket_->seat.seat);
}

void TicketFile::keep(Ticket ticket) {
    ticket.saved = machine_->unix_seconds();
    ticket_ = ticket;
    if (path_.empty()) return;
    machine_->write([path = path_, held = file_lock_, text = write_ticket(ticket)] {
        constexpr unsigned only_for_the_player = 0600;  // whoever reads the secret can take the seat
        if (const auto error = qv_base::replace_file(path, text, only_for_the_player))
            log.warning("net: the rejoin ticket cannot be saved: {}", error.message());
    });
}

void TicketFile::renew() {
    if (!ticket_) return;
    const auto age = machine_->unix_seconds() - ticket_->saved;
    if (age < 0 || age >= renewed_after) keep(*ticket_);  // a clock was set back, or time has passed
}

void TicketFile::forget_old() {
    if (ticket_ && !is_valid(*ticket_, machine_->unix_seconds())) erase();
}

void TicketFile::erase() {
    if (!ticket_) return;
    ticket_.reset();
    if (path_.empty()) return;
    machine_->write([path = path_, held = file_lock_] {
        std::error_code error;
        std::filesystem::remove(path, error);
        if (error)
            log.warning("net: the rejoin ticket cannot be erased: {}", error.message());
        else
            log.info("net: the rejoin ticket is erased");
    });
}

}  // namespace qv_game
