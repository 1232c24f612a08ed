#pragma once

#include "qv_server/cli.hpp"

namespace qv_server {

// Runs more and more matches in real time, without a network, and reports from how many on a server falls behind.
int bench(const BenchArgs& args);

}  // namespace qv_server
