#include "qv_game/party.hpp"

#include <gtest/gtest.h>

#include "qv_base/log.hpp"

namespace qv_game::test {
namespace {

// A dozen of the evenings that bench_qv_game_party plays by the thousand.
TEST(Party, EndsWellForEverybody) {
    qv_base::set_log_level("", qv_base::LogLevel::warning);  // not each step of hundreds
    int battles = 0;
    for (std::uint64_t seed = 1; seed <= 12; ++seed) {
        auto evening = hold_party(seed);
        for (const auto& fault : evening.faults) ADD_FAILURE() << fault;
        battles += evening.counts["battles"];
    }
    EXPECT_GT(battles, 12);
    qv_base::set_log_level("", qv_base::LogLevel::info);
}

}  // namespace
}  // namespace qv_game::test
