#include "qv_netplay/authority.hpp"

#include <algorithm>

#include "qv_base/invariant.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/grenades.hpp"
#include "qv_sim/game/rewind.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/state/events.hpp"
#include "qv_sim/state/save.hpp"

namespace qv_netplay {
namespace {

using namespace sim;

constexpr std::uint8_t rewind_depth = 21;
constexpr float bullet_range = 200;

// Players who only hear something get its position rounded to four metres.
float roughly(float x) { return qv_base::round_half_away(x / 4) * 4; }
Vec3 roughly(Vec3 v) { return {roughly(v.x), roughly(v.y), roughly(v.z)}; }

Event coarse(Shot it) {
    it.eye = roughly(it.eye);
    return it;
}
Event coarse(QueuedShot it) {
    it.from = roughly(it.from);
    return it;
}
// Everybody may know that the fighter is back, but not where.
Event coarse(Respawned it) {
    it.room = {};
    return it;
}

struct ItemOf {
    std::optional<ItemId> operator()(const AbilityEffect& it) const {
        return it.thing == ErasedThing::item ? std::optional(ItemId(it.number)) : std::nullopt;
    }
    template <class Kind>
    std::optional<ItemId> operator()(const Kind& it) const {
        if constexpr (requires { it.item; }) return it.item;
        return std::nullopt;
    }
};

// The amount of damage or healing, if the event is of a kind that trickles in every tick.
std::optional<std::int32_t*> amount_of_trickle(Event& event) {
    if (auto* harm = std::get_if<Damaged>(&event);
        harm && !harm->cause.by_fighter() && harm->cause.kind != CauseKind::guardian)
        return &harm->amount;
    if (auto* healing = std::get_if<Healed>(&event);
        healing && (healing->source == HealSource::home || healing->source == HealSource::rest))
        return &healing->amount;
    return std::nullopt;
}

// Whether both belong to the same trickle, whatever their amounts.
bool is_same(const Event& a, const Event& b) {
    if (const auto* harm = std::get_if<Damaged>(&a)) {
        const auto* other = std::get_if<Damaged>(&b);
        return other && harm->fighter == other->fighter && harm->cause == other->cause && harm->head == other->head;
    }
    const auto *healing = std::get_if<Healed>(&a), *other = std::get_if<Healed>(&b);
    return healing && other && healing->fighter == other->fighter && healing->source == other->source;
}

FighterId fighter_of(const Event& event) {
    return std::visit(
        [](const auto& it) {
            if constexpr (requires { FighterId{it.fighter}; }) return FighterId{it.fighter};
            return no_fighter;
        },
        static_cast<const AnyEvent&>(event));
}

}  // namespace

Authority::Authority(const Settings& settings) : settings_(settings) {
    settings_.state_interval = std::max<std::uint8_t>(settings_.state_interval, 1);
    for (SeatNumber seat = 0; seat < 32; ++seat)
        if (settings.seats >> seat & 1)
            seats_.emplace_back(seat,
                                static_cast<std::uint32_t>(seats_.size()) + settings.room / settings_.state_interval);
}

void Authority::bind(Host& host) {
    std::erase_if(seats_, [&](const SeatView& seat) { return seat.number >= host.seat_fighters.size(); });
    for (auto& seat : seats_) seat.fighter = host.seat_fighters[seat.number];
    qv_sim::game::set_rewind_depth(host.sim, rewind_depth);
}

// --- Whom it concerns ---

std::uint32_t Authority::everybody() const { return all_but(no_fighter); }

std::uint32_t Authority::all_but(FighterId fighter) const {
    std::uint32_t to = 0;
    for (std::size_t i = 0; i < seats_.size(); ++i)
        if (seats_[i].active && seats_[i].fighter != fighter) to |= 1u << i;
    return to;
}

std::uint32_t Authority::only(FighterId fighter) const { return everybody() & ~all_but(fighter); }

std::uint32_t Authority::recipients_of(const Event& event) const {
    std::uint32_t to = 0;
    for (std::size_t i = 0; i < seats_.size(); ++i)
        if (seats_[i].active && qv_sim::state::is_sent_to(event, seats_[i].fighter)) to |= 1u << i;
    const auto* line = std::get_if<LineSaid>(&event);
    if (!line) return to;
    const auto& audience = line->line.audience;
    if (audience.kind == AudienceKind::fighter) return to & only(audience.fighter);
    if (audience.kind == AudienceKind::set)
        for (std::size_t i = 0; i < seats_.size(); ++i)
            if (!audience.set.has(seats_[i].fighter)) to &= ~(1u << i);
    return to;
}

void Authority::note(Tick tick, AnyNews news, std::uint32_t to, Scope scope, Bytes rough) {
    if (scope.kind == ScopeKind::itself) to &= only(scope.fighter) | only(scope.other);
    if (to != 0) notes_.push_back({write_news({tick, std::move(news)}), std::move(rough), std::move(scope), to});
}

// --- What happened in a tick ---

void Authority::before_tick(const Sim& sim) {
    bullets_ = sim.bullets;
    first_new_shot_ = sim.next_shot;
}

void Authority::after_tick(const Host& host, qv_net::Server& server) {
    const Sim& sim = host.sim;
    for (const auto& event : host.events) note_event(sim, event);
    note_bullets(sim);
    const bool due = sim.tick % settings_.state_interval == settings_.room % settings_.state_interval;
    if (!due && !sim.results) return;
    flush_tallies();
    note_guardians(sim);
    if (sim.results && !results_sent_) note_results(sim);
    update_players(host, server, sim.tick);
}

bool Authority::tally(const Event& event, Tick tick) {
    Event copy = event;
    const auto amount = amount_of_trickle(copy);
    if (!amount) return false;
    const auto known = std::ranges::find_if(tallies_, [&](const Tally& it) { return is_same(it.event, event); });
    if (known == tallies_.end()) {
        tallies_.push_back({event, tick});
        return true;
    }
    std::int32_t& sum = **amount_of_trickle(known->event);
    sum = qv_base::saturate<std::int32_t>(std::int64_t{sum} + **amount);
    known->tick = tick;
    return true;
}

void Authority::flush_tallies(FighterId fighter) {
    std::erase_if(tallies_, [&](const Tally& it) {
        if (fighter != no_fighter && fighter_of(it.event) != fighter) return false;
        note(it.tick, EventNews{it.event}, recipients_of(it.event), scope_of(it.event));
        return true;
    });
}

void Authority::note_event(const Sim& sim, const Event& event) {
    if (tally(event, sim.tick)) return;
    if (const auto* end = std::get_if<BulletEnd>(&event)) return note_bullet_end(sim, *end);
    if (const auto* thrown = std::get_if<GrenadeThrown>(&event)) return note_grenade(sim, *thrown);
    if (const auto* died = std::get_if<Died>(&event)) flush_tallies(died->fighter);

    Bytes rough;
    const auto roughly_told = [&](const Event& it) { rough = write_news({sim.tick, EventNews{it}}); };
    if (const auto* shot = std::get_if<Shot>(&event)) roughly_told(coarse(*shot));
    if (const auto* shot = std::get_if<QueuedShot>(&event)) roughly_told(coarse(*shot));
    if (const auto* back = std::get_if<Respawned>(&event)) roughly_told(coarse(*back));
    note(sim.tick, EventNews{event}, recipients_of(event), scope_of(event), std::move(rough));

    if (const auto item = std::visit(ItemOf{}, static_cast<const AnyEvent&>(event))) {
        const auto lying = std::ranges::lower_bound(sim.items, *item, {}, &Item::number);
        if (lying != sim.items.end() && lying->number == *item)
            note(sim.tick, ItemNews{*lying}, everybody());
        else
            note(sim.tick, ItemGone{*item}, everybody());
    }
}

// Only those who saw the bullet may hear of its end. The event doesn't name it, so take the shooter's nearest one.
void Authority::note_bullet_end(const Sim& sim, const BulletEnd& end) {
    const Event event = end;
    const Bullet* nearest = nullptr;
    for (const auto& bullet : bullets_)
        if (bullet.shooter == end.fighter &&
            (!nearest || distance(bullet.position, end.point) < distance(nearest->position, end.point)))
            nearest = &bullet;
    if (nearest)
        note(sim.tick, BulletEndNews{nearest->shot, event}, recipients_of(event),
             {.kind = ScopeKind::shot_end, .fighter = end.fighter, .number = nearest->shot});
    else
        note(sim.tick, EventNews{event}, recipients_of(event), scope_of(event));
}

void Authority::note_grenade(const Sim& sim, const GrenadeThrown& thrown) {
    const Event event = thrown;
    auto& audience = grenades_[thrown.number];
    audience.seats |= only(thrown.fighter);
    auto scope = scope_of(event);
    if (settings_.visibility && thrown.velocity != Vec3{}) {
        constexpr std::size_t every = 6;  // ticks
        const auto path = qv_sim::game::grenade_path(sim, thrown.point, thrown.velocity,
                                                     sim.config->weapons.grenade.fuse, thrown.fighter)
                              .points;
        Vec3 from = thrown.point;
        for (std::size_t i = 0; i < path.size(); ++i)
            if (i % every == every - 1 || i + 1 == path.size())
                scope.way.push_back({std::exchange(from, path[i]), path[i]});
    }
    const bool dropped = thrown.velocity == Vec3{};
    const auto to = dropped ? only(thrown.fighter) : recipients_of(event);
    note(sim.tick, EventNews{event}, to, scope);
    const auto flying = std::ranges::find(sim.flying, thrown.number, &Grenade::number);
    if (flying != sim.flying.end()) note(sim.tick, GrenadeNews{*flying}, to, std::move(scope));
}

void Authority::note_bullets(const Sim& sim) {
    for (std::size_t i = 0; i < sim.bullets.size();) {
        const Bullet& first = sim.bullets[i];
        BulletNews news{first.shot, first.shooter, first.weapon, first.leg_from, {}};
        Scope scope{.kind = ScopeKind::shot, .fighter = first.shooter, .number = first.shot, .way = {}};
        for (; i < sim.bullets.size() && news.directions.size() < most_directions; ++i) {
            const Bullet& bullet = sim.bullets[i];
            if (bullet.shot != first.shot || bullet.leg_from != first.leg_from) break;
            news.directions.push_back(bullet.direction);
            if (!settings_.visibility || bullet.shot < first_new_shot_) continue;
            const auto hit = qv_sim::arena::cast_ray(site(sim), qv_sim::arena::For::Shot, bullet.leg_from,
                                                     bullet.direction, bullet_range);
            scope.way.push_back(
                {bullet.leg_from, bullet.leg_from + bullet.direction * (hit ? hit->distance : bullet_range)});
        }
        if (first.shot < first_new_shot_) continue;
        // The shooter's own client predicts them, except for queued shots, which have a fixed damage.
        note(sim.tick, std::move(news), first.fixed_damage ? everybody() : all_but(first.shooter), std::move(scope));
    }
}

// Skips those that stand still and haven't changed since they were last sent.
void Authority::note_guardians(const Sim& sim) {
    for (const auto& guardian : sim.guardians->all) {
        const auto record = qv_sim::state::write_guardian(guardian);
        auto& told = guardians_[guardian.number];
        if (told == record && guardian.motion.velocity == Vec3{}) continue;
        told = record;
        note(sim.tick, GuardianNews{guardian}, everybody());
    }
}

void Authority::note_results(const Sim& sim) {
    results_sent_ = true;
    const auto& results = *sim.results;
    const auto total = static_cast<std::uint8_t>(std::min<std::size_t>(results.rows.size(), 255));
    std::size_t at = 0;
    do {
        const auto count = std::min(most_rows, total - at);
        const auto rows = std::span(results.rows).subspan(at, count);
        note(sim.tick, ResultNews{results.winner, results.end, total, {rows.begin(), rows.end()}}, everybody());
        at += count;
    } while (at < total);
}

// --- Seats that change hands ---

void Authority::seat_changed(SeatNumber number, bool player, const Host& host, qv_net::Server& server) {
    const Tick tick = host.sim.tick;
    for (auto& seat : seats_) {
        if (seat.number != number) continue;
        if (!player) {
            seat.active = false;
            seat.away_since = tick;
            continue;
        }
        // A returning player is told which seats bots play, and since when one played his own.
        std::vector<std::pair<Tick, SeatNumber>> away;
        for (const auto& other : seats_)
            if (other.away_since) away.emplace_back(*other.away_since, other.number);
        std::ranges::sort(away);
        for (const auto& [since, other] : away) send_news(seat, server, write_news({since, SeatNews{other, false}}));
        seat.away_since.reset();
    }
    note(tick, SeatNews{number, player}, everybody());
}

void Authority::player_returned(SeatNumber number) {
    for (auto& seat : seats_) {
        if (seat.number != number) continue;
        seat.active = seat.needs_match = true;
        seat.forget();
    }
}

void Authority::send_match(const Host& host, qv_net::Server& server) {
    for (std::size_t i = 0; i < seats_.size(); ++i) {
        auto& seat = seats_[i];
        if (!std::exchange(seat.needs_match, false)) continue;
        const auto bytes = qv_sim::state::save_for(host.sim, seat.fighter, seat.seen);
        if (server.send_match(settings_.room, seat.number, host.sim.tick, bytes) != qv_net::SendResult::sent) continue;
        ++counters.matches;
        // It holds only the player's own grenades; the others are sent again when he sees them.
        for (auto& [number, audience] : grenades_) audience.seats &= ~(1u << i);
        for (const auto* list : {&host.sim.flying, &host.sim.lying})
            for (const auto& grenade : *list)
                if (grenade.owner == seat.fighter) grenades_[grenade.number].seats |= 1u << i;
    }
}

}  // namespace qv_netplay
