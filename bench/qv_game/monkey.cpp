#include "qv_game/monkey.hpp"

#include <cstdio>

#include "own_folder.hpp"
#include "qv_base/log.hpp"

// Evenings of players who have no idea what they do, and where they end up that no player should:
//
//     bench_qv_game_monkey [EVENINGS [FIRST [FRAMES [tell] [draw]]]]
//
// `tell` writes down every new place, `draw` makes all pictures as well, which takes long and changes nothing.
//
// Whoever changes the pages finds faults there that nobody has thought of. On all cores:
//
//     seq 0 7 | xargs -P8 -I% build/dev/bench_qv_game_monkey 100 %00
int main(int count, char** words) {
    const auto number = [&](int at, std::uint64_t usual) {
        return count > at ? std::strtoull(words[at], nullptr, 10) : usual;
    };
    const std::uint64_t evenings = number(1, 100), first = number(2, 1);
    const auto frames = static_cast<long>(number(3, 5000));
    const auto asked = [&](std::string_view word) { return std::find(words, words + count, word) != words + count; };
    const bool tells = asked("tell"), draws = asked("draw");
    qv_base::set_log_level("", qv_base::LogLevel::error);
    int faults = 0;
    for (std::uint64_t seed = first; seed < first + evenings; ++seed) {
        const OwnFolder folder;
        const auto say = [&](std::string_view kind) {
            return [=](long frame, std::size_t player, std::string_view what) {
                fmt::print("evening {}, frame {}, player {}: {}{}\n", seed, frame, player, kind, what);
                std::fflush(stdout);
            };
        };
        const auto fault = [&](long frame, std::size_t player, std::string_view what) {
            ++faults;
            say("FAULT: ")(frame, player, what);
        };
        const std::uint64_t digest = qv_game::test::play_evening(seed, frames, folder.path, fault,
                                                                 tells ? say("") : qv_game::test::Listener(), draws);
        if (tells) fmt::print("evening {}: {:016x}\n", seed, digest);
    }
    fmt::print("{} faults\n", faults);
    return faults > 0 ? 1 : 0;
}
