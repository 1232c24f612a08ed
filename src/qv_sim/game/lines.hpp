#pragma once

#include <initializer_list>
#include <optional>
#include <string_view>
#include <vector>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/line.hpp"

namespace qv_sim::game {

struct LineOrder {
    LineSlot slot{};
    LineStyle style{};
    std::string_view text = {};  // with a "{}" for each number
    std::initializer_list<LiveNumber> numbers = {};
    std::optional<Tick> from = {};  // else now
    Tick until = qv_base::never;
    Audience audience = {};
};
void say(Sim& sim, const LineOrder& order);
void withdraw(Sim& sim, LineSlot slot, std::optional<Audience> audience);  // none: every audience

// The lines that a fighter reads now, one a slot at most. A viewer without a fighter reads those for everyone.
std::vector<const Line*> lines_for(const Sim& sim, std::optional<FighterId> fighter);

}  // namespace qv_sim::game
