#include "qv_ai/profile/document.hpp"

#include <gtest/gtest.h>
#include <string>

namespace qv_ai::profile {

namespace {

// The built-in document with one piece of its text replaced.
std::string changed(std::string_view piece, std::string_view by) {
    std::string text(embedded_document("bots.ron"));
    const auto at = text.find(piece);
    EXPECT_NE(at, std::string::npos) << piece;
    return text.replace(at, piece.size(), by);
}

}  // namespace

TEST(BotProfiles, TheBuiltInDocumentGivesEveryMatchItsLevels) {
    const auto& profiles = embedded();
    const auto& royale = profiles.levels_for("br", 2);
    EXPECT_EQ(royale, profiles.base);
    EXPECT_EQ(royale, profiles.levels_for("unheard of", 3));
    EXPECT_EQ(royale.memory, 5);
    EXPECT_EQ(royale.easy.aim_error, 7);
    EXPECT_EQ(royale.normal.role_delay, 60);
    EXPECT_EQ(royale.hard.duo.raise_calm, 2.5f);
    EXPECT_EQ(royale.hard.guardian_flee, 14);

    EXPECT_EQ(profiles.levels_for("br", 3).hard.role_delay, 240);
    EXPECT_EQ(profiles.levels_for("br", 5), royale);

    // A size builds on its game mode, a game mode on the base.
    const auto& hard = profiles.levels_for("dm", 4).hard;
    EXPECT_EQ(hard.grass_wait_max, 5);
    EXPECT_EQ(hard.crowd_count, 2u);
    EXPECT_EQ(hard.reaction, 0.36f);
    EXPECT_EQ(hard.duo, royale.hard.duo);
    EXPECT_EQ(profiles.levels_for("dm", 5).hard, profiles.modes.at("dm").hard);
}

TEST(BotProfiles, AFaultNamesItsPlace) {
    const struct {
        std::string_view piece, by, place, message;
    } faults[] = {
        {"memory: 5.0", "memory: 0.0", "memory", "must lie in (0, 60] seconds, got 0"},
        {"aim_drift: 0.3", "aim_drift: 0", "easy.aim_drift", "must lie in (0, 10], got 0"},
        {"aim_error: 7.0", "aim_error: NaN", "easy.aim_error", "must lie in [0, 30], got NaN"},
        {"heal_until: 80.0", "heal_until: 40.0", "easy.heal_until", "must not be below heal_health (50), got 40"},
        {"lava_rush_cost: 4.0", "lava_rush_cost: 31", "easy.lava_rush_cost",
         "must not be above lava_cost (30), got 31"},
        {"head_chance: 0.0", "head_chance: 0.5", "easy.aim_edge",
         "head_chance + aim_legs + aim_edge must be at most 1, got 1.45"},
        {"pair_reach: 1", "pair_reach: 7", "duo.pair_reach", "must lie in [0, 6], got 7"},
        {"normal: (raise_retreat_health: 25.0, raise_calm: 2.0)", "normal: (raise_retreat_health: 25, raise_calm: 31)",
         "duo.normal.raise_calm", "must lie in [0, 30], got 31"},
        {"easy: (grass_wait_max: 20.0)", "easy: (memory: 4)", "sizes.3.br.easy.memory",
         "the memory span is one for every level and game type"},
        {"easy: (grass_wait_max: 20.0)", "easy: (duo: 4)", "sizes.3.br.easy.duo", "no such field in a profile"},
        {"easy: (grass_wait_max: 20.0)", "easy: 4", "sizes.3.br.easy",
         "must list fields of a profile: (field: number, ...)"},
        {"crowd_count: 2,", "crowd_count: 2.0,", "modes.dm.easy.crowd_count", "expected a whole number from 0 on"},
        {"heal_health: 25.0,", "heal_health: 500,", "modes.dm.easy.heal_health", "must lie in [0, 100], got 500"},
        {"sizes: {\n        3", "sizes: {\n        2", "sizes.2",
         "the base profiles and `modes` are those of the Cube 2×2×2"},
        {"sizes: {\n        3", "sizes: {\n        11", "sizes.11",
         "no map with a Cube of edge 11: the edge is from 2 to 10 blocks"},
    };
    for (const auto& fault : faults) {
        const auto read_in = read(changed(fault.piece, fault.by));
        ASSERT_FALSE(read_in) << fault.place;
        EXPECT_EQ(read_in.error().place, fault.place);
        EXPECT_EQ(read_in.error().message, fault.message);
    }
    const auto unread = read(changed("memory: 5.0,", ""));
    ASSERT_FALSE(unread);
    EXPECT_EQ(unread.error().place, "");
    EXPECT_TRUE(unread.error().message.ends_with("missing field named `memory` in `BotsFile`"))
        << unread.error().message;
}

TEST(BotProfiles, EveryNumberCanBeMovedWithinItsSearch) {
    const auto& profile = embedded().base.hard;
    EXPECT_EQ(knobs().size(), 130u);
    for (const auto& knob : knobs()) {
        auto moved = profile;
        for (const float value : {knob.search.least, knob.search.most}) {
            set(moved, knob, value);
            EXPECT_EQ(get(moved, knob), value) << knob.name;
            EXPECT_TRUE(value <= knob.valid.most && value >= knob.valid.least) << knob.name;
        }
        set(moved, knob, get(profile, knob));
        EXPECT_EQ(moved, profile) << knob.name;
    }
}

}  // namespace qv_ai::profile
