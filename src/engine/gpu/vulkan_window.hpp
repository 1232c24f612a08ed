#pragma once

#include <chrono>
#include <optional>

#include "engine/gpu/screen_clock.hpp"
#include "engine/gpu/vulkan_objects.hpp"

struct SDL_Window;

namespace engine::gpu {

// Fits the picture into the image, which ends in the layout `after`.
void copy_picture(VkCommandBuffer commands, const VulkanTexture& picture, VkImage image, VkExtent2D size,
                  VkImageLayout after);
// The window's images. They are made anew whenever the window's size or the pacing changes.
class VulkanWindow {
  public:
    VulkanWindow(VulkanCoreRef core, SDL_Window* window, VkSurfaceKHR surface, bool vsync);
    ~VulkanWindow();
    VulkanWindow(const VulkanWindow&) = delete;
    VulkanWindow& operator=(const VulkanWindow&) = delete;

    void set_vsync(bool on);

    // Records the copy of `picture` into the next image. False when there is none to be had.
    bool draw(VkCommandBuffer commands, const VulkanTexture& picture);
    // For the submission that follows `draw`.
    VkSemaphore image_free() const { return free_[turn_]; }
    VkSemaphore image_drawn() const { return images_[image_].drawn; }
    // Comes back when the next image is free. Here and nowhere else the screen holds the game back, so that a frame
    // begins with the newest input and waits no more.
    void show();

  private:
    struct Image {
        VkImage image = VK_NULL_HANDLE;
        VkSemaphore drawn = VK_NULL_HANDLE;
    };

    using Clock = std::chrono::steady_clock;

    VkSurfaceCapabilitiesKHR measure() const;  // with the window's size
    void doubt_images();
    bool make_images();
    void drop_images();
    VkResult take_image();
    VkPresentModeKHR pacing() const;

    VulkanCoreRef core_;
    SDL_Window* window_;
    VkSurfaceKHR surface_;
    bool vsync_, stale_ = true;
    bool keeps_time_ = ScreenClock::is_needed();
    ScreenClock clock_;
    VkSwapchainKHR swapchain_ = VK_NULL_HANDLE;
    VkExtent2D size_{};
    TextureShape shown_;  // of the last picture
    Clock::time_point made_;
    std::vector<Image> images_;
    std::uint32_t image_ = 0;
    std::optional<VkResult> taken_;  // what came of taking the image for the next frame
    // An image may still be waited for while the next is taken.
    std::array<VkSemaphore, 3> free_{};
    std::size_t turn_ = 0;
};

}  // namespace engine::gpu
