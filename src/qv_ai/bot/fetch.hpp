#pragma once

#include "qv_ai/bot/brain.hpp"

namespace qv_ai::bot {

// Whoever asks many brains in turn names the next one while the last still thinks. Its memory is there when it is
// needed: with many matches on one core, waiting for it would take as long as the thinking.
void fetch_ahead(const Brain* next);

}  // namespace qv_ai::bot
