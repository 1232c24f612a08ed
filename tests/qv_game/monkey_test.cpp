#include "qv_game/monkey.hpp"

#include <gtest/gtest.h>

namespace qv_game::test {
namespace {

// bench_qv_game_monkey plays more of them.
TEST(Monkeys, NeverEndUpWhereNoPlayerShould) {
    const Evening one = let_monkeys_play(1), other = let_monkeys_play(2);
    for (const Evening* evening : {&one, &other})
        for (const std::string& fault : evening->faults) ADD_FAILURE() << fault;
    EXPECT_EQ(let_monkeys_play(1).digest, one.digest) << "the same evening went differently";
}

}  // namespace
}  // namespace qv_game::test
