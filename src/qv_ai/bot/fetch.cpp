#include "qv_ai/bot/fetch.hpp"

#include "qv_ai/bot/mind.hpp"

namespace qv_ai::bot {

void prefetch_brain(const Brain* next) {
    constexpr std::size_t line = 64;
    const auto* from = reinterpret_cast<const char*>(next);
    if (next)
        for (std::size_t at = 0; at < sizeof(Mind) + line; at += line) __builtin_prefetch(from + at, 0, 2);
}

}  // namespace qv_ai::bot
