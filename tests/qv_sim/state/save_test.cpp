#include "qv_sim/state/save.hpp"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "qv_base/digest.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/training.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/event_fields.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/orders.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/state/digest.hpp"
#include "qv_sim/state/random_play.hpp"

namespace qv_sim::state {
namespace {

using config::GameMode;

// Steps two matches side by side and says where they diverge; empty if they don't.
std::string first_divergence(Sim& a, Sim& b, int ticks) {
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
        for (auto& fighter : sim.fighters) fighter.health = 1'000;  // many soon die
        for (int taken_up = 0; taken_up < 20; ++taken_up) {
            const auto saved = save(sim);
            EXPECT_LT(saved.size(), 73'600u);
            auto read = read_match(saved);
            ASSERT_TRUE(read) << read.error();
            auto again = fresh;
            ASSERT_TRUE(restore(again, std::move(*read))) << "tick " << sim.tick;
            ASSERT_EQ(first_difference(sim, again), "");
            ASSERT_EQ(first_divergence(sim, again, it.stretch), "") << qv_base::name_of(it.mode);
        }
    }
}

TEST(Save, OtherBytesAreRefusedWithAReason) {
    const auto saved = save(match_of(GameMode::BattleRoyale, 1));
    const std::vector<std::uint8_t> header = {'Q', 'V', 'S', 'N', 29, 0};
    EXPECT_TRUE(std::ranges::equal(std::span(saved).first(6), header));

    const auto with = [&](std::size_t at, std::uint8_t byte) {
        auto bytes = saved;
        bytes[at] = byte;
        return bytes;
    };
    auto longer = saved;
    longer.push_back(0);
    const struct {
        std::vector<std::uint8_t> bytes;
        std::string_view why;
    } cases[] = {
        {{}, "unexpected end"},
        {{'Q', 'V', 'S', 'N', 29}, "unexpected end"},
        {with(0, 'q'), "bad encoding"},
        {with(4, 28), "bad encoding"},
        {header, "unexpected end"},
        {longer, "bad encoding"},
        {{saved.begin(), saved.end() - 1}, "unexpected end"},
    };
    for (const auto& [bytes, why] : cases) {
        const auto read = read_match(bytes);
        ASSERT_FALSE(read);
        EXPECT_EQ(read.error(), why);
    }
}

TEST(Save, OnlyAStateOfTheSameMatchIsTaken) {
    const auto sim = match_of(GameMode::BattleRoyale, 1);
    const auto saved_with = [&](void (*change)(Sim&)) {
        auto other = sim;
        change(other);
        return SavedMatch{std::move(other)};
    };
    const struct {
        const char* what;
        void (*change)(Sim&);
    } cases[] = {
        {"another seed", [](Sim& it) { ++it.seed; }},
        {"another game mode", [](Sim& it) { it.mode->kind = GameMode::Deathmatch; }},
        {"another player", [](Sim& it) { it.mode->player = config::Race::Cult; }},
        {"another race", [](Sim& it) { it.fighters[3].race = config::Race::Cult; }},
        {"a fighter less", [](Sim& it) { it.fighters.pop_back(); }},
        {"teams", [](Sim& it) { it.team_size = 2; }},
        {"no Cube", [](Sim& it) { it.cube.orientations[1] = it.cube.orientations[0] ^ 1; }},
        {"a room that is not there", [](Sim& it) { it.lit.add(24); }},
        {"a fighter that is not there", [](Sim& it) { it.fighters[0].held.found.add(24); }},
        {"an endless place", [](Sim& it) { it.fighters[0].motion.position.x = INFINITY; }},
        {"a layer that is not there", [](Sim& it) { it.calendar->twists[0].move.layer = 2; }},
        {"a fighter without health", [](Sim& it) { it.fighters[0].health = 0; }},
        {"a sword that lies about", [](Sim& it) { it.items[0].kind = config::ItemKind::Sword; }},
        {"a Cube that turns all the time", [](Sim& it) { it.mode->drive.lead = 0; }},
        {"a timer that is long past",
         [](Sim& it) {
             it.tick = 9;
             it.timers.push_back({1, 3, 1});
         }},
        {"an effect on nobody", [](Sim& it) { it.laid->effects.push_back({.end = 99, .source = 0}); }},
        {"lists that are too short", [](Sim& it) { it.laid->factors.pop_back(); }},
    };
    auto match = sim;
    for (const auto& [what, change] : cases) EXPECT_FALSE(restore(match, saved_with(change))) << what;
    EXPECT_EQ(first_difference(match, sim), "");
    EXPECT_TRUE(restore(match, saved_with([](Sim& it) { ++it.tick; })));
    EXPECT_EQ(match.tick, 1u);
    EXPECT_TRUE(restore(match, saved_with([](Sim& it) {
                            it.fighters[0].fall = Fall{};
                            it.fighters[0].health = 2 * it.fighters[0].full_health;  // a large reserve
                        })));

    auto training = match_of(GameMode::Training, 1);
    training.returns.push_back({9, mode::training_guardian.value});  // somebody has beaten it
    EXPECT_TRUE(restore(training, SavedMatch{training}));
}

}  // namespace
}  // namespace qv_sim::state
