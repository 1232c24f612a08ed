#include "qv_sim/state/world_parts.hpp"

#include <gtest/gtest.h>

#include "qv_sim/game/view.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/small_match.hpp"

namespace qv_sim::state {
namespace {

using Bytes = std::vector<std::uint8_t>;
enum Part { spans, eclipses, roots, statues, turrets, tangles, helpers, links, rests };

Bytes part_of(const Sim& sim, std::size_t part, FighterId fighter = 0, const game::FighterView* view = nullptr,
              const FighterSet& known = {}, const Bytes& last = {}) {
    Bytes bytes;
    append_world_part(sim, part, fighter, known, view, last, bytes);
    return bytes;
}

// One thing of fighter 1 in every part.
Sim match() {
    auto sim = small_match(4);
    auto& laid = *sim.laid;
    const auto& motion = sim.fighters[1].motion;
    sim.biomes->quantum_field.feet = {{1, {3, 4}}, {2, {5, 6}}};
    sim.biomes->quantum_field.tile_rests = {{1, 0, 100}, {2, 1, 0}};
    laid.eclipses = {{{0, 2, 23}, 100, 1}};
    laid.roots = {{1, 5, 100, {{{1.5f, 2}, {0, 1}}}}};
    laid.statues = {{.owner = 1, .room = 1, .place = {3, 4, 0}, .facing = {1, 0, 0}, .crouched = true}};
    laid.turrets = {{1, motion.position, motion.up}};
    laid.tangles = {{{2, 3}, 100, 1}};
    laid.helpers = {{.number = 9, .owner = 1, .kind = HelperKind::agent, .motion = motion, .health = 101}};
    laid.links = {{1, 2, 1.5f, 100, 7, 8}};
    return sim;
}

TEST(WorldParts, TravelAndComeBack) {
    const auto sim = match();
    const std::size_t sizes[] = {18, 2 + 3, 3 + 8, 27, 1 + 25, 1 + 2 + 2, 18, 18, 6};
    for (std::size_t part = 0; part < world_part_count; ++part) {
        const auto bytes = part_of(sim, part, 1);
        EXPECT_EQ(bytes.size(), sizes[part]) << part;

        auto replica = small_match(4);
        replica.biomes->quantum_field.feet = sim.biomes->quantum_field.feet;
        ASSERT_TRUE(apply_world_part(replica, part, bytes)) << part;
        EXPECT_EQ(part_of(replica, part, 1), bytes) << part;
        for (std::size_t size = 1; size < bytes.size(); ++size)
            EXPECT_FALSE(apply_world_part(replica, part, std::span(bytes).first(size))) << part << ", " << size;
        EXPECT_EQ(part_of(replica, part, 1), bytes) << part;
        EXPECT_TRUE(apply_world_part(replica, part, {}));
        EXPECT_EQ(part_of(replica, part, 1).empty(), part != spans) << part;
    }
    EXPECT_TRUE(part_of(sim, links, 0).empty()) << "only its owner hears of a link";
}

TEST(WorldParts, WhatDoesNotFitIsLeftOut) {
    auto sim = match();
    sim.laid->helpers.resize(8, sim.laid->helpers[0]);
    EXPECT_EQ(part_of(sim, helpers).size(), 6u * 18);
    sim.laid->roots[0].points.resize(300);
    EXPECT_TRUE(part_of(sim, roots).empty());
    sim.laid->turrets.resize(5, sim.laid->turrets[0]);
    EXPECT_EQ(part_of(sim, turrets).size(), 1u + 4 * 25);
}

TEST(WorldParts, TheNearestHelpersThatAimAreTold) {
    auto sim = match();
    const auto helper = sim.laid->helpers[0];
    sim.laid->helpers.clear();
    const Vec3 here = sim.fighters[0].motion.position;
    for (std::uint8_t i = 0; i < 9; ++i) {
        auto& it = sim.laid->helpers.emplace_back(helper);
        it.number = HelperId(std::size_t{i});
        it.motion.position = here + helper.motion.up * static_cast<float>(9 - i);
        if (i == 2) it.target = FighterId{0};
    }
    auto replica = small_match(4);
    ASSERT_TRUE(apply_world_part(replica, helpers, part_of(sim, helpers)));
    std::vector<int> told;
    for (const auto& it : replica.laid->helpers) told.push_back(it.number.value);
    EXPECT_EQ(told, (std::vector{2, 8, 7, 6, 5, 4}));
}

// From inside the Cube nothing can be seen.
TEST(WorldParts, TellOnlyWhatAPlayerMayKnow) {
    const auto sim = match();
    const game::FighterView blind{.fighter = 0};
    for (const auto part : {spans, roots, statues, turrets, tangles, helpers, links, rests})
        EXPECT_TRUE(part_of(sim, part, 0, &blind).empty()) << part;
    for (const auto part : {roots, statues, turrets, tangles, helpers})
        EXPECT_FALSE(part_of(sim, part, 0, &blind, {1}).empty()) << part;
    EXPECT_FALSE(part_of(sim, eclipses, 0, &blind).empty()) << "everybody sees the dark";

    // A turret once shown stays; a coordinate that looks like its owner does not show it.
    const Bytes shown{1, 1}, not_shown{1, 2, 1, 1};
    EXPECT_FALSE(part_of(sim, turrets, 0, &blind, {}, shown).empty());
    EXPECT_TRUE(part_of(sim, turrets, 0, &blind, {}, not_shown).empty());

    // The entangled learn where the Quantum stands.
    const auto told = part_of(sim, tangles, 2, &blind);
    EXPECT_EQ(Bytes(told.begin(), told.begin() + 5), (Bytes{1, 1, 1, 2, 1}));
    EXPECT_EQ(told.size(), 1u + 2 + 1 + 7);
}

}  // namespace
}  // namespace qv_sim::state
