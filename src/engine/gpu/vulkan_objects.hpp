#pragma once

#include <atomic>
#include <exception>
#include <string>

#include "engine/gpu/vulkan_core.hpp"

namespace engine::gpu {

struct VulkanBuffer : BufferObject {
    VulkanCoreRef core;
    VkBuffer buffer = VK_NULL_HANDLE;
    VulkanMemory::Piece memory;

    VulkanBuffer(VulkanCoreRef made_by, std::size_t bytes, VkBufferUsageFlags usage, VkMemoryPropertyFlags place);
    ~VulkanBuffer() override;
};

struct VulkanTexture : TextureObject {
    VulkanCoreRef core;
    VkImage image = VK_NULL_HANDLE;
    VkImageView view = VK_NULL_HANDLE;
    // Software renderers wait before each pass that reads a target. They don't if it is read through a second image in
    // the same memory, and that is safe, because they fill the pixels pass by pass anyway.
    VkImage twin = VK_NULL_HANDLE;
    VkImageView twin_view = VK_NULL_HANDLE;
    VulkanMemory::Piece memory;

    VulkanTexture(VulkanCoreRef made_by, const TextureShape& its_shape);
    ~VulkanTexture() override;

    VkImageView for_shaders() const { return twin_view ? twin_view : view; }
    VkImage for_copies() const { return twin ? twin : image; }
    VkImageAspectFlags aspect() const {
        return shape.format == Format::depth32f ? VK_IMAGE_ASPECT_DEPTH_BIT : VK_IMAGE_ASPECT_COLOR_BIT;
    }
    VkImageLayout target_layout() const {
        return shape.format == Format::depth32f ? VK_IMAGE_LAYOUT_DEPTH_ATTACHMENT_OPTIMAL
                                                : VK_IMAGE_LAYOUT_COLOR_ATTACHMENT_OPTIMAL;
    }
    // The layout between passes, in which shaders read everything but multisampled depth.
    bool read_by_shaders() const { return shape.samples == 1 || shape.format != Format::depth32f; }
    VkImageLayout rest_layout() const {
        return read_by_shaders() ? VK_IMAGE_LAYOUT_SHADER_READ_ONLY_OPTIMAL : target_layout();
    }
    VkImageSubresourceRange whole() const { return {aspect(), 0, shape.mips, 0, shape.cube ? 6u : 1u}; }
};

struct VulkanSampler : SamplerObject {
    VulkanCoreRef core;
    VkSampler sampler = VK_NULL_HANDLE;

    VulkanSampler(VulkanCoreRef made_by, const SamplerRules& rules, float largest_anisotropy);
    ~VulkanSampler() override;
};

struct VulkanPipeline : PipelineObject {
    VulkanCoreRef core;
    VkPipeline pipeline = VK_NULL_HANDLE;

    explicit VulkanPipeline(VulkanCoreRef made_by) : core(std::move(made_by)) {}
    ~VulkanPipeline() override;

    // May run on any thread. Errors are thrown by `ready`.
    void make(const PipelineRules& rules);
    bool ready() const override;

  private:
    std::exception_ptr fault_;
    std::atomic<bool> made_ = false;
};

struct VulkanGroup : GroupObject {
    VulkanCoreRef core;
    VkDescriptorPool pool = VK_NULL_HANDLE;
    VkDescriptorSet set = VK_NULL_HANDLE;
    std::vector<Texture> textures;  // kept alive
    std::vector<Sampler> samplers;

    ~VulkanGroup() override;
};

inline const VulkanBuffer& own(const BufferObject& buffer) { return static_cast<const VulkanBuffer&>(buffer); }
inline const VulkanTexture& own(const Texture& texture) { return static_cast<const VulkanTexture&>(*texture); }
inline const VulkanSampler& own(const Sampler& sampler) { return static_cast<const VulkanSampler&>(*sampler); }
inline const VulkanPipeline& own(const Pipeline& pipeline) { return static_cast<const VulkanPipeline&>(*pipeline); }
inline const VulkanGroup& own(const Group& group) { return static_cast<const VulkanGroup&>(*group); }

void make_layouts(VulkanCore& core);

}  // namespace engine::gpu
