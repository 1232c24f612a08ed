#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string_view>
#include <volk.h>

#include "engine/gpu/gpu.hpp"
#include "engine/gpu/vulkan_memory.hpp"

// Vulkan's structs are meant to be filled in partly.
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"

namespace engine::gpu {

// Throws DeviceLost, "The graphics card could not <what>", if `result` is an error.
void check(VkResult result, std::string_view what);

// What every object of the backend needs to be destroyed. They share it, so it outlives them all.
struct VulkanCore {
    VkInstance instance = VK_NULL_HANDLE;
    VkDebugUtilsMessengerEXT messenger = VK_NULL_HANDLE;
    VkPhysicalDevice physical = VK_NULL_HANDLE;
    VkDevice device = VK_NULL_HANDLE;
    std::uint32_t family = 0;
    VkQueue queue = VK_NULL_HANDLE;
    bool non_seamless_cubes = false;  // samples cube maps without blending across the edges of faces
    bool reads_by_twins = false;      // see VulkanTexture::twin
    VkDescriptorSetLayout group_layouts[2] = {};
    VkPipelineLayout pipeline_layout = VK_NULL_HANDLE;
    VkPipelineCache pipeline_cache = VK_NULL_HANDLE;
    std::vector<VkDescriptorPool> pools;
    std::unique_ptr<VulkanMemory> memory;

    VulkanCore() = default;
    VulkanCore(const VulkanCore&) = delete;
    VulkanCore& operator=(const VulkanCore&) = delete;
    ~VulkanCore();

    // Calls `end` once the card has finished the frame that is being recorded.
    void retire(std::function<void()> end);
    void frame_done(std::uint64_t number);

    std::uint64_t recording = 1;  // the number of the frame that is being recorded

  private:
    struct Retired {
        std::uint64_t frame;
        std::function<void()> end;
    };
    std::deque<Retired> retired_;
};
using VulkanCoreRef = std::shared_ptr<VulkanCore>;

VkFormat vulkan_format(Format format);

}  // namespace engine::gpu
