#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/state/events.hpp"
#include "qv_sim/state/guardian_record.hpp"
#include "qv_sim/state/own_fighter.hpp"
#include "qv_sim/state/random_play.hpp"
#include "qv_sim/state/replica.hpp"
#include "qv_sim/state/seen_fighter.hpp"
#include "qv_sim/state/world_parts.hpp"

using namespace qv_sim;

namespace {

sim::Sim lively_match() {
    auto sim = state::match_of(config::GameMode::BattleRoyale, 3, 2, 2);
    state::play(sim, 1'000);
    sim.events.clear();
    return sim;
}

// Each returns whether it accepted the bytes.
bool take_seen(sim::Sim& sim, std::span<const std::uint8_t> bytes) {
    const auto seen = state::read_seen(sim, bytes);
    if (seen) state::place_fighter(sim, 1, *seen);
    return seen.has_value();
}
bool take_own(sim::Sim& sim, std::span<const std::uint8_t> bytes) {
    const auto own = state::read_own(sim, 0, bytes);
    if (own) state::put_own(sim, *own);
    return own.has_value();
}
bool take_partner(sim::Sim& sim, std::span<const std::uint8_t> bytes) {
    const auto partner = state::read_partner(sim, bytes);
    if (partner) state::put_partner(sim, 1, *partner);
    return partner.has_value();
}
bool take_guardian(sim::Sim& sim, std::span<const std::uint8_t> bytes) {
    const auto guardian = state::read_guardian(bytes);
    if (guardian) state::put_guardian(sim, *guardian);
    return guardian.has_value();
}
bool take_events(sim::Sim& sim, std::span<const std::uint8_t> bytes) {
    const auto events = state::read_events(bytes, state::limits_of(sim));
    if (!events) return false;
    for (const auto& event : *events) state::apply_event(sim, event, sim.tick);
    return true;
}

bool take(sim::Sim& sim, std::uint8_t what, std::span<const std::uint8_t> bytes) {
    constexpr bool (*readers[])(sim::Sim&, std::span<const std::uint8_t>) = {take_seen, take_own, take_partner,
                                                                             take_guardian, take_events};
    what %= std::size(readers) + state::world_part_count;
    if (what < std::size(readers)) return readers[what](sim, bytes);
    return state::apply_world_part(sim, what - std::size(readers), bytes);
}

}  // namespace

// The first byte says what the others are. A copy of a match must be able to play on with whatever it accepts.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const auto match = lively_match();
    static auto sim = match;
    if (size == 0 || !take(sim, data[0], {data + 1, size - 1})) return 0;
    state::play_copy(sim, 20);
    sim = match;
    return 0;
}
