#include "qv_netplay/replica.hpp"

#include <algorithm>
#include <ranges>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/shape.hpp"
#include "qv_sim/geom/turned.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/event_fields.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/state/guardian_record.hpp"
#include "qv_sim/state/replica.hpp"
#include "qv_sim/state/world_parts.hpp"

namespace qv_netplay {
namespace {

using namespace sim;

constexpr Tick kept_for = 60;  // how many ticks older than the newest a fighter's state may get
constexpr std::size_t most_samples = 8;
constexpr std::size_t most_waiting = 2048;
constexpr std::size_t most_own_record = 1024;

// Inserts an entry in the order of ticks; false when its tick has one already.
template <class Entry>
bool insert(std::deque<Entry>& entries, Entry entry) {
    const auto place = std::ranges::lower_bound(entries, entry.tick, {}, &Entry::tick);
    if (place != entries.end() && place->tick == entry.tick) return false;
    entries.insert(place, std::move(entry));
    while (entries.size() > most_samples || entries.front().tick + kept_for < entries.back().tick) entries.pop_front();
    return true;
}

bool names_direction(std::string_view field) { return field == "look" || field == "velocity"; }

// A copy that is catching up has yet to turn the layers that the server had turned by `told`. These turns will carry
// the point along, so this takes it back to where it lay before them.
Vec3 before_turns(const Sim& sim, Tick told, Vec3 point) {
    for (const auto& twist : sim.calendar->twists | std::views::reverse) {
        const auto move = twist.move;
        const bool comes = sim.tick < twist.commit && twist.commit <= told;
        if (comes && qv_sim::geom::layer_at(sim.arena->shape, point[move.axis]) == move.layer)
            point = qv_sim::geom::turned(qv_cube::quarter_turn(opposite(move)), point);
    }
    return point;
}

struct Concerns {
    FighterId own;

