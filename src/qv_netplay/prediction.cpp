#include <algorithm>
#include <cmath>

#include "qv_netplay/correction.hpp"
#include "qv_netplay/replica.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/motion.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/state/fits.hpp"
#include "qv_sim/state/guardian_record.hpp"
#include "qv_sim/state/replica.hpp"

namespace qv_netplay {
namespace {

using namespace sim;

constexpr int least_delay = 2, most_delay = 20;
constexpr Tick lateness_window = 180;
constexpr Tick lateness_gap = 31;    // after so long without a state, old measurements don't count
constexpr Tick raise_interval = 12;  // ticks between two changes of the delay
constexpr Tick lower_after = 120;
constexpr Tick extrapolated_for = 12;
constexpr int smoothed_over = 6;  // ticks
constexpr float tick_seconds = 1.0f / 60;
constexpr float teleport_distance = 4;  // metres; too far to be a mispredicted run
constexpr Tick news_latency = 40;       // ticks within which news usually arrives

Vec3 mix(Vec3 a, Vec3 b, float t) { return a + (b - a) * t; }

// Hermite interpolation, through both positions with both velocities.
Vec3 between(const qv_sim::movement::Motion& a, const qv_sim::movement::Motion& b, float t, float seconds) {
    const float t2 = t * t, t3 = t2 * t;
    const Vec3 point = a.position * (2 * t3 - 3 * t2 + 1) + a.velocity * ((t3 - 2 * t2 + t) * seconds) +
                       b.position * (3 * t2 - 2 * t3) + b.velocity * ((t3 - t2) * seconds);
    return is_finite(point) ? point : a.position;
}

// Too far for running: something moved the fighter there at once.
bool teleported(const qv_sim::movement::Motion& a, const qv_sim::movement::Motion& b, float seconds) {
    constexpr float fastest = 20;  // m/s
    return distance(a.position, b.position) > teleport_distance + fastest * seconds;
}

// A room's effects on a fighter last two or three ticks and are renewed in every tick, so assume that they have gone on
// since. An effect whose end was predicted does end.
void prolong(qv_sim::state::EffectEnds& effects, const qv_sim::state::EffectEnds& foreseen, Tick then, Tick now) {
    constexpr Tick renewed = 3;
    const auto goes_on = [=](Tick& end, Tick foreseen_end) {
        if (end > then && end <= then + renewed && end != foreseen_end) end = now + 2 * renewed;
    };
    for (std::size_t i = 0; i < effects.ends.size(); ++i) goes_on(effects.ends[i], foreseen.ends[i]);
    goes_on(effects.speed_end, foreseen.speed_end);
}

}  // namespace

// --- How late the others are shown ---

void Replica::measure_lateness(Tick now, Tick state) {
    const Tick late = qv_base::ticks_between(state, now);
    if (lateness_.empty() || now >= lateness_.back().at + lateness_gap) {
        lateness_ = {{now, late}};
        delay_ = *wanted_delay();
        lower_since_.reset();
        return;
    }
    if (lateness_.back().at == now)
        lateness_.back().late = std::min(lateness_.back().late, late);
    else
        lateness_.push_back({now, late});
}

std::optional<int> Replica::wanted_delay() const {
    if (lateness_.empty()) return std::nullopt;
    const auto late = std::ranges::max(lateness_, {}, &Lateness::late).late;
    return std::clamp(static_cast<int>(std::min<Tick>(late, most_delay)) + interval_, least_delay, most_delay);
}

void Replica::adapt_delay(Tick next) {
    while (!lateness_.empty() && lateness_.front().at + lateness_window < next) lateness_.pop_front();
    const auto wanted = wanted_delay();
    if (!wanted) return;
    if (*wanted > delay_) {
        lower_since_.reset();
        const bool runs_dry = newest_state_ && next > *newest_state_ + static_cast<Tick>(delay_);
        if (runs_dry || next >= raised_at_ + raise_interval) {
            ++delay_;
            raised_at_ = next;
        }
    } else if (*wanted + 1 >= delay_) {
        lower_since_.reset();
    } else if (!lower_since_) {
        lower_since_ = next;
    } else if (next >= *lower_since_ + lower_after && next >= lowered_at_ + raise_interval) {
        --delay_;
        lowered_at_ = next;
    }
}

// --- A tick ---

void Replica::predict(Host& host, const Command& command) {
    auto& sim = host.sim;
    if (sim.results) return;
    if (smoothing_ > 0) {
        const Vec3 step = correction_ / static_cast<float>(smoothing_--);
        qv_sim::state::shift(sim, own_, step);
        correction_ -= step;
    }
    const Tick next = sim.tick + 1;
    adapt_delay(next);
    shown_ = qv_base::ticks_between(static_cast<Tick>(delay_), next);
    counters.extrapolated += newest_state_ && shown_ > *newest_state_;

    const auto due = results_ready_ ? waiting_.end() : std::ranges::upper_bound(waiting_, shown_, {}, &News::tick);
    std::vector<News> now(waiting_.begin(), due);
    waiting_.erase(waiting_.begin(), due);
    for (const auto& news : now) apply(host, news);
    show_others(host);
    qv_sim::state::extrapolate_guardians(sim);

    const auto received = sim.events.size();
    sim.step_replica(own_, command);
    for (std::size_t i = received; i < sim.events.size(); ++i)
        if (const auto* done = std::get_if<TwistDone>(&sim.events[i])) turns_.push_back({sim.tick, done->move});
    if (turned_since(next - 1)) {
        correction_ = {};
        smoothing_ = 0;
        for (auto& track : tracks_)
            for (auto& sample : track.samples)
                if (sample.tick < next) carry(sample.seen, sim, next - 1);
    }
    while (!turns_.empty() && turns_.front().tick + history_.size() < sim.tick) turns_.pop_front();
    host.events.swap(sim.events);
    sim.events.clear();
    ++counters.predicted;
    remember(host, sim.commands[own_]);  // as the rules have restricted it
}

void Replica::remember(const Host& host, const Command& command) {
    const Tick tick = host.sim.tick;
    history_[tick % history_.size()] = {tick, qv_sim::state::own_fighter(host.sim, own_), command};
    history_[tick % history_.size()]->own.fighter.motion.position += correction_;
}

void Replica::remember_change(const Host& host, Tick from, const qv_sim::state::OwnFighter& before) {
    const auto after = qv_sim::state::own_fighter(host.sim, own_);
    for (auto& entry : history_)
        if (entry && entry->tick >= from) correct(entry->own, before, after);
}

void Replica::reset_history(Host& host, Tick from) {
    correction_ = {};
    smoothing_ = 0;
    const auto now = qv_sim::state::own_fighter(host.sim, own_);
    for (auto& entry : history_)
        if (entry && entry->tick >= from) entry->own = now;
}

// --- The others ---

void Replica::show_others(Host& host) {
    for (std::size_t i = 0; i < tracks_.size(); ++i)
        if (i != own_) show(host, FighterId(i), tracks_[i]);
}

void Replica::show(Host& host, FighterId number, const Track& track) {
    auto& sim = host.sim;
    const auto after = std::ranges::upper_bound(track.samples, shown_, {}, &Sample::tick);
    if (after == track.samples.begin()) {
        sim.fighters[number].unseen = true;
        return;
    }
    const Sample& a = *std::prev(after);
    const Sample* b = after == track.samples.end() ? nullptr : &*after;
    const auto hidden = std::ranges::upper_bound(track.hidden, a.tick);
    if (hidden != track.hidden.end() && *hidden <= shown_) {
        sim.fighters[number].unseen = true;
        return;
    }
    if (hidden != track.hidden.end() && b && *hidden <= b->tick) b = nullptr;
    if (b && teleported(a.seen.motion, b->seen.motion, static_cast<float>(b->tick - a.tick) * tick_seconds))
        b = nullptr;

    const auto& fighter = sim.fighters[number];
    if (a.seen.in_play && !fighter.in_play && a.tick > fighter.died_at.value_or(0))
        qv_sim::state::respawn(sim, number, fighter.room);

    auto seen = a.seen;
    auto& motion = seen.motion;
    if (b && a.seen.in_play) {
        const auto ticks = static_cast<float>(b->tick - a.tick);
        const float t = static_cast<float>(shown_ - a.tick) / ticks;
        const auto& then = b->seen.motion;
        motion.position = between(a.seen.motion, then, t, ticks * tick_seconds);
        motion.velocity = mix(motion.velocity, then.velocity, t);
        motion.facing = mix(motion.facing, then.facing, t);
        if (const float size = length(motion.facing); size > 0) motion.facing = motion.facing / size;
    } else if (a.seen.in_play && shown_ > a.tick) {
        const Tick ticks = std::min(shown_ - a.tick, extrapolated_for);
        motion.position += motion.velocity * (static_cast<float>(ticks) * tick_seconds);
        if (ticks == extrapolated_for) motion.velocity = {};
    }
    // The news of why it is there is still on its way: hide it rather than show it fly there.
    const bool flies = fighter.in_play && !fighter.unseen && teleported(fighter.motion, motion, tick_seconds);
    qv_sim::state::place_fighter(sim, number, seen);
    if (flies) sim.fighters[number].unseen = true;

    const auto partner = std::ranges::upper_bound(track.partner, shown_, {}, &PartnerSample::tick);
    if (partner != track.partner.begin()) qv_sim::state::put_partner(sim, number, std::prev(partner)->partner);
}

// --- The player's own fighter, as the server has it ---

void Replica::compare(Host& host, Tick tick, qv_net::ByteView record) {
    constexpr float unnoticed = 0.02f, noticed = 0.05f, much_faster = 0.25f;
    constexpr Tick lately = 60;
    auto& sim = host.sim;
    auto truth = qv_sim::state::read_own(sim, own_, record);
    if (!truth) return void(++counters.refused);
    if (sim.results) return qv_sim::state::put_own(sim, *truth);
    if (!truth->fighter.in_play && sim.fighters[own_].in_play && tick >= own_since_) {
        qv_sim::state::mark_dead(sim, own_, truth->fighter.died_at.value_or(tick));
        reset_history(host, tick);
    }

    auto& entry = history_[tick % history_.size()];
    if (!entry || entry->tick != tick) return;
    if (!truth->fighter.in_play || !entry->own.fighter.in_play) return;  // the news of it is on its way
    prolong(truth->effects, entry->own.effects, tick, sim.tick);
    // Written and read like the truth, so that both have the same values in fields that aren't sent.
    const auto predicted = qv_sim::state::read_own(sim, own_, qv_sim::state::write_own(entry->own));
    ++counters.compared;
    // Field-by-field corrections can produce an impossible fighter that stays that way. Then take the whole truth.
    if (!predicted) {
        truth->fighter.motion = sim.fighters[own_].motion;
        qv_sim::state::put_own(sim, *truth);
        return reset_history(host, tick);
    }

    auto now = qv_sim::state::own_fighter(sim, own_);
    Vec3 error, faster;
    if (!turned_since(tick)) {
        error = truth->fighter.motion.position - predicted->fighter.motion.position;
        faster = truth->fighter.motion.velocity - predicted->fighter.motion.velocity;
    }
    const float off = length(error);
    // The news of what moved it so far may still be on its way, and will say where it went.
    if (off < teleport_distance)
        astray_since_.reset();
    else if (tick < astray_since_.emplace(astray_since_.value_or(tick)) + news_latency)
        return;
    for (const auto& other : sim.fighters)
        if (other.number != own_ && other.in_play && !other.unseen &&
            distance(other.motion.position, now.fighter.motion.position) < 1)
            last_contact_ = sim.tick;
    counters.most_off = std::max(counters.most_off, off);
    if (off > noticed) ++(sim.tick <= last_contact_ + lately ? counters.off_in_contact : counters.off);

    if (correct(now, *predicted, *truth)) {
        for (auto& later : history_)
            if (later && later->tick >= tick) correct(later->own, *predicted, *truth);
        qv_sim::state::put_own(sim, qv_sim::state::is_valid_fighter(now.fighter) ? now : *truth);
    }
    if (off > unnoticed || length(faster) > much_faster)
        counters.snapped += replay_commands(host, tick, truth->fighter.motion);
}

// The copy doesn't predict jumps through tiles and wormholes, as others may block the way or be there first. By the
// time the news arrives, the player's own fighter has run on for a moment.
void Replica::jump(Host& host, Tick tick, const Jumped& jumped) {
    const auto land = [&](qv_sim::movement::Motion& motion) {
        motion.position = jumped.to;
        motion.up = qv_sim::geom::up_at(host.sim.arena->shape, jumped.to);
    };
    if (jumped.fighter != own_) {
        land(host.sim.fighters[jumped.fighter].motion);
        auto& samples = tracks_[jumped.fighter].samples;
        const auto after = std::ranges::lower_bound(samples, tick, {}, &Sample::tick);
        if (after == samples.begin() || (after != samples.end() && after->tick == tick)) return;
        Sample landed{tick, std::prev(after)->seen};
        land(landed.seen.motion);
        samples.insert(after, landed);
        return;
    }
    // If a layer has turned since, the movement before that can't be replayed.
    const Tick from = turned_since(tick) ? turns_.back().tick : tick;
    const auto& entry = history_[from % history_.size()];
    if (!entry || entry->tick != from || (newest_state_ >= from && !astray_since_)) return;
    astray_since_.reset();
    auto motion = entry->own.fighter.motion;
    land(motion);
    replay_commands(host, from, motion);
}

// A charge starts in the direction that the fighter faces, then turns towards where it looks. The copy hears of it
// later.
Vec3 Replica::heading_at(Sim& sim, Tick tick) {
    const auto& own = history_[tick % history_.size()]->own;
    if (own.heading != Vec3{} || !qv_sim::game::has_effect(sim, own_, EffectKind::charging)) return own.heading;
    const auto& fighter = sim.fighters[own_];
    const Tick began = fighter.ultimate.until - sim.config->races.race(fighter.race).ultimate.time;
    Vec3 heading = own.fighter.motion.facing;
    for (Tick at = began - 1; at <= tick; ++at) {
        const auto& entry = history_[at % history_.size()];
        if (!entry || entry->tick != at) break;
        auto motion = entry->own.fighter.motion;
        if (at < began)
            heading = motion.facing;
        else
            qv_sim::game::replay_move(sim, own_, entry->command, motion, heading);
    }
    return heading;
}

bool Replica::replay_commands(Host& host, Tick from, qv_sim::movement::Motion motion) {
    constexpr float far_off = 1;
    auto& sim = host.sim;
    auto heading = heading_at(sim, from);
    for (Tick tick = from; tick <= sim.tick; ++tick) {
        auto& entry = history_[tick % history_.size()];
        if (!entry || entry->tick != tick) return false;
        if (tick > from && entry->own.fighter.in_play)
            qv_sim::game::replay_move(sim, own_, entry->command, motion, heading);
        entry->own.fighter.motion = motion;
        entry->own.heading = heading;
    }
    auto now = qv_sim::state::own_fighter(sim, own_);
    correction_ = motion.position - now.fighter.motion.position;
    smoothing_ = smoothed_over;
    const auto position = now.fighter.motion.position;
    now.fighter.motion = motion;
    now.heading = heading;
    const bool at_once = length(correction_) > far_off;
    if (at_once) {
        correction_ = {};
        smoothing_ = 0;
    } else {
        now.fighter.motion.position = position;
    }
    qv_sim::state::put_own(sim, now);
    return at_once;
}

}  // namespace qv_netplay
