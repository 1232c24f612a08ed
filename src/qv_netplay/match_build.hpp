#pragma once

#include <cstdint>
#include <expected>
#include <future>
#include <string>

#include "qv_match/host.hpp"
#include "qv_netplay/workers.hpp"

namespace qv_netplay {

using BuiltHost = std::expected<qv_match::Host, std::string>;

// A match that is being built, in the background if there are workers: it takes too long for a server that runs others.
class MatchBuild {
  public:
    MatchBuild() = default;
    // The seed is for the bots' names. Without workers the constructor builds the match itself.
    MatchBuild(const qv_match::MatchSpec& spec, const qv_match::RuleSet& rules, std::uint64_t name_seed,
               Workers* workers);

    bool ready() const { return is_ready(result_); }
    BuiltHost take();  // once, when it is ready

  private:
    std::future<BuiltHost> result_;
};

// The bots' names follow from the start time and the seed of the match, so that servers and clients draw the same.
std::uint64_t name_seed(std::uint64_t start_time, std::uint64_t spec_seed);

}  // namespace qv_netplay
