#pragma once

#include "qv_server/cli.hpp"

namespace qv_server {

// Plays more and more matches at their real pace, without a network, and says from how many on a server falls behind.
int bench(const BenchArgs& args);

}  // namespace qv_server
