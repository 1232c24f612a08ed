#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <span>
#include <vector>

#include "qv_ai/bot/brain.hpp"
#include "qv_base/bytes.hpp"
#include "qv_match/errors.hpp"
#include "qv_sim/config/kinds.hpp"

namespace qv_match {

using qv_ai::bot::Pilot;
using qv_sim::config::GameMode;
using qv_sim::config::Race;

struct RuleSet;

using SeatNumber = std::uint8_t;  // index into MatchSpec::seats

enum class SeatKind : std::uint8_t {
    human,     // a player on this machine
    remote,    // a player of a network match
    bot,       // played by its pilot
    external,  // played by a film
};

struct Seat {
    std::optional<Race> race;          // none: drawn
    std::optional<std::uint8_t> team;  // which fighter of its race, from 1 on; none: drawn
    SeatKind kind = SeatKind::human;
    Pilot pilot = Pilot::Idle;  // of a bot

    bool is_bot() const { return kind == SeatKind::bot; }

    friend bool operator==(const Seat&, const Seat&) = default;
};

// What a match is made from. The same spec and rules always give the same match:
//
//     MatchSpec spec{.seed = 7, .mode = GameMode::Deathmatch, .seats = {{.race = Race::Robots}}};
//     spec.fill(rules, Pilot::Normal);
struct MatchSpec {
    std::uint64_t seed = 0;
    std::uint8_t size = 2;
    std::uint8_t team_size = 1;
    GameMode mode{};
    std::vector<Seat> seats;
    std::uint64_t fingerprint = 0;  // of the rules it is played by (RuleSet::settings_fingerprint)

    // Makes as many seats as the game mode has fighters, adding bots for the missing ones, and sets the fingerprint.
    void fill(const RuleSet& rules, Pilot bots, std::uint16_t chapter = 0);

    qv_base::Bytes to_bytes() const;
    static std::expected<MatchSpec, HostError> from_bytes(std::span<const std::uint8_t> bytes);

    friend bool operator==(const MatchSpec&, const MatchSpec&) = default;
};

// A spec without its header, as part of another file.
void write_body(qv_base::Bytes& bytes, const MatchSpec& spec);
MatchSpec read_body(qv_base::ByteReader& reader);

}  // namespace qv_match
