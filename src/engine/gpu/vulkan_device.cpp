#include <algorithm>

#include "engine/gpu/backends.hpp"
#include "engine/gpu/kept_pipelines.hpp"
#include "engine/gpu/memory_window.hpp"
#include "engine/gpu/staging.hpp"
#include "engine/gpu/unbound.hpp"
#include "engine/gpu/vulkan_objects.hpp"
#include "engine/gpu/vulkan_start.hpp"
#include "engine/gpu/vulkan_window.hpp"
#include "engine/workers.hpp"
#include "qv_base/invariant.hpp"
#include "qv_base/table.hpp"

namespace engine::gpu {

namespace {

constexpr std::uint64_t longest_wait = 60'000'000'000;  // ns

// Software renderers transform the vertices of a pass on one core, while the others wait to fill the pixels. A
// timestamp query in the middle of a pass makes them begin with what is there.
constexpr std::uint32_t vertices_at_once = 40'000, most_timestamps = 32;

class VulkanDevice final : public Device {
  public:
    VulkanDevice(const VulkanStart& start, const DeviceOptions& wish);
    ~VulkanDevice() override;

    const Card& card() const override { return card_; }
    bool can_draw_into(Format format, std::uint32_t samples) const override;

    Buffer make_buffer(std::span<const std::byte> bytes) override;
    Texture make_texture(const TextureShape& shape, std::span<const std::byte> pixels) override;
    void write(const Texture& texture, const Area& part, std::span<const std::byte> pixels) override;
    Sampler make_sampler(const SamplerRules& rules) override;
    Pipeline make_pipeline(const PipelineRules& rules) override;
    Pipeline begin_pipeline(const PipelineRules& rules) override;
    void save_pipelines() override;
    Group make_group(std::uint32_t index, std::span<const Binding> bindings) override;
    BufferRange stage(std::span<const std::byte> bytes) override { return frames_[turn_].staging.put(bytes); }

    void begin(const Pass& pass) override;
    void set_viewport(const Area& area) override;
    void set_scissor(const Area& area) override;
    void set(const Pipeline& pipeline) override;
    void set(std::uint32_t index, const Group& group) override;
    void set_vertices(std::uint32_t first, std::span<const VertexStream> streams) override;
    void set_indices(const BufferRange& indices) override;
    void draw(const Draw& draw) override;
    void draw_indexed(const Draw& draw) override;
    void end() override;

    bool submit(const Texture& shown) override;
    void set_vsync(bool on) override;
    std::vector<std::byte> read(const Texture& texture) override;
    void wait() override;

  private:
    // The processor records one frame while the card draws another.
    struct FrameInFlight {
        Staging staging;
        VkCommandPool pool = VK_NULL_HANDLE;
        std::vector<VkCommandBuffer> commands;  // in order; those from `begun` on are spare
        std::size_t begun = 0;
        VkCommandBuffer uploads = VK_NULL_HANDLE, drawing = VK_NULL_HANDLE;  // two of them
        VkFence done = VK_NULL_HANDLE;
        VkQueryPool timestamps = VK_NULL_HANDLE;
        std::uint32_t timestamps_taken = 0;
        std::uint64_t number = 0;  // 0: not submitted
    };

    void make_pool(FrameInFlight& frame);
    VkCommandBuffer begin_commands();
    void start_frame();
    void finish(FrameInFlight& frame);
    void enter(const VulkanTexture& texture, bool keep);
    template <class Target>
    VkRenderingAttachmentInfo attach(const Target& target);
    void record_barriers();
    void flush_vertices(const Draw& next);
    void show_in_time(FrameInFlight& sent);
    void send(bool to_window);
    VkDescriptorSet take_set(VulkanGroup& group, std::uint32_t index);
    FrameInFlight& now() { return frames_[turn_]; }

