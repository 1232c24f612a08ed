#include "engine/gpu/vulkan_objects.hpp"

#include <algorithm>
#include <bit>

#include "engine/gpu/shaders.hpp"
#include "qv_base/table.hpp"

namespace engine::gpu {

VulkanBuffer::VulkanBuffer(VulkanCoreRef made_by, std::size_t bytes, VkBufferUsageFlags usage,
                           VkMemoryPropertyFlags place)
    : core(std::move(made_by)) {
    size = bytes;
    const VkBufferCreateInfo info{.sType = VK_STRUCTURE_TYPE_BUFFER_CREATE_INFO,
                                  .size = std::max<std::size_t>(bytes, 4),
                                  .usage = usage,
                                  .sharingMode = VK_SHARING_MODE_EXCLUSIVE};
    check(vkCreateBuffer(core->device, &info, nullptr, &buffer), "make a buffer");
    VkMemoryRequirements needs;
    vkGetBufferMemoryRequirements(core->device, buffer, &needs);
    memory = core->memory->take(needs, place, false);
    check(vkBindBufferMemory(core->device, buffer, memory.block->memory, memory.offset), "place a buffer");
}

VulkanBuffer::~VulkanBuffer() {
    core->retire([raw = core.get(), b = buffer, m = memory] {
        vkDestroyBuffer(raw->device, b, nullptr);
        raw->memory->give_back(m);
    });
}

VulkanTexture::VulkanTexture(VulkanCoreRef made_by, const TextureShape& its_shape) : core(std::move(made_by)) {
    shape = its_shape;
    const bool depth = shape.format == Format::depth32f;
    VkImageUsageFlags usage = 0;
    if (read_by_shaders()) usage |= VK_IMAGE_USAGE_SAMPLED_BIT;
    if (shape.samples == 1) usage |= VK_IMAGE_USAGE_TRANSFER_DST_BIT | VK_IMAGE_USAGE_TRANSFER_SRC_BIT;
    if (shape.target)
        usage |= depth ? VK_IMAGE_USAGE_DEPTH_STENCIL_ATTACHMENT_BIT : VK_IMAGE_USAGE_COLOR_ATTACHMENT_BIT;
    const bool has_twin = shape.target && core->reads_by_twins;
    VkImageCreateFlags flags = shape.cube ? VK_IMAGE_CREATE_CUBE_COMPATIBLE_BIT : 0;
    if (has_twin) flags |= VK_IMAGE_CREATE_ALIAS_BIT;
    const VkImageCreateInfo info{.sType = VK_STRUCTURE_TYPE_IMAGE_CREATE_INFO,
                                 .flags = flags,
                                 .imageType = VK_IMAGE_TYPE_2D,
                                 .format = vulkan_format(shape.format),
                                 .extent = {shape.width, shape.height, 1},
                                 .mipLevels = shape.mips,
                                 .arrayLayers = shape.cube ? 6u : 1u,
                                 .samples = static_cast<VkSampleCountFlagBits>(shape.samples),
                                 .tiling = VK_IMAGE_TILING_OPTIMAL,
                                 .usage = usage,
                                 .sharingMode = VK_SHARING_MODE_EXCLUSIVE,
                                 .initialLayout = VK_IMAGE_LAYOUT_UNDEFINED};
    check(vkCreateImage(core->device, &info, nullptr, &image), "make a texture");
    VkMemoryRequirements needs;
    vkGetImageMemoryRequirements(core->device, image, &needs);
    memory = core->memory->take(needs, VK_MEMORY_PROPERTY_DEVICE_LOCAL_BIT, true);
    const auto place = [&](VkImage placed) {
        check(vkBindImageMemory(core->device, placed, memory.block->memory, memory.offset), "place a texture");
        const VkImageViewCreateInfo view_info{.sType = VK_STRUCTURE_TYPE_IMAGE_VIEW_CREATE_INFO,
                                              .image = placed,
                                              .viewType = shape.cube ? VK_IMAGE_VIEW_TYPE_CUBE : VK_IMAGE_VIEW_TYPE_2D,
                                              .format = info.format,
                                              .subresourceRange = whole()};
        VkImageView made = VK_NULL_HANDLE;
        check(vkCreateImageView(core->device, &view_info, nullptr, &made), "make a texture's view");
        return made;
    };
    view = place(image);
    if (!has_twin) return;
    check(vkCreateImage(core->device, &info, nullptr, &twin), "make a texture");
    twin_view = place(twin);
}

VulkanTexture::~VulkanTexture() {
    core->retire([raw = core.get(), images = std::array{image, twin}, views = std::array{view, twin_view}, m = memory] {
        for (VkImageView v : views) vkDestroyImageView(raw->device, v, nullptr);
        for (VkImage i : images) vkDestroyImage(raw->device, i, nullptr);
        raw->memory->give_back(m);
    });
}

VulkanSampler::VulkanSampler(VulkanCoreRef made_by, const SamplerRules& rules, float largest_anisotropy)
    : core(std::move(made_by)) {
    const VkFilter filter = rules.smooth ? VK_FILTER_LINEAR : VK_FILTER_NEAREST;
    const VkSamplerAddressMode wrap =
        rules.wrap == Wrap::repeat ? VK_SAMPLER_ADDRESS_MODE_REPEAT : VK_SAMPLER_ADDRESS_MODE_CLAMP_TO_EDGE;
    const float anisotropy = std::min(rules.anisotropy, largest_anisotropy);
    const VkSamplerCreateInfo info{
        .sType = VK_STRUCTURE_TYPE_SAMPLER_CREATE_INFO,
        .flags = core->non_seamless_cubes && !rules.mips ? VkFlags{VK_SAMPLER_CREATE_NON_SEAMLESS_CUBE_MAP_BIT_EXT} : 0,
        .magFilter = filter,
        .minFilter = filter,
        .mipmapMode = rules.smooth && rules.mips ? VK_SAMPLER_MIPMAP_MODE_LINEAR : VK_SAMPLER_MIPMAP_MODE_NEAREST,
        .addressModeU = wrap,
        .addressModeV = wrap,
        .addressModeW = wrap,
        .anisotropyEnable = anisotropy > 1,
        .maxAnisotropy = anisotropy,
        .compareEnable = rules.compares_depth,
        .compareOp = VK_COMPARE_OP_GREATER_OR_EQUAL,
        .maxLod = rules.mips ? VK_LOD_CLAMP_NONE : 0};
    check(vkCreateSampler(core->device, &info, nullptr, &sampler), "make a sampler");
}

VulkanSampler::~VulkanSampler() {
    core->retire([raw = core.get(), s = sampler] { vkDestroySampler(raw->device, s, nullptr); });
}

VulkanGroup::~VulkanGroup() {
    core->retire([raw = core.get(), p = pool, s = set] { vkFreeDescriptorSets(raw->device, p, 1, &s); });
}

void make_layouts(VulkanCore& core) {
    const auto group = [&](std::uint32_t uniforms, std::uint32_t uniform_count, std::uint32_t textures,
                           std::uint32_t texture_count) {
        std::vector<VkDescriptorSetLayoutBinding> bindings;
        const auto add = [&](std::uint32_t first, std::uint32_t count, VkDescriptorType type) {
            for (std::uint32_t i = 0; i < count; ++i)
                bindings.push_back(
                    {first + i, type, 1, VK_SHADER_STAGE_VERTEX_BIT | VK_SHADER_STAGE_FRAGMENT_BIT, nullptr});
        };
        add(uniforms, uniform_count, VK_DESCRIPTOR_TYPE_UNIFORM_BUFFER);
        add(textures, texture_count, VK_DESCRIPTOR_TYPE_COMBINED_IMAGE_SAMPLER);
        const VkDescriptorSetLayoutCreateInfo info{.sType = VK_STRUCTURE_TYPE_DESCRIPTOR_SET_LAYOUT_CREATE_INFO,
                                                   .bindingCount = static_cast<std::uint32_t>(bindings.size()),
                                                   .pBindings = bindings.data()};
        VkDescriptorSetLayout layout = VK_NULL_HANDLE;
        check(vkCreateDescriptorSetLayout(core.device, &info, nullptr, &layout), "lay out a group");
        return layout;
    };
    core.group_layouts[0] = group(view_uniforms, view_uniform_count, view_textures, view_texture_count);
    core.group_layouts[1] = group(material_uniforms, material_uniform_count, material_textures, material_texture_count);
    const VkPipelineLayoutCreateInfo info{
        .sType = VK_STRUCTURE_TYPE_PIPELINE_LAYOUT_CREATE_INFO, .setLayoutCount = 2, .pSetLayouts = core.group_layouts};
    check(vkCreatePipelineLayout(core.device, &info, nullptr, &core.pipeline_layout), "lay out pipelines");
}

// ---- pipelines

namespace {

VkFormat vulkan_format(Attribute attribute) {
    constexpr qv_base::Table<Attribute, VkFormat> formats{{VK_FORMAT_R32G32_SFLOAT, VK_FORMAT_R32G32B32_SFLOAT,
                                                           VK_FORMAT_R32G32B32A32_SFLOAT, VK_FORMAT_R16G16B16A16_UINT,
                                                           VK_FORMAT_R32G32B32A32_UINT}};
    return formats[attribute];
}

VkPipelineColorBlendAttachmentState blending(Blend blend) {
    const auto over = [](VkBlendFactor source, VkBlendFactor behind) {
        return VkPipelineColorBlendAttachmentState{.blendEnable = VK_TRUE,
                                                   .srcColorBlendFactor = source,
                                                   .dstColorBlendFactor = behind,
                                                   .colorBlendOp = VK_BLEND_OP_ADD,
                                                   .srcAlphaBlendFactor = VK_BLEND_FACTOR_ONE,
                                                   .dstAlphaBlendFactor = VK_BLEND_FACTOR_ONE_MINUS_SRC_ALPHA,
                                                   .alphaBlendOp = VK_BLEND_OP_ADD};
    };
    VkPipelineColorBlendAttachmentState state{};
    if (blend == Blend::alpha) state = over(VK_BLEND_FACTOR_SRC_ALPHA, VK_BLEND_FACTOR_ONE_MINUS_SRC_ALPHA);
    if (blend == Blend::add) {
        state = over(VK_BLEND_FACTOR_SRC_ALPHA, VK_BLEND_FACTOR_ONE);
        state.srcAlphaBlendFactor = VK_BLEND_FACTOR_ZERO;
        state.dstAlphaBlendFactor = VK_BLEND_FACTOR_ONE;
    }
    if (blend == Blend::premultiplied) state = over(VK_BLEND_FACTOR_ONE, VK_BLEND_FACTOR_ONE_MINUS_SRC_ALPHA);
    state.colorWriteMask = 0xF;
    return state;
}

struct Module {
    VkDevice device;
    VkShaderModule module = VK_NULL_HANDLE;

