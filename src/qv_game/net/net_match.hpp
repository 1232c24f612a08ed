#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "qv_match/host.hpp"

namespace qv_game {

enum class LinkKind : std::uint8_t { round_trip, silent, returning };
struct LinkState {
    LinkKind kind{};
    std::uint64_t amount = 0;  // milliseconds of the round trip; seconds since the link was lost
};

struct NetPlay;  // net_play.hpp

// What a battle reads of the session's match. The session plays it; the battle shows it.
struct NetMatch {
    std::shared_ptr<NetPlay> play;

    const qv_match::Host* host() const;
    const qv_sim::sim::Sim* sim() const { return host() ? &host()->sim : nullptr; }
    qv_sim::sim::FighterId own() const;
    void watch(qv_sim::sim::FighterId fighter) const;

    LinkState link() const;
    std::optional<float> countdown() const;  // seconds until it begins
};

}  // namespace qv_game
