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
constexpr Audience only(FighterId fighter) { return {.kind = AudienceKind::fighter, .fighter = fighter}; }
Audience everyone_but(const Sim& sim, FighterId fighter);

// For rules that only the authority runs: clients learn of these lines by events.
void say(Sim& sim, const LineOrder& order);
void withdraw(Sim& sim, LineSlot slot, std::optional<Audience> audience);  // none: every audience

// For lines that a client's copy of the match shows by itself, and for those that it received.
void show_line(Sim& sim, const LineOrder& order);
void show_line(Sim& sim, const Line& line);
void show_text_line(Sim& sim, LineSlot slot, std::string_view text);  // from a document; truncated if too long
void remove_line(Sim& sim, LineSlot slot, std::optional<Audience> audience);

// The lines that a fighter reads now, at most one per slot. A viewer without a fighter reads those for everyone.
std::vector<const Line*> lines_for(const Sim& sim, std::optional<FighterId> fighter);

}  // namespace qv_sim::game
