#pragma once

#include <array>

#include "engine/gpu/screen_clock.hpp"
#include "engine/gpu/vulkan_objects.hpp"

struct SDL_Window;

namespace engine::gpu {

// The window for software rendering under X11. Vulkan would send every picture through a socket, which takes longer
// than drawing it; here the X server reads it from shared memory.
class MemoryWindow {
  public:
    MemoryWindow(VulkanCoreRef core, SDL_Window* window, bool vsync);
    ~MemoryWindow();
    MemoryWindow(const MemoryWindow&) = delete;
    MemoryWindow& operator=(const MemoryWindow&) = delete;

    void set_vsync(bool on) { vsync_ = on; }

    // Records the copy of `picture` for one of the frames in flight.
    void draw(VkCommandBuffer commands, const VulkanTexture& picture, std::size_t frame);
    // Shows the copy that was recorded for `frame`, once the card has finished that.
    void show(std::size_t frame);
    // With V-sync, waits for the screen's next refresh.
    void wait();
    std::chrono::nanoseconds left() const { return clock_.left(); }

  private:
    struct Image {
        VkImage image = VK_NULL_HANDLE;
        VulkanMemory::Piece memory;
        VkExtent2D size{};
        VkSubresourceLayout layout{};
        bool drawn = false;
    };
    void make(Image& image, VkExtent2D size);
    void drop(Image& image);

    VulkanCoreRef core_;
    SDL_Window* window_;
    bool vsync_;
    ScreenClock clock_;
    std::array<Image, 2> images_;
};

}  // namespace engine::gpu
