#include "qv_sim/config/checks.hpp"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

namespace qv_sim::config {
namespace {

constexpr float infinity = std::numeric_limits<float>::infinity();
constexpr float smallest = std::numeric_limits<float>::denorm_min();
const float not_a_number = std::nanf("");

// The error about a rule of fighter.ron; empty if it holds.
template <class Rule>
std::string error_of(Rule rule) {
    Rules rules;
    rules.of("fighter.ron");
    return rule(rules) ? "" : to_text(*rules.broken);
}

TEST(Checks, NumbersKeepTheirBounds) {
    for (float value : {1.0f, smallest}) EXPECT_EQ(error_of([&](Rules& r) { return r.share("x", value, "R"); }), "");
    for (float value : {0.0f, -0.0f, not_a_number, infinity, 1.0001f})
        EXPECT_NE(error_of([&](Rules& r) { return r.share("x", value, "R"); }), "") << value;
    for (float value : {0.0f, -0.0f, 1.0f})
        EXPECT_EQ(error_of([&](Rules& r) { return r.unit_interval("x", value, "R"); }), "");
    for (float value : {not_a_number, -smallest, infinity})
        EXPECT_NE(error_of([&](Rules& r) { return r.unit_interval("x", value, "R"); }), "") << value;
    for (float value : {smallest, 1e30f})
        EXPECT_EQ(error_of([&](Rules& r) { return r.positive("x", value, "R"); }), "");
    for (float value : {0.0f, -1.0f, not_a_number, infinity})
        EXPECT_NE(error_of([&](Rules& r) { return r.positive("x", value, "R"); }), "") << value;
}

TEST(Checks, StaminaIsWholeSixtieths) {
    for (double x : {1.0, 0.9995, 59.9995, 4294967295.0})
        EXPECT_EQ(error_of([&](Rules& r) { return r.whole_sixtieths("x", x, "R"); }), "") << x;
    for (double x : {0.998, 4294967296.0, double(not_a_number), 1.5, 0.0})
        EXPECT_NE(error_of([&](Rules& r) { return r.whole_sixtieths("x", x, "R"); }), "") << x;
    EXPECT_EQ(
        error_of([](Rules& r) { return r.stamina_rate("stamina_run_cost", 4.5f, "R-FTR-09"); }),
        "fighter.ron: `stamina_run_cost`: must be a whole number above zero of 1/60 of a point (a tick of it for a "
        "rate), got 4.5 of them (R-FTR-09)");
}

TEST(Checks, AMessageShowsItsValues) {
    EXPECT_EQ(error_of([](Rules& r) { return r.positive("width", -0.25f, "R-SHLD-02"); }),
              "fighter.ron: `width`: must be a finite number above zero, got -0.25 (R-SHLD-02)");
    EXPECT_EQ(error_of([](Rules& r) { return r.positive("width", not_a_number, "R-SHLD-02"); }),
              "fighter.ron: `width`: must be a finite number above zero, got NaN (R-SHLD-02)");
    EXPECT_EQ(error_of([](Rules& r) { return r.no_longer_than(Ticks{100}, "time", Ticks{150}, "R"); }),
              "fighter.ron: `time`: 2.5 s (150 ticks) is more than 100 ticks (R)");
    EXPECT_EQ(
        error_of([](Rules& r) {
            return r.regen("regen", {0.005f, Ticks{60}}, "R-BIOME-02");
        }),
        "fighter.ron: `regen.hp`: must be a whole number of hundredths of an HP above zero, got 0.005 (R-BIOME-02)");
    EXPECT_EQ(error_of([](Rules& r) {
                  return r.regen("regen", {1, Ticks{0}}, "R-BIOME-02");
              }),
              "fighter.ron: `regen.every`: must be longer than zero (R-BIOME-02)");
    EXPECT_EQ(shown(1e30f), "1000000000000000000000000000000");
    EXPECT_EQ(shown(100.0), "100");
    EXPECT_EQ(shown(-infinity), "-inf");
}

TEST(Units, TimesAreWholeTicks) {
    for (auto [seconds, ticks] : {std::pair{5.0, 300u},
                                  {0.0, 0u},
                                  {-0.0, 0u},
                                  {0.0166667, 1u},
                                  {0.0000001, 0u},
                                  {0.3333333333, 20u},
                                  {71582788.25, 4294967295u}})
        EXPECT_EQ(ticks_of(seconds), Ticks{ticks}) << seconds;
    EXPECT_EQ(ticks_of(0.025).error(), "0.025 s is 1.5 ticks, not a whole number of ticks (60 ticks per second)");
    EXPECT_EQ(ticks_of(-0.5).error(), "duration must not be negative, got -0.5 s");
    EXPECT_EQ(ticks_of(infinity).error(), "duration must be a finite number of seconds");
    EXPECT_EQ(ticks_of(80000000).error(), "duration of 80000000 s is too long");
}

TEST(Units, ChancesAreWholeThousandths) {
    for (auto [share, thousandths] : {std::pair{0.25, 250}, {1.0, 1000}, {-0.0, 0}, {0.001, 1}})
        EXPECT_EQ(chance_of(share), Chance{std::uint16_t(thousandths)}) << share;
    EXPECT_EQ(chance_of(1.5).error(), "a chance must be from 0 to 1, got 1.5");
    EXPECT_EQ(chance_of(not_a_number).error(), "a chance must be from 0 to 1, got NaN");
    EXPECT_EQ(chance_of(0.0005).error(), "a chance is kept in thousandths, 0.0005 is not a whole number of them");
}

}  // namespace
}  // namespace qv_sim::config
