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
// Fingerprints tell whether two programs would play the same match. They are made in layers, so that changing a number
// of one game mode or size of the Cube leaves the fingerprints of the others alone.
struct RuleSet {
    std::shared_ptr<const Config> config;
    const qv_ai::profile::Profiles* bots = nullptr;  // not owned
    std::uint64_t fingerprint = 0;                   // of what all matches share

    static RuleSet of(std::shared_ptr<const Config> config,
                      const qv_ai::profile::Profiles& bots = qv_ai::profile::embedded());
    static const RuleSet& shared();  // of the documents that are built into the programs

    std::uint64_t mode_fingerprint(GameMode mode) const;
    std::uint64_t size_fingerprint(GameMode mode, std::uint8_t size) const;
    std::uint64_t settings_fingerprint(GameMode mode, std::uint8_t size, std::uint8_t team_size) const;

    // The levels of the bots in such a match.
    const qv_ai::profile::Levels& levels(GameMode mode, std::uint8_t size) const;
};

// How long players watch the creation of the world before a match begins, in seconds.
float genesis_seconds();

}  // namespace qv_match
