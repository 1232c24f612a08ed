#include "qv_sim/state/digest.hpp"

#include <gtest/gtest.h>

#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::state {
namespace {

Sim match() {
    Sim sim;
    sim.fighters.resize(3);
    return sim;
}

TEST(Digest, TellsWhereTwoMatchesDiverge) {
    const struct {
        const char* where;
        void (*change)(Sim&);
    } cases[] = {
        {"fighters[2].motion.position.x", [](Sim& sim) { sim.fighters[2].motion.position.x = 1; }},
        {"fighters[0].held.found", [](Sim& sim) { sim.fighters[0].held.found.add(1); }},
        {"cube.orientations", [](Sim& sim) { qv_cube::turn(sim.cube, {}); }},
        {"lit", [](Sim& sim) { sim.lit.add(7); }},
        {"calendar.forecast.due", [](Sim& sim) { sim.calendar->forecast.due = 9; }},
        {"mode.plan.final_room", [](Sim& sim) { sim.mode->plan.final_room = 9; }},
        {"laid.effects", [](Sim& sim) { sim.laid->effects.push_back({}); }},
        {"guardians.all", [](Sim& sim) { sim.guardians->all.emplace_back(); }},
        {"biomes.radiation.geiger", [](Sim& sim) { sim.biomes->radiation.geiger.push_back(1); }},
        {"items", [](Sim& sim) { sim.items.push_back({}); }},
        {"results", [](Sim& sim) { sim.results = sim::Box(Results{}); }},
    };
    const auto before = match();
    for (const auto& [where, change] : cases) {
        auto after = before;
        EXPECT_EQ(digest(after), digest(before));
        change(after);
        EXPECT_NE(digest(after), digest(before)) << where;
        EXPECT_TRUE(first_difference(before, after).starts_with(where)) << first_difference(before, after);
    }
}

// What only the current tick or the host needs does not count.
TEST(Digest, SkipsWhatNoLaterTickReads) {
    const auto before = match();
    auto after = before;
    after.fighters[1].lag = 9;
    after.events.push_back(SuddenDeath{});
    after.commands.resize(3);
    EXPECT_EQ(digest(after), digest(before)) << first_difference(before, after);
}

}  // namespace
}  // namespace qv_sim::state
