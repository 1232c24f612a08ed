#pragma once

#include "qv_match/rules.hpp"
#include "qv_net/messages.hpp"

namespace qv_netplay {

// Identifies this program to others. Programs can play together if their version, rules, simulation and protocol agree.
// The first call plays two short battles to find out, which takes some tenths of a second.
qv_net::Identity identity_of(const qv_match::RuleSet& rules);

}  // namespace qv_netplay
