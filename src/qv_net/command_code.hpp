#pragma once

#include <cstdint>
#include <string_view>

#include "qv_base/bytes.hpp"
#include "qv_sim/sim/command.hpp"

// A player's commands on their way to the server. Each is told as what changed since the one before it, so that a tick
// without a change is one byte; the server gets every bit of the command that the client stamped.
namespace qv_net {

using qv_base::Bytes;
using qv_sim::sim::Command;

void write_command(Bytes& out, const Command& previous, const Command& command);

// Makes of the command before it the next one. Gives what is wrong with the bytes, or an empty text; whether they are
// sound doesn't depend on the command before.
std::string_view read_command(qv_base::ByteReader& reader, Command& command);

// As the match will take it: what no client of ours sends becomes nothing.
Command corrected(Command command);

// A wish as it arrives at the server, so that the player's own copy of the match moves alike.
qv_sim::sim::Vec2 on_grid(qv_sim::sim::Vec2 wish);

// What lasts as long as keys are held. Everything else is one press, which must not be repeated.
Command held(const Command& command);

}  // namespace qv_net
