#include "qv_sim/state/save.hpp"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "qv_base/digest.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/event_fields.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/state/digest.hpp"
#include "qv_sim/state/random_play.hpp"

namespace qv_sim::state {
namespace {

using config::GameMode;

// Steps two matches side by side; empty when both did the same.
std::string parted_in(Sim& a, Sim& b, int ticks) {
    for (; ticks > 0; --ticks) {
        a.events.clear();
        b.events.clear();
        const auto commands = random_commands(a);
        a.step(commands);
        b.step(commands);
        if (digest(a) != digest(b)) return fmt::format("tick {}: {}", a.tick, first_difference(a, b));
        const auto events = qv_base::first_difference(a.events, b.events);
        if (!events.empty()) return fmt::format("tick {}, event {}", a.tick, events);
    }
    return {};
}

TEST(Save, AMatchGoesOnAsIfNothingHadHappened) {
    const struct {
        GameMode mode;
        std::uint8_t size = 2, team_size = 1;
        int stretch = 250;
    } cases[] = {{GameMode::BattleRoyale}, {GameMode::BattleRoyale, 3, 2}, {GameMode::Deathmatch},
                 {GameMode::Single},       {GameMode::Tutorial},           {GameMode::Training}};
    for (const auto& it : cases) {
        const auto fresh = match_of(it.mode, 7, it.size, it.team_size);
        auto sim = fresh;
        for (int taken_up = 0; taken_up < 20; ++taken_up) {
            const auto saved = save(sim);
            EXPECT_LT(saved.size(), 73'600u);
            auto read = read_match(saved);
            ASSERT_TRUE(read) << read.error();
            auto again = fresh;
            ASSERT_TRUE(restore(again, std::move(*read))) << "tick " << sim.tick;
            ASSERT_EQ(first_difference(sim, again), "");
            ASSERT_EQ(parted_in(sim, again, it.stretch), "") << qv_base::name_of(it.mode);
        }
    }
}

}  // namespace
}  // namespace qv_sim::state
