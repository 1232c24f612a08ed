#include "engine/gpu/memory_window.hpp"

#include <SDL.h>
#include <utility>

#include "engine/gpu/vulkan_window.hpp"

namespace engine::gpu {

MemoryWindow::MemoryWindow(VulkanCoreRef core, SDL_Window* window, bool vsync)
    : core_(std::move(core)), window_(window), vsync_(vsync), clock_(window) {
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");  // or SDL would copy the finished picture through OpenGL
}

MemoryWindow::~MemoryWindow() {
    for (Image& image : images_) drop(image);
}

void MemoryWindow::drop(Image& image) {
    if (!image.image) return;
    vkDestroyImage(core_->device, image.image, nullptr);
    core_->memory->give_back(image.memory);
    image = {};
}

void MemoryWindow::make(Image& image, VkExtent2D size) {
    drop(image);
    const VkImageCreateInfo info{.sType = VK_STRUCTURE_TYPE_IMAGE_CREATE_INFO,
                                 .imageType = VK_IMAGE_TYPE_2D,
                                 .format = VK_FORMAT_B8G8R8A8_UNORM,
                                 .extent = {size.width, size.height, 1},
                                 .mipLevels = 1,
                                 .arrayLayers = 1,
                                 .samples = VK_SAMPLE_COUNT_1_BIT,
                                 .tiling = VK_IMAGE_TILING_LINEAR,
                                 .usage = VK_IMAGE_USAGE_TRANSFER_DST_BIT,
                                 .sharingMode = VK_SHARING_MODE_EXCLUSIVE};
    check(vkCreateImage(core_->device, &info, nullptr, &image.image), "draw into the window");
    VkMemoryRequirements needs;
    vkGetImageMemoryRequirements(core_->device, image.image, &needs);
    image.memory =
        core_->memory->take(needs, VK_MEMORY_PROPERTY_HOST_VISIBLE_BIT | VK_MEMORY_PROPERTY_HOST_COHERENT_BIT, false);
    check(vkBindImageMemory(core_->device, image.image, image.memory.block->memory, image.memory.offset),
          "draw into the window");
    const VkImageSubresource whole{VK_IMAGE_ASPECT_COLOR_BIT, 0, 0};
    vkGetImageSubresourceLayout(core_->device, image.image, &whole, &image.layout);
    image.size = size;
}

void MemoryWindow::draw(VkCommandBuffer commands, const VulkanTexture& picture, std::size_t frame) {
    Image& image = images_.at(frame);
    int width = 0, height = 0;
    SDL_GetWindowSize(window_, &width, &height);
    const VkExtent2D size{static_cast<std::uint32_t>(width), static_cast<std::uint32_t>(height)};
    if (image.size.width != size.width || image.size.height != size.height) make(image, size);
    copy_picture(commands, picture, image.image, size, VK_IMAGE_LAYOUT_GENERAL);
    image.drawn = true;
}

void MemoryWindow::show(std::size_t frame) {
    Image& image = images_.at(frame);
    if (!std::exchange(image.drawn, false)) return;
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> picture(
        SDL_CreateRGBSurfaceWithFormatFrom(image.memory.mapped() + image.layout.offset,
                                           static_cast<int>(image.size.width), static_cast<int>(image.size.height), 32,
                                           static_cast<int>(image.layout.rowPitch), SDL_PIXELFORMAT_RGB888),
        SDL_FreeSurface);
    SDL_BlitSurface(picture.get(), nullptr, SDL_GetWindowSurface(window_), nullptr);
    SDL_UpdateWindowSurface(window_);
}

void MemoryWindow::wait() {
    if (vsync_) clock_.wait();
}

}  // namespace engine::gpu
