// Searches for better numbers for hard bots by letting them play, and prints what it finds as bots.ron writes it.
//
//   bench_qv_ai_tune [SIZE [MINUTES [CORES]]]      a deathmatch on the Cube of this edge (2, 10 minutes, 4 cores)
//
// Half of the bots of every match play with the best numbers so far, the others with a few changed ones. Those are kept
// if their kills minus deaths are clearly ahead, and again in other matches: luck alone wins one trial in twenty. What
// makes the level itself (its reaction, its aim) is never touched.

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <fmt/format.h>
#include <string_view>
#include <thread>
#include <vector>

#include "contest.hpp"
#include "qv_ai/profile/document.hpp"
#include "qv_base/text.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/rng/stream.hpp"

namespace {

using namespace qv_ai::profile;
using qv_sim::rng::Stream;

constexpr std::array fixed{
    // How a deathmatch is played in general.
    "role_defend", "role_gather", "role_attack", "attack_hunt", "role_delay", "hunt_reach", "patrol_reach",
    "crowd_count", "caution_max",
    // The end of a battle royale, and what a match is too short to show.
    "end_retreat_health", "end_crowd_ratio", "end_fight_odds", "end_ambush_time", "end_crouch_chance",
    "caution_density", "caution_full", "peek_min", "peek_max", "phase_chase_health", "forge_reach",
    // Care for the others.
    "shield_react", "grenade_error", "grenade_cook", "grenade_spare", "burst_through", "peek_shots", "guardian_flee",
    "guardian_fight", "guardian_back_off", "guardian_sure_health", "guardian_sure_firepower",
    // Found earlier.
    "shotgun_range", "rifle_range", "railgun_distance", "retreat_health", "retreat_time", "rifle_strafe", "grenade_use",
    "skin_courage", "grass_wait_max", "ammo_low", "dry_reach"};

bool may_change(const Knob& knob) {
    return knob.tuning == Tuning::tuned && std::ranges::find(fixed, knob.name) == fixed.end();
}

// A thousand matches could not tell more than three digits apart.
float rounded(float value) { return std::strtof(fmt::format("{:.3g}", value).c_str(), nullptr); }

Profile varied(const Profile& profile, Stream& stream) {
    for (;;) {
        Profile other = profile;
        const std::uint32_t changes = 3 + stream.below(8);
        for (std::uint32_t i = 0; i < changes; ++i) {
            const Knob& knob = stream.pick(knobs());
            if (!may_change(knob)) continue;
            const float span = knob.search.most - knob.search.least;
            const float value = get(other, knob) + stream.range(-0.3f, 0.3f) * span;
            const float moved = std::clamp(value, knob.search.least, knob.search.most);
            set(other, knob, is_whole(knob) ? std::round(moved) : rounded(moved));
        }
        if (!(other == profile) && !check(other)) return other;
    }
}

// Two minutes say as much about who is better as the whole match.
constexpr qv_base::Tick long_enough = 2 * 3600;

// By how much the new numbers are ahead in one match, in kills minus deaths per bot.
double lead_in(int size, std::uint64_t seed, const Profile& best, const Profile& other) {
    const auto is_other = [&](const qv_sim::sim::Fighter& fighter) { return (fighter.number + seed) % 2 == 1; };
    const Levels ours{.hard = best}, theirs{.hard = other};
    Contest contest({.mode = qv_sim::config::GameMode::Deathmatch, .size = static_cast<std::uint8_t>(size)}, seed,
                    [&](const qv_sim::sim::Fighter& fighter) {
                        const Levels& levels = is_other(fighter) ? theirs : ours;
                        return qv_ai::bot::brain_for(qv_ai::bot::Pilot::Hard, qv_sim::config::shared(), levels, seed,
                                                     fighter.number);
                    });
    while (!contest.is_over() && contest.sim.tick < long_enough) contest.think(), contest.step();
    double lead = 0;
    for (const auto& fighter : contest.sim.fighters)
        lead += (is_other(fighter) ? 1.0 : -1.0) * (fighter.kills - fighter.deaths);
    return lead / (static_cast<double>(contest.sim.fighters.size()) / 2);
}

constexpr std::size_t most_matches = 48;  // of a trial

struct Trial {
    double lead = 0, error = 0;
    int matches = 0;

    bool is_won() const { return matches >= 12 && lead > 2 * error; }
    bool is_lost() const { return matches >= 12 && lead < error / 2; }
};

Trial compare(int size, const Profile& best, const Profile& other, std::uint64_t first, unsigned cores) {
    std::vector<double> leads;
    Trial trial;
    while (leads.size() < most_matches && !trial.is_won() && !trial.is_lost()) {
        const std::size_t done = leads.size();
        leads.resize(done + 12);
        std::atomic<std::size_t> next = done;
        {
            std::vector<std::jthread> players;
            for (unsigned i = 0; i < cores; ++i)
                players.emplace_back([&] {
                    for (std::size_t match; (match = next++) < leads.size();)
                        leads[match] = lead_in(size, first + match, best, other);
                });
        }
        trial = {.matches = static_cast<int>(leads.size())};
        for (const double lead : leads) trial.lead += lead / trial.matches;
        for (const double lead : leads) trial.error += (lead - trial.lead) * (lead - trial.lead);
        trial.error = std::sqrt(trial.error / (trial.matches - 1) / trial.matches);
    }
    return trial;
}

void print_changes(const Profile& from, const Profile& to) {
    for (const auto& knob : knobs())
        if (get(from, knob) != get(to, knob)) fmt::print("{}: {}, ", knob.name, qv_base::number_text(get(to, knob)));
    fmt::print("\n");
    std::fflush(stdout);
}

}  // namespace

int main(int argc, char** argv) {
    const int size = argc > 1 ? std::atoi(argv[1]) : 2, minutes = argc > 2 ? std::atoi(argv[2]) : 10;
    const unsigned cores = argc > 3 ? static_cast<unsigned>(std::atoi(argv[3])) : 4;
    const auto& key = qv_sim::config::shared()->modes.deathmatch.key;
    const Profile before = embedded().levels_for(key, static_cast<std::uint8_t>(size)).hard;
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(minutes);
    Profile best = before;
    auto stream = Stream::from_seed(static_cast<std::uint64_t>(size), 1);
    for (std::uint64_t seed = 0; std::chrono::steady_clock::now() < end; seed += 2 * most_matches) {
        const Profile other = varied(best, stream);
        if (!compare(size, best, other, seed, cores).is_won()) continue;
        const Trial trial = compare(size, best, other, seed + most_matches, cores);
        if (!trial.is_won()) continue;
        fmt::print("{:+.2f} ± {:.2f} after {} matches: ", trial.lead, trial.error, trial.matches);
        print_changes(best, other);
        best = other;
    }
    fmt::print("\nall of them:\n");
    print_changes(before, best);
}
