#include "qv_match/journal.hpp"

#include <cstddef>
#include <cstdint>

#include "qv_match/host.hpp"
#include "qv_sim/state/random_play.hpp"

// An untrusted replay: reads it, plays its first second, then goes on as the copy of its first player.

using namespace qv_match;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    auto journal = Journal::from_bytes({data, size});
    if (!journal) return 0;
    auto host = Host::make(journal->spec, RuleSet::shared());
    if (!host) return 0;
    host->journal = std::make_shared<const Journal>(std::move(*journal));
    for (int tick = 0; tick < 60; ++tick) host->step();
    qv_sim::state::play_copy(host->sim, 20);
    return 0;
}
