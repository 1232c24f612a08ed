#include "qv_netplay/seat_views.hpp"

#include <algorithm>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/game/hiding.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_netplay {
namespace {

using namespace sim;

constexpr Tick renewed_after = 6;  // ticks, or the interval of states if that is longer
constexpr Tick ahead = 17;         // what could come into view until the next renewal arrives
constexpr Tick most_lead = 20;
constexpr Tick remembered = 12;              // after a fighter went out of view
constexpr Tick fallen_resend_interval = 60;  // ticks between two descriptions of a fallen fighter

// A player can spectate others only while its own fighter is out of play.
FighterId eyes_of(const Sim& sim, FighterId own, FighterId wanted) {
    return !sim.fighters[own].in_play && qv_sim::game::spectate_targets(sim, own).has(wanted) ? wanted : own;
}

}  // namespace

void SeatView::forget() {
    view_.reset();
    last_seen_.clear();
    fallen_sent_at_.clear();
    parts = {};
}

bool SeatView::is_fresh(const Rules& rules, const Fighter& through) const {
    if (!view_ || view_->fighter != through.number || view_->room != through.room || eyes_in_play_ != through.in_play)
        return false;
    const Tick age = qv_base::ticks_between(viewed_at_, rules.tick);
    const Tick period = std::max(renewed_after, rules.interval);
    const Tick turns = (period + rules.interval - 1) / rules.interval;
    const bool our_turn = (rules.tick / rules.interval + turn_) % turns == 0;
    return age < (our_turn ? rules.interval : period);
}

void SeatView::look(const Rules& rules, Views& views, qv_net::Report report) {
    const Sim& sim = views.sim;
    const std::size_t count = sim.fighters.size();
    last_seen_.resize(count);
    fallen_sent_at_.resize(count);

    const auto allies = qv_sim::game::allies_of(sim, fighter);
    const FighterId through = eyes_of(sim, fighter, FighterId(report.watched));
    if (!rules.hides) {
        view_.reset();
        watched = no_fighter;
        for (auto& at : last_seen_) at = rules.tick;
    } else if (const auto& eyes = sim.fighters[through]; !is_fresh(rules, eyes)) {
        const Tick horizon = std::max(renewed_after, rules.interval) + ahead;
        const Tick lead = through == fighter ? std::min<Tick>(report.view_delay, most_lead) : 0;
        view_ = qv_sim::game::view_of(sim, views.get(), through, horizon + lead, horizon);
        viewed_at_ = rules.tick;
        eyes_in_play_ = eyes.in_play;
        watched = through;
        for (std::size_t i = 0; i < count; ++i) {
            const auto other = FighterId(i);
            if (other == through || allies.has(other) || qv_sim::game::shows(sim, *view_, other))
                last_seen_[i] = rules.tick;
        }
    }

    seen_before_ = seen;
    seen = qv_sim::game::revealed_to(sim, fighter) | allies;
    for (std::size_t i = 0; i < count; ++i)
        if (last_seen_[i] && rules.tick <= *last_seen_[i] + remembered) seen.add(FighterId(i));
    seen.remove(fighter);

    described = {};
    for (const auto other : seen) {
        auto& sent_at = fallen_sent_at_[other];
        const bool known = sent_at && seen_before_.has(other) && rules.tick < *sent_at + fallen_resend_interval;
        if (sim.fighters[other].in_play) {
            sent_at.reset();
        } else if (known) {
            continue;
        } else {
            sent_at = rules.tick;
        }
        described.add(other);
    }
}

bool SeatView::sees_point(const Sim& sim, Vec3 point) const {
    return !view_ || qv_sim::arena::line_clear(site(sim), qv_sim::arena::For::Sight, view_->eye, point);
}

bool SeatView::sees_way(const Sim& sim, const std::vector<Segment>& way) const {
    return !view_ || std::ranges::any_of(way, [&](const Segment& part) {
        return qv_sim::game::sees_segment(sim, *view_, part.from, part.to);
    });
}

}  // namespace qv_netplay
