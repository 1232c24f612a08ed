#pragma once

#include <chrono>
#include <optional>

#include "engine/gpu/screen_clock.hpp"
#include "engine/gpu/vulkan_objects.hpp"

struct SDL_Window;

namespace engine::gpu {

// Scales the picture to the image, which is left in the layout `after`.
void copy_picture(VkCommandBuffer commands, const VulkanTexture& picture, VkImage image, VkExtent2D size,
                  VkImageLayout after);
// The window's swapchain. Its images are recreated whenever the window's size or V-sync changes.
class VulkanWindow {
  public:
    VulkanWindow(VulkanCoreRef core, SDL_Window* window, VkSurfaceKHR surface, bool vsync);
    ~VulkanWindow();
    VulkanWindow(const VulkanWindow&) = delete;
    VulkanWindow& operator=(const VulkanWindow&) = delete;

    void set_vsync(bool on);

    // Records the copy of `picture` into the next image. False if none is available.
    bool draw(VkCommandBuffer commands, const VulkanTexture& picture);
    // For the submission that follows `draw`.
    VkSemaphore image_free() const { return free_[turn_]; }
    VkSemaphore image_drawn() const { return images_[image_].drawn; }
    // Returns when the next image is free. This is the only place that waits for the screen, so that each frame begins
    // with the latest input.
    void show();

  private:
    struct Image {
        VkImage image = VK_NULL_HANDLE;
        VkSemaphore drawn = VK_NULL_HANDLE;
    };

    using Clock = std::chrono::steady_clock;

    VkSurfaceCapabilitiesKHR measure() const;  // with the window's size
    void check_images();
    bool make_images();
    void drop_images();
    VkResult acquire_image();
    VkPresentModeKHR present_mode() const;

    VulkanCoreRef core_;
    SDL_Window* window_;
    VkSurfaceKHR surface_;
    bool vsync_, stale_ = true;
    bool uses_screen_clock_ = ScreenClock::is_needed();
    ScreenClock clock_;
    VkSwapchainKHR swapchain_ = VK_NULL_HANDLE;
    VkExtent2D size_{};
    TextureShape shown_;  // of the last picture
    Clock::time_point made_;
    std::vector<Image> images_;
    std::uint32_t image_ = 0;
    std::optional<VkResult> acquired_;  // the result of acquiring the image for the next frame
    // The card may still wait for one image while the next is acquired.
    std::array<VkSemaphore, 3> free_{};
    std::size_t turn_ = 0;
};

}  // namespace engine::gpu
