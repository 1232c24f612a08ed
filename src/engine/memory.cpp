#include "engine/memory.hpp"

#include <malloc.h>

namespace engine {

void keep_memory() {
    constexpr int megabyte = 1 << 20;
    // Either alone makes it worse: it switches off the rule that adapts the other.
    mallopt(M_TRIM_THRESHOLD, 256 * megabyte);
    mallopt(M_MMAP_THRESHOLD, 32 * megabyte);
    // Threads come and go with each match, and what they let go would stay in a heap of their own.
    mallopt(M_ARENA_MAX, 2);
}

}  // namespace engine
