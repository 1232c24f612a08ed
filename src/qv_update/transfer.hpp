#pragma once

#include <cstdint>
#include <expected>
#include <functional>
#include <span>
#include <stop_token>
#include <string>

namespace qv_update {

enum class TransferFailure : std::uint8_t { no_connection, status, broke_off, too_much, cancelled, cannot_write };

struct TransferError {
    TransferFailure how{};
    std::string detail;

    std::string text() const;
};

struct TransferOptions {
    std::string agent;         // the User-Agent header
    bool allows_http = false;  // allows http for the first address; never after a redirect
    std::string certificates;  // a file of the trusted ones; empty: the system's
    long idle_timeout = 30;    // seconds without data until it times out
};

// Takes the next bytes; returns why it can't, or nothing.
using ByteSink = std::function<std::string(std::span<const char>)>;

// Downloads at most `most` bytes from an address and returns their number. Ends at once when it is asked to stop, and
// times out when no data arrives.
std::expected<std::uint64_t, TransferError> fetch(const TransferOptions& options, const std::string& address,
                                                  std::uint64_t most, const std::stop_token& stop,
                                                  const ByteSink& take);

}  // namespace qv_update