    Module(VkDevice on, std::string_view name) : device(on) {
        const auto spirv = find_shader(name).spirv;
        const VkShaderModuleCreateInfo info{.sType = VK_STRUCTURE_TYPE_SHADER_MODULE_CREATE_INFO,
                                            .codeSize = spirv.size_bytes(),
                                            .pCode = spirv.data()};
        check(vkCreateShaderModule(device, &info, nullptr, &module), "read a shader");
    }
    Module(const Module&) = delete;
    Module& operator=(const Module&) = delete;
    ~Module() { vkDestroyShaderModule(device, module, nullptr); }
};

// The shaders of a pipeline, with the values of their constants.
struct Stages {
    Module vertex;
    std::optional<Module> fragment;
    std::vector<VkSpecializationMapEntry> entries;
    VkSpecializationInfo constants{};
    std::vector<VkPipelineShaderStageCreateInfo> stages;

    Stages(VkDevice device, const PipelineRules& rules) : vertex(device, rules.vertex) {
        for (std::size_t i = 0; i < rules.constants.size(); ++i)
            entries.push_back({rules.constants[i].first, static_cast<std::uint32_t>(i * 8 + 4), 4});
        constants = {static_cast<std::uint32_t>(entries.size()), entries.data(), rules.constants.size() * 8,
                     rules.constants.data()};
        add(VK_SHADER_STAGE_VERTEX_BIT, vertex);
        if (rules.fragment.empty()) return;
        add(VK_SHADER_STAGE_FRAGMENT_BIT, fragment.emplace(device, rules.fragment));
    }
    Stages(const Stages&) = delete;  // the stages point at the constants
    Stages& operator=(const Stages&) = delete;