    VulkanCoreRef core_;
    Card card_;
    KeptPipelines kept_;
    float largest_anisotropy_;
    // With a window, one of them is set.
    std::unique_ptr<VulkanWindow> window_;
    std::unique_ptr<MemoryWindow> memory_window_;
    std::array<FrameInFlight, 2> frames_;
    std::size_t turn_ = 0;
    Unbound unbound_;
    std::vector<Texture> written_;  // in the layout for `write` until the frame is submitted
    std::optional<Pass> pass_;
    std::uint32_t waiting_vertices_ = 0;  // of the pass, since the last timestamp
    // Layout changes between passes, collected into one barrier, as each barrier stalls the card.
    std::vector<VkImageMemoryBarrier2> barriers_;
    std::vector<std::shared_ptr<VulkanPipeline>> under_way_;
    std::unique_ptr<Workers> workers_;  // compile pipelines
};

struct Access {
    VkPipelineStageFlags2 stages;
    VkAccessFlags2 access;
};
constexpr Access shader_reads{VK_PIPELINE_STAGE_2_VERTEX_SHADER_BIT | VK_PIPELINE_STAGE_2_FRAGMENT_SHADER_BIT,
                              VK_ACCESS_2_SHADER_READ_BIT};
constexpr Access copies{VK_PIPELINE_STAGE_2_ALL_TRANSFER_BIT,
                        VK_ACCESS_2_TRANSFER_READ_BIT | VK_ACCESS_2_TRANSFER_WRITE_BIT};
constexpr Access target_writes{
    VK_PIPELINE_STAGE_2_COLOR_ATTACHMENT_OUTPUT_BIT | VK_PIPELINE_STAGE_2_EARLY_FRAGMENT_TESTS_BIT |
        VK_PIPELINE_STAGE_2_LATE_FRAGMENT_TESTS_BIT,
    VK_ACCESS_2_COLOR_ATTACHMENT_READ_BIT | VK_ACCESS_2_COLOR_ATTACHMENT_WRITE_BIT |
        VK_ACCESS_2_DEPTH_STENCIL_ATTACHMENT_READ_BIT | VK_ACCESS_2_DEPTH_STENCIL_ATTACHMENT_WRITE_BIT};

VkImageMemoryBarrier2 layout_barrier(const VulkanTexture& texture, VkImageLayout from, VkImageLayout to, Access before,
                                     Access after) {
    return {.sType = VK_STRUCTURE_TYPE_IMAGE_MEMORY_BARRIER_2,
            .srcStageMask = before.stages,
            .srcAccessMask = before.access,
            .dstStageMask = after.stages,
            .dstAccessMask = after.access,
            .oldLayout = from,
            .newLayout = to,
            .image = texture.image,
            .subresourceRange = texture.whole()};
}

void record(VkCommandBuffer commands, std::span<const VkImageMemoryBarrier2> barriers) {
    const VkDependencyInfo info{.sType = VK_STRUCTURE_TYPE_DEPENDENCY_INFO,
                                .imageMemoryBarrierCount = static_cast<std::uint32_t>(barriers.size()),
                                .pImageMemoryBarriers = barriers.data()};
    vkCmdPipelineBarrier2(commands, &info);
}
void record(VkCommandBuffer commands, const VkImageMemoryBarrier2& barrier) {
    record(commands, std::span(&barrier, 1));
}

VulkanDevice::VulkanDevice(const VulkanStart& start, const DeviceOptions& wish)
    : core_(start.core), card_(start.card), kept_(wish.kept, card_), largest_anisotropy_(start.largest_anisotropy) {
    if (wish.window && start.surface)
        window_ = std::make_unique<VulkanWindow>(core_, wish.window, start.surface, wish.vsync);
    else if (wish.window)
        memory_window_ = std::make_unique<MemoryWindow>(core_, wish.window, wish.vsync);
    const auto make_staged = [this](std::size_t size) {
        auto buffer =
            std::make_shared<VulkanBuffer>(core_, size,
                                           VK_BUFFER_USAGE_UNIFORM_BUFFER_BIT | VK_BUFFER_USAGE_VERTEX_BUFFER_BIT |
                                               VK_BUFFER_USAGE_INDEX_BUFFER_BIT | VK_BUFFER_USAGE_TRANSFER_SRC_BIT,
                                           VK_MEMORY_PROPERTY_HOST_VISIBLE_BIT | VK_MEMORY_PROPERTY_HOST_COHERENT_BIT);
        std::byte* bytes = buffer->memory.mapped();
        return Mapped{std::move(buffer), bytes};
    };
    for (FrameInFlight& frame : frames_) {
        frame.staging = Staging(make_staged);
        make_pool(frame);
    }
    const KeptPipelines::Made* made = kept_.find(0);
    const VkPipelineCacheCreateInfo cache{.sType = VK_STRUCTURE_TYPE_PIPELINE_CACHE_CREATE_INFO,
                                          .initialDataSize = made ? made->bytes.size() : 0,
                                          .pInitialData = made ? made->bytes.data() : nullptr};
    check(vkCreatePipelineCache(core_->device, &cache, nullptr, &core_->pipeline_cache), "keep pipelines");
    start_frame();
    unbound_ = Unbound::make(*this);
}

void VulkanDevice::make_pool(FrameInFlight& frame) {
    const VkCommandPoolCreateInfo pool{.sType = VK_STRUCTURE_TYPE_COMMAND_POOL_CREATE_INFO,
                                       .flags = VK_COMMAND_POOL_CREATE_TRANSIENT_BIT,
                                       .queueFamilyIndex = core_->family};
    check(vkCreateCommandPool(core_->device, &pool, nullptr, &frame.pool), "take commands");
    const VkFenceCreateInfo fence{.sType = VK_STRUCTURE_TYPE_FENCE_CREATE_INFO};
    check(vkCreateFence(core_->device, &fence, nullptr, &frame.done), "make a fence");
    if (card_.kind != CardKind::processor) return;
    const VkQueryPoolCreateInfo timestamps{.sType = VK_STRUCTURE_TYPE_QUERY_POOL_CREATE_INFO,
                                           .queryType = VK_QUERY_TYPE_TIMESTAMP,
                                           .queryCount = most_timestamps};
    check(vkCreateQueryPool(core_->device, &timestamps, nullptr, &frame.timestamps), "ask for the time");
}

VulkanDevice::~VulkanDevice() {
    workers_.reset();
    under_way_.clear();
    save_pipelines();
    vkDeviceWaitIdle(core_->device);
    window_.reset();
    memory_window_.reset();
    for (FrameInFlight& frame : frames_) {
        frame.staging.clear();
        vkDestroyFence(core_->device, frame.done, nullptr);
        vkDestroyQueryPool(core_->device, frame.timestamps, nullptr);
        vkDestroyCommandPool(core_->device, frame.pool, nullptr);
    }
    unbound_ = {};
}

VkCommandBuffer VulkanDevice::begin_commands() {
    FrameInFlight& frame = now();
    if (frame.begun == frame.commands.size()) {
        const VkCommandBufferAllocateInfo info{.sType = VK_STRUCTURE_TYPE_COMMAND_BUFFER_ALLOCATE_INFO,
                                               .commandPool = frame.pool,
                                               .level = VK_COMMAND_BUFFER_LEVEL_PRIMARY,
                                               .commandBufferCount = 1};
        check(vkAllocateCommandBuffers(core_->device, &info, &frame.commands.emplace_back()), "take commands");
    }
    VkCommandBuffer commands = frame.commands[frame.begun++];
    const VkCommandBufferBeginInfo begin{.sType = VK_STRUCTURE_TYPE_COMMAND_BUFFER_BEGIN_INFO,
                                         .flags = VK_COMMAND_BUFFER_USAGE_ONE_TIME_SUBMIT_BIT};
    check(vkBeginCommandBuffer(commands, &begin), "take commands");
    return commands;
}

void VulkanDevice::start_frame() {
    FrameInFlight& frame = now();
    check(vkResetCommandPool(core_->device, frame.pool, 0), "take commands");
    frame.begun = 0;
    frame.uploads = begin_commands();
    frame.drawing = begin_commands();
    if (frame.timestamps) vkCmdResetQueryPool(frame.uploads, frame.timestamps, 0, most_timestamps);
    frame.timestamps_taken = 0;
}

void VulkanDevice::finish(FrameInFlight& frame) {
    if (frame.number == 0) return;
    const VkResult result = vkWaitForFences(core_->device, 1, &frame.done, VK_TRUE, longest_wait);
    if (result == VK_TIMEOUT) throw DeviceLost("The graphics card did not answer for 60 seconds.");
    check(result, "finish a frame");
    check(vkResetFences(core_->device, 1, &frame.done), "finish a frame");
    core_->frame_done(frame.number);
    frame.staging.start_again();
    frame.number = 0;
    if (memory_window_) memory_window_->show(static_cast<std::size_t>(&frame - frames_.data()));
}

bool VulkanDevice::can_draw_into(Format format, std::uint32_t samples) const {
    const bool depth = format == Format::depth32f;
    VkImageFormatProperties able;
    const VkResult result = vkGetPhysicalDeviceImageFormatProperties(
        core_->physical, vulkan_format(format), VK_IMAGE_TYPE_2D, VK_IMAGE_TILING_OPTIMAL,
        depth ? VK_IMAGE_USAGE_DEPTH_STENCIL_ATTACHMENT_BIT : VK_IMAGE_USAGE_COLOR_ATTACHMENT_BIT, 0, &able);
    return result == VK_SUCCESS && (able.sampleCounts & samples);
}

// ---- making

Buffer VulkanDevice::make_buffer(std::span<const std::byte> bytes) {
    auto buffer =
        std::make_shared<VulkanBuffer>(core_, bytes.size(),
                                       VK_BUFFER_USAGE_UNIFORM_BUFFER_BIT | VK_BUFFER_USAGE_VERTEX_BUFFER_BIT |
                                           VK_BUFFER_USAGE_INDEX_BUFFER_BIT | VK_BUFFER_USAGE_TRANSFER_DST_BIT,
                                       VK_MEMORY_PROPERTY_DEVICE_LOCAL_BIT);
    if (bytes.empty()) return buffer;
    const BufferRange staged = stage(bytes);
    const VkBufferCopy copy{staged.offset, 0, staged.size};
    vkCmdCopyBuffer(now().uploads, own(*staged.buffer).buffer, buffer->buffer, 1, &copy);
    return buffer;
}

Texture VulkanDevice::make_texture(const TextureShape& shape, std::span<const std::byte> pixels) {
    auto texture = std::make_shared<VulkanTexture>(core_, shape);
    VkCommandBuffer commands = now().uploads;
    if (pixels.empty()) {
        record(commands, layout_barrier(*texture, VK_IMAGE_LAYOUT_UNDEFINED, texture->rest_layout(), copies,
                                        {VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT, VK_ACCESS_2_MEMORY_READ_BIT}));
        return texture;
    }
    qv_base::invariant(pixels.size() == bytes_of(shape), "a texture's pixels fill its shape");
    const BufferRange staged = stage(pixels);
    std::vector<VkBufferImageCopy> parts;
    std::size_t at = staged.offset;
    for (std::uint32_t face = 0; face < (shape.cube ? 6u : 1u); ++face) {
        for (std::uint32_t mip = 0; mip < shape.mips; ++mip) {
            const std::uint32_t width = std::max(shape.width >> mip, 1u), height = std::max(shape.height >> mip, 1u);
            parts.push_back({.bufferOffset = at,
                             .imageSubresource = {VK_IMAGE_ASPECT_COLOR_BIT, mip, face, 1},
                             .imageExtent = {width, height, 1}});
            at += std::size_t{width} * height * bytes_per_pixel(shape.format);
        }
    }
    record(commands,
           layout_barrier(*texture, VK_IMAGE_LAYOUT_UNDEFINED, VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, copies, copies));
    vkCmdCopyBufferToImage(commands, own(*staged.buffer).buffer, texture->image, VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL,
                           static_cast<std::uint32_t>(parts.size()), parts.data());
    record(commands, layout_barrier(*texture, VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, texture->rest_layout(), copies,
                                    {VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT, VK_ACCESS_2_MEMORY_READ_BIT}));
    return texture;
}

void VulkanDevice::write(const Texture& texture, const Area& part, std::span<const std::byte> pixels) {
    check_part(texture->shape, part, pixels);
    const VulkanTexture& written = own(texture);
    if (std::ranges::find(written_, texture) == written_.end()) {
        record(now().uploads,
               layout_barrier(written, written.rest_layout(), VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL,
                              {VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT, VK_ACCESS_2_MEMORY_READ_BIT}, copies));
        written_.push_back(texture);
    }
    const BufferRange staged = stage(pixels);
    const VkBufferImageCopy copy{
        .bufferOffset = staged.offset,
        .imageSubresource = {VK_IMAGE_ASPECT_COLOR_BIT, 0, 0, 1},
        .imageOffset = {static_cast<std::int32_t>(part.x), static_cast<std::int32_t>(part.y), 0},
        .imageExtent = {part.width, part.height, 1}};
    vkCmdCopyBufferToImage(now().uploads, own(*staged.buffer).buffer, written.image,
                           VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, 1, &copy);
}

Sampler VulkanDevice::make_sampler(const SamplerRules& rules) {
    return std::make_shared<VulkanSampler>(core_, rules, largest_anisotropy_);
}

Pipeline VulkanDevice::make_pipeline(const PipelineRules& rules) {
    auto pipeline = std::make_shared<VulkanPipeline>(core_);
    pipeline->make(rules);
    (void)pipeline->ready();
    return pipeline;
}

Pipeline VulkanDevice::begin_pipeline(const PipelineRules& rules) {
    if (!workers_) workers_ = std::make_unique<Workers>(std::clamp(std::thread::hardware_concurrency() / 2, 1u, 4u));
    const auto& pipeline = under_way_.emplace_back(std::make_shared<VulkanPipeline>(core_));
    // The list holds it until it is compiled, so that it is never destroyed on a worker thread.
    workers_->add([made = pipeline.get(), rules] { made->make(rules); });
    return pipeline;
}

void VulkanDevice::save_pipelines() {
    std::size_t size = 0;
    vkGetPipelineCacheData(core_->device, core_->pipeline_cache, &size, nullptr);
    KeptPipelines::Made made{.bytes = qv_base::Bytes(size)};
    if (vkGetPipelineCacheData(core_->device, core_->pipeline_cache, &size, made.bytes.data()) != VK_SUCCESS) return;
    made.bytes.resize(size);
    const KeptPipelines::Made* old = kept_.find(0);
    if (!old || old->bytes != made.bytes) kept_.put(0, std::move(made));
    kept_.save();
}

VkDescriptorSet VulkanDevice::take_set(VulkanGroup& group, std::uint32_t index) {
    VkDescriptorSetAllocateInfo info{.sType = VK_STRUCTURE_TYPE_DESCRIPTOR_SET_ALLOCATE_INFO,
                                     .descriptorSetCount = 1,
                                     .pSetLayouts = &core_->group_layouts[index]};
    for (auto pool = core_->pools.rbegin(); pool != core_->pools.rend(); ++pool) {
        info.descriptorPool = group.pool = *pool;
        if (vkAllocateDescriptorSets(core_->device, &info, &group.set) == VK_SUCCESS) return group.set;
    }
    constexpr std::uint32_t sets = 512;
    const VkDescriptorPoolSize sizes[] = {{VK_DESCRIPTOR_TYPE_UNIFORM_BUFFER, sets * view_uniform_count},
                                          {VK_DESCRIPTOR_TYPE_COMBINED_IMAGE_SAMPLER, sets * material_texture_count}};
    const VkDescriptorPoolCreateInfo pool_info{.sType = VK_STRUCTURE_TYPE_DESCRIPTOR_POOL_CREATE_INFO,
                                               .flags = VK_DESCRIPTOR_POOL_CREATE_FREE_DESCRIPTOR_SET_BIT,
                                               .maxSets = sets,
                                               .poolSizeCount = 2,
                                               .pPoolSizes = sizes};
    check(vkCreateDescriptorPool(core_->device, &pool_info, nullptr, &group.pool), "make room for groups");
    core_->pools.push_back(group.pool);
    info.descriptorPool = group.pool;
    check(vkAllocateDescriptorSets(core_->device, &info, &group.set), "make a group");
    return group.set;
}

Group VulkanDevice::make_group(std::uint32_t index, std::span<const Binding> bindings) {
    auto group = std::make_shared<VulkanGroup>();
    group->core = core_;
    take_set(*group, index);

    std::array<VkDescriptorBufferInfo, binding_count> uniforms;
    std::array<VkDescriptorImageInfo, binding_count> textures;
    uniforms.fill({own(*unbound_.zeros).buffer, 0, VK_WHOLE_SIZE});
    textures.fill({own(unbound_.plain).sampler, own(unbound_.white).view, VK_IMAGE_LAYOUT_SHADER_READ_ONLY_OPTIMAL});
    for (const Binding& binding : bindings) {
        if (binding.uniforms.size)
            uniforms.at(binding.number) = {own(*binding.uniforms.buffer).buffer, binding.uniforms.offset,
                                           binding.uniforms.size};
        if (binding.texture) {
            textures.at(binding.number).imageView = own(binding.texture).for_shaders();
            group->textures.push_back(binding.texture);
        }
        if (binding.sampler) {
            textures.at(binding.number).sampler = own(binding.sampler).sampler;
            group->samplers.push_back(binding.sampler);
        }
    }
    std::array<VkWriteDescriptorSet, binding_count> writes;
    std::uint32_t count = 0;
    const auto write = [&](std::uint32_t first, std::uint32_t how_many, VkDescriptorType type) {
        for (std::uint32_t i = first; i < first + how_many; ++i)
            writes[count++] = {.sType = VK_STRUCTURE_TYPE_WRITE_DESCRIPTOR_SET,
                               .dstSet = group->set,
                               .dstBinding = i,
                               .descriptorCount = 1,
                               .descriptorType = type,
                               .pImageInfo = &textures[i],
                               .pBufferInfo = &uniforms[i]};
    };
    write(index ? material_uniforms : view_uniforms, index ? material_uniform_count : view_uniform_count,
          VK_DESCRIPTOR_TYPE_UNIFORM_BUFFER);
    write(index ? material_textures : view_textures, index ? material_texture_count : view_texture_count,
          VK_DESCRIPTOR_TYPE_COMBINED_IMAGE_SAMPLER);
    vkUpdateDescriptorSets(core_->device, count, writes.data(), 0, nullptr);
    return group;
}

// ---- passes

void VulkanDevice::enter(const VulkanTexture& texture, bool keep) {
    // If the last pass left the texture on its way to the shaders, replace that change of layout.
    const auto leaving = std::ranges::find(barriers_, texture.image, &VkImageMemoryBarrier2::image);
    const VkImageLayout from = leaving != barriers_.end() ? leaving->oldLayout : texture.rest_layout();
    if (leaving != barriers_.end()) barriers_.erase(leaving);
    barriers_.push_back(layout_barrier(texture, keep ? from : VK_IMAGE_LAYOUT_UNDEFINED, texture.target_layout(),
                                       {VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT, VK_ACCESS_2_MEMORY_WRITE_BIT},
                                       target_writes));
}

template <class Target>
VkRenderingAttachmentInfo VulkanDevice::attach(const Target& target) {
    constexpr qv_base::Table<Load, VkAttachmentLoadOp> loads{
        {VK_ATTACHMENT_LOAD_OP_CLEAR, VK_ATTACHMENT_LOAD_OP_LOAD, VK_ATTACHMENT_LOAD_OP_DONT_CARE}};
    const VulkanTexture& texture = own(target.texture);
    enter(texture, target.load == Load::keep);
    return {.sType = VK_STRUCTURE_TYPE_RENDERING_ATTACHMENT_INFO,
            .imageView = texture.view,
            .imageLayout = texture.target_layout(),
            .loadOp = loads[target.load],
            .storeOp = target.store ? VK_ATTACHMENT_STORE_OP_STORE : VK_ATTACHMENT_STORE_OP_DONT_CARE};
}

void VulkanDevice::begin(const Pass& pass) {
    pass_ = pass;
    VkRenderingAttachmentInfo colour{}, depth{};
    if (pass.colour) {
        colour = attach(*pass.colour);
        std::ranges::copy(pass.colour->clear, colour.clearValue.color.float32);
    }
    if (pass.colour && pass.colour->resolve) {
        const VulkanTexture& resolved = own(pass.colour->resolve);
        enter(resolved, false);
        colour.resolveMode = VK_RESOLVE_MODE_AVERAGE_BIT;
        colour.resolveImageView = resolved.view;
        colour.resolveImageLayout = resolved.target_layout();
    }
    if (pass.depth) {
        depth = attach(*pass.depth);
        depth.clearValue.depthStencil.depth = pass.depth->clear;
    }
    const TextureShape& shape = (pass.colour ? pass.colour->texture : pass.depth->texture)->shape;
    const VkExtent2D size{shape.width, shape.height};
    record_barriers();
    const VkRenderingInfo info{.sType = VK_STRUCTURE_TYPE_RENDERING_INFO,
                               .renderArea = {{0, 0}, size},
                               .layerCount = 1,
                               .colorAttachmentCount = pass.colour ? 1u : 0u,
                               .pColorAttachments = &colour,
                               .pDepthAttachment = pass.depth ? &depth : nullptr};
    vkCmdBeginRendering(now().drawing, &info);
    set_viewport({0, 0, size.width, size.height});
    waiting_vertices_ = 0;
}

void VulkanDevice::end() {
    vkCmdEndRendering(now().drawing);
    const auto leave = [&](const Texture& texture) {
        const VulkanTexture& t = own(texture);
        barriers_.push_back(layout_barrier(t, t.target_layout(), t.rest_layout(), target_writes,
                                           t.read_by_shaders() ? shader_reads : target_writes));
    };
    if (pass_->colour) leave(pass_->colour->texture);
    if (pass_->colour && pass_->colour->resolve) leave(pass_->colour->resolve);
    if (pass_->depth) leave(pass_->depth->texture);
    pass_.reset();
}

void VulkanDevice::record_barriers() {
    if (barriers_.empty()) return;
    // Software renderers wait at a barrier until all cores are idle, unless it is the first command of its buffer.
    if (card_.kind == CardKind::processor) {
        check(vkEndCommandBuffer(now().drawing), "end a pass");
        now().drawing = begin_commands();
    }
    record(now().drawing, barriers_);
    barriers_.clear();
}

void VulkanDevice::set_viewport(const Area& area) {
    const VkViewport viewport{static_cast<float>(area.x),
                              static_cast<float>(area.y),
                              static_cast<float>(area.width),
                              static_cast<float>(area.height),
                              0,
                              1};
    vkCmdSetViewport(now().drawing, 0, 1, &viewport);
    set_scissor(area);
}

void VulkanDevice::set_scissor(const Area& area) {
    const VkRect2D scissor{{static_cast<std::int32_t>(area.x), static_cast<std::int32_t>(area.y)},
                           {area.width, area.height}};
    vkCmdSetScissor(now().drawing, 0, 1, &scissor);
}

void VulkanDevice::set(const Pipeline& pipeline) {
    vkCmdBindPipeline(now().drawing, VK_PIPELINE_BIND_POINT_GRAPHICS, own(pipeline).pipeline);
}

void VulkanDevice::set(std::uint32_t index, const Group& group) {
    vkCmdBindDescriptorSets(now().drawing, VK_PIPELINE_BIND_POINT_GRAPHICS, core_->pipeline_layout, index, 1,
                            &own(group).set, 0, nullptr);
}

void VulkanDevice::set_vertices(std::uint32_t first, std::span<const VertexStream> streams) {
    std::array<VkBuffer, most_streams> buffers;
    std::array<VkDeviceSize, most_streams> offsets, strides;
    for (std::size_t i = 0; i < streams.size(); ++i) {
        buffers.at(i) = own(*streams[i].range.buffer).buffer;
        offsets.at(i) = streams[i].range.offset;
        strides.at(i) = streams[i].stride;
    }
    vkCmdBindVertexBuffers2(now().drawing, first, static_cast<std::uint32_t>(streams.size()), buffers.data(),
                            offsets.data(), nullptr, strides.data());
}

void VulkanDevice::set_indices(const BufferRange& indices) {
    vkCmdBindIndexBuffer(now().drawing, own(*indices.buffer).buffer, indices.offset, VK_INDEX_TYPE_UINT32);
}

void VulkanDevice::flush_vertices(const Draw& next) {
    FrameInFlight& frame = now();
    if (waiting_vertices_ >= vertices_at_once && frame.timestamps && frame.timestamps_taken < most_timestamps) {
        vkCmdWriteTimestamp2(frame.drawing, VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT, frame.timestamps,
                             frame.timestamps_taken++);
        waiting_vertices_ = 0;
    }
    waiting_vertices_ += next.count * next.instances;
}

void VulkanDevice::draw(const Draw& d) { vkCmdDraw(now().drawing, d.count, d.instances, d.first, d.first_instance); }

void VulkanDevice::draw_indexed(const Draw& d) {
    flush_vertices(d);
    vkCmdDrawIndexed(now().drawing, d.count, d.instances, d.first, 0, d.first_instance);
}

// ---- frames

void VulkanDevice::send(bool to_window) {
    FrameInFlight& frame = now();
    for (const Texture& texture : std::exchange(written_, {}))
        record(frame.uploads,
               layout_barrier(own(texture), VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, own(texture).rest_layout(), copies,
                              {VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT, VK_ACCESS_2_MEMORY_READ_BIT}));
    // Uploads finish before anything is drawn.
    const VkMemoryBarrier2 barrier{.sType = VK_STRUCTURE_TYPE_MEMORY_BARRIER_2,
                                   .srcStageMask = copies.stages,
                                   .srcAccessMask = VK_ACCESS_2_TRANSFER_WRITE_BIT,
                                   .dstStageMask = VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT,
                                   .dstAccessMask = VK_ACCESS_2_MEMORY_READ_BIT};
    const VkDependencyInfo dependency{
        .sType = VK_STRUCTURE_TYPE_DEPENDENCY_INFO, .memoryBarrierCount = 1, .pMemoryBarriers = &barrier};
    vkCmdPipelineBarrier2(frame.uploads, &dependency);
    check(vkEndCommandBuffer(frame.uploads), "end a frame");
    check(vkEndCommandBuffer(frame.drawing), "end a frame");

    std::vector<VkCommandBufferSubmitInfo> buffers;
    for (VkCommandBuffer commands : std::span(frame.commands).first(frame.begun))
        buffers.push_back({.sType = VK_STRUCTURE_TYPE_COMMAND_BUFFER_SUBMIT_INFO, .commandBuffer = commands});
    VkSemaphoreSubmitInfo image_free{.sType = VK_STRUCTURE_TYPE_SEMAPHORE_SUBMIT_INFO,
                                     .stageMask = VK_PIPELINE_STAGE_2_ALL_TRANSFER_BIT};
    VkSemaphoreSubmitInfo image_drawn{.sType = VK_STRUCTURE_TYPE_SEMAPHORE_SUBMIT_INFO,
                                      .stageMask = VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT};
    if (to_window) {
        image_free.semaphore = window_->image_free();
        image_drawn.semaphore = window_->image_drawn();
    }
    const VkSubmitInfo2 info{.sType = VK_STRUCTURE_TYPE_SUBMIT_INFO_2,
                             .waitSemaphoreInfoCount = to_window,
                             .pWaitSemaphoreInfos = &image_free,
                             .commandBufferInfoCount = static_cast<std::uint32_t>(buffers.size()),
                             .pCommandBufferInfos = buffers.data(),
                             .signalSemaphoreInfoCount = to_window,
                             .pSignalSemaphoreInfos = &image_drawn};
    check(vkQueueSubmit2(core_->queue, 1, &info, frame.done), "draw a frame");
    frame.number = core_->recording++;
    if (to_window) window_->show();
    turn_ = (turn_ + 1) % frames_.size();
    finish(now());
    start_frame();
    std::erase_if(under_way_, [](const auto& pipeline) { return pipeline->ready(); });
}

// A frame that is finished before the screen's next refresh is shown at once, not one frame later.
void VulkanDevice::show_in_time(FrameInFlight& sent) {
    const auto left = static_cast<std::uint64_t>(memory_window_->left().count());
    if (vkWaitForFences(core_->device, 1, &sent.done, VK_TRUE, left) == VK_SUCCESS) finish(sent);
    memory_window_->wait();
}

bool VulkanDevice::submit(const Texture& shown) {
    FrameInFlight& frame = now();
    record_barriers();
    bool to_window = false;
    if (shown && (window_ || memory_window_)) {
        const VulkanTexture& picture = own(shown);
        VkCommandBuffer commands = now().drawing;
        record(commands, layout_barrier(picture, picture.rest_layout(), VK_IMAGE_LAYOUT_TRANSFER_SRC_OPTIMAL,
                                        shader_reads, copies));
        if (memory_window_) memory_window_->draw(commands, picture, turn_);
        if (window_) to_window = window_->draw(commands, picture);
        barriers_.push_back(
            layout_barrier(picture, VK_IMAGE_LAYOUT_TRANSFER_SRC_OPTIMAL, picture.rest_layout(), copies, shader_reads));
    }
    send(to_window);
    if (shown && memory_window_) show_in_time(frame);
    return to_window || !shown || !window_;
}

void VulkanDevice::set_vsync(bool on) {
    if (window_) window_->set_vsync(on);
    if (memory_window_) memory_window_->set_vsync(on);
}

void VulkanDevice::wait() {
    record_barriers();
    send(false);
    for (FrameInFlight& frame : frames_) finish(frame);
}

std::vector<std::byte> VulkanDevice::read(const Texture& texture) {
    const VulkanTexture& picture = own(texture);
    const std::size_t size =
        std::size_t{picture.shape.width} * picture.shape.height * bytes_per_pixel(picture.shape.format);
    const VulkanBuffer buffer(core_, size, VK_BUFFER_USAGE_TRANSFER_DST_BIT,
                              VK_MEMORY_PROPERTY_HOST_VISIBLE_BIT | VK_MEMORY_PROPERTY_HOST_COHERENT_BIT |
                                  VK_MEMORY_PROPERTY_HOST_CACHED_BIT);
    record_barriers();
    VkCommandBuffer commands = now().drawing;
    record(commands,
           layout_barrier(picture, picture.rest_layout(), VK_IMAGE_LAYOUT_TRANSFER_SRC_OPTIMAL, shader_reads, copies));
    const VkBufferImageCopy copy{.imageSubresource = {picture.aspect(), 0, 0, 1},
                                 .imageExtent = {picture.shape.width, picture.shape.height, 1}};
    vkCmdCopyImageToBuffer(commands, picture.image, VK_IMAGE_LAYOUT_TRANSFER_SRC_OPTIMAL, buffer.buffer, 1, &copy);
    record(commands,
           layout_barrier(picture, VK_IMAGE_LAYOUT_TRANSFER_SRC_OPTIMAL, picture.rest_layout(), copies, shader_reads));
    wait();
    return {buffer.memory.mapped(), buffer.memory.mapped() + size};
}

}  // namespace

std::expected<std::unique_ptr<Device>, std::string> open_vulkan(const DeviceOptions& wish) {
    auto started = start_vulkan(wish);
    if (!started) return std::unexpected(started.error());
    try {
        return std::make_unique<VulkanDevice>(*started, wish);
    } catch (const DeviceLost& lost) {
        return std::unexpected(lost.what());
    }
}

}  // namespace engine::gpu
