#include "engine/render/material.hpp"

#include "engine/render/blocks.hpp"

namespace engine::render {

void fill(gpu::Device& device, Material& material, const Surface& s) {
    static std::uint32_t last_number = 0;
    if (material.number == 0) material.number = ++last_number;
    material.surface = s;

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
