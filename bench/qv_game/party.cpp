#include "qv_game/party.hpp"

#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <fmt/format.h>
#include <sstream>
#include <sys/wait.h>
#include <unistd.h>

#include "qv_base/invariant.hpp"
#include "qv_base/log.hpp"

// Evenings among friends (tests/qv_game/party.hpp), many a second:
//
//     bench_qv_game_party [PARTIES [FIRST [CORES]]]         usually 100 from 1 on, on one core
//     bench_qv_game_party tell SEED                         writes down all that happens at that one
//
// Each fault is told with the seed of its party, which plays exactly the same again.

namespace {

bool tells = false;
int errors = 0;  // in the log

// Each party has a process of its own, so that one that breaks down takes no other with it.
void play(std::uint64_t seed, int counts_to) {
    const auto evening = qv_game::test::hold_party(seed, tells);
    std::string text = fmt::format("{} faults\n", evening.faults.size() + errors);
    for (const auto& fault : evening.faults) fmt::print("{}\n", fault);
    for (const auto& [what, times] : evening.counts) text += fmt::format("{} {}\n", times, what);
    if (::write(counts_to, text.data(), text.size()) < 0) std::perror("party");
    ::_exit(EXIT_SUCCESS);
}

void read_counts(int from, std::map<std::string, int>& all) {
    std::array<char, 4096> text{};
    for (ssize_t size = 0; (size = ::read(from, text.data(), text.size())) > 0;) {
        std::istringstream lines(std::string(text.data(), static_cast<std::size_t>(size)));
        int times = 0;
        for (std::string what; lines >> times && std::getline(lines >> std::ws, what);) all[what] += times;
    }
}

std::map<std::string, int> play_all(std::uint64_t first, std::uint64_t end, std::uint64_t cores) {
    std::map<std::string, int> all;
    std::map<int, std::uint64_t> running;  // seeds, by their processes
    int pipe[2];
    qv_base::invariant(::pipe2(pipe, O_NONBLOCK) == 0, "the system has a pipe");
    for (std::uint64_t next = first; next < end || !running.empty();) {
        if (next < end && running.size() < cores) {
            const int process = ::fork();
            if (process == 0) play(next, pipe[1]);
            running[process] = next++;
            continue;
        }
        int ended = 0;
        const std::uint64_t seed = running.extract(::wait(&ended)).mapped();
        read_counts(pipe[0], all);
        if (WIFEXITED(ended) && WEXITSTATUS(ended) == EXIT_SUCCESS) continue;
        ++all["faults"];
        fmt::print("party {}: the program breaks down\n", seed);
    }
    return all;
}

}  // namespace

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
    qv_game::test::hold_party(0);  // all that is made only once is there for the others
    tells = count > 1 && std::string_view(words[1]) == "tell";
    const std::uint64_t first = number(2, 1), parties = tells ? 1 : number(1, 100);
    const auto all = play_all(first, first + parties, number(3, 1));
    for (const auto& [what, times] : all) fmt::print("{:8} {}\n", times, what);
    fmt::print("{} parties\n", parties);
    return all.at("faults") > 0 ? EXIT_FAILURE : EXIT_SUCCESS;
}
