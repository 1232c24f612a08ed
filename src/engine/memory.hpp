#pragma once

namespace engine {

// Makes the allocator keep freed memory for the next frame: returning pages to the system and requesting them again
// costs more than drawing a frame in software. Call it before the first thread is started.
void keep_memory();

}  // namespace engine
