#include "qv_netplay/player.hpp"

#include "qv_base/hash.hpp"
#include "qv_base/log.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/state/save.hpp"

namespace qv_netplay {
namespace {

constexpr qv_base::Log log{"qv_netplay::player"};

}  // namespace

Player::Player(const qv_net::ClientSettings& settings, const RuleSet& rules, Time now, Workers* workers)
    : link(settings, now), rules_(rules), workers_(workers) {}

int Player::frame(Time now, const sim::Command& command, const std::function<void()>& on_tick) {
    link.command = command;
    link.report.watched = watched;
    if (replica_) link.report.view_delay = replica_->view_delay();
    link.poll(now);
    const int taken = link.stamped;

    build();
    play(on_tick);
    for (auto& event : std::exchange(link.events, {})) hear(event, now);
    if (replica_ && replica_->end(*host_) && on_tick) on_tick();
    return taken;
}

void Player::hear(qv_net::ClientEvent& event, Time) {
    if (auto* news = std::get_if<qv_net::News>(&event)) return take(std::move(*news));
    if (auto* state = std::get_if<qv_net::Snapshot>(&event)) return take(std::move(*state));
    if (auto* saved = std::get_if<qv_net::SavedState>(&event)) {
        saved_ = std::move(*saved);
        return build();
    }
    if (const auto* start = std::get_if<qv_net::MatchStart>(&event)) begin(*start);
    if (std::holds_alternative<qv_net::Resumed>(event)) awaits_state_ = true;
    events.push_back(std::move(event));
}

// --- The match is built as on the server ---

void Player::begin(const qv_net::MatchStart& start) {
    if (host_) last_ = host_->sim.results ? std::move(host_) : std::nullopt;
    leave_match();
    qv_base::Fnv1a hash;
    hash.bytes(start.spec);
    auto spec = qv_match::MatchSpec::from_bytes(start.spec);
    refused = !spec ? spec.error().text : hash.value != start.spec_hash ? "the spec is damaged" : "";
    // The client would take the menu's backdrop for one, and the player couldn't leave it.
    if (spec && !(is_known(spec->mode) && traits_of(spec->mode).multiplayer)) refused = "not a mode for friends";
    if (!refused.empty()) return;
    start_ = start;
    spec_ = std::move(*spec);
    build_ = MatchBuild(spec_, rules_, name_seed(start.start_time, spec_.seed), workers_);
    build();
}

void Player::build() {
    if (!host_ && build_.ready()) {
        auto built = build_.take();
        if (!built) {
            refused = built.error();
            return;
        }
        host_ = std::move(*built);
        last_.reset();
        host_->name_seats(name_seed(start_->start_time, spec_.seed), start_->names);
        replica_.emplace(*host_, start_->seat, start_->state_interval);
        if (!awaits_state_)
            for (const auto& update : std::exchange(held_back_, {})) take(update);
    }
    if (host_ && saved_) restore_match(*std::exchange(saved_, std::nullopt));
}

// Replaces the old copy with the current match from the server. If that can't be read, play goes on with the old one.
void Player::restore_match(const qv_net::SavedState& state) {
    awaits_state_ = false;
    auto saved = qv_sim::state::read_match(state.bytes);
    if (saved && qv_sim::state::restore(host_->sim, std::move(*saved))) {
        log.info("net: the battle is built anew from the server's state of tick {}", state.number);
        replica_.emplace(*host_, start_->seat, start_->state_interval);
        std::erase_if(held_back_, [&](const ServerUpdate& update) {
            const auto* state_of_tick = std::get_if<qv_net::Snapshot>(&update);
            return state_of_tick && state_of_tick->tick <= state.number;
        });
    } else {
        log.warning("net: the server's state of the battle is of no use: going on as it was");
    }
    for (const auto& update : std::exchange(held_back_, {})) take(update);
}

void Player::leave_match() {
    start_.reset();
    build_ = {};
    host_.reset();
    replica_.reset();
    saved_.reset();
    awaits_state_ = false;
    held_back_.clear();
}

// --- … and played ---

bool Player::is_frozen() const { return host_ && freeze_tick && host_->sim.tick >= *freeze_tick; }

void Player::take(const ServerUpdate& update) {
    if (!start_ || is_frozen()) return;
    constexpr std::size_t most_held_back = 10'000;
    if ((!host_ || awaits_state_) && held_back_.size() < most_held_back) return held_back_.push_back(update);
    if (!host_) return;
    if (const auto* state = std::get_if<qv_net::Snapshot>(&update)) return replica_->take(*host_, *state);
    const auto news = read_news(std::get<qv_net::News>(update).bytes, qv_sim::state::limits_of(host_->sim));
    if (!news) return void(++replica_->counters.refused);
    // The state that the copy began with includes all earlier news, except who played which seat.
    if (news->tick > replica_->start_tick() || std::holds_alternative<SeatNews>(news->what))
        replica_->take(*host_, *news);
}

int Player::play(const std::function<void()>& on_tick) {
    constexpr int most_ticks = 60;  // per frame; the rest follows in the next ones
    if (!replica_ || !link.match() || awaits_state_) return 0;
    const auto& timeline = *link.match();
    int ticks = 0;
    for (; ticks < most_ticks && host_->sim.tick < timeline.stamped() && !host_->sim.results && !is_frozen(); ++ticks) {
        const auto* command = timeline.command(host_->sim.tick);
        replica_->predict(*host_, command ? qv_net::sanitized(*command) : sim::Command{});
        if (on_tick) on_tick();
    }
    return ticks;
}

}  // namespace qv_netplay
