#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/sim/line.hpp"

namespace qv_sim::sim {

// clang-format off
QV_NAMES(AudienceKind, "everyone", "fighter", "out_of_play", "out_of_play_for", "in_the_dark", "set")
QV_RECORD(Audience, kind, fighter, ticks, set)
QV_NAMES(LiveKind, "time_left", "time_run", "alive", "fighters", "own_kills", "most_kills", "own_return", "name")
QV_RECORD(LiveNumber, kind, who, value)
QV_NAMES(LineSlot, "banner", "standing", "phase", "darkness", "own_return", "end", "mode", "alert", "lesson")
QV_NAMES(LineStyle, "plain", "warning", "turning", "sudden_death")
QV_RECORD(Line, slot, style, number_count, text_length, characters, numbers, from, until, audience)
// clang-format on

}  // namespace qv_sim::sim
