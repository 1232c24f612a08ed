#include "qv_sim/game/view.hpp"

#include <gtest/gtest.h>
#include <tuple>

#include "qv_sim/config/config.hpp"
#include "qv_sim/game/hiding.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/perceive.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/perception.hpp"
#include "qv_sim/sim/small_match.hpp"

namespace qv_sim::game {

namespace {

constexpr Tick lead = 17;

FighterSet shown_to(const Sim& sim, FighterId viewer) {
    View view = make_view(sim);
    const FighterView seen = view_of(sim, view, viewer, lead, lead);
    FighterSet shown;
    for (const Fighter& fighter : sim.fighters)
        if (shows(sim, seen, fighter.number)) shown.add(fighter.number);
    return shown;
}

// Two rooms of one face of the solved Cube 2×2×2, and one on the opposite face.
struct Rooms {
    Room one, beside, opposite;
};
Rooms some_rooms(const Sim& sim) {
    const auto at = [&](qv_cube::Cell cell, qv_cube::Face face) { return *qv_cube::room_at(sim.cube, face, cell); };
    return {at({0, 0, 1}, qv_cube::Face::z_pos), at({1, 0, 1}, qv_cube::Face::z_pos),
            at({0, 0, 0}, qv_cube::Face::z_neg)};
}

}  // namespace

TEST(View, ShowsTheFightersRoomAndWhatMayComeIntoSight) {
    Sim sim = small_match(4);
    const auto [one, beside, opposite] = some_rooms(sim);
    stand(sim, 0, one, {4, 4});
    stand(sim, 1, one, {16, 16});
    stand(sim, 2, beside, {10, 10});
    stand(sim, 3, opposite, {10, 10});
    EXPECT_EQ(shown_to(sim, 0), (FighterSet{1, 2}));

    apply_effect(sim, 1, 1, EffectKind::unseen, 0, 100);
    EXPECT_FALSE(shown_to(sim, 0).has(1));
}

TEST(View, ShowsTheFaceThatANearTurnLeadsTo) {
    Sim sim = small_match(3);
    const auto room = [&](qv_cube::Cell cell, qv_cube::Face face) { return *qv_cube::room_at(sim.cube, face, cell); };
    stand(sim, 0, some_rooms(sim).one, {10, 10});  // in the layer that turns about x
    stand(sim, 1, room({1, 0, 0}, qv_cube::Face::y_neg), {10, 10});
    stand(sim, 2, room({1, 1, 0}, qv_cube::Face::y_pos), {10, 10});
    EXPECT_EQ(shown_to(sim, 0), FighterSet{});

    sim.calendar->twists = {{.move = {0, 0, 0}, .seal = sim.tick + lead, .commit = sim.tick + 60}};
    EXPECT_EQ(shown_to(sim, 0).size(), 1u);
    sim.calendar->twists[0].seal = sim.tick + lead + 1;  // beyond the horizon
    EXPECT_EQ(shown_to(sim, 0), FighterSet{});
}

TEST(View, SeesShotsThatCrossItsRoomButNotThoseBehindTheFloor) {
    Sim sim = small_match(3);
    const auto [one, beside, opposite] = some_rooms(sim);
    stand(sim, 0, one, {4, 4});
    stand(sim, 1, one, {16, 16});
    stand(sim, 2, opposite, {10, 10});
    View view = make_view(sim);
    const FighterView seen = view_of(sim, view, 0, lead, lead);
    const auto shot_at = [&](FighterId target) {
        const auto& [position, up] = std::tie(sim.fighters[target].motion.position, sim.fighters[target].motion.up);
        return sees_segment(sim, seen, position + up, position + up * 2);
    };
    EXPECT_TRUE(shot_at(1));
    EXPECT_FALSE(shot_at(2));
}

TEST(Hiding, MarksAndEffectsRevealThroughWalls) {
    Sim sim = small_match(4);
    put_mark(*sim.laid, {.seen = {1}, .seers = {0}, .end = 100, .fighter = 0, .kind = MarkKind::through_walls});
    put_mark(*sim.laid, {.seen = {2}, .seers = {0}, .end = 100, .fighter = 0, .kind = MarkKind::health});
    apply_effect(sim, 3, 3, EffectKind::revealed, 0, 100);
    EXPECT_EQ(revealed_to(sim, 0), (FighterSet{1, 3}));
    EXPECT_EQ(revealed_to(sim, 3), FighterSet{});
}

TEST(Perceive, SeesFightersInViewAndHearsTheRest) {
    Sim sim = small_match(3);
    const Room room = some_rooms(sim).one;
    stand(sim, 0, room, {4, 10});
    stand(sim, 1, room, {14, 10});  // ahead
    stand(sim, 2, room, {2, 10});   // behind
    Perception perception;
    perceive(sim, 0, perception);
    ASSERT_EQ(perception.fighters.size(), 1u);
    EXPECT_EQ(perception.fighters[0].number, 1);
    EXPECT_EQ(perception.living_enemies, 2);

    const Vec3 behind = sim.fighters[2].motion.position;
    sim.heard.push_back({behind, 2, config::Weapon::Rifle});
    sim.heard.push_back({behind, 0, config::Weapon::Rifle});  // its own
    perceive(sim, 0, perception);
    ASSERT_EQ(perception.sounds.size(), 1u);
    const Vec3 way = behind - perception.self.eye;
    EXPECT_GT(dot(perception.sounds[0].direction, way / length(way)), 0.96f);  // within 15°

    const Vec3 back = -sim.fighters[0].motion.facing;  // where a grenade is noticed only when it is near
    sim.lying.push_back({.number = 1, .owner = 1, .position = perception.self.position + back * 4});
    sim.lying.push_back({.number = 2, .owner = 1, .position = perception.self.position + back * 6});
    perceive(sim, 0, perception);
    ASSERT_EQ(perception.grenades.size(), 1u);
    EXPECT_EQ(perception.grenades[0].number, 1u);
    EXPECT_FALSE(perception.grenades[0].seen);

    sim.fighters[1].concealed = true;  // too far away to be seen in grass
    sim.tick += 6;
    perceive(sim, 0, perception);
    EXPECT_TRUE(perception.fighters.empty());
}

}  // namespace qv_sim::game
