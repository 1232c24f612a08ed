#include "qv_netplay/replica.hpp"

#include <cstddef>
#include <cstdint>

#include "qv_base/invariant.hpp"
#include "qv_netplay/room_options.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/results.hpp"

// What a server sends to a client about its match. The input is a sequence of messages: a byte for the kind and the
// ticks that pass, one for the length, then news, a state's own record or another fighter's.

using namespace qv_netplay;

namespace {

Host built() {
    const auto spec = room_match_spec(7, {}, Pilot::Idle, {.mode = GameMode::Deathmatch}, RuleSet::shared());
    return *Host::make(spec, RuleSet::shared());
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const auto first = built().sim;
    static auto host = built();
    host.sim = first;
    Replica replica(host, 0, 3);
    qv_base::ByteReader reader({data, size});
    while (!reader.rest().empty()) {
        const auto kind = reader.fixed<std::uint8_t>();
        const auto bytes = reader.take(std::min<std::size_t>(reader.fixed<std::uint8_t>(), reader.rest().size()));
        if (kind % 4 == 0) {
            if (const auto news = read_news(bytes, qv_sim::state::limits_of(host.sim))) replica.take(host, *news);
        } else {
            qv_net::Snapshot state{.tick = host.sim.tick - std::min<Tick>(host.sim.tick, kind >> 5),
                                   .seen = kind * 0x01010101u};
            if (kind % 4 == 1) state.own.assign(bytes.begin(), bytes.end());
            if (kind % 4 == 2 && !bytes.empty())
                state.records.add(bytes.first(std::min<std::size_t>(bytes.size(), 63)));
            replica.take(host, state);
        }
        for (int i = kind >> 6; i >= 0; --i) replica.predict(host, {.wish = {0, 1}, .fire = kind % 2 == 0});
    }
    return 0;
}
