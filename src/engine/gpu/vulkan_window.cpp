#include "engine/gpu/vulkan_window.hpp"

#include <SDL_vulkan.h>
#include <algorithm>
#include <utility>

namespace engine::gpu {

namespace {

VkSemaphore make_semaphore(VkDevice device) {
    const VkSemaphoreCreateInfo info{.sType = VK_STRUCTURE_TYPE_SEMAPHORE_CREATE_INFO};
    VkSemaphore semaphore = VK_NULL_HANDLE;
    check(vkCreateSemaphore(device, &info, nullptr, &semaphore), "make a semaphore");
    return semaphore;
}

void change_layout(VkCommandBuffer commands, VkImage image, VkImageLayout from, VkImageLayout to) {
    const VkImageMemoryBarrier2 barrier{
        .sType = VK_STRUCTURE_TYPE_IMAGE_MEMORY_BARRIER_2,
        .srcStageMask = VK_PIPELINE_STAGE_2_ALL_TRANSFER_BIT,
        .srcAccessMask = VK_ACCESS_2_TRANSFER_WRITE_BIT,
        .dstStageMask = VK_PIPELINE_STAGE_2_ALL_TRANSFER_BIT | VK_PIPELINE_STAGE_2_HOST_BIT,
        .dstAccessMask = VK_ACCESS_2_TRANSFER_WRITE_BIT | VK_ACCESS_2_HOST_READ_BIT,
        .oldLayout = from,
        .newLayout = to,
        .image = image,
        .subresourceRange = {VK_IMAGE_ASPECT_COLOR_BIT, 0, 1, 0, 1}};
    const VkDependencyInfo info{
        .sType = VK_STRUCTURE_TYPE_DEPENDENCY_INFO, .imageMemoryBarrierCount = 1, .pImageMemoryBarriers = &barrier};
    vkCmdPipelineBarrier2(commands, &info);
}

}  // namespace

void copy_picture(VkCommandBuffer commands, const VulkanTexture& picture, VkImage image, VkExtent2D size,
                  VkImageLayout after) {
    change_layout(commands, image, VK_IMAGE_LAYOUT_UNDEFINED, VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL);
    const auto corner = [](std::uint32_t x, std::uint32_t y) {
        return VkOffset3D{static_cast<std::int32_t>(x), static_cast<std::int32_t>(y), 1};
    };
    const VkImageBlit2 blit{.sType = VK_STRUCTURE_TYPE_IMAGE_BLIT_2,
                            .srcSubresource = {VK_IMAGE_ASPECT_COLOR_BIT, 0, 0, 1},
                            .srcOffsets = {{}, corner(picture.shape.width, picture.shape.height)},
                            .dstSubresource = {VK_IMAGE_ASPECT_COLOR_BIT, 0, 0, 1},
                            .dstOffsets = {{}, corner(size.width, size.height)}};
    const bool same_size = size.width == picture.shape.width && size.height == picture.shape.height;
    const VkBlitImageInfo2 info{.sType = VK_STRUCTURE_TYPE_BLIT_IMAGE_INFO_2,
                                .srcImage = picture.for_copies(),
                                .srcImageLayout = VK_IMAGE_LAYOUT_TRANSFER_SRC_OPTIMAL,
                                .dstImage = image,
                                .dstImageLayout = VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL,
                                .regionCount = 1,
                                .pRegions = &blit,
                                .filter = same_size ? VK_FILTER_NEAREST : VK_FILTER_LINEAR};
    vkCmdBlitImage2(commands, &info);
    change_layout(commands, image, VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, after);
}

VulkanWindow::VulkanWindow(VulkanCoreRef core, SDL_Window* window, VkSurfaceKHR surface, bool vsync)
    : core_(std::move(core)), window_(window), surface_(surface), vsync_(vsync), clock_(window) {
    for (VkSemaphore& semaphore : free_) semaphore = make_semaphore(core_->device);
}

VulkanWindow::~VulkanWindow() {
    vkDeviceWaitIdle(core_->device);
    drop_images();
    for (VkSemaphore semaphore : free_) vkDestroySemaphore(core_->device, semaphore, nullptr);
    vkDestroySurfaceKHR(core_->instance, surface_, nullptr);
}

void VulkanWindow::set_vsync(bool on) {
    stale_ |= on != vsync_;
    vsync_ = on;
}

void VulkanWindow::drop_images() {
    for (const Image& image : images_) vkDestroySemaphore(core_->device, image.drawn, nullptr);
    images_.clear();
    vkDestroySwapchainKHR(core_->device, swapchain_, nullptr);
    swapchain_ = VK_NULL_HANDLE;
}

VkPresentModeKHR VulkanWindow::present_mode() const {
    if (vsync_ && !uses_screen_clock_) return VK_PRESENT_MODE_FIFO_KHR;
    std::uint32_t count = 0;
    vkGetPhysicalDeviceSurfacePresentModesKHR(core_->physical, surface_, &count, nullptr);
    std::vector<VkPresentModeKHR> modes(count);
    vkGetPhysicalDeviceSurfacePresentModesKHR(core_->physical, surface_, &count, modes.data());
    for (const auto wanted : {VK_PRESENT_MODE_IMMEDIATE_KHR, VK_PRESENT_MODE_MAILBOX_KHR}) {
        const bool tears = wanted == VK_PRESENT_MODE_IMMEDIATE_KHR;
        if (!(tears && vsync_) && std::ranges::find(modes, wanted) != modes.end()) return wanted;
    }
    return VK_PRESENT_MODE_FIFO_KHR;
}

VkSurfaceCapabilitiesKHR VulkanWindow::measure() const {
    VkSurfaceCapabilitiesKHR able;
    check(vkGetPhysicalDeviceSurfaceCapabilitiesKHR(core_->physical, surface_, &able), "measure the window");
    if (able.currentExtent.width != 0xFFFFFFFF) return able;
    int width = 0, height = 0;
    SDL_Vulkan_GetDrawableSize(window_, &width, &height);
    able.currentExtent = {
        std::clamp(static_cast<std::uint32_t>(width), able.minImageExtent.width, able.maxImageExtent.width),
        std::clamp(static_cast<std::uint32_t>(height), able.minImageExtent.height, able.maxImageExtent.height)};
    return able;
}

// Some drivers report VK_SUBOPTIMAL_KHR for ever, and recreating the images stalls the card: do so once a second at
// most, unless the window's size has changed.
void VulkanWindow::check_images() {
    const VkExtent2D size = measure().currentExtent;
    stale_ |=
        size.width != size_.width || size.height != size_.height || Clock::now() - made_ > std::chrono::seconds(1);
}

bool VulkanWindow::make_images() {
    const VkSurfaceCapabilitiesKHR able = measure();
    const VkExtent2D size = able.currentExtent;
    if (size.width == 0 || size.height == 0) return false;  // minimised

    std::uint32_t format_count = 0;
    vkGetPhysicalDeviceSurfaceFormatsKHR(core_->physical, surface_, &format_count, nullptr);
    std::vector<VkSurfaceFormatKHR> formats(format_count);
    vkGetPhysicalDeviceSurfaceFormatsKHR(core_->physical, surface_, &format_count, formats.data());
    // Pictures are already encoded for the screen: the image's format must not encode them again.
    const auto plain = std::ranges::find_if(formats, [](const VkSurfaceFormatKHR& f) {
        return f.format == VK_FORMAT_B8G8R8A8_UNORM || f.format == VK_FORMAT_R8G8B8A8_UNORM;
    });
    const VkSurfaceFormatKHR format = plain != formats.end() ? *plain : formats.at(0);

    vkDeviceWaitIdle(core_->device);
    if (std::exchange(acquired_, std::nullopt))  // nothing will wait for its semaphore
        vkDestroySemaphore(core_->device, std::exchange(free_[turn_], make_semaphore(core_->device)), nullptr);
    drop_images();
    // One on the screen, one queued, one being drawn: each further image would add a refresh of input latency.
    std::uint32_t count = std::max(able.minImageCount, 3u);
    if (able.maxImageCount) count = std::min(count, able.maxImageCount);
    const VkSwapchainCreateInfoKHR info{.sType = VK_STRUCTURE_TYPE_SWAPCHAIN_CREATE_INFO_KHR,
                                        .surface = surface_,
                                        .minImageCount = count,
                                        .imageFormat = format.format,
                                        .imageColorSpace = format.colorSpace,
                                        .imageExtent = size,
                                        .imageArrayLayers = 1,
                                        .imageUsage = VK_IMAGE_USAGE_TRANSFER_DST_BIT,
                                        .imageSharingMode = VK_SHARING_MODE_EXCLUSIVE,
                                        .preTransform = able.currentTransform,
                                        .compositeAlpha = VK_COMPOSITE_ALPHA_OPAQUE_BIT_KHR,
                                        .presentMode = present_mode(),
                                        .clipped = VK_TRUE};
    check(vkCreateSwapchainKHR(core_->device, &info, nullptr, &swapchain_), "draw into the window");
    std::uint32_t got = 0;
    vkGetSwapchainImagesKHR(core_->device, swapchain_, &got, nullptr);
    std::vector<VkImage> images(got);
    vkGetSwapchainImagesKHR(core_->device, swapchain_, &got, images.data());
    for (VkImage image : images) images_.push_back({image, make_semaphore(core_->device)});
    size_ = size;
    made_ = Clock::now();
    stale_ = false;
    return true;
}

VkResult VulkanWindow::acquire_image() {
    turn_ = (turn_ + 1) % free_.size();
    // The images of a hidden window are never released, and the match goes on meanwhile.
    constexpr std::uint64_t longest_wait = 100'000'000;  // ns
    return vkAcquireNextImageKHR(core_->device, swapchain_, longest_wait, free_[turn_], VK_NULL_HANDLE, &image_);
}

bool VulkanWindow::draw(VkCommandBuffer commands, const VulkanTexture& picture) {
    // The picture is resized with the window, but under Wayland no driver reports that the images are out of date.
    if (std::exchange(shown_, picture.shape) != picture.shape) check_images();
    if (stale_ && !make_images()) return false;
    VkResult result = acquired_ ? *std::exchange(acquired_, std::nullopt) : acquire_image();
    if (result == VK_ERROR_OUT_OF_DATE_KHR) {
        if (!make_images()) return stale_ = true, false;
        result = acquire_image();
    }
    if (result == VK_SUBOPTIMAL_KHR) check_images();
    if (result == VK_TIMEOUT || result == VK_NOT_READY || result == VK_ERROR_OUT_OF_DATE_KHR) return false;
    check(result, "take an image of the window");

    copy_picture(commands, picture, images_[image_].image, size_, VK_IMAGE_LAYOUT_PRESENT_SRC_KHR);
    return true;
}

void VulkanWindow::show() {
    const VkPresentInfoKHR info{.sType = VK_STRUCTURE_TYPE_PRESENT_INFO_KHR,
                                .waitSemaphoreCount = 1,
                                .pWaitSemaphores = &images_[image_].drawn,
                                .swapchainCount = 1,
                                .pSwapchains = &swapchain_,
                                .pImageIndices = &image_};
    const VkResult result = vkQueuePresentKHR(core_->queue, &info);
    if (vsync_ && uses_screen_clock_) clock_.wait();
    if (result == VK_SUBOPTIMAL_KHR)
        check_images();
    else if (result == VK_ERROR_OUT_OF_DATE_KHR)
        stale_ = true;
    else
        check(result, "show the picture");
    if (!stale_) acquired_ = acquire_image();
}

}  // namespace engine::gpu
