#include "qv_game/monkey.hpp"

#include <gtest/gtest.h>

#include "own_folder.hpp"

namespace qv_game::test {
namespace {

// bench_qv_game_monkey plays more of them.
TEST(Monkeys, EndUpNowhereThatNoPlayerShould) {
    const auto play = [](std::uint64_t seed) {
        const OwnFolder folder;
        return play_evening(seed, 1500, folder.path, [&](long frame, std::size_t player, std::string_view what) {
            ADD_FAILURE() << fmt::format("evening {}, frame {}, player {}: {}", seed, frame, player, what);
        });
    };
    const std::uint64_t first = play(1);
    for (const std::uint64_t seed : {2, 3}) play(seed);
    EXPECT_EQ(play(1), first) << "the same evening went otherwise";
    speak(Language::english);
    play_with(Hands::keys);
}

}  // namespace
}  // namespace qv_game::test
