#pragma once

#include <cstdint>
#include <string_view>

#include "qv_base/bytes.hpp"
#include "qv_sim/sim/command.hpp"

// The encoding of a player's commands for the server. Only what changed since the previous command is sent, so a tick
// without a change takes one byte. Nothing is lost: the server gets exactly the command that the client stamped.
namespace qv_net {

using qv_base::Bytes;
using qv_sim::sim::Command;

void write_command(Bytes& out, const Command& previous, const Command& command);

// Turns the previous command into the next one. Returns what is wrong with the bytes, or an empty text; whether they
// are valid doesn't depend on the previous command.
std::string_view read_command(qv_base::ByteReader& reader, Command& command);

// The command as the match accepts it: values that no client of ours sends are reset.
Command sanitized(Command command);

// Rounds a wish to a value that has a short code.
qv_sim::sim::Vec2 snap_to_grid(qv_sim::sim::Vec2 wish);

// What lasts as long as keys are held. Everything else is a single press, which must not be repeated.
Command held(const Command& command);

}  // namespace qv_net
