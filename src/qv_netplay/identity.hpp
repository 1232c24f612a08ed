#pragma once

#include "qv_match/rules.hpp"
#include "qv_net/messages.hpp"

namespace qv_netplay {

// What this program is to others: only those of the same version play with it, if they play and speak as it does. It
// finds out by playing, once: that takes some tenths of a second.
qv_net::Identity identity_of(const qv_match::RuleSet& rules);

}  // namespace qv_netplay
