#pragma once

#include <array>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <fmt/format.h>
#include <sstream>
#include <string_view>
#include <sys/wait.h>
#include <unistd.h>

#include "qv_base/invariant.hpp"
#include "qv_base/log.hpp"
#include "qv_cube/solver.hpp"
#include "qv_game/evening.hpp"

// Plays many random evenings, on several cores:
//
//     PROGRAM [EVENINGS [FIRST [CORES]]]         by default 100 from seed 1 on, on one core
//     PROGRAM tell SEED                          prints all that happens in that one
//
// Each fault is reported with the seed of its evening, which can be repeated exactly.
namespace qv_game {

struct Evenings {
    test::Evening (*play)(std::uint64_t seed, bool tells);
    bool tells = false;
    static inline int errors = 0;  // in the log

    // Each has a process of its own, so that one that crashes takes no other with it.
    void play_one(std::uint64_t seed, int counts_to) const {
        const test::Evening evening = play(seed, tells);
        std::string text = fmt::format("{} faults\n", evening.faults.size() + errors);
        for (const auto& fault : evening.faults) fmt::print("{}\n", fault);
        for (const auto& [what, times] : evening.counts) text += fmt::format("{} {}\n", times, what);
        if (::write(counts_to, text.data(), text.size()) < 0) std::perror("evening");
        std::fflush(stdout);
        ::_exit(EXIT_SUCCESS);
    }

    static void read_counts(int from, std::map<std::string, int>& all) {
        std::array<char, 4096> part{};
        std::stringstream lines;
        for (ssize_t size = 0; (size = ::read(from, part.data(), part.size())) > 0;) lines.write(part.data(), size);
        int times = 0;
        for (std::string what; lines >> times && std::getline(lines >> std::ws, what);) all[what] += times;
    }

    std::map<std::string, int> play_all(std::uint64_t first, std::uint64_t end, std::uint64_t cores) const {
        std::map<std::string, int> all;
        std::map<int, std::uint64_t> running;  // seeds, by their processes
        int pipe[2];
        qv_base::invariant(::pipe2(pipe, O_NONBLOCK) == 0, "the system has a pipe");
        for (std::uint64_t next = first; next < end || !running.empty();) {
            if (next < end && running.size() < cores) {
                const int process = ::fork();
                if (process == 0) play_one(next, pipe[1]);
                running[process] = next++;
                continue;
            }
            int ended = 0;
            const std::uint64_t seed = running.extract(::wait(&ended)).mapped();
            read_counts(pipe[0], all);
            if (WIFEXITED(ended) && WEXITSTATUS(ended) == EXIT_SUCCESS) continue;
            ++all["faults"];
            fmt::print("evening {}: the program breaks down\n", seed);
        }
        return all;
    }

    int main(int count, char** words) {
        const auto number = [&](int at, std::uint64_t usual) {
            return count > at ? std::strtoull(words[at], nullptr, 10) : usual;
        };
        ::setlinebuf(stdout);
        qv_base::set_log_level("", qv_base::LogLevel::error);
        qv_base::add_log_sink([](qv_base::LogLevel, std::string_view, std::string_view line) {
            ++errors;
            fmt::print("an error is logged: {}\n", line);
        });
        play(0, false);                                       // makes what is made only once, for all the others
        static_cast<void>(qv_cube::solve(qv_cube::Cube(2)));  // their processes lack the thread that makes this
        tells = count > 1 && std::string_view(words[1]) == "tell";
        const std::uint64_t first = number(2, 1), evenings = tells ? 1 : number(1, 100);
        const auto all = play_all(first, first + evenings, number(3, 1));
        for (const auto& [what, times] : all) fmt::print("{:8} {}\n", times, what);
        fmt::print("{} evenings\n", evenings);
        return all.at("faults") > 0 ? EXIT_FAILURE : EXIT_SUCCESS;
    }
};

}  // namespace qv_game
