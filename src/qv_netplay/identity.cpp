#include "qv_netplay/identity.hpp"

#include <array>
#include <optional>
#include <stdexcept>
#include <utility>

#include "qv_base/build.hpp"
#include "qv_base/hash.hpp"
#include "qv_netplay/autopilot.hpp"
#include "qv_netplay/memory_net.hpp"
#include "qv_netplay/room_options.hpp"
#include "qv_netplay/room_server.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/state/events.hpp"
#include "qv_sim/state/save.hpp"

namespace qv_netplay {
namespace {

// Hashes a whole battle: every datagram between the server and a player, and once a second the saved match.
void add_battle(qv_base::Fnv1a& hasher, const RoomOptions& options) {
    const auto server_address = qv_net::ipv4(127, 0, 0, 1, 1), own_address = qv_net::ipv4(127, 0, 0, 1, 2);
    const auto net = std::make_shared<MemoryNet>();
    MemorySocket there(net, server_address), here(net, own_address);
    RoomServer server({.rules = short_match_rules(), .net = {.key = qv_net::Key{}}}, there);
    qv_net::Client player({.server = server_address}, 1);
    player.ask(qv_net::CreateRoom{.seats = 1}, 1);
    player.ask(qv_net::SetOptions{options.to_bytes()}, 1);
    player.ask(qv_net::StartMatch{}, 1);

    Autopilot hands(std::nullopt);
    std::array<std::uint8_t, qv_net::most_datagram_bytes> buffer;
    std::optional<qv_net::Outcome> outcome;
    for (Tick moment = 0; !outcome && moment < 300 * 60; ++moment) {
        const Time now = qv_net::tick_time(1, moment);
        player.poll(now);
        for (const auto& mail : std::exchange(player.outgoing, {})) {
            hasher.bytes(mail.bytes);
            here.send(mail);
        }
        server.step(now);
        for (auto got = here.receive(buffer); *got; got = here.receive(buffer)) {
            const auto bytes = std::span(buffer).first((*got)->size);
            hasher.bytes(bytes);
            player.receive(now, server_address, bytes);
        }
        for (const auto& event : std::exchange(player.events, {}))
            if (const auto* it = std::get_if<qv_net::Outcome>(&event)) outcome = *it;
        const auto* match = player.room() ? server.match(player.room()->room) : nullptr;
        if (!match) continue;
        player.command = hands.command(match->sim, match->rules, match->seat_fighters.front());
        if (moment % 60 == 0) hasher.bytes(qv_sim::state::save(match->sim));
    }
    // Its hash would make this program seem to be another version.
    if (!outcome || !outcome->finished) throw std::runtime_error("can't play a whole match; is there enough memory?");
}

template <std::size_t... kinds>
qv_base::Bytes one_of_each(std::index_sequence<kinds...>) {
    qv_base::Bytes events;
    (qv_sim::state::write_event(sim::Event(std::in_place_index<kinds>), events), ...);
    return events;
}

// Programs that don't agree on this number would play different matches, or misunderstand each other.
std::uint64_t gameplay_fingerprint() {
    qv_base::Fnv1a hasher;
    // With these seeds much happens, but not everything.
    add_battle(hasher, {.seed = 20, .mode = static_cast<std::uint8_t>(GameMode::BattleRoyale), .teams = 2});
    add_battle(hasher, {.seed = 11, .mode = static_cast<std::uint8_t>(GameMode::Deathmatch)});
    hasher.bytes(one_of_each(std::make_index_sequence<std::variant_size_v<sim::AnyEvent>>()));
    return hasher.value;
}

}  // namespace

qv_net::Identity identity_of(const qv_match::RuleSet& rules) {
    static const std::uint64_t played = gameplay_fingerprint();
    qv_base::Fnv1a build{played};
    for (const char c : qv_base::build::version) build.byte(static_cast<std::uint8_t>(c));
    return {build.value, rules.fingerprint};
}

}  // namespace qv_netplay