  private:
    void add(VkShaderStageFlagBits which, const Module& shader) {
        stages.push_back({.sType = VK_STRUCTURE_TYPE_PIPELINE_SHADER_STAGE_CREATE_INFO,
                          .stage = which,
                          .module = shader.module,
                          .pName = "main",
                          .pSpecializationInfo = &constants});
    }
};

VkPipelineRasterizationStateCreateInfo rasterising(const PipelineRules& rules) {
    constexpr qv_base::Table<Cull, VkCullModeFlags> culls{
        {VK_CULL_MODE_NONE, VK_CULL_MODE_BACK_BIT, VK_CULL_MODE_FRONT_BIT}};
    return {.sType = VK_STRUCTURE_TYPE_PIPELINE_RASTERIZATION_STATE_CREATE_INFO,
            .polygonMode = VK_POLYGON_MODE_FILL,
            .cullMode = culls[rules.cull],
            .frontFace = VK_FRONT_FACE_COUNTER_CLOCKWISE,
            .depthBiasEnable = rules.depth_bias != 0 || rules.depth_slope_bias != 0,
            .depthBiasConstantFactor = rules.depth_bias,
            .depthBiasSlopeFactor = rules.depth_slope_bias,
            .lineWidth = 1};
}

VkPipelineDepthStencilStateCreateInfo depth_test(const PipelineRules& rules) {
    constexpr qv_base::Table<Depth, VkCompareOp> compares{
        {VK_COMPARE_OP_ALWAYS, VK_COMPARE_OP_ALWAYS, VK_COMPARE_OP_GREATER, VK_COMPARE_OP_GREATER_OR_EQUAL}};
    return {.sType = VK_STRUCTURE_TYPE_PIPELINE_DEPTH_STENCIL_STATE_CREATE_INFO,
            .depthTestEnable = rules.depth != Depth::none,
            .depthWriteEnable = rules.depth != Depth::none && rules.writes_depth,
            .depthCompareOp = compares[rules.depth]};
}

struct VertexLayout {
    std::vector<VkVertexInputBindingDescription> streams;
    std::vector<VkVertexInputAttributeDescription> attributes;
};

VertexLayout vertex_layout(const std::vector<VertexInput>& inputs) {
    VertexLayout layout;
    for (const VertexInput& input : inputs) {
        layout.attributes.push_back({input.location, input.stream, vulkan_format(input.attribute), input.offset});
        if (std::ranges::find(layout.streams, input.stream, &VkVertexInputBindingDescription::binding) ==
            layout.streams.end())
            layout.streams.push_back(
                {input.stream, 0, input.per_instance ? VK_VERTEX_INPUT_RATE_INSTANCE : VK_VERTEX_INPUT_RATE_VERTEX});
    }
    return layout;
}

VkPipeline make_pipeline(const VulkanCore& core, const PipelineRules& rules) {
    const Stages shaders(core.device, rules);
    const VertexLayout layout = vertex_layout(rules.inputs);
    const VkPipelineVertexInputStateCreateInfo vertex_input{
        .sType = VK_STRUCTURE_TYPE_PIPELINE_VERTEX_INPUT_STATE_CREATE_INFO,
        .vertexBindingDescriptionCount = static_cast<std::uint32_t>(layout.streams.size()),
        .pVertexBindingDescriptions = layout.streams.data(),
        .vertexAttributeDescriptionCount = static_cast<std::uint32_t>(layout.attributes.size()),
        .pVertexAttributeDescriptions = layout.attributes.data()};
    const VkPipelineInputAssemblyStateCreateInfo assembly{
        .sType = VK_STRUCTURE_TYPE_PIPELINE_INPUT_ASSEMBLY_STATE_CREATE_INFO,
        .topology = rules.primitive == Primitive::lines ? VK_PRIMITIVE_TOPOLOGY_LINE_LIST
                                                        : VK_PRIMITIVE_TOPOLOGY_TRIANGLE_LIST};
    const VkPipelineViewportStateCreateInfo viewport{
        .sType = VK_STRUCTURE_TYPE_PIPELINE_VIEWPORT_STATE_CREATE_INFO, .viewportCount = 1, .scissorCount = 1};
    const VkPipelineRasterizationStateCreateInfo raster = rasterising(rules);
    const VkPipelineMultisampleStateCreateInfo samples{
        .sType = VK_STRUCTURE_TYPE_PIPELINE_MULTISAMPLE_STATE_CREATE_INFO,
        .rasterizationSamples = static_cast<VkSampleCountFlagBits>(rules.samples)};
    const VkPipelineDepthStencilStateCreateInfo depth = depth_test(rules);
    VkPipelineColorBlendAttachmentState blend = blending(rules.blend);
    if (!rules.writes_colour) blend.colorWriteMask = 0;
    const std::uint32_t colours = rules.colour == Format::none ? 0 : 1;
    const VkPipelineColorBlendStateCreateInfo blends{.sType = VK_STRUCTURE_TYPE_PIPELINE_COLOR_BLEND_STATE_CREATE_INFO,
                                                     .attachmentCount = colours,
                                                     .pAttachments = &blend};
    constexpr VkDynamicState changing[] = {VK_DYNAMIC_STATE_VIEWPORT, VK_DYNAMIC_STATE_SCISSOR,
                                           VK_DYNAMIC_STATE_VERTEX_INPUT_BINDING_STRIDE};
    const VkPipelineDynamicStateCreateInfo dynamic{.sType = VK_STRUCTURE_TYPE_PIPELINE_DYNAMIC_STATE_CREATE_INFO,
                                                   .dynamicStateCount = layout.streams.empty() ? 2u : 3u,
                                                   .pDynamicStates = changing};
    const VkFormat colour = vulkan_format(rules.colour);
    const VkPipelineRenderingCreateInfo targets{.sType = VK_STRUCTURE_TYPE_PIPELINE_RENDERING_CREATE_INFO,
                                                .colorAttachmentCount = colours,
                                                .pColorAttachmentFormats = &colour,
                                                .depthAttachmentFormat = vulkan_format(rules.depth_format)};
    const VkGraphicsPipelineCreateInfo info{.sType = VK_STRUCTURE_TYPE_GRAPHICS_PIPELINE_CREATE_INFO,
                                            .pNext = &targets,
                                            .stageCount = static_cast<std::uint32_t>(shaders.stages.size()),
                                            .pStages = shaders.stages.data(),
                                            .pVertexInputState = &vertex_input,
                                            .pInputAssemblyState = &assembly,
                                            .pViewportState = &viewport,
                                            .pRasterizationState = &raster,
                                            .pMultisampleState = &samples,
                                            .pDepthStencilState = &depth,
                                            .pColorBlendState = &blends,
                                            .pDynamicState = &dynamic,
                                            .layout = core.pipeline_layout};
    VkPipeline pipeline = VK_NULL_HANDLE;
    check(vkCreateGraphicsPipelines(core.device, core.pipeline_cache, 1, &info, nullptr, &pipeline), "make a pipeline");
    return pipeline;
}

}  // namespace

void VulkanPipeline::make(const PipelineRules& rules) {
    try {
        pipeline = make_pipeline(*core, rules);
    } catch (...) {
        fault_ = std::current_exception();
    }
    made_ = true;
}

bool VulkanPipeline::ready() const {
    if (made_ && fault_) std::rethrow_exception(fault_);
    return made_;
}

VulkanPipeline::~VulkanPipeline() {
    core->retire([raw = core.get(), p = pipeline] { vkDestroyPipeline(raw->device, p, nullptr); });
}

}  // namespace engine::gpu
