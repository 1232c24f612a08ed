#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "qv_sim/sim/ids.hpp"

namespace qv_sim::sim {

struct ResultRow {
    FighterId fighter = no_fighter;
    std::uint8_t place = 0;  // from 1; ties share one
    std::optional<Tick> fell;
    std::uint16_t kills = 0;
    std::uint16_t deaths = 0;
    std::int32_t damage = 0;
    Tick time = 0;  // when it fell, else the end

    friend constexpr bool operator==(const ResultRow&, const ResultRow&) = default;
};

struct Results {
    std::vector<ResultRow> rows;  // by place, then fighter
    Tick end = 0;
    std::optional<FighterId> winner;

    friend bool operator==(const Results&, const Results&) = default;
};

// The match is decided, but play goes on for a moment.
struct StagedResults {
    Results results;
    Tick at = 0;

    friend bool operator==(const StagedResults&, const StagedResults&) = default;
};

}  // namespace qv_sim::sim
