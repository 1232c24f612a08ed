#pragma once

#include "qv_ai/bot/brain.hpp"

namespace qv_ai::bot {

// Prefetches the next brain into the cache while another one thinks. With many matches on one core, the cache misses
// would otherwise take as long as the thinking.
void prefetch_brain(const Brain* next);

}  // namespace qv_ai::bot
