#pragma once

#include <cstdint>
#include <expected>
#include <functional>
#include <span>
#include <stop_token>
#include <string>

namespace qv_update {

enum class Broken : std::uint8_t { no_connection, status, broke_off, too_much, cancelled, cannot_write };

struct TransferError {
    Broken how{};
    std::string detail;

    std::string text() const;
};

struct Line {
    std::string agent;         // how we call ourselves
    bool plain = false;        // http is allowed where a transfer begins; never after a redirect
    std::string certificates;  // a file of those to believe; empty: the system's
    long silence = 30;         // seconds without a byte that end it
};

// Takes the next bytes; what it gives is the reason why it can't.
using Taker = std::function<std::string(std::span<const char>)>;

// Fetches what lies there, at most `most` bytes of it, and says how many there were. Ends at once when it is asked to
// stop, and after a time of silence.
std::expected<std::uint64_t, TransferError> fetch(const Line& line, const std::string& address, std::uint64_t most,
                                                  const std::stop_token& stop, const Taker& take);

}  // namespace qv_update
