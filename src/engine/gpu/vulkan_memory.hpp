#pragma once

#include <cstddef>
#include <map>
#include <memory>
#include <optional>
#include <vector>
#include <volk.h>

namespace engine::gpu {

// Drivers allow only a few thousand allocations, so many buffers and textures share a block.
class VulkanMemory {
  public:
    struct Block {
        VkDeviceMemory memory = VK_NULL_HANDLE;
        VkDeviceSize size = 0;
        std::uint32_t type = 0;
        bool for_images = false;
        std::byte* mapped = nullptr;
        std::map<VkDeviceSize, VkDeviceSize> free;  // offset and size; neighbours are merged
    };
    struct Piece {
        Block* block = nullptr;
        VkDeviceSize offset = 0, size = 0;

        std::byte* mapped() const { return block->mapped ? block->mapped + offset : nullptr; }
    };

    VulkanMemory(VkPhysicalDevice card, VkDevice device);
    ~VulkanMemory();
    VulkanMemory(const VulkanMemory&) = delete;
    VulkanMemory& operator=(const VulkanMemory&) = delete;

    Piece take(const VkMemoryRequirements& needs, VkMemoryPropertyFlags wanted, bool for_image);
    void give_back(const Piece& piece);

  private:
    // None if the card has no memory left.
    std::optional<Piece> take_from(std::uint32_t type, const VkMemoryRequirements& needs, bool for_image);
    Block* new_block(VkDeviceSize size, std::uint32_t type, bool for_image);

    VkDevice device_;
    VkPhysicalDeviceMemoryProperties properties_{};
    std::vector<std::unique_ptr<Block>> blocks_;
};

}  // namespace engine::gpu
