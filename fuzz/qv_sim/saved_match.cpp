#include <array>

#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/state/random_play.hpp"
#include "qv_sim/state/save.hpp"

using namespace qv_sim;

namespace {

constexpr std::array modes = {config::GameMode::Single, config::GameMode::Tutorial, config::GameMode::BattleRoyale};

struct Template {
    sim::Sim fresh;
    std::vector<std::uint8_t> saved;
};

// One match of each game mode, saved when much was going on.
std::vector<Template> make_templates() {
    std::vector<Template> made;
    for (const auto mode : modes) {
        auto fresh = state::match_of(mode, 3, 2, mode == config::GameMode::BattleRoyale ? 2 : 1);
        auto sim = fresh;
        state::play(sim, 1'000);
        made.push_back({std::move(fresh), state::save(sim)});
    }
    return made;
}

void try_to_play(const sim::Sim& fresh, std::span<const std::uint8_t> bytes) {
    auto read = state::read_match(bytes);
    if (!read) return;
    auto sim = fresh;
    if (!state::restore(sim, std::move(*read))) return;
    auto copy = sim;
    state::play(sim, 40);
    state::play_copy(copy, 40);
}

}  // namespace

// The first byte selects a saved match; the others change its bytes: two for the place, in little-endian order, one for
// the new value. If the match can still be restored, it must be playable, and so must a client's copy of it.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const auto templates = make_templates();
    if (size == 0) return 0;
    state::read_match({data, size});
    const auto& [fresh, saved] = templates[data[0] % templates.size()];
    auto bytes = saved;
    for (std::size_t i = 1; i + 2 < size; i += 3) bytes[(data[i] | data[i + 1] << 8) % bytes.size()] = data[i + 2];
    try_to_play(fresh, bytes);
    return 0;
}
