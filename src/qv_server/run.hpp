#pragma once

#include "qv_server/cli.hpp"

namespace qv_server {

inline constexpr int ended = 0, failed = 1,
                     replaced = 75;  // exit statuses; the last one asks the service manager for a restart

int run(const RunArgs& args);

// "quarvel-server 0.8.43: протокол 44, …"
std::string version_line(const qv_match::RuleSet& rules, bool short_match);
std::string state_line(std::uint8_t state_interval);  // how often players are sent a state

}  // namespace qv_server
