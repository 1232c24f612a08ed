// Shows what the tests can only sample: many seeds of every size above 2 have a complete darkness, and many scrambles
// of every length take exactly as many turns to undo.
//
//   bench_qv_cube_proof [SEEDS [SIZE]]
//
// Without a size it tries all of them; size 2 tries the scrambles. Prints the times, and fails at the first broken
// promise.
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <fmt/format.h>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "qv_cube/darkness.hpp"
#include "qv_cube/graph.hpp"
#include "qv_cube/scramble.hpp"
#include "qv_cube/solver.hpp"

using namespace qv_cube;

namespace {

struct Clock {
    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
    double ms() const {
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    }
};

void promise(bool kept, const char* what, int size, std::uint64_t seed) {
    if (kept) return;
    fmt::print("broken: {} (size or length {}, seed {})\n", what, size, seed);
    std::exit(1);
}

bool connected(const Cube& cube, const RoomSet& lit, Room from) {
    const RoomGraph graph = room_graph(cube);
    RoomSet found{from}, added = found;
    while (!added.empty()) {
        RoomSet next;
        for (Room room : added) next |= neighbour_set(graph, room);
        added = (next & lit) - found;
        found |= added;
    }
    return found == lit;
}

void check(int size, std::uint64_t seed, const Darkness& darkness) {
    Cube cube{.size = static_cast<std::uint8_t>(size)};
    for (Move move : darkness.scramble) turn(cube, move);
    RoomSet lit;
    for (Room room = 0; room < room_count(size); ++room) lit.add(room);
    for (std::size_t step = 0; step < darkness.steps.size(); ++step) {
        if (step < darkness.undo.size()) turn(cube, darkness.undo[step]);
        for (Room room : darkness.steps[step]) {
            promise(lit.has(room), "a room goes dark once", size, seed);
            lit.remove(room);
        }
        promise(connected(cube, lit, darkness.final_room), "lit rooms are connected", size, seed);
        if (step + 1 < darkness.undo.size()) {
            Cube next = cube;
            turn(next, darkness.undo[step + 1]);
            promise(connected(next, lit, darkness.final_room), "they stay so when the Cube turns", size, seed);
        }
    }
    promise(lit == RoomSet{darkness.final_room}, "only the final room is lit at the end", size, seed);
    promise(darkness.steps.size() >= darkness.undo.size(), "the Cube is solved at the end", size, seed);
}

void prove_darkness(int size, std::uint64_t seeds) {
    std::mutex mutex;
    double total = 0, slowest = 0;
    std::uint64_t next_seed = 0, fallbacks = 0, attempts = 0;
    std::size_t most_steps = 0;
    const auto work = [&] {
        std::unique_lock lock(mutex);
        while (next_seed < seeds) {
            const std::uint64_t seed = next_seed++;
            lock.unlock();
            const Clock clock;
            const Darkness darkness = match_darkness(size, seed);
            const double ms = clock.ms();
            check(size, seed, darkness);
            lock.lock();
            total += ms;
            slowest = std::max(slowest, ms);
            fallbacks += darkness.fallback;
            attempts += darkness.attempt;
            most_steps = std::max(most_steps, darkness.steps.size());
        }
    };
    {
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; ++i) threads.emplace_back(work);
    }
    fmt::print(
        "darkness of size {:2}: {} seeds, {:7.3f} ms each, slowest {:8.3f} ms, {:.3f} attempts each, "
        "{} fallbacks, at most {} steps\n",
        size, seeds, total / static_cast<double>(seeds), slowest,
        static_cast<double>(attempts) / static_cast<double>(seeds), fallbacks, most_steps);
    std::fflush(stdout);
}

void prove_scrambles(int length, std::uint64_t seeds) {
    const Clock clock;
    for (std::uint64_t seed = 0; seed < seeds; ++seed) {
        Cube cube;
        for (Move move : random_scramble(seed, length)) turn(cube, move);
        promise(!solve(cube, length - 1), "no shorter solution", length, seed);
        const auto solution = solve(cube, length);
        promise(solution && solution->size() == static_cast<std::size_t>(length), "a solution", length, seed);
        Stream stream{seed};
        play_solver_moves(cube, *solution, stream);
        promise(is_solved(cube), "the solution solves", length, seed);
    }
    fmt::print("scrambles of {} turns: {} seeds, {:.2f} µs each, drawn, solved and checked\n", length, seeds,
               clock.ms() * 1000 / static_cast<double>(seeds));
}

}  // namespace

int main(int argc, char** argv) {
    const std::uint64_t seeds = argc > 1 ? std::stoull(argv[1]) : 10000;
    const int first = argc > 2 ? std::stoi(argv[2]) : min_size;
    const int last = argc > 2 ? first : max_size;

    const Clock geometry_clock;
    geometry(max_size);
    fmt::print("geometry of all sizes: {:.2f} ms\n", geometry_clock.ms());
    for (int size = first; size <= last; ++size) {
        if (size > 2) {
            prove_darkness(size, seeds);
            continue;
        }
        const Clock solver_clock;
        solve(Cube{});
        fmt::print("solver prepared: {:.0f} ms\n", solver_clock.ms());
        for (int length = 1; length <= 8; ++length) prove_scrambles(length, seeds);
    }
}
