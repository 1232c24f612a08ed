#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "qv_match/rules.hpp"
#include "qv_match/spec.hpp"
#include "qv_net/messages.hpp"

namespace qv_sim::sim {
struct Results;
}

// What a room wants to play, and what a match is made from in the end.
namespace qv_netplay {

using qv_match::GameMode;
using qv_match::MatchSpec;
using qv_match::Pilot;
using qv_match::RuleSet;

// As the owner of a room chose them in the menu; the server decides what is unset.
struct RoomOptions {
    std::optional<std::uint64_t> seed;
    std::optional<std::uint8_t> cube;
    std::optional<std::uint8_t> mode;   // its number; a newer client may ask for one that we don't know
    std::optional<std::uint8_t> teams;  // fighters in a team
    Pilot pilot = Pilot::Normal;

    qv_base::Bytes to_bytes() const;
    // Bytes that make no sense leave everything unset.
    static RoomOptions read(std::span<const std::uint8_t> bytes, Pilot default_pilot);
};

struct RoomGame {
    GameMode mode{};
    std::uint8_t cube = 2;
    std::uint8_t teams = 1;
};

// The keys of the game modes that rooms play, in the order of the menu.
std::vector<std::string_view> room_mode_keys(const RuleSet& rules);

// What will be played, or why not, in words for the log.
std::expected<RoomGame, std::string> resolve(const RoomOptions& options, const RoomGame& defaults,
                                             const RuleSet& rules);
std::string cube_size_text(std::uint8_t size);  // why there is no match on such a Cube

// The mode, team size and Cube of a room in one byte, for the list of rooms.
std::uint8_t summary_of(const RoomOptions& options, const RoomGame& defaults);

// Players get the race that they ask for as long as fighters of it are left; all other seats are for bots.
MatchSpec room_match_spec(std::uint64_t seed, std::span<const qv_net::RoomMember> members, Pilot bots,
                          const RoomGame& game, const RuleSet& rules);

// The rules of the short matches that checks play. Server and clients need the same.
const RuleSet& short_match_rules();

std::uint64_t results_digest(const qv_sim::sim::Results& results);

}  // namespace qv_netplay
