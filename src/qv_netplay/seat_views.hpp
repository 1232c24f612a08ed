#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "qv_net/messages.hpp"
#include "qv_netplay/scopes.hpp"
#include "qv_sim/game/view.hpp"
#include "qv_sim/state/world_parts.hpp"

namespace qv_netplay {

using qv_base::Bytes;
using qv_base::Tick;
using qv_match::SeatNumber;

// All views of one tick, computed when the first seat needs them.
struct Views {
    const sim::Sim& sim;
    std::optional<qv_sim::game::View> shared = {};

    qv_sim::game::View& get() {
        if (!shared) shared = qv_sim::game::make_view(sim);
        return *shared;
    }
};

// What one player is shown: whose eyes it looks through, and which fighters' positions it knows.
class SeatView {
  public:
    SeatView(SeatNumber seat, std::uint32_t turn) : number(seat), turn_(turn) {}

    struct Rules {
        Tick tick = 0;
        Tick interval = 1;  // between states
        bool hides = true;  // false: everybody is shown everything
    };
    void look(const Rules& rules, Views& views, qv_net::Report report);
    // The player starts over with a new copy of the match, so nothing sent before counts any more.
    void forget();

    bool sees(sim::FighterId other) const { return other == fighter || seen.has(other) || seen_before_.has(other); }
    bool sees_point(const sim::Sim& sim, sim::Vec3 point) const;
    bool sees_way(const sim::Sim& sim, const std::vector<Segment>& way) const;
    const qv_sim::game::FighterView* view() const { return view_ ? &*view_ : nullptr; }  // none sees everything

    SeatNumber number = 0;
    sim::FighterId fighter = 0;
    bool active = true;              // there is a player to send to
    bool needs_match = false;        // … who doesn't have the match yet
    std::optional<Tick> away_since;  // a bot plays the seat
    sim::FighterId watched = sim::no_fighter;
    sim::FighterSet seen;                                      // whose positions the player knows, except its own
    sim::FighterSet described;                                 // whom this state describes
    std::array<Bytes, qv_sim::state::world_part_count> parts;  // as last sent

  private:
    bool is_fresh(const Rules& rules, const sim::Fighter& through) const;

    std::uint32_t turn_ = 0;  // seats renew their views one after another
    std::optional<qv_sim::game::FighterView> view_;
    Tick viewed_at_ = 0;
    bool eyes_in_play_ = false;
    std::vector<std::optional<Tick>> last_seen_;       // by fighter
    std::vector<std::optional<Tick>> fallen_sent_at_;  // likewise
    sim::FighterSet seen_before_;
};

}  // namespace qv_netplay
