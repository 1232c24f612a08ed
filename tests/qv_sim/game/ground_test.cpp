#include "qv_sim/game/ground.hpp"

#include <gtest/gtest.h>

#include "qv_sim/config/props.hpp"
#include "qv_sim/game/biome_match.hpp"
#include "qv_sim/game/daze.hpp"
#include "qv_sim/game/motion.hpp"
#include "qv_sim/game/perceive.hpp"
#include "qv_sim/game/view.hpp"
#include "qv_sim/game/wall_phase.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/perception.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

using config::Biome;
using config::Race;
using config::ZoneKind;

int hidden_ticks(Sim& sim, const Command& command, int ticks) {
    int hidden = 0;
    for (int i = 0; i < ticks; ++i) {
        act(sim, 0, command);
        hidden += sim.fighters[0].concealed;
    }
    return hidden;
}

TEST(Ground, CoverHidesItsHosts) {
    struct Case {
        const char* what;
        ZoneKind zone;
        Biome biome;
        Race race;
        bool crouch;
        int inside, after;  // ticks hidden: of 900 inside, then of 900 outside
    };
    const Case cases[] = {
        {"a Human in grass", ZoneKind::Grass, Biome::Forest, Race::Humans, false, 600, 0},
        {"a Robot in grass", ZoneKind::Grass, Biome::Forest, Race::Robots, false, 0, 0},
        {"a Reptilian under water", ZoneKind::Water, Biome::Lagoon, Race::Reptilians, true, 600, 0},
        {"a Reptilian in water", ZoneKind::Water, Biome::Lagoon, Race::Reptilians, false, 0, 0},
    };
    for (const auto& [what, zone, biome, race, crouch, inside, after] : cases) {
        auto sim = match_on(zone, 1, biome, race);
        EXPECT_EQ(hidden_ticks(sim, {.crouch = crouch}, 900), inside) << what;
        stand(sim, 0, 0, {2, 2});
        EXPECT_EQ(hidden_ticks(sim, {.crouch = crouch}, 900), after) << what;
    }
}

TEST(Ground, CoverLingersAndComesBack) {
    auto sim = match_on(ZoneKind::Grass, 1, Biome::Forest, Race::Humans);
    idle(sim, 60);
    stand(sim, 0, 0, {2, 2});
    EXPECT_EQ(hidden_ticks(sim, {}, 300), 180);
    EXPECT_EQ(sim.fighters[0].cover_spent, 600u - 120u);
    stand(sim, 0, 0, {10, 10});
    EXPECT_EQ(hidden_ticks(sim, {}, 300), 120);

    // A jump inside the grass doesn't leave it.
    stand(sim, 0, 0, {2, 2});
    idle(sim, 900);
    stand(sim, 0, 0, {10, 10});
    idle(sim, 1);
    EXPECT_EQ(hidden_ticks(sim, {.jump = true}, 299), 299);
    EXPECT_EQ(sim.fighters[0].cover_spent, 300u);

    // A fighter that fires is seen until it leaves the patch.
    stand(sim, 0, 0, {2, 2});
    idle(sim, 900);
    stand(sim, 0, 0, {10, 10});
    idle(sim, 10);
    sim.fighters[0].exposed = true;
    EXPECT_EQ(hidden_ticks(sim, {.jump = true}, 60), 0);
    stand(sim, 0, 0, {2, 2});
    idle(sim, 1);
    stand(sim, 0, 0, {10, 10});
    idle(sim, 1);
    EXPECT_TRUE(sim.fighters[0].concealed);
}

TEST(Ground, ActsOnNobodyWhoStandsAboveIt) {
    auto sim = match_on(ZoneKind::Water, 1, Biome::Lagoon, Race::Humans);
    auto& motion = sim.fighters[0].motion;
    const Vec3 floor = motion.position;
    for (const auto& [height, wet] : {std::pair{0.4f, true}, {0.85f, false}}) {
        motion.position = floor + motion.up * height;
        update_ground(sim, sim.fighters[0]);
        EXPECT_EQ(sim.fighters[0].zone == ZoneKind::Water, wet) << height;
    }
}

