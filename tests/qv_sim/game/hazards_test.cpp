#include "qv_sim/game/hazards.hpp"

#include <gtest/gtest.h>

#include "qv_sim/config/props.hpp"
#include "qv_sim/game/biome_match.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/radiation.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

using config::Biome;
using config::PropKind;
using config::Race;
using config::ZoneKind;

std::int32_t lost(const Sim& sim, FighterId fighter = 0) { return 10000 - sim.fighters[fighter].health; }

arena::Piece post(PropKind prop, Vec2 at, float radius) {
    return {.prop = prop,
            .solid = {.form = geom::Form::Cylinder, .center = {at.x, at.y, 1}, .half = {radius, radius, 1}}};
}

TEST(Hazards, TheFloorHurtsItsGuests) {
    struct Case {
        ZoneKind zone;
        Biome biome;
        Race guest, host;
        int ticks;
        std::int32_t harm;
    };
    const Case cases[] = {
        {ZoneKind::Lava, Biome::Forge, Race::Humans, Race::Robots, 60, 1000},
        // The disc lies in the third quarter, whose current comes 300 ticks late and flows for 180 of 600.
        {ZoneKind::Track, Biome::ServerRoom, Race::Humans, Race::Cybers, 360, 0},
        {ZoneKind::Track, Biome::ServerRoom, Race::Humans, Race::Cybers, 420, 500},
        {ZoneKind::Track, Biome::ServerRoom, Race::Humans, Race::Cybers, 700, 1500},
    };
    for (const auto& [zone, biome, guest, host, ticks, harm] : cases) {
        auto sim = match_on(zone, 2, biome, guest);
        sim.fighters[1].race = host;
        idle(sim, ticks);
        EXPECT_EQ(lost(sim), harm) << ticks;
        EXPECT_EQ(lost(sim, 1), 0);
    }
}

TEST(Hazards, HoppingHelpsNobody) {
    auto sim = match_on(ZoneKind::Lava, 1, Biome::Forge, Race::Humans);
    idle(sim, 1);
    act(sim, 0, {.jump = true}, 59);
    EXPECT_EQ(lost(sim), 1000);

    for (const bool hops : {false, true}) {
        auto pools = sim::biome_match(1, Biome::Forge, Race::Humans, [](arena::Layout& layout) {
            for (float u = 2; u <= 18; u += 2) layout.zones.push_back({ZoneKind::Lava, geom::Disc{{u, 10}, 1.6f}});
        });
        stand(pools, 0, 0, {2, 10});
        idle(pools, 1);
        act(pools, 0, {.wish = {0, 1}, .jump = hops}, 160);
        EXPECT_NEAR(lost(pools), 2700, 100) << hops;
    }

    auto leap = match_on(ZoneKind::Lava, 1, Biome::Forge, Race::Humans);
    stand(leap, 0, 0, {7.5f, 10});
    auto& motion = leap.fighters[0].motion;
    motion.velocity = motion.facing * 6 + motion.up * 12;  // over the whole disc
    motion.grounded = motion.grounded_before = false;
    do act(leap, 0, {.wish = {0, 1}});
    while (!motion.grounded);
    EXPECT_GT(arena::room_coords(site(leap), 0, motion.position).x, 12);
    EXPECT_EQ(lost(leap), 0);
}

TEST(Hazards, TheCurrentRunsRoundTheRoom) {
    auto sim = sim::biome_match(1, Biome::ServerRoom, Race::Cybers, [](arena::Layout& layout) {
        layout.zones = {{ZoneKind::Track, geom::Disc{{5, 5}, 1}}, {ZoneKind::Track, geom::Disc{{5, 15}, 1}}};
    });
    idle(sim, 601);
    std::vector<std::pair<int, TrackState>> seen;
    for (const auto& change : sim::events_of<TrackChanged>(sim))
        if (change.room == 7) seen.emplace_back(change.quarter, change.state);
    using enum TrackState;
    const std::vector<std::pair<int, TrackState>> expected = {{0, warning}, {0, live}, {0, off},
                                                              {3, warning}, {3, live}, {0, warning}};
    EXPECT_EQ(seen, expected);
}

