#include "engine/memory.hpp"

#include <malloc.h>

namespace engine {

void keep_memory() {
    constexpr int megabyte = 1 << 20;
    // Set both or neither: each alone switches off the automatic adjustment of the other.
    mallopt(M_TRIM_THRESHOLD, 256 * megabyte);
    mallopt(M_MMAP_THRESHOLD, 32 * megabyte);
    // Each match starts new threads, and the memory that they free would stay in arenas of their own.
    mallopt(M_ARENA_MAX, 2);
}

}  // namespace engine
