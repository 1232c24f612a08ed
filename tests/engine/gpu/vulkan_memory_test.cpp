#include "engine/gpu/vulkan_memory.hpp"

#include <gtest/gtest.h>
#include <utility>

#include "engine/gpu/gpu.hpp"

namespace engine::gpu {
namespace {

constexpr VkMemoryPropertyFlags fast = VK_MEMORY_PROPERTY_DEVICE_LOCAL_BIT,
                                reachable = VK_MEMORY_PROPERTY_HOST_VISIBLE_BIT | VK_MEMORY_PROPERTY_HOST_COHERENT_BIT;

// A card with one block of fast memory, and `slow_blocks` of the computer's.
struct SmallCard {
    static inline int fast_blocks, slow_blocks;

    SmallCard(int slow) {
        fast_blocks = 1;
        slow_blocks = slow;
        vkGetPhysicalDeviceMemoryProperties = [](VkPhysicalDevice, VkPhysicalDeviceMemoryProperties* told) {
            *told = {};
            told->memoryTypeCount = 2;
            told->memoryTypes[0].propertyFlags = fast;
            told->memoryTypes[1].propertyFlags = reachable;
        };
        vkAllocateMemory = [](VkDevice, const VkMemoryAllocateInfo* wish, const VkAllocationCallbacks*,
                              VkDeviceMemory*) {
            int& left = wish->memoryTypeIndex == 0 ? fast_blocks : slow_blocks;
            return left-- > 0 ? VK_SUCCESS : VK_ERROR_OUT_OF_DEVICE_MEMORY;
        };
        vkMapMemory = [](VkDevice, VkDeviceMemory, VkDeviceSize, VkDeviceSize, VkMemoryMapFlags, void**) {
            return VK_SUCCESS;
        };
        vkFreeMemory = [](VkDevice, VkDeviceMemory, const VkAllocationCallbacks*) {};
    }
    ~SmallCard() {
        vkGetPhysicalDeviceMemoryProperties = properties_;
        vkAllocateMemory = allocate_;
        vkMapMemory = map_;
        vkFreeMemory = free_;
    }
    SmallCard(const SmallCard&) = delete;
    SmallCard& operator=(const SmallCard&) = delete;

  private:
    PFN_vkGetPhysicalDeviceMemoryProperties properties_ = vkGetPhysicalDeviceMemoryProperties;
    PFN_vkAllocateMemory allocate_ = vkAllocateMemory;
    PFN_vkMapMemory map_ = vkMapMemory;
    PFN_vkFreeMemory free_ = vkFreeMemory;
};

TEST(VulkanMemory, SlowerKindsTakeWhatTheFastOneCannotHold) {
    const SmallCard card(1);
    VulkanMemory memory({}, {});
    const VkMemoryRequirements most{.size = 50 << 20, .alignment = 256, .memoryTypeBits = 3};
    EXPECT_EQ(memory.take(most, fast, true).block->type, 0u);
    EXPECT_EQ(memory.take(most, fast, true).block->type, 1u);
    const VkMemoryRequirements little{.size = 1 << 20, .alignment = 256, .memoryTypeBits = 3};
    EXPECT_EQ(memory.take(little, fast, true).block->type, 0u) << "what still fits stays fast";
    EXPECT_THROW(memory.take(most, fast, true), DeviceLost);
    EXPECT_THROW(memory.take(most, reachable, false), DeviceLost) << "the CPU must be able to reach it";
}

}  // namespace
}  // namespace engine::gpu
