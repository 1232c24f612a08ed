#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::sim {
struct Item;
}

// How a client's copy of a match is corrected between its steps. Each answers false, and changes nothing, when what
// came does not fit the match.
namespace qv_sim::state {

bool apply_event(Sim& sim, const Event& event,
                 Tick tick);  // those that change the match: deaths, returns, scores, …

bool put_item(Sim& sim, const Item& item);
bool put_grenade(Sim& sim, const Grenade& grenade);
bool put_bullet(Sim& sim, const Bullet& bullet);
bool set_results(Sim& sim, const Results& results);

}  // namespace qv_sim::state