TEST(Ground, LavaHeatsAndForges) {
    auto sim = match_on(ZoneKind::Lava, 1, Biome::Forge, Race::Robots);
    auto& fighter = sim.fighters[0];
    idle(sim, 359);
    EXPECT_TRUE(is_hot(sim, fighter));
    EXPECT_EQ(fighter.guns[0]->reserve, 0u);
    idle(sim, 1);
    EXPECT_EQ(fighter.guns[0]->reserve, 1u);
    idle(sim, 360 * 20);
    EXPECT_EQ(fighter.guns[0]->reserve, 12u) << "one magazine";
    EXPECT_EQ(fighter.health, 10000);

    stand(sim, 0, 0, {2, 2});
    idle(sim, 299);
    EXPECT_TRUE(is_hot(sim, fighter));
    idle(sim, 1);
    EXPECT_FALSE(is_hot(sim, fighter));
    const auto heat = sim::events_of<HeatChanged>(sim);
    ASSERT_EQ(heat.size(), 2u);
    EXPECT_TRUE(heat[0].hot && !heat[1].hot);
}

TEST(Ground, SporesDazeGuests) {
    auto sim = match_on(ZoneKind::Spores, 2, Biome::Mycelium, Race::Humans);
    sim.fighters[1].race = Race::Mycelians;
    idle(sim, 1);
    ASSERT_EQ(mirages(sim, 0).size(), 2u);
    EXPECT_TRUE(mirages(sim, 1).empty());
    const auto seen = mirages(sim, 0);
    idle(sim, 30);
    EXPECT_EQ(mirages(sim, 0), seen) << "they stand still";
    stand(sim, 0, 0, {2, 2});
    idle(sim, 599);
    EXPECT_TRUE(is_dazed(sim, 0));
    idle(sim, 1);
    EXPECT_FALSE(is_dazed(sim, 0));
}

TEST(Ground, DarkWellsShortenSight) {
    auto sim = match_on(ZoneKind::DarkWell, 2, Biome::Abode, Race::Humans);
    const auto here = site(sim);
    const Vec3 inside = arena::floor_point(here, 0, {10, 10}), beside = arena::floor_point(here, 0, {14, 10}),
               outside = arena::floor_point(here, 0, {17, 10}), corner = arena::floor_point(here, 0, {2, 2});
    EXPECT_TRUE(is_hidden_by_dark(sim, 0, inside, outside));
    EXPECT_TRUE(is_hidden_by_dark(sim, 0, outside, inside));
    EXPECT_FALSE(is_hidden_by_dark(sim, 0, inside, beside)) << "near enough";
    EXPECT_FALSE(is_hidden_by_dark(sim, 0, corner, outside)) << "over the well";
    sim.fighters[1].race = Race::Cult;
    EXPECT_FALSE(is_hidden_by_dark(sim, 1, inside, outside));
    EXPECT_TRUE(is_hidden_by_dark(sim, 1, outside, inside));

    stand(sim, 1, 0, {17, 10});
    auto view = make_view(sim);
    EXPECT_FALSE(shows(sim, view_of(sim, view, 0, 0, 0), 1)) << "nor does the network send them";
}

TEST(Ground, SelenitesPassSoftWalls) {
    struct Case {
        Race race;
        Biome biome;
        std::size_t walls;  // passed in three seconds, one at most every half second
    };
    for (const auto& [race, biome, walls] :
         {Case{Race::Selenites, Biome::Regolith, 1}, Case{Race::Humans, Biome::Regolith, 0},
          Case{Race::Selenites, Biome::Forest, 0}}) {
        auto sim = sim::small_match(1, biome, race);
        stand(sim, 0, 0, {3, 4});
        auto& fighter = sim.fighters[0];
        EXPECT_EQ(phase_sides(sim, 0), (walls > 0 ? std::array{true, true, true, true} : std::array<bool, 4>{}));
        act(sim, 0, {.wish = {0, 1}, .look = -fighter.motion.facing}, 90);
        EXPECT_EQ(sim::events_of<WallPassed>(sim).size(), walls);
        EXPECT_EQ(fighter.room != 0, walls > 0);
    }
}

