#include "qv_game/monkey.hpp"

#include <gtest/gtest.h>

namespace qv_game::test {
namespace {

// bench_qv_game_monkey plays more of them.
TEST(Monkeys, EndUpNowhereThatNoPlayerShould) {
    const Evening one = let_monkeys_play(1), other = let_monkeys_play(2);
    for (const Evening* evening : {&one, &other})
        for (const std::string& fault : evening->faults) ADD_FAILURE() << fault;
    EXPECT_EQ(let_monkeys_play(1).digest, one.digest) << "the same evening went otherwise";
}

}  // namespace
}  // namespace qv_game::test
