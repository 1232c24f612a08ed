#pragma once

#include <atomic>
#include <cstdint>
#include <expected>
#include <functional>
#include <future>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "qv_match/host.hpp"

namespace qv_netplay {

using BuiltHost = std::expected<qv_match::Host, std::string>;

// Threads that build matches. A match that is not wanted any more is built to its end and forgotten, but not beyond the
// end of the program: whoever owns this waits for the last ones when it goes.
class Builders {
  public:
    void begin(std::move_only_function<void()> work);

  private:
    struct Builder {
        std::shared_ptr<std::atomic<bool>> done;
        std::jthread thread;
    };
    std::vector<Builder> all_;
};

// A match in the making. It takes too long for whoever serves other matches meanwhile, so it has a thread of its own.
class MatchBuild {
  public:
    MatchBuild() = default;
    // The seed is that of the bots' names. Without builders the caller builds it at once.
    MatchBuild(const qv_match::MatchSpec& spec, const qv_match::RuleSet& rules, std::uint64_t name_seed,
               Builders* builders);

    bool ready() const;
    BuiltHost take();  // once, when it is ready

  private:
    std::future<BuiltHost> result_;
};

// The names of the bots follow from when the match starts and what is played. Servers and clients draw alike.
std::uint64_t name_seed(std::uint64_t start_time, std::uint64_t spec_seed);

}  // namespace qv_netplay
