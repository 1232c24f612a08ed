#pragma once

#include <cstdint>
#include <expected>
#include <filesystem>
#include <optional>
#include <string>

#include "qv_base/fields.hpp"
#include "qv_netplay/room_server.hpp"

namespace qv_server {

using qv_net::Address;
using qv_netplay::Pilot;

std::expected<Address, std::string> address_of(const std::string& text);

}  // namespace qv_server

namespace qv_net {
QV_WRITTEN_AS(Address, std::string, to_text, qv_server::address_of)
}  // namespace qv_net

namespace qv_server {

// Settings of a server: the file of `--config`, overridden by command-line options. server.ron explains each field.
struct ServerFile {
    Address bind = qv_net::ipv4(0, 0, 0, 0, 46224);
    std::uint64_t max_sessions = 256;
    std::uint64_t max_rooms = 64;
    std::uint8_t max_players = 24;
    std::uint64_t max_matches = 64;
    std::uint64_t max_sessions_per_ip = 16;
    std::uint64_t max_rooms_per_ip = 4;
    std::string bots = "normal";
    std::optional<std::uint8_t> input_delay;
    std::uint64_t seat_reserve = 180;  // seconds
    std::string mode = "br";
    std::uint8_t cube = 2;
    std::uint8_t state_interval = 3;  // ticks
    bool visibility = true;
    std::optional<std::string> log;
    std::uint64_t stats_every = 60;  // seconds
    std::optional<std::uint64_t> seed;
    bool short_match = false;
    bool no_stdin = false;
    bool list_rooms = true;
    std::optional<bool> exit_on_update;

    const qv_match::RuleSet& rules() const;
};
QV_SETTINGS(ServerFile, bind, max_sessions, max_rooms, max_players, max_matches, max_sessions_per_ip, max_rooms_per_ip,
            bots, input_delay, seat_reserve, mode, cube, state_interval, visibility, log, stats_every, seed,
            short_match, no_stdin, list_rooms, exit_on_update)

inline constexpr std::uint8_t longest_state_interval = 30;

constexpr qv_net::Time duration_of_seconds(std::uint64_t seconds) {
    return std::min(seconds, qv_net::no_deadline / qv_net::second) * qv_net::second;
}

std::expected<ServerFile, std::string> read_settings(const std::filesystem::path& path);
// The first fault, in words for whoever starts the server; empty when there is none.
std::string fault_of(const ServerFile& file);
// The file must have no fault.
qv_netplay::RoomServerSettings server_settings(const ServerFile& file, std::uint64_t seed);

// Ignores case and surrounding white space.
std::optional<Pilot> pilot_named(std::string_view text);

}  // namespace qv_server
