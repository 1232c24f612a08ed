// Loads saved matches with random changes to their fields (trials.hpp says how to start and repeat it):
//
//     bench_qv_sim_odd_saves [SEED [COUNT]]
//
// Whatever can be loaded must play on, on a server and as a player's copy, and be saved once more.
#include "qv_base/altered.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/sim_fields.hpp"
#include "qv_sim/state/random_play.hpp"
#include "qv_sim/state/save.hpp"

namespace {

using namespace qv_sim;
using trials::below;

bool can_restore(sim::Sim& match, const sim::Sim& changed) {
    auto saved = state::read_match(state::save(changed));
    return saved && state::restore(match, std::move(*saved));
}

void play(trials::Trial& trial) {
    auto& draws = trial.draws;
    const auto mode = static_cast<config::GameMode>(below(draws, config::game_modes));
    const auto traits = config::traits_of(mode);
    const auto size = static_cast<std::uint8_t>(2 + below(draws, std::min<std::size_t>(traits.largest_cube, 4) - 1));
    auto match = state::match_of(mode, below(draws, 100), size,
                                 static_cast<std::uint8_t>(1 + below(draws, traits.largest_team)));
    state::play(match, static_cast<int>(below(draws, 3000)));
    fmt::print("{} on a Cube of {}, seed {}, tick {}\n", qv_base::name_of(mode), size, match.seed, match.tick);
    if (match.results) return;

    for (std::size_t i = std::size_t{1} << below(draws, 7); i > 0; --i) {
        auto own = trial.choice();
        if (!own) continue;
        sim::Sim changed = match;
        const auto places = qv_base::places_in(changed);
        const std::string change = qv_base::alter(*own, trials::any_of(*own, places));
        if (can_restore(match, changed)) fmt::print("{}\n", change);
    }
    auto copy = match;
    state::play(match, 1500);
    state::play_copy(copy, 600);
    auto again = match;
    trials::require(match.results || can_restore(again, match), "it can't be taken up a second time");
}

}  // namespace

int main(int argc, char** argv) {
    config::shared();
    return trials::run(argc, argv, play);
}
