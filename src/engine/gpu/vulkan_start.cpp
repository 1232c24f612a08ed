#include "engine/gpu/vulkan_start.hpp"

#include <SDL_vulkan.h>
#include <algorithm>
#include <fmt/core.h>
#include <utility>

#include "engine/gpu/backends.hpp"
#include "engine/gpu/vulkan_objects.hpp"
#include "qv_base/log.hpp"

namespace engine::gpu {

namespace {

constexpr qv_base::Log log{"engine::gpu"};

VKAPI_ATTR VkBool32 VKAPI_CALL report_validation_error(VkDebugUtilsMessageSeverityFlagBitsEXT,
                                                       VkDebugUtilsMessageTypeFlagsEXT,
                                                       const VkDebugUtilsMessengerCallbackDataEXT* data, void*) {
    // Passes that only write depth share their shaders with others. Newer checks report that their colour goes nowhere.
    const std::string_view kind = data->pMessageIdName ? data->pMessageIdName : "";
    if (kind.starts_with("Undefined-Value-ShaderOutputNotConsumed")) return VK_FALSE;
    count_validation_error();
    log.error("gfx: {}", data->pMessage);
    return VK_FALSE;
}

const VkDebugUtilsMessengerCreateInfoEXT debug_messenger_info{
    .sType = VK_STRUCTURE_TYPE_DEBUG_UTILS_MESSENGER_CREATE_INFO_EXT,
    .messageSeverity = VK_DEBUG_UTILS_MESSAGE_SEVERITY_WARNING_BIT_EXT | VK_DEBUG_UTILS_MESSAGE_SEVERITY_ERROR_BIT_EXT,
    .messageType = VK_DEBUG_UTILS_MESSAGE_TYPE_VALIDATION_BIT_EXT,
    .pfnUserCallback = report_validation_error};

bool has_validation_layer() {
    std::uint32_t count = 0;
    vkEnumerateInstanceLayerProperties(&count, nullptr);
    std::vector<VkLayerProperties> layers(count);
    vkEnumerateInstanceLayerProperties(&count, layers.data());
    return std::ranges::any_of(
        layers, [](const auto& l) { return l.layerName == std::string_view("VK_LAYER_KHRONOS_validation"); });
}

std::expected<void, std::string> start_instance(VulkanCore& core, const DeviceOptions& wish) {
    if (volkInitialize() != VK_SUCCESS) return std::unexpected("Vulkan is not installed.");
    if (volkGetInstanceVersion() < VK_API_VERSION_1_3)
        return std::unexpected("The installed Vulkan is older than 1.3.");
    std::vector<const char*> extensions, layers;
    if (wish.window) {
        unsigned count = 0;
        SDL_Vulkan_GetInstanceExtensions(wish.window, &count, nullptr);
        extensions.resize(count);
        if (!SDL_Vulkan_GetInstanceExtensions(wish.window, &count, extensions.data()))
            return std::unexpected(fmt::format("Vulkan can't draw into the window: {}", SDL_GetError()));
    }
    const bool checks = wish.checks && has_validation_layer();
    if (wish.checks && !checks) log.warning("gfx: the checks of Vulkan are not installed");
    if (checks) {
        layers.push_back("VK_LAYER_KHRONOS_validation");
        extensions.push_back(VK_EXT_DEBUG_UTILS_EXTENSION_NAME);
    }
    const VkApplicationInfo app{
        .sType = VK_STRUCTURE_TYPE_APPLICATION_INFO, .pApplicationName = "Quarvel", .apiVersion = VK_API_VERSION_1_3};
    const VkInstanceCreateInfo info{.sType = VK_STRUCTURE_TYPE_INSTANCE_CREATE_INFO,
                                    .pNext = checks ? &debug_messenger_info : nullptr,
                                    .pApplicationInfo = &app,
                                    .enabledLayerCount = static_cast<std::uint32_t>(layers.size()),
                                    .ppEnabledLayerNames = layers.data(),
                                    .enabledExtensionCount = static_cast<std::uint32_t>(extensions.size()),
                                    .ppEnabledExtensionNames = extensions.data()};
    if (const VkResult result = vkCreateInstance(&info, nullptr, &core.instance);
        result == VK_ERROR_INCOMPATIBLE_DRIVER)
        return std::unexpected("No driver for Vulkan is installed.");
    else if (result != VK_SUCCESS)
        return std::unexpected(fmt::format("Vulkan does not start (error {}).", static_cast<int>(result)));
    volkLoadInstance(core.instance);
    if (checks) vkCreateDebugUtilsMessengerEXT(core.instance, &debug_messenger_info, nullptr, &core.messenger);
    return {};
}

struct Candidate {
    VkPhysicalDevice card = VK_NULL_HANDLE;
    VkPhysicalDeviceProperties properties{};
    std::uint32_t family = 0;
};

// The cards that can draw, and into the window if there is one.
std::vector<Candidate> candidates(VkInstance instance, VkSurfaceKHR surface) {
    std::uint32_t count = 0;
    vkEnumeratePhysicalDevices(instance, &count, nullptr);
    std::vector<VkPhysicalDevice> cards(count);
    vkEnumeratePhysicalDevices(instance, &count, cards.data());
    std::vector<Candidate> found;
    for (VkPhysicalDevice card : cards) {
        Candidate candidate{card};
        vkGetPhysicalDeviceProperties(card, &candidate.properties);
        if (candidate.properties.apiVersion < VK_API_VERSION_1_3) continue;
        std::uint32_t family_count = 0;
        vkGetPhysicalDeviceQueueFamilyProperties(card, &family_count, nullptr);
        std::vector<VkQueueFamilyProperties> families(family_count);
        vkGetPhysicalDeviceQueueFamilyProperties(card, &family_count, families.data());
        for (std::uint32_t i = 0; i < family_count; ++i) {
            VkBool32 shows = VK_TRUE;
            if (surface) vkGetPhysicalDeviceSurfaceSupportKHR(card, i, surface, &shows);
            if (!(families[i].queueFlags & VK_QUEUE_GRAPHICS_BIT) || !shows) continue;
            candidate.family = i;
            found.push_back(candidate);
            break;
        }
    }
    return found;
}

int rank(const Candidate& candidate, std::string_view wished) {
    const int kind = candidate.properties.deviceType == VK_PHYSICAL_DEVICE_TYPE_DISCRETE_GPU     ? 3
                     : candidate.properties.deviceType == VK_PHYSICAL_DEVICE_TYPE_INTEGRATED_GPU ? 2
                     : candidate.properties.deviceType == VK_PHYSICAL_DEVICE_TYPE_VIRTUAL_GPU    ? 1
                                                                                                 : 0;
    return kind + (name_contains(candidate.properties.deviceName, wished) ? 10 : 0);
}

bool has_extension(VkPhysicalDevice card, std::string_view name) {
    std::uint32_t count = 0;
    vkEnumerateDeviceExtensionProperties(card, nullptr, &count, nullptr);
    std::vector<VkExtensionProperties> all(count);
    vkEnumerateDeviceExtensionProperties(card, nullptr, &count, all.data());
    return std::ranges::any_of(all, [&](const VkExtensionProperties& one) { return one.extensionName == name; });
}

std::expected<void, std::string> start_device(VulkanCore& core, const Candidate& chosen, bool window) {
    core.physical = chosen.card;
    core.family = chosen.family;
    const float priority = 1;
    const VkDeviceQueueCreateInfo queue{.sType = VK_STRUCTURE_TYPE_DEVICE_QUEUE_CREATE_INFO,
                                        .queueFamilyIndex = chosen.family,
                                        .queueCount = 1,
                                        .pQueuePriorities = &priority};
    VkPhysicalDeviceFeatures able;
    vkGetPhysicalDeviceFeatures(chosen.card, &able);
    VkPhysicalDeviceVulkan13Features newer{.sType = VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_VULKAN_1_3_FEATURES,
                                           .synchronization2 = VK_TRUE,
                                           .dynamicRendering = VK_TRUE};
    const VkPhysicalDeviceFeatures features{.samplerAnisotropy = able.samplerAnisotropy};
    std::vector<const char*> extensions;
    if (window) extensions.push_back(VK_KHR_SWAPCHAIN_EXTENSION_NAME);
    // For software renderers, blending across the edges of faces is most of the cost of a sky pixel.
    VkPhysicalDeviceNonSeamlessCubeMapFeaturesEXT faces{
        .sType = VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_NON_SEAMLESS_CUBE_MAP_FEATURES_EXT, .nonSeamlessCubeMap = VK_TRUE};
    core.non_seamless_cubes = chosen.properties.deviceType == VK_PHYSICAL_DEVICE_TYPE_CPU &&
                              has_extension(chosen.card, VK_EXT_NON_SEAMLESS_CUBE_MAP_EXTENSION_NAME);
    if (core.non_seamless_cubes) {
        extensions.push_back(VK_EXT_NON_SEAMLESS_CUBE_MAP_EXTENSION_NAME);
        newer.pNext = &faces;
    }
    const VkDeviceCreateInfo info{.sType = VK_STRUCTURE_TYPE_DEVICE_CREATE_INFO,
                                  .pNext = &newer,
                                  .queueCreateInfoCount = 1,
                                  .pQueueCreateInfos = &queue,
                                  .enabledExtensionCount = static_cast<std::uint32_t>(extensions.size()),
                                  .ppEnabledExtensionNames = extensions.data(),
                                  .pEnabledFeatures = &features};
    if (const VkResult result = vkCreateDevice(chosen.card, &info, nullptr, &core.device); result != VK_SUCCESS)
        return std::unexpected(fmt::format("The graphics card {} does not start (error {}).",
                                           chosen.properties.deviceName, static_cast<int>(result)));
    volkLoadDevice(core.device);
    vkGetDeviceQueue(core.device, chosen.family, 0, &core.queue);
    core.memory = std::make_unique<VulkanMemory>(chosen.card, core.device);
    make_layouts(core);
    return {};
}

Card describe(const Candidate& chosen) {
    VkPhysicalDeviceDriverProperties driver{.sType = VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_DRIVER_PROPERTIES};
    VkPhysicalDeviceProperties2 all{.sType = VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_PROPERTIES_2, .pNext = &driver};
    vkGetPhysicalDeviceProperties2(chosen.card, &all);
    VkPhysicalDeviceMemoryProperties memory;
    vkGetPhysicalDeviceMemoryProperties(chosen.card, &memory);
    VkDeviceSize own = 0;
    for (const VkMemoryHeap& heap : std::span(memory.memoryHeaps, memory.memoryHeapCount))
        if (heap.flags & VK_MEMORY_HEAP_DEVICE_LOCAL_BIT) own = std::max(own, heap.size);
    constexpr CardKind kinds[] = {CardKind::other, CardKind::integrated, CardKind::discrete, CardKind::virtual_card,
                                  CardKind::processor};
    const auto kind = static_cast<std::size_t>(chosen.properties.deviceType);
    return {.name = chosen.properties.deviceName,
            .driver = driver.driverName,
            .driver_info = driver.driverInfo,
            .backend = Backend::vulkan,
            .kind = kind < std::size(kinds) ? kinds[kind] : CardKind::other,
            .memory = own,
            .compute = true,
            .storage_textures_per_stage = chosen.properties.limits.maxPerStageDescriptorStorageImages,
            .max_texture_2d = chosen.properties.limits.maxImageDimension2D};
}

}  // namespace

std::expected<VulkanStart, std::string> start_vulkan(const DeviceOptions& wish) {
    VulkanStart start{.core = std::make_shared<VulkanCore>()};
    VulkanCore& core = *start.core;
    if (auto started = start_instance(core, wish); !started) return std::unexpected(started.error());
    if (wish.window && !SDL_Vulkan_CreateSurface(wish.window, core.instance, &start.surface))
        return std::unexpected(fmt::format("Vulkan can't draw into the window: {}", SDL_GetError()));
    const auto give_up = [&](std::string why) {
        if (start.surface) vkDestroySurfaceKHR(core.instance, start.surface, nullptr);
        return std::unexpected(std::move(why));
    };

    const auto cards = candidates(core.instance, start.surface);
    if (cards.empty()) return give_up("No graphics card with Vulkan 1.3 was found.");
    const Candidate& chosen =
        *std::ranges::max_element(cards, {}, [&](const Candidate& c) { return rank(c, wish.card); });
    if (auto started = start_device(core, chosen, wish.window != nullptr); !started) return give_up(started.error());
    start.card = describe(chosen);
    // Shortcuts that would hide from the driver's checks what happens on a real card.
    if (start.card.kind == CardKind::processor && !wish.checks) {
        core.reads_by_twins = true;
        if (start.surface && SDL_GetCurrentVideoDriver() == std::string_view("x11"))
            vkDestroySurfaceKHR(core.instance, std::exchange(start.surface, VK_NULL_HANDLE), nullptr);
    }
    // Software renderers add up all texels under a pixel one by one: with anisotropic filtering, a plane seen edge-on
    // would take for ever.
    if (start.card.kind != CardKind::processor)
        start.largest_anisotropy = chosen.properties.limits.maxSamplerAnisotropy;
    return start;
}

}  // namespace engine::gpu
