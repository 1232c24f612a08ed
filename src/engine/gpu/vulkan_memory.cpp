#include "engine/gpu/vulkan_memory.hpp"

#include <algorithm>

#include "engine/gpu/vulkan_core.hpp"

namespace engine::gpu {

namespace {

constexpr VkDeviceSize block_size = VkDeviceSize{64} << 20;

constexpr VkDeviceSize aligned(VkDeviceSize offset, VkDeviceSize alignment) {
    return (offset + alignment - 1) / alignment * alignment;
}

// The offset for the piece in the first gap that is large enough.
std::optional<VkDeviceSize> fits(const VulkanMemory::Block& block, VkDeviceSize size, VkDeviceSize alignment) {
    for (const auto& [offset, length] : block.free)
        if (aligned(offset, alignment) + size <= offset + length) return aligned(offset, alignment);
    return std::nullopt;
}

void cut(VulkanMemory::Block& block, VkDeviceSize start, VkDeviceSize size) {
    auto gap = std::prev(block.free.upper_bound(start));
    const VkDeviceSize gap_start = gap->first, gap_end = gap->first + gap->second;
    block.free.erase(gap);
    if (start > gap_start) block.free[gap_start] = start - gap_start;
    if (start + size < gap_end) block.free[start + size] = gap_end - start - size;
}

}  // namespace

VulkanMemory::VulkanMemory(VkPhysicalDevice card, VkDevice device) : device_(device) {
    vkGetPhysicalDeviceMemoryProperties(card, &properties_);
}

VulkanMemory::~VulkanMemory() {
    for (const auto& block : blocks_) vkFreeMemory(device_, block->memory, nullptr);
}

VulkanMemory::Block* VulkanMemory::new_block(VkDeviceSize size, std::uint32_t type, bool for_image) {
    auto block = std::make_unique<Block>();
    block->size = std::max(size, block_size);
    block->type = type;
    block->for_images = for_image;
    block->free[0] = block->size;
    const VkMemoryAllocateInfo info{
        .sType = VK_STRUCTURE_TYPE_MEMORY_ALLOCATE_INFO, .allocationSize = block->size, .memoryTypeIndex = type};
    if (vkAllocateMemory(device_, &info, nullptr, &block->memory) != VK_SUCCESS) return nullptr;
    if (!for_image && (properties_.memoryTypes[type].propertyFlags & VK_MEMORY_PROPERTY_HOST_VISIBLE_BIT)) {
        void* mapped = nullptr;
        check(vkMapMemory(device_, block->memory, 0, VK_WHOLE_SIZE, 0, &mapped), "reach the graphics card's memory");
        block->mapped = static_cast<std::byte*>(mapped);
    }
    return blocks_.emplace_back(std::move(block)).get();
}

std::optional<VulkanMemory::Piece> VulkanMemory::take_from(std::uint32_t type, const VkMemoryRequirements& needs,
                                                           bool for_image) {
    for (const auto& block : blocks_) {
        if (block->type != type || block->for_images != for_image) continue;
        const auto start = fits(*block, needs.size, needs.alignment);
        if (!start) continue;
        cut(*block, *start, needs.size);
        return Piece{block.get(), *start, needs.size};
    }
    Block* block = new_block(needs.size, type, for_image);
    if (!block) return std::nullopt;
    cut(*block, 0, needs.size);
    return Piece{block, 0, needs.size};
}

VulkanMemory::Piece VulkanMemory::take(const VkMemoryRequirements& needs, VkMemoryPropertyFlags wanted,
                                       bool for_image) {
    // If the fast memory is full, a slower kind will do.
    constexpr VkMemoryPropertyFlags fast = VK_MEMORY_PROPERTY_DEVICE_LOCAL_BIT | VK_MEMORY_PROPERTY_HOST_CACHED_BIT;
    for (const VkMemoryPropertyFlags flags : {wanted, wanted & ~fast})
        for (std::uint32_t type = 0; type < properties_.memoryTypeCount; ++type) {
            const bool suits = (properties_.memoryTypes[type].propertyFlags & flags) == flags;
            if (!suits || !(needs.memoryTypeBits >> type & 1)) continue;
            if (const auto piece = take_from(type, needs, for_image)) return *piece;
        }
    throw DeviceLost("The graphics card has no memory left for the game. Other programs may hold it: close some.");
}

void VulkanMemory::give_back(const Piece& piece) {
    auto& free = piece.block->free;
    auto gap = free.emplace(piece.offset, piece.size).first;
    if (auto next = std::next(gap); next != free.end() && gap->first + gap->second == next->first) {
        gap->second += next->second;
        free.erase(next);
    }
    if (gap != free.begin()) {
        auto before = std::prev(gap);
        if (before->first + before->second == gap->first) {
            before->second += gap->second;
            free.erase(gap);
            gap = before;
        }
    }
    // Frees empty blocks, except the last of each kind, which every change of scene would allocate again.
    if (gap->second != piece.block->size) return;
    const auto same_kind = [&](const auto& b) {
        return b->type == piece.block->type && b->for_images == piece.block->for_images;
    };
    if (piece.block->size == block_size && std::ranges::count_if(blocks_, same_kind) == 1) return;
    vkFreeMemory(device_, piece.block->memory, nullptr);
    std::erase_if(blocks_, [&](const auto& b) { return b.get() == piece.block; });
}

}  // namespace engine::gpu
