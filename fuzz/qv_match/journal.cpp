#include "qv_match/journal.hpp"

#include <cstddef>
#include <cstdint>

#include "qv_match/host.hpp"

// A replay from somebody else: read, and its first second played.

using namespace qv_match;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    auto journal = Journal::from_bytes({data, size});
    if (!journal) return 0;
    auto host = Host::make(journal->spec, RuleSet::shared());
    if (!host) return 0;
    host->journal = std::make_shared<const Journal>(std::move(*journal));
    for (int tick = 0; tick < 60; ++tick) host->step();
    return 0;
}
