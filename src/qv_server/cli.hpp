#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <variant>

#include "qv_server/settings.hpp"

// What the server program was asked to do.
namespace qv_server {

struct RunArgs {
    ServerFile settings;  // from the file, overridden by options
    std::optional<std::uint64_t> exit_after_matches;
    std::optional<std::uint64_t> duration;  // seconds
};

enum class Cores : std::uint8_t { One, All };

struct BenchArgs {
    std::uint8_t live = 3;
    std::uint64_t start = 20, step = 20, max = 400;
    std::uint64_t warmup = 10, stage = 10;  // seconds
    Cores cores = Cores::One;
    std::optional<std::uint64_t> threads;
    bool quick = false;
    std::optional<std::string> json;
    bool keep_going = false;
    Pilot bots = Pilot::Normal;
    bool short_match = false;
    std::uint64_t report_every = 0;  // seconds
    std::uint64_t seed = 1;
    std::uint8_t state_interval = 3;
};

struct ShowVersion {};
// Nothing to run: the program prints a text and exits with this status.
struct PrintAndExit {
    std::string text;
    int status = 0;
};
using Order = std::variant<ShowVersion, RunArgs, BenchArgs, PrintAndExit>;

Order read_command_line(std::span<const char* const> arguments);

}  // namespace qv_server
