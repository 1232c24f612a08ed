#pragma once

#include "qv_match/rules.hpp"
#include "qv_net/messages.hpp"

namespace qv_netplay {

// What this program is to others: only those of the same version and rules play with it.
qv_net::Identity identity_of(const qv_match::RuleSet& rules);

}  // namespace qv_netplay