Sim reactor_match(Race race) {
    auto sim = sim::biome_match(2, Biome::Reactor, race, [](arena::Layout& layout) {
        layout.pieces = {post(PropKind::Barrel, {2, 2}, 0.5f), post(PropKind::ReactorLid, {15, 10}, 2)};
    });
    prepare_rooms(sim);
    return sim;
}

TEST(Hazards, ACoreShinesOnGuests) {
    auto sim = reactor_match(Race::Humans);
    sim.fighters[1].race = Race::Isotopes;
    stand(sim, 0, 0, {8, 10});  // 5 m from the core
    stand(sim, 1, 1, {8, 10});
    idle(sim, 30);
    EXPECT_TRUE(sim::events_of<RadiationChanged>(sim).empty());
    idle(sim, 1);
    ASSERT_EQ(sim::events_of<RadiationChanged>(sim).size(), 2u);
    EXPECT_EQ(sim::events_of<RadiationChanged>(sim)[0].level, 2);
    idle(sim, 569);
    EXPECT_EQ(lost(sim), 2000);
    EXPECT_EQ(lost(sim, 1), 0);

    stand(sim, 0, 3, {2, 18});  // out of all rings
    idle(sim, 600);
    EXPECT_EQ(lost(sim), 3000) << "it hurts for as long again";
    idle(sim, 60);
    EXPECT_EQ(lost(sim), 3000);
}

TEST(Hazards, AnIsotopeChargesItsShot) {
    auto sim = reactor_match(Race::Isotopes);
    sim.fighters[1].race = Race::Humans;
    stand(sim, 0, 0, {12.2f, 10});
    stand(sim, 1, 1, {2, 18});
    idle(sim, 1);
    ASSERT_EQ(sim::events_of<ShotCharged>(sim).size(), 1u);
    move_charge_to_shot(sim, 0, 77);
    irradiate_by_shot(sim, 76, 0, 1);
    EXPECT_FALSE(is_irradiated(sim, 1));
    irradiate_by_shot(sim, 77, 0, 1);
    irradiate_by_shot(sim, 77, 0, 1);  // another pellet
    EXPECT_TRUE(is_irradiated(sim, 1));
    idle(sim, 299);
    EXPECT_TRUE(is_irradiated(sim, 1));
    idle(sim, 1);
    EXPECT_FALSE(is_irradiated(sim, 1));
    EXPECT_EQ(lost(sim, 1), 500);
}

TEST(Hazards, TheGardenStingsAndGrabs) {
    auto sim = sim::biome_match(2, Biome::Garden, Race::Humans, [](arena::Layout& layout) {
        layout.pieces = {post(PropKind::FlyTrap, {10, 12}, 0.8f)};
    });
    idle(sim, 60);
    EXPECT_EQ(lost(sim), 0) << "nothing stings a fighter that stands still";
    act(sim, 0, {.wish = {0, 0.2f}});
    EXPECT_EQ(lost(sim), 200);
    act(sim, 0, {.wish = {0, -0.1f}}, 59);
    EXPECT_EQ(lost(sim), 200);
    act(sim, 0, {.wish = {0, -0.1f}}, 1);
    EXPECT_EQ(lost(sim), 400);

    // Vines wake when a Plant is in the room.
    int grabs = 0;
    for (const bool plant : {false, true})
        for (std::uint64_t seed = 0; seed < 40; ++seed) {
            auto run = sim;
            run.seed = seed;
            run.events.clear();
            run.fighters[1].race = plant ? Race::Plants : Race::Humans;
            stand(run, 0, 0, {2, 18});
            stand(run, 1, 0, {18, 18});
            act(run, 0, {.wish = {0, 1}}, 60);
            const auto grabbed = sim::events_of<VinesGrabbed>(run).size();
            EXPECT_LE(grabbed, plant ? 1u : 0u);
            grabs += static_cast<int>(grabbed);
            if (grabbed == 0) continue;
            act(run, 0, {.wish = {0, 1}}, 1);
            const Vec3 held = run.fighters[0].motion.position;
            act(run, 0, {.wish = {0, 1}}, 50);
            EXPECT_LT(distance(run.fighters[0].motion.position, held), 0.5f);
        }
    EXPECT_GT(grabs, 10);
    EXPECT_LT(grabs, 30);
}

