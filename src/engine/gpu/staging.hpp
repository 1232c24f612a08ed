#pragma once

#include <algorithm>
#include <cstring>
#include <functional>
#include <memory>
#include <vector>

#include "engine/gpu/gpu.hpp"

namespace engine::gpu {

// A buffer that the processor writes and the card reads.
struct Mapped {
    Buffer buffer{};
    std::byte* bytes = nullptr;
};

// The data that one frame passes to the card. Its buffers are reused once the card has finished that frame.
class Staging {
  public:
    static constexpr std::size_t chunk_size = std::size_t{4} << 20, alignment = 256;
    // Shaders declare uniform blocks in their largest size, so the buffer goes on that far behind every range.
    static constexpr std::size_t largest_block = 65536;

    Staging() = default;
    explicit Staging(std::function<Mapped(std::size_t)> make) : make_(std::move(make)) {}

    BufferRange put(std::span<const std::byte> bytes) {
        const std::size_t needed = (bytes.size() + alignment - 1) / alignment * alignment;
        while (chunk_ < chunks_.size() && at_ + needed + largest_block > chunks_[chunk_].buffer->size) {
            ++chunk_;
            at_ = 0;
        }
        if (chunk_ == chunks_.size()) chunks_.push_back(make_(std::max(needed + largest_block, chunk_size)));
        const Mapped& chunk = chunks_[chunk_];
        if (!bytes.empty()) std::memcpy(chunk.bytes + at_, bytes.data(), bytes.size());
        const BufferRange range{chunk.buffer.get(), at_, bytes.size()};
        at_ += needed;
        return range;
    }

    // Call it only when the card has finished with everything that was put. Frees buffers for single large items, and
    // those that this frame didn't use, or one frame of heavy loading would hold them for good.
    void start_again() {
        chunks_.resize(std::min(chunks_.size(), chunk_ + 1));
        std::erase_if(chunks_, [](const Mapped& chunk) { return chunk.buffer->size > chunk_size; });
        chunk_ = at_ = 0;
    }
    void clear() {
        chunks_.clear();
        chunk_ = at_ = 0;
    }

  private:
    std::function<Mapped(std::size_t)> make_;
    std::vector<Mapped> chunks_{};
    std::size_t chunk_ = 0, at_ = 0;
};

}  // namespace engine::gpu
