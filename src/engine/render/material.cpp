#include "engine/render/material.hpp"

#include <algorithm>

#include "engine/render/blocks.hpp"
#include "engine/render/mesh.hpp"
#include "qv_base/invariant.hpp"

namespace engine::render {

namespace {

// Bits of the shaders' constant `pictures`.
std::uint32_t pictures_of(const Surface& s) {
    std::uint32_t bits = 0, bit = 1;
    for (const Picture* picture : {&s.base_picture, &s.emission_picture, &s.metallic_roughness_picture,
                                   &s.normal_picture, &s.occlusion_picture}) {
        if (picture->texture) bits |= bit;
        bit <<= 1;
    }
    return bits;
}

class Bits {
  public:
    Bits& add(std::uint64_t value, unsigned width) {
        qv_base::invariant(value >> width == 0, "a pipeline's choices fit their bits");
        bits_ = bits_ << width | value;
        return *this;
    }
    std::uint64_t all() const { return bits_; }

  private:
    std::uint64_t bits_ = 0;
};

}  // namespace

std::uint64_t Pipelines::look_of(const Surface& s) {
    auto stages = std::ranges::find(stages_, s.stages);
    if (stages == stages_.end()) stages = stages_.insert(stages_.end(), s.stages);
    return Bits()
        .add(pictures_of(s), 5)
        .add(static_cast<std::uint64_t>(s.alpha_mode), 2)
        .add(static_cast<std::uint64_t>(s.cull), 2)
        .add(s.lit, 1)
        .add(s.fog, 1)
        .add(s.double_sided, 1)
        .add(s.through_walls, 1)
        .add(static_cast<std::uint64_t>(stages - stages_.begin()), 8)
        .all();
}

const gpu::Pipeline& Pipelines::find(const Material& material, const PassLook& pass, DrawLook draw) {
    const std::uint64_t key = Bits()
                                  .add(material.look, 21)
                                  .add(static_cast<std::uint64_t>(pass.purpose), 2)
                                  .add(pass.samples, 4)
                                  .add(pass.sun_cascades, 3)
                                  .add(pass.spots, 2)
                                  .add(pass.surroundings, 1)
                                  .add(pass.fog, 1)
                                  .add(pass.corner_shade, 1)
                                  .add(draw.skinned, 1)
                                  .add(static_cast<std::uint64_t>(draw.fading), 2)
                                  .all();
    gpu::Pipeline& pipeline = made_[key];
    if (!pipeline) pipeline = make(material, pass, draw);
    return pipeline;
}

gpu::Pipeline Pipelines::make(const Material& material, const PassLook& pass, DrawLook draw) const {
    const Surface& s = material.surface;
    const bool scene = pass.purpose == Purpose::scene, shades = scene && draw.fading != Fading::depth;
    const bool holes = s.alpha_mode == AlphaMode::mask;
    const std::string vertex = (s.stages.vertex.empty() ? "mesh" : s.stages.vertex) + ".vert";
    const std::string fragment = (s.stages.fragment.empty() ? "mesh" : s.stages.fragment) + ".frag";
    gpu::PipelineRules rules{.vertex = vertex,
                             .fragment = shades  ? std::string_view(fragment)
                                         : holes ? "cover.frag"
                                                 : "",
                             .inputs = vertex_inputs(),
                             .constants = {{0, draw.skinned},
                                           {1, static_cast<int>(pictures_of(s))},
                                           {2, static_cast<int>(s.alpha_mode)},
                                           {3, s.lit},
                                           {4, s.double_sided},
                                           {6, pass.sun_cascades},
                                           {7, pass.fog && s.fog},
                                           {8, pass.surroundings},
                                           {9, pass.spots},
                                           {10, pass.corner_shade && !material.blended()},
                                           {11, !shades && !holes},
                                           {12, !s.stages.fragment.empty()}},
                             .cull = s.cull,
                             .depth = gpu::Depth::nearer_or_equal,
                             .colour = scene ? scene_format : gpu::Format::none,
                             .depth_format = gpu::Format::depth32f,
                             .samples = pass.samples};
    if (scene && !shades) rules.writes_colour = false;
    if (draw.fading == Fading::colour) {
        rules.writes_depth = false;
        rules.blend = gpu::Blend::alpha;
    }
    if (scene && material.blended()) {
        rules.writes_depth = false;
        rules.blend = s.alpha_mode == AlphaMode::add ? gpu::Blend::add : gpu::Blend::alpha;
        if (s.through_walls) rules.depth = gpu::Depth::always;
    }
    // What casts shadows shows the light its back too, so that thin things have one.
    if (pass.purpose == Purpose::shadow) rules.cull = gpu::Cull::none;
    return device_.make_pipeline(rules);
}

void fill(gpu::Device& device, Pipelines& pipelines, Material& material, const Surface& s) {
    static std::uint32_t last_number = 0;
    if (material.number == 0) material.number = ++last_number;
    material.surface = s;
    material.look = pipelines.look_of(s);

    const auto with_w = [](Vec3 v, float w) { return Vec4{v.x, v.y, v.z, w}; };
    struct {
        MaterialBlock standard;
        std::array<Vec4, 11> gap;  // blocks start at multiples of 256 bytes
        std::array<Vec4, 8> custom;
    } block{.standard = {.base_colour = s.base_colour,
                         .emission = with_w(s.emission, s.alpha_cutoff),
                         .look = {s.roughness, s.metallic, s.reflectance, 0},
                         .uv_x = s.uv_transform[0],
                         .uv_y = s.uv_transform[1]},
            .gap = {},
            .custom = s.custom};
    material.uniforms = device.make_buffer(gpu::bytes_of_value(block));

    const gpu::BufferObject* uniforms = material.uniforms.get();
    std::vector<gpu::Binding> bindings{
        {.number = gpu::material_uniforms, .uniforms = {uniforms, 0, sizeof block.standard}},
        {.number = gpu::material_uniforms + 1, .uniforms = {uniforms, 256, sizeof block.custom}}};
    std::uint32_t number = gpu::material_textures;
    for (const Picture* picture : {&s.base_picture, &s.emission_picture, &s.metallic_roughness_picture,
                                   &s.normal_picture, &s.occlusion_picture, &s.custom_picture})
        bindings.push_back({.number = number++, .texture = picture->texture, .sampler = picture->sampler});
    material.group = device.make_group(1, bindings);
}

}  // namespace engine::render
