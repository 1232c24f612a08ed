#pragma once

#include <cstdint>
#include <unistd.h>

// The first of eight ports for a game that one test hosts: it tries them in turn. They are below the system's ephemeral
// ports.
inline std::uint16_t own_ports() { return static_cast<std::uint16_t>(10'000 + ::getpid() % 2'500 * 8); }