TEST(Ground, MyceliansStandTwice) {
    auto sim = sim::small_match(2, Biome::Mycelium, Race::Mycelians);
    sim.fighters[1].race = Race::Humans;
    stand(sim, 0, 0, {4, 6});
    idle(sim, 1);
    ASSERT_EQ(sim.biomes->decoys.size(), 1u);
    const auto& decoy = sim.biomes->decoys[0];
    const Vec3 place = arena::room_coords(site(sim), 0, decoy.point);
    EXPECT_NEAR(place.x, 16, 0.01f);
    EXPECT_NEAR(place.y, 14, 0.01f);
    EXPECT_NEAR(dot(decoy.facing, sim.fighters[0].motion.facing), -1, 0.01f);

    // Others can't tell which one is real.
    stand(sim, 1, 0, {0.5f, 10});
    sim.fighters[0].motion.velocity = sim.fighters[0].motion.facing;
    Perception seen;
    perceive(sim, 1, seen);
    ASSERT_EQ(seen.fighters.size(), 2u);
    EXPECT_EQ(seen.fighters[0].number, seen.fighters[1].number);
    EXPECT_NEAR(distance(seen.fighters[0].velocity, -seen.fighters[1].velocity), 0, 0.01f);
}

// --- Quantum Field ---

Sim tile_match(Race race) {
    return sim::biome_match(1, Biome::QuantumField, race, [](arena::Layout& layout) {
        for (const float u : {5.0f, 15.0f, 10.0f}) layout.zones.push_back({ZoneKind::Tile, geom::Disc{{u, 5}, 0.9f}});
    });
}

TEST(Ground, ATileCarriesToItsPartner) {
    auto sim = tile_match(Race::Humans);
    const auto place = [&] { return arena::room_coords(site(sim), 0, sim.fighters[0].motion.position); };
    stand(sim, 0, 0, {3, 5});
    act(sim, 0, {.wish = {0, 1}}, 25);
    ASSERT_EQ(sim::events_of<Jumped>(sim).size(), 1u);
    EXPECT_GT(place().x, 14);
    idle(sim, 400);
    EXPECT_EQ(sim::events_of<Jumped>(sim).size(), 1u) << "only a fighter that steps on is carried";
    EXPECT_TRUE(sim.biomes->quantum_field.ghosts.empty()) << "guests leave no image";

    stand(sim, 0, 0, {8, 5});
    act(sim, 0, {.wish = {0, 1}}, 25);
    EXPECT_EQ(sim::events_of<Jumped>(sim).size(), 1u) << "the odd tile is dead";
    stand(sim, 0, 0, {13.5f, 5});
    act(sim, 0, {.wish = {0, 1}}, 20);
    EXPECT_EQ(sim::events_of<Jumped>(sim).size(), 2u);
    stand(sim, 0, 0, {3.5f, 5});
    act(sim, 0, {.wish = {0, 1}}, 20);
    EXPECT_EQ(sim::events_of<Jumped>(sim).size(), 2u) << "both tiles rest";
}

TEST(Ground, QuantumsGoThroughWormholes) {
    auto sim = tile_match(Race::Quantums);
    prepare_rooms(sim);
    const auto& feet = sim.biomes->quantum_field.feet;
    ASSERT_EQ(feet.size(), 24u);
    stand(sim, 0, 3, feet[3].at);
    sim.fighters[0].motion.grounded = false;  // it comes from elsewhere
    idle(sim, 3);
    const auto jumps = sim::events_of<Jumped>(sim);
    ASSERT_EQ(jumps.size(), 1u);
    EXPECT_TRUE(jumps[0].wormhole && jumps[0].image);
    EXPECT_EQ(sim.fighters[0].room, 2);
    EXPECT_EQ(sim.biomes->quantum_field.ghosts.size(), 1u);
    idle(sim, 120);
    EXPECT_TRUE(sim.biomes->quantum_field.ghosts.empty());
    EXPECT_EQ(sim.fighters[0].room, 2);
}

}  // namespace
}  // namespace qv_sim::game
