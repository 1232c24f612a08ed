#pragma once

#include <cstdint>
#include <expected>
#include <future>
#include <string>

#include "qv_match/host.hpp"
#include "qv_netplay/workers.hpp"

namespace qv_netplay {

using BuiltHost = std::expected<qv_match::Host, std::string>;

// A match in the making. It takes too long for whoever serves other matches meanwhile.
class MatchBuild {
  public:
    MatchBuild() = default;
    // The seed is that of the bots' names. Without workers the caller builds it at once.
    MatchBuild(const qv_match::MatchSpec& spec, const qv_match::RuleSet& rules, std::uint64_t name_seed,
               Workers* workers);

    bool ready() const { return is_there(result_); }
    BuiltHost take();  // once, when it is ready

  private:
    std::future<BuiltHost> result_;
};

// The names of the bots follow from when the match starts and what is played. Servers and clients draw alike.
std::uint64_t name_seed(std::uint64_t start_time, std::uint64_t spec_seed);

}  // namespace qv_netplay
