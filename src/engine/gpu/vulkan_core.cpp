#define VOLK_IMPLEMENTATION
#include "engine/gpu/vulkan_core.hpp"

#include <fmt/core.h>

#include "qv_base/table.hpp"

namespace engine::gpu {

void check(VkResult result, std::string_view what) {
    if (result >= 0) return;
    if (result == VK_ERROR_DEVICE_LOST) throw DeviceLost("The graphics card stopped answering.");
    if (result == VK_ERROR_OUT_OF_DEVICE_MEMORY || result == VK_ERROR_OUT_OF_HOST_MEMORY)
        throw DeviceLost(fmt::format("The graphics card could not {}: it has no memory left.", what));
    throw DeviceLost(fmt::format("The graphics card could not {} (error {}).", what, static_cast<int>(result)));
}

void VulkanCore::retire(std::function<void()> end) { retired_.push_back({recording, std::move(end)}); }

void VulkanCore::frame_done(std::uint64_t number) {
    while (!retired_.empty() && retired_.front().frame <= number) {
        // Destroying one thing may retire what it held.
        const auto end = std::move(retired_.front().end);
        retired_.pop_front();
        end();
    }
}

VulkanCore::~VulkanCore() {
    if (device) vkDeviceWaitIdle(device);
    frame_done(recording);
    memory.reset();
    if (device) {
        for (auto pool : pools) vkDestroyDescriptorPool(device, pool, nullptr);
        vkDestroyPipelineCache(device, pipeline_cache, nullptr);
        vkDestroyPipelineLayout(device, pipeline_layout, nullptr);
        for (auto layout : group_layouts) vkDestroyDescriptorSetLayout(device, layout, nullptr);
        vkDestroyDevice(device, nullptr);
    }
    if (messenger) vkDestroyDebugUtilsMessengerEXT(instance, messenger, nullptr);
    if (instance) vkDestroyInstance(instance, nullptr);
}

VkFormat vulkan_format(Format format) {
    constexpr qv_base::Table<Format, VkFormat> formats{
        {VK_FORMAT_UNDEFINED, VK_FORMAT_R8_UNORM, VK_FORMAT_R8G8B8A8_UNORM, VK_FORMAT_R8G8B8A8_SRGB,
         VK_FORMAT_B10G11R11_UFLOAT_PACK32, VK_FORMAT_R16G16B16A16_SFLOAT, VK_FORMAT_D32_SFLOAT}};
    return formats[format];
}

}  // namespace engine::gpu
