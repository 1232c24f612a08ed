#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <numeric>
#include <optional>
#include <random>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

// For programs that combine choices at random and see whether the result works. Each trial is a process of its own, so
// that one that crashes, hangs or eats all memory is a find like any other. A find is reduced to the choices that it
// needs.
//
//     PROGRAM [SEED [COUNT]]      tries that many, from this seed on
//     PROGRAM SEED only 3,17      one with these choices alone; each find prints its command line
namespace trials {

using Draws = std::mt19937_64;

inline std::size_t below(Draws& draws, std::size_t count) { return draws() % count; }
inline bool once_in(Draws& draws, std::size_t times) { return below(draws, times) == 0; }
template <class List>
auto& any_of(Draws& draws, List&& list) {
    return std::data(list)[below(draws, std::size(list))];
}

// A trial reports a find as an exception.
inline void require(bool so, const std::string& otherwise) {
    if (!so) throw std::runtime_error(otherwise);
}

class Trial {
  public:
    Trial(std::uint64_t seed, std::optional<std::vector<std::size_t>> only, std::size_t& count)
        : draws(seed), seed_(seed), only_(std::move(only)), count_(count) {}

    Draws draws;  // for everything that is not a choice
    bool quiet = false;

    // Prints at once, as it may be the last that is heard of this trial.
    void tell(std::string_view line) const {
        if (!quiet) fmt::print("{}\n", line);
    }

    // The random numbers for the next choice; none: it is left out. They stay the same, whichever others are left out.
    std::optional<Draws> choice() {
        const std::size_t number = count_++;
        if (only_ && std::ranges::find(*only_, number) == only_->end()) return std::nullopt;
        std::seed_seq both{std::uint64_t{seed_}, std::uint64_t{number}};
        return Draws(both);
    }

  private:
    std::uint64_t seed_;
    std::optional<std::vector<std::size_t>> only_;
    std::size_t& count_;
};

// What a trial printed and how it ended; `end` is empty if all went well.
struct Outcome {
    std::string said, end;
    std::size_t choices = 0;
};

inline constexpr int found = 3;  // status of a trial that threw

template <class Play>
Outcome try_one(Play play, std::uint64_t seed, const std::optional<std::vector<std::size_t>>& only, rlim_t seconds) {
    auto* count = static_cast<std::size_t*>(
        ::mmap(nullptr, sizeof(std::size_t), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    *count = 0;
    std::FILE* said = std::tmpfile();
    std::fflush(nullptr);
    const pid_t child = ::fork();
    if (child == 0) {
        const rlimit time{seconds, seconds + 5};
        ::setrlimit(RLIMIT_CPU, &time);
        ::alarm(static_cast<unsigned>(20 * seconds));  // for a trial that waits for ever
        ::dup2(::fileno(said), 1);
        ::dup2(::fileno(said), 2);
        std::setvbuf(stdout, nullptr, _IOLBF, 0);
        Trial trial(seed, only, *count);
        try {
            play(trial);
        } catch (const std::exception& fault) {
            fmt::print("{}\n", fault.what());
            std::fflush(nullptr);
            ::_exit(found);
        }
        std::fflush(nullptr);
        ::_exit(0);
    }
    int status = 0;
    rusage used{};
    ::wait4(child, &status, 0, &used);

    Outcome outcome{.said = {}, .end = {}, .choices = *count};
    ::munmap(count, sizeof(std::size_t));
    std::rewind(said);
    for (char part[4096]; const std::size_t size = std::fread(part, 1, sizeof(part), said);)
        outcome.said.append(part, size);
    std::fclose(said);
    constexpr long most_memory = 3 << 20;  // KiB
    if (WIFSIGNALED(status) && (WTERMSIG(status) == SIGXCPU || WTERMSIG(status) == SIGALRM))
        outcome.end = "hangs";
    else if (WIFSIGNALED(status))
        outcome.end = fmt::format("ended by signal {}", WTERMSIG(status));
    else if (WEXITSTATUS(status) != 0)
        outcome.end = WEXITSTATUS(status) == found ? "fails" : "breaks down";
    else if (used.ru_maxrss > most_memory)
        outcome.end = fmt::format("needs {} MiB", used.ru_maxrss >> 10);
    return outcome;
}

// The fewest choices with which it still ends like that, found by leaving out ever smaller parts.
template <class Play>
std::vector<std::size_t> fewest(Play play, std::uint64_t seed, const Outcome& outcome, rlim_t seconds) {
    std::vector<std::size_t> kept(outcome.choices);
    std::iota(kept.begin(), kept.end(), std::size_t{0});
    for (std::size_t part = std::max<std::size_t>(kept.size() / 2, 1); !kept.empty(); part /= 2) {
        for (std::size_t from = 0; from < kept.size();) {
            auto fewer = kept;
            const auto start = fewer.begin() + static_cast<std::ptrdiff_t>(from);
            fewer.erase(start, start + static_cast<std::ptrdiff_t>(std::min(part, kept.size() - from)));
            if (try_one(play, seed, fewer, seconds).end == outcome.end)
                kept = std::move(fewer);
            else
                from += part;
        }
        if (part == 1) break;
    }
    return kept;
}

// Runs trials as the command line says. `seconds` of CPU time are more than any should need.
template <class Play>
int run(int argc, char** argv, Play play, rlim_t seconds = 60) {
    const std::uint64_t first = argc > 1 ? std::strtoull(argv[1], nullptr, 10) : 1;
    if (argc > 2 && std::string_view(argv[2]) == "only") {
        std::vector<std::size_t> only;
        for (const char* at = argc > 3 ? argv[3] : ""; *at != '\0'; at += *at == ',')
            only.push_back(std::strtoull(at, const_cast<char**>(&at), 10));
        const auto outcome = try_one(play, first, only, seconds);
        fmt::print("{}{}\n", outcome.said, outcome.end);
        return outcome.end.empty() ? 0 : 1;
    }
    const std::uint64_t count = argc > 2 ? std::strtoull(argv[2], nullptr, 10) : 100;
    std::size_t finds = 0;
    for (std::uint64_t seed = first; seed < first + count; ++seed) {
        const auto outcome = try_one(play, seed, std::nullopt, seconds);
        if (outcome.end.empty()) continue;
        ++finds;
        const auto only = fewest(play, seed, outcome, seconds);
        const auto again = try_one(play, seed, only, seconds);
        fmt::print("{} {} only {}: {}\n{}\n", argv[0], seed, fmt::join(only, ","), outcome.end, again.said);
        std::fflush(stdout);
    }
    fmt::print("{} trials, {} finds\n", count, finds);
    return finds == 0 ? 0 : 1;
}

}  // namespace trials
