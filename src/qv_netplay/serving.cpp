#include <algorithm>

#include "qv_netplay/authority.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/perception.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/state/own_fighter.hpp"
#include "qv_sim/state/seen_fighter.hpp"

namespace qv_netplay {
namespace {

using namespace sim;

constexpr Tick shot_remembered = 180;
constexpr float near_range = 12;  // metres

}  // namespace

void Authority::update_players(const Host& host, qv_net::Server& server, Tick tick) {
    const Sim& sim = host.sim;
    last_update_tick_ = tick;
    Views views{sim};
    const SeatView::Rules rules{tick, settings_.state_interval, settings_.visibility && !sim.results};
    for (auto& seat : seats_)
        if (seat.active) seat.look(rules, views, server.report(settings_.room, seat.number));
    send_notes(sim, server);
    show_grenades(sim, server, tick);
    show_world(sim, server, tick);
    show_fighters(sim, server, tick);
}

void Authority::send_news(SeatView& seat, qv_net::Server& server, qv_net::ByteView news) {
    const auto sent = server.send_news(settings_.room, seat.number, news);
    if (sent == qv_net::SendResult::sent) ++counters.news;
    if (sent == qv_net::SendResult::gone || sent == qv_net::SendResult::overflow) seat.active = false;
}

// --- News ---

bool Authority::reaches(const Sim& sim, const SeatView& seat, std::size_t place, const Scope& scope) {
    const auto bit = 1u << place;
    const auto knows = [&](const auto& audiences) {
        const auto found = audiences.find(scope.number);
        return found != audiences.end() && found->second.seats & bit;
    };
    const bool fighter_seen = scope.fighter != no_fighter && seat.sees(scope.fighter);
    switch (scope.kind) {
        case ScopeKind::everyone:
        case ScopeKind::itself: return true;  // nobody else has the note
        case ScopeKind::fighter: return fighter_seen;
        case ScopeKind::pair: return fighter_seen || scope.other == seat.fighter;
        case ScopeKind::heard: return fighter_seen;
        case ScopeKind::sighted: return fighter_seen || seat.sees_point(sim, scope.point);
        case ScopeKind::traced:
            return fighter_seen || scope.involved.has(seat.fighter) || seat.sees_way(sim, scope.way);
        case ScopeKind::shot:
            if (!fighter_seen && !seat.sees_way(sim, scope.way)) return false;
            shots_[scope.number].seats |= bit;
            shots_[scope.number].tick = last_update_tick_;
            return true;
        case ScopeKind::shot_end: return fighter_seen || knows(shots_);
        case ScopeKind::grenade_seen: return knows(grenades_) || seat.sees_point(sim, scope.point);
        case ScopeKind::grenade_trace:
            if (!fighter_seen && !seat.sees_way(sim, scope.way)) return false;
            grenades_[scope.number].seats |= bit;
            return true;
        case ScopeKind::grenade: return knows(grenades_);
        case ScopeKind::near:
            return fighter_seen || !seat.view() ||
                   distance(qv_sim::game::middle(sim, sim.fighters[scope.fighter]),
                            qv_sim::game::middle(sim, sim.fighters[seat.view()->fighter])) <= near_range;
    }
    return false;
}

void Authority::send_notes(const Sim& sim, qv_net::Server& server) {
    const float hearing = sim.config->perception.hearing_range;
    for (const auto& note : std::exchange(notes_, {}))
        for (std::size_t i = 0; i < seats_.size(); ++i) {
            auto& seat = seats_[i];
            if (!(note.to >> i & 1) || !seat.active) continue;
            const bool exact = !seat.view() || reaches(sim, seat, i, note.scope);
            const bool heard = !exact && note.scope.kind == ScopeKind::heard &&
                               distance(seat.view()->eye, note.scope.point) <= hearing;
            if (!seat.view()) reaches(sim, seat, i, note.scope);  // only to record who knows what
            if (exact)
                send_news(seat, server, note.exact);
            else if (!note.coarse.empty() && (heard || note.scope.kind == ScopeKind::fighter))
                send_news(seat, server, note.coarse);
        }
    std::erase_if(shots_, [&](const auto& shot) { return shot.second.tick + shot_remembered < last_update_tick_; });
}

// Grenades that come into sight while they fly or lie.
void Authority::show_grenades(const Sim& sim, qv_net::Server& server, Tick tick) {
    std::erase_if(grenades_, [&](const auto& known) {
        const auto is_it = [&](const Grenade& grenade) { return grenade.number == known.first; };
        return std::ranges::none_of(sim.flying, is_it) && std::ranges::none_of(sim.lying, is_it);
    });
    for (const auto* list : {&sim.flying, &sim.lying})
        for (const auto& grenade : *list)
            for (std::size_t i = 0; i < seats_.size(); ++i) {
                auto& seat = seats_[i];
                auto& known = grenades_[grenade.number].seats;
                if (!seat.active || known >> i & 1 || !seat.sees_point(sim, grenade.position)) continue;
                known |= 1u << i;
                send_news(seat, server, write_news({tick, GrenadeNews{grenade}}));
            }
}

void Authority::show_world(const Sim& sim, qv_net::Server& server, Tick tick) {
    Bytes bytes;
    for (auto& seat : seats_)
        for (std::size_t part = 0; part < seat.parts.size() && seat.active; ++part) {
            bytes.clear();
            qv_sim::state::append_world_part(sim, part, seat.fighter, seat.seen, seat.view(), seat.parts[part], bytes);
            if (bytes == seat.parts[part]) continue;
            seat.parts[part] = bytes;
            send_news(seat, server, write_news({tick, WorldNews{static_cast<std::uint8_t>(part), bytes}}));
        }
}

// --- Fighters ---

void Authority::show_fighters(const Sim& sim, qv_net::Server& server, Tick tick) {
    constexpr std::uint8_t partner = 0x80;
    const std::size_t count = std::min<std::size_t>(sim.fighters.size(), 32);
    std::vector<Bytes> seen(count), partners(count);
    const auto record = [&](std::vector<Bytes>& known, FighterId fighter, std::uint8_t mark,
                            const auto& write) -> qv_net::ByteView {
        if (known[fighter].empty()) {
            known[fighter] = pack_zeros(write());
            known[fighter].insert(known[fighter].begin(), static_cast<std::uint8_t>(fighter | mark));
        }
        return known[fighter];
    };

    for (auto& seat : seats_) {
        if (!seat.active) continue;
        std::vector<qv_net::ByteView> records;
        for (const auto other : seat.described)
            if (other < count)
                records.push_back(record(seen, other, 0, [&] {
                    return qv_sim::state::write_seen(qv_sim::state::seen_fighter(sim, other));
                }));
        for (const auto other : seat.described)
            if (other < count && sim.fighters[other].in_play && qv_sim::game::are_allies(sim, seat.fighter, other))
                records.push_back(record(partners, other, partner, [&] {
                    return qv_sim::state::write_partner({sim.fighters[other].health, sim.fighters[other].fall});
                }));

        const auto own = pack_zeros(qv_sim::state::write_own(qv_sim::state::own_fighter(sim, seat.fighter)));
        const auto sent = server.send_state(settings_.room, seat.number,
                                            {.tick = tick,
                                             .own = own,
                                             .watched = seat.watched.value,
                                             .seen = static_cast<std::uint32_t>(seat.seen.words[0]),
                                             .records = records,
                                             .last_news = static_cast<bool>(sim.results)});
        qv_base::invariant(sent != qv_net::SendResult::too_long, "the state of a player fits its datagrams");
        if (sent == qv_net::SendResult::sent) ++counters.states;
        if (sent == qv_net::SendResult::gone) seat.active = false;
    }
}

}  // namespace qv_netplay
