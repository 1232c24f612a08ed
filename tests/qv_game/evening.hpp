#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "qv_base/hash.hpp"
#include "qv_match/rules.hpp"
#include "qv_sim/config/loader.hpp"

namespace qv_game::test {

// The outcome of a random evening, played in a simulated world of its own.
struct Evening {
    std::vector<std::string> faults;
    std::map<std::string, int> counts;  // of what happened
    std::uint64_t digest = 0;           // of what the players saw, where it is computed
};

struct Dice {
    std::uint64_t state = 0;

    std::uint64_t next() { return qv_base::mix64(state += qv_base::splitmix_step); }
    int below(int end) { return static_cast<int>(next() % static_cast<std::uint64_t>(end)); }
    bool once_in(int times) { return below(times) == 0; }
    bool chance(int percent) { return below(100) < percent; }
    std::uint64_t between(std::uint64_t least, std::uint64_t most) { return least + next() % (most - least + 1); }
    auto& one_of(auto& list) { return list[next() % std::size(list)]; }
};

using Rules = std::shared_ptr<const qv_match::RuleSet>;

// Rules for short battles with few bots: what matters happens as they begin and end.
inline const Rules& quick_rules() {
    static const auto it = [] {
        constexpr qv_sim::config::Ticks moment{30};
        auto config = qv_sim::config::embedded();
        auto& flow = config.flow;
        flow.scramble_duration = flow.event_interval = flow.twist_warning = flow.twist_rotation =
            flow.blackout_flash_lead = flow.sudden_death_delay = moment;
        flow.sudden_death_damage = 300;
        for (auto& damage : flow.darkness_damage) damage = 100;
        for (auto& [size, entry] : flow.sizes) entry.event_interval = moment;
        config.modes.deathmatch.time_limit = {300};
        config.races.fighters_per_race = 2;  // twelve in all, half as many as usual
        config.modes.deathmatch.fighters_per_race = 1;
        return std::make_shared<const qv_match::RuleSet>(qv_match::RuleSet::of(share(std::move(config))));
    }();
    return it;
}

}  // namespace qv_game::test