TEST(Hazards, MinotaursRamGuests) {
    auto sim = sim::small_match(2, Biome::Labyrinth, Race::Minotaurs);
    sim.fighters[1].race = Race::Humans;
    stand(sim, 0, 0, {4, 10});
    stand(sim, 1, 0, {11.5f, 10});
    idle(sim, 1);
    EXPECT_EQ(sim.biomes->sensed, (std::vector<Sensed>{{0, 1}}));
    act(sim, 0, {.wish = {0, 1}}, 80);
    ASSERT_EQ(sim::events_of<Rammed>(sim).size(), 1u);
    EXPECT_EQ(lost(sim, 1), 1500);
    EXPECT_EQ(lost(sim, 0), 0);

    // One that has not run for long only pushes.
    auto slow = sim::small_match(2, Biome::Labyrinth, Race::Minotaurs);
    slow.fighters[1].race = Race::Humans;
    stand(slow, 0, 0, {8, 10});
    stand(slow, 1, 0, {11, 10});
    act(slow, 0, {.wish = {0, 1}}, 55);
    EXPECT_TRUE(sim::events_of<Rammed>(slow).empty());
}

TEST(Hazards, HealthComesBack) {
    struct Case {
        const char* what;
        Biome biome;
        Race race;
        ZoneKind zone;
        bool enemy;
        int healed;  // hundredths, 180 ticks after a rest of 180
    };
    const Case cases[] = {
        {"elsewhere", Biome::Forge, Race::Humans, ZoneKind::Grass, false, 100},
        {"at home", Biome::ServerRoom, Race::Cybers, ZoneKind::Grass, false, 300},
        {"calm Forest", Biome::Forest, Race::Humans, ZoneKind::Grass, false, 450},
        {"Forest with an enemy", Biome::Forest, Race::Humans, ZoneKind::Grass, true, 300},
        {"Labyrinth", Biome::Labyrinth, Race::Minotaurs, ZoneKind::Grass, false, 300},
        {"Labyrinth with an enemy", Biome::Labyrinth, Race::Minotaurs, ZoneKind::Grass, true, 450},
        {"in water", Biome::Lagoon, Race::Reptilians, ZoneKind::Water, false, 750},
    };
    for (const auto& [what, biome, race, zone, enemy, healed] : cases) {
        auto sim = match_on(zone, 2, biome, race);
        if (enemy) stand(sim, 1, 0, {2, 2});
        sim.fighters[0].health = 5000;
        sim.fighters[0].hurt_at = 0;
        idle(sim, 179);
        EXPECT_EQ(sim.fighters[0].health, 5000) << what;
        idle(sim, 180);
        EXPECT_EQ(sim.fighters[0].health - 5000, healed) << what;
    }
}

TEST(Hazards, DarknessAndSuddenDeath) {
    auto sim = sim::small_match(2);
    sim.mode->plan = {.solved_at = 0, .final_at = 0, .sudden_at = 121, .darkness = true};
    sim.darkened = 7;
    sim.lit.remove(0);
    idle(sim, 120);
    EXPECT_EQ(lost(sim, 0), 3000);
    EXPECT_EQ(lost(sim, 1), 0);
    idle(sim, 60);
    EXPECT_EQ(lost(sim, 0), 3000 + 2500);
    EXPECT_EQ(lost(sim, 1), 1000);
}

}  // namespace
}  // namespace qv_sim::game
