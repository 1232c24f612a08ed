#include <gtest/gtest.h>

#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/validate.hpp"
#include "qv_sim/worldgen/rooms.hpp"

namespace qv_sim::config {
namespace {

// What the checks let through may be odd, but it must not stop a match.
TEST(Extremes, a_good_configuration_can_be_built) {
    struct Case {
        std::string_view name;
        void (*change)(Config&);
    };
    const Case cases[] = {
        {"the largest floor", [](Config& it) { it.arena.room_flat_size = 100; }},
        {"sharp edges", [](Config& it) { it.arena.edge_radius = 1e-30f; }},
        {"a body like a needle", [](Config& it) { it.fighter.capsule_radius = 1e-30f; }},
        {"a body that fills the gate",
         [](Config& it) {
             it.fighter.capsule_radius = 2.4f;
             it.fighter.capsule_height = it.fighter.crouch_height = 4.8f;
         }},
        {"items as far as they may be", [](Config& it) { it.weapons.loot.min_spawn_distance = 10; }},
        {"a row of dust",
         [](Config& it) {
             it.templates[0].variants[0].pieces = {
                 Row{.item = {PropKind::Wall, ItemBox{{1e-7f, 1e-7f}, {0.3f, 0.3f}, {2, 2}}},
                     .from = {2, 10},
                     .to = {14, 10}}};
         }},
    };
    for (const auto& [name, change] : cases) {
        SCOPED_TRACE(name);
        Config config = *shared();
        change(config);
        auto fault = validate(config);
        ASSERT_FALSE(fault) << to_text(*fault);
        EXPECT_EQ(worldgen::generate_rooms(2, config, std::vector(24, Biome::Forest), 1).size(), 24u);
        EXPECT_TRUE(worldgen::furnish_room(2, config, 0, Biome::Forest, {}).grid);
    }
}

}  // namespace
}  // namespace qv_sim::config
