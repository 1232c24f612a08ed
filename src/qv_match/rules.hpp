#pragma once

#include <cstdint>
#include <memory>

#include "qv_ai/profile/document.hpp"
#include "qv_sim/config/config.hpp"

namespace qv_match {

using qv_sim::config::Config;
using qv_sim::config::GameMode;

// The numbers that all matches of a program are played by. Copies share them.
//
// Fingerprints tell whether two programs would play the same match. They are made in layers, so that a changed number
// of one game mode or Cube leaves those of the others as they were.
struct RuleSet {
    std::shared_ptr<const Config> config;
    const qv_ai::profile::Profiles* bots = nullptr;  // kept by somebody else
    std::uint64_t fingerprint = 0;                   // of what all matches share

    static RuleSet of(std::shared_ptr<const Config> config,
                      const qv_ai::profile::Profiles& bots = qv_ai::profile::embedded());
    static const RuleSet& shared();  // of the documents that are built into the programs

    std::uint64_t mode_fingerprint(GameMode mode) const;
    std::uint64_t size_fingerprint(GameMode mode, std::uint8_t size) const;
    std::uint64_t settings_fingerprint(GameMode mode, std::uint8_t size, std::uint8_t team_size) const;

    // The bots that play such a match.
    const qv_ai::profile::Levels& levels(GameMode mode, std::uint8_t size) const;
};

// How long the world is created before a match begins, in seconds.
float genesis_seconds();

}  // namespace qv_match
