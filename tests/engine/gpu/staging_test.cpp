#include "engine/gpu/staging.hpp"

#include <algorithm>
#include <gtest/gtest.h>

namespace engine::gpu {
namespace {

struct Plain : BufferObject {
    std::vector<std::byte> bytes;
};

TEST(Staging, KeepsWhatItsLastFrameNeeded) {
    std::vector<std::weak_ptr<Plain>> made;
    Staging staging([&](std::size_t size) {
        auto buffer = std::make_shared<Plain>();
        buffer->size = size;
        buffer->bytes.resize(size);
        made.push_back(buffer);
        return Mapped{buffer, buffer->bytes.data()};
    });
    const auto play = [&](int meshes) {
        const std::vector<std::byte> mesh(Staging::chunk_size / 2);
        for (int i = 0; i < meshes; ++i) staging.put(mesh);
        staging.start_again();
        return std::ranges::count_if(made, [](const auto& buffer) { return !buffer.expired(); });
    };
    EXPECT_EQ(play(2), 2);
    EXPECT_EQ(play(2), 2);
    EXPECT_EQ(made.size(), 2u) << "frames of the same size allocate nothing new";
    EXPECT_EQ(play(9), 9) << "a match is loaded";
    EXPECT_EQ(play(1), 1);
}

}  // namespace
}  // namespace engine::gpu