    template <class Kind>
    bool operator()(const Kind& it) const {
        // Its last steps are yet to be shown, and would bring it back.
        if constexpr (std::is_same_v<Kind, GuardianDied>) return false;
        if constexpr (requires { it.fighter == own; })
            if (it.fighter == own) return true;
        if constexpr (requires { it.cause.fighter; })
            if (it.cause.fighter == own) return true;
        return std::is_same_v<Kind, PlayerTwist> || std::is_same_v<Kind, LineSaid> ||
               std::is_same_v<Kind, LineWithdrawn>;
    }
};

}  // namespace

Replica::Replica(Host& host, SeatNumber seat, std::uint8_t state_interval)
    : own_(host.seat_fighters.at(std::min<std::size_t>(seat, host.seat_fighters.size() - 1))),
      start_tick_(host.sim.tick),
      interval_(std::max<int>(state_interval, 1)),
      tracks_(host.sim.fighters.size()),
      own_since_(host.sim.tick) {
    // No bot thinks here: the server or the local player controls each fighter.
    for (auto& brain : host.brains) brain.reset();
    host.sim.events.clear();
    host.events.clear();
    shown_ = host.sim.tick;
    remember(host, {});
}

// --- Layers that turned since ---

void Replica::carry(Vec3& point, std::initializer_list<Vec3*> directions, const Sim& sim, Tick from) const {
    for (const auto& [tick, move] : turns_) {
        if (tick <= from || qv_sim::geom::layer_at(sim.arena->shape, point[move.axis]) != move.layer) continue;
        const auto turn = qv_cube::quarter_turn(move);
        point = qv_sim::geom::turned(turn, point);
        for (auto* direction : directions) *direction = qv_sim::geom::turned(turn, *direction);
    }
}

void Replica::carry(qv_sim::state::SeenFighter& seen, const Sim& sim, Tick from) const {
    auto& motion = seen.motion;
    carry(motion.position, {&motion.velocity, &motion.up, &motion.facing}, sim, from);
}

// Carries every point of an event, together with the direction in the field after it.
void Replica::carry(Event& event, const Sim& sim, Tick from) const {
    if (!turned_since(from)) return;
    const auto& kind = *qv_base::type_of<AnyEvent>.variant;
    auto* fields = static_cast<std::byte*>(const_cast<void*>(kind.get(static_cast<AnyEvent*>(&event))));
    const auto& record = *kind.alternatives[event.index()]->record;
    for (std::size_t i = 0; i < record.fields.size(); ++i) {
        const auto& field = record.fields[i];
        if (field.type != &qv_base::type_of<Vec3> || names_direction(field.name)) continue;
        auto& point = *reinterpret_cast<Vec3*>(fields + field.offset);
        if (i + 1 < record.fields.size() && names_direction(record.fields[i + 1].name))
            carry(point, {reinterpret_cast<Vec3*>(fields + record.fields[i + 1].offset)}, sim, from);
        else
            carry(point, {}, sim, from);
    }
}

// --- States ---

void Replica::take(Host& host, const qv_net::Snapshot& state) {
    const Tick tick = state.tick;
    if (newest_state_ && tick < *newest_state_) return;
    newest_state_ = tick;
    if (!host.sim.results && !state.own.empty()) measure_lateness(host.sim.tick, tick);
    if (!state.own.empty()) {
        const auto record = unpack_zeros(state.own, most_own_record);
        if (record)
            compare(host, tick, *record);
        else
            ++counters.refused;
    }
    if (state.part == 0)
        for (std::size_t i = 0; i < std::min<std::size_t>(tracks_.size(), 32); ++i)
            if (i != own_ && !(state.seen >> i & 1)) hide(FighterId(i), tick);
    for (const auto record : state.records) take_fighter(host, tick, record);
}

void Replica::hide(FighterId fighter, Tick tick) {
    auto& [samples, hidden, partner, since] = tracks_[fighter];
    if (tick < since || (!hidden.empty() && hidden.back() >= tick)) return;
    hidden.push_back(tick);
    while (hidden.size() > most_samples || hidden.front() + kept_for < tick) hidden.pop_front();
}

void Replica::take_fighter(Host& host, Tick tick, qv_net::ByteView record) {
    constexpr std::uint8_t partner_mark = 0x80;
    const auto fighter = FighterId(record[0] & ~partner_mark);
    const auto bytes = unpack_zeros(record.subspan(1), 64);
    if (!bytes || fighter >= tracks_.size() || fighter == own_) return void(++counters.refused);
    auto& sim = host.sim;
    auto& track = tracks_[fighter];

    if (record[0] & partner_mark) {
        const auto partner = qv_sim::state::read_partner(sim, *bytes);
        if (!partner) return void(++counters.refused);
        if (sim.results) return qv_sim::state::put_partner(sim, fighter, *partner);
        if (tick >= track.since) insert(track.partner, {tick, *partner});
        return;
    }
    auto seen = qv_sim::state::read_seen(sim, *bytes);
    if (!seen) return void(++counters.refused);
    if (sim.results) return qv_sim::state::place_fighter(sim, fighter, *seen);
    carry(*seen, sim, tick);
    if (tick >= track.since) insert(track.samples, {tick, *seen});
}

// --- News ---

bool Replica::is_immediate(const AnyNews& news) const {
    if (const auto* event = std::get_if<EventNews>(&news))
        return std::visit(Concerns{own_}, static_cast<const AnyEvent&>(event->event));
    if (const auto* end = std::get_if<BulletEndNews>(&news))
        return std::visit(Concerns{own_}, static_cast<const AnyEvent&>(end->event));
    return std::holds_alternative<ItemNews>(news) || std::holds_alternative<ItemGone>(news) ||
           std::holds_alternative<ResultNews>(news) || std::holds_alternative<SeatNews>(news);
}

void Replica::take(Host& host, const News& news) {
    if (host.sim.results || is_immediate(news.what)) return apply(host, news);
    const auto place = std::ranges::upper_bound(waiting_, news.tick, {}, &News::tick);
    waiting_.insert(place, news);
    if (waiting_.size() <= most_waiting) return;
    const auto first = std::move(waiting_.front());
    waiting_.erase(waiting_.begin());
    apply(host, first);
}

void Replica::apply(Host& host, const News& news) {
    auto& sim = host.sim;
    const Tick tick = news.tick;
    const auto one_of = [&](auto... handlers) {
        struct Handlers : decltype(handlers)... {
            using decltype(handlers)::operator()...;
        };
        std::visit(Handlers{handlers...}, news.what);
    };
    one_of([&](const EventNews& it) { apply(host, tick, it.event); },
           [&](const BulletEndNews& it) { apply(host, tick, it.event); },
           [&](const BulletNews& it) { apply(host, tick, it); },
           [&](const ItemNews& it) {
               auto item = it.item;
               carry(item.point, {}, sim, tick);
               item.point = before_turns(sim, tick, item.point);
               counters.refused += !qv_sim::state::put_item(sim, item);
           },
           [&](const ItemGone& it) { qv_sim::state::remove_item(sim, it.item); },
           [&](const ResultNews& it) { apply(it); },
           [&](const SeatNews& it) {
               seat_news.push_back({it, tick});
           },
           [&](const GuardianNews& it) {
               if (!turned_since(tick)) qv_sim::state::put_guardian(sim, it.guardian);
           },
           [&](const GrenadeNews& it) {
               auto grenade = it.grenade;
               grenade.blast_at = as_shown(grenade.blast_at);
               carry(grenade.position, {&grenade.velocity}, sim, tick);
               counters.refused += !qv_sim::state::put_grenade(sim, grenade);
           },
           [&](const WorldNews& it) { counters.refused += !qv_sim::state::apply_world_part(sim, it.part, it.bytes); });
}

void Replica::apply(Host& host, Tick tick, const Event& told) {
    auto& sim = host.sim;
    Event event = told;
    carry(event, sim, tick);
    const auto put_others_grenade = [&](std::uint32_t number, Vec3 point, Vec3 velocity, bool rests) {
        for (const auto* list : {&sim.flying, &sim.lying}) {
            const auto known = std::ranges::find(*list, number, &Grenade::number);
            if (known == list->end() || known->owner == own_) continue;
            Grenade grenade = *known;
            grenade.position = point;
            grenade.velocity = velocity;
            grenade.rest.reset();
            if (rests) grenade.rest.emplace();
            return void(qv_sim::state::put_grenade(sim, grenade));
        }
    };

    if (const auto* back = std::get_if<Respawned>(&event); back && back->fighter != own_) {
        auto& track = tracks_[back->fighter];
        if (tick < track.since) return;
        track = {.samples = {}, .hidden = {}, .partner = {}, .since = tick};
    }
    if (const auto* died = std::get_if<Died>(&event))
        if (tick < (died->fighter == own_ ? own_since_ : tracks_[died->fighter].since)) return;
    const auto before = qv_sim::state::own_fighter(sim, own_);
    if (!qv_sim::state::apply_event(sim, event, tick)) return;
    remember_change(host, tick, before);

    // The server sends how others' grenades fly. They beep by their fuse, but only the server explodes them.
    if (const auto* it = std::get_if<PinPulled>(&event); it && it->fighter != own_)
        sim.fighters[it->fighter].hand.blast_at = as_shown(qv_base::add_ticks(tick, sim.config->weapons.grenade.fuse));
    if (const auto* it = std::get_if<GrenadeBounced>(&event))
        put_others_grenade(it->number, it->point, it->velocity, false);
    if (const auto* it = std::get_if<GrenadeRests>(&event)) put_others_grenade(it->number, it->point, {}, true);

    if (const auto* jumped = std::get_if<Jumped>(&event)) jump(host, tick, *jumped);
    const auto* back = std::get_if<Respawned>(&event);
    const auto* placed = std::get_if<Placed>(&event);
    const auto* died = std::get_if<Died>(&event);
    if (back && back->fighter != own_) sim.fighters[back->fighter].unseen = true;  // until a state shows it
    if ((back && back->fighter == own_) || (placed && placed->fighter == own_)) own_since_ = tick;
    if ((back && back->fighter == own_) || (placed && placed->fighter == own_) || (died && died->fighter == own_))
        reset_history(host, tick);
}

void Replica::apply(Host& host, Tick tick, const BulletNews& news) {
    auto& sim = host.sim;
    if (turned_since(tick) || sim.results) return;
    const float speed = qv_sim::game::firearm(sim, news.weapon).bullet_speed;
    for (const auto& direction : news.directions) {
        Bullet bullet{.shot = news.shot,
                      .shooter = news.shooter,
                      .weapon = news.weapon,
                      .position = news.from,
                      .direction = direction,
                      .speed = speed,
                      .leg_from = news.from};
        qv_sim::state::put_bullet(sim, bullet, qv_base::ticks_between(tick, shown_));
    }
}

void Replica::apply(const ResultNews& news) {
    if (results_ready_) return;
    results_.winner = news.winner;
    results_.end = news.end;
    results_.rows.insert(results_.rows.end(), news.rows.begin(), news.rows.end());
    results_ready_ = results_.rows.size() >= news.total;
}

bool Replica::end(Host& host) {
    if (!results_ready_ || host.sim.results) return false;
    predict(host, {});
    for (const auto& row : results_.rows) qv_sim::state::set_score(host.sim, row.fighter, row.kills, row.deaths);
    qv_sim::state::set_results(host.sim, results_);
    return true;
}

}  // namespace qv_netplay
