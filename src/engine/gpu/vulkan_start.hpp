#pragma once

#include <expected>
#include <string>

#include "engine/gpu/vulkan_core.hpp"

namespace engine::gpu {

struct VulkanStart {
    VulkanCoreRef core;
    VkSurfaceKHR surface = VK_NULL_HANDLE;  // of the window; none if a MemoryWindow fills it
    Card card;
    float largest_anisotropy = 1;
};

// Chooses a card and starts it. The error is a text for the player.
std::expected<VulkanStart, std::string> start_vulkan(const DeviceOptions& wish);

}  // namespace engine::gpu
