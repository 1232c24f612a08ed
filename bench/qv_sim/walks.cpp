// Random walks through rooms of turning Cubes, some as in a match, some cluttered.
//
//   bench_qv_sim_walks [WALKS [TICKS]]
//
// Prints the worst that any of them met, and fails when a body left the surface, got into a solid or ended up with NaN
// or infinite numbers.
#include "qv_sim/movement/walks.hpp"

#include <array>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <fmt/format.h>
#include <thread>
#include <vector>

#include "qv_sim/worldgen/furnished_arena.hpp"

int main(int argc, char** argv) {
    using namespace qv_sim;
    const int walks = argc > 1 ? std::atoi(argv[1]) : 100'000;
    const int ticks = argc > 2 ? std::atoi(argv[2]) : 1'000;
    const std::array arenas{arena::cluttered_arena(2, 1), arena::cluttered_arena(3, 2), worldgen::furnished_arena(2, 1),
                            worldgen::furnished_arena(4, 1)};
    const std::size_t threads = std::min(4u, std::thread::hardware_concurrency());
    std::vector<movement::Walk> worst(threads);
    std::vector<int> overlapping(threads);
    std::atomic<int> next = 0;
    const auto start = std::chrono::steady_clock::now();
    {
        std::vector<std::jthread> crew;
        for (std::size_t i = 0; i < threads; ++i)
            crew.emplace_back([&, i] {
                for (int walk; (walk = next++) < walks;) {
                    const auto seen = movement::random_walk(*arenas[static_cast<std::size_t>(walk) % arenas.size()],
                                                            static_cast<std::uint64_t>(walk), ticks);
                    if (seen.overlap > 0.05f || !seen.stays_outside) {
                        ++overlapping[i];
                        if (overlapping[i] < 4) fmt::print("walk {}: {} m\n", walk, seen.overlap);
                    }
                    worst[i].worsen(seen);
                }
            });
    }
    const std::chrono::duration<double, std::nano> took = std::chrono::steady_clock::now() - start;
    movement::Walk all;
    int count = 0;
    for (std::size_t i = 0; i < threads; ++i) {
        all.worsen(worst[i]);
        count += overlapping[i];
    }
    fmt::print("{} walks of {} ticks, {:.0f} ns a tick on {} threads\n", walks, ticks, took.count() / walks / ticks,
               threads);
    fmt::print(
        "finite: {}, never through a solid: {}, deepest under the floor: {} m, deepest in a solid: {} m ({} walks over "
        "0.05 m)\n",
        all.finite, all.stays_outside, all.sunk, all.overlap, count);
    fmt::print("digest: {:016x}\n", all.digest);
    return all.finite && all.stays_outside && all.sunk < 0.01f && all.overlap < 0.1f ? EXIT_SUCCESS : EXIT_FAILURE;
}
