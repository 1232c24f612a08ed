#pragma once

#include <cstdint>
#include <expected>
#include <span>
#include <string>
#include <vector>

#include "qv_base/bytes.hpp"
#include "qv_match/spec.hpp"
#include "qv_sim/sim/command.hpp"

namespace qv_match {

struct Host;

// A recorded match: its spec, and the commands of the seats without a bot in every tick. In a replay, bots think again.
struct Journal {
    MatchSpec spec;
    std::vector<SeatNumber> seats;               // whose commands it holds
    std::vector<qv_sim::sim::Command> commands;  // tick after tick, one for each of `seats`
    std::uint32_t ticks = 0;

    // Of a match that was recorded from its first tick on.
    static Journal of(const Host& host);
    static std::expected<Journal, std::string> from_bytes(std::span<const std::uint8_t> bytes);
    qv_base::Bytes to_bytes() const;

    // Gives the host's seats the commands of its current tick. False when none are left.
    bool feed(Host& host) const;
};

}  // namespace qv_match
