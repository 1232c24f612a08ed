#pragma once

namespace engine {

// Lets the allocator keep what a frame has let go, for the next one takes it again: giving pages back to the system and
// asking for them anew costs more than drawing a frame on a software card. Before the first thread is started.
void keep_memory();

}  // namespace engine
