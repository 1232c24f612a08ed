#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/map/rooms.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::sim {

struct TeamPlan {
    std::uint8_t team_size = 1;                          // 2 plays in pairs
    std::vector<std::pair<FighterId, FighterId>> pairs;  // that asked to play together
};

// All that a match is made from.
struct MatchSetup {
    std::shared_ptr<const config::Config> config;
    std::uint64_t seed = 0;
    std::uint8_t size = 2;
    config::GameMode mode{};
    config::Race player{};            // of the one player of the single match, the tutorial and the training
    std::vector<config::Race> races;  // of the others, where the game mode does not choose them
    TeamPlan teams;
    std::uint16_t chapter = 0, step = 0;  // where a tutorial begins

    // What films and stages set by hand; none of it for an ordinary match.
    std::vector<Room> start_rooms;                    // by fighter
    std::optional<map::FaceBiomes> faces;             // else drawn from the seed
    std::vector<std::optional<config::Biome>> rooms;  // by room: replaces the biome of its face
    std::shared_ptr<const arena::Arena> arena;
    bool any_size = false;
};

}  // namespace qv_sim::sim
