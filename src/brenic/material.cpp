#include "brenic/material.hpp"

#include <algorithm>
#include <bit>

#include "brenic_api/image.hpp"
#include "qv_base/numbers.hpp"

namespace brenic {

namespace {

using engine::render::AlphaMode;

void make_opaque(Material& material) {
    material.base_colour.w = 1;
    material.alpha_mode = AlphaMode::opaque;
    material.double_sided = false;
    material.cull = engine::gpu::Cull::back;
}

void make_transparent(Material& material) {
    material.alpha_mode = AlphaMode::blend;
    material.double_sided = true;
    material.cull = engine::gpu::Cull::none;
}

}  // namespace

Vec4 linear(Colour colour) {
    if (colour.linear) return colour.value;
    auto channel = brenic_api::linear_from_srgb;
    return {channel(colour.value.x), channel(colour.value.y), channel(colour.value.z), colour.value.w};
}

Material make_material(const Paint& paint, float brightness) {
    Vec3 colour = xyz(linear(paint.colour));
    Material out;
    out.base_colour = engine::with_w(colour * (brightness * (paint.glow > 0 ? 0.4f : 1.0f)), paint.opacity);
    out.emission = colour * paint.glow;
    out.roughness = paint.roughness;
    out.metallic = paint.metallic;
    if (paint.opacity < 1) make_transparent(out);
    return out;
}

Material make_opaque_material(const Paint& paint) {
    Material out = make_material(paint);
    make_opaque(out);
    return out;
}

std::uint32_t MaterialCache::number_of(const Paint& paint, float dimming) {
    const Vec4& c = paint.colour.value;
    Key key{paint.colour.linear};
    std::size_t at = 1;
    for (float number : {c.x, c.y, c.z, c.w, paint.roughness, paint.metallic, paint.glow, paint.opacity})
        key[at++] = std::bit_cast<std::uint32_t>(number + 0.0f);  // -0 is 0
    auto [found, is_new] = numbers_.try_emplace(key, static_cast<std::uint32_t>(pairs_.size()));
    if (is_new) pairs_.push_back({Handle(make_material(paint)), Handle(make_material(paint, dimming))});
    return found->second;
}

Material tinted(Material material, Colour colour, float strength) {
    Vec4 tint = linear(colour);
    float peak = 0;
    for (std::size_t c = 0; c < 3; ++c) peak = qv_base::max_number(peak, material.emission[c]);
    Vec3 base = xyz(material.base_colour);
    for (std::size_t c = 0; c < 3; ++c) base[c] *= 1 - strength + 2 * strength * xyz(tint)[c];
    material.base_colour = engine::with_w(base, material.base_colour.w);
    if (peak > 0) material.emission = xyz(tint) * peak;
    return material;
}

Material with_look(const Material& material, const Look& look) {
    Material out = material;
    out.base_colour.w *= look.opacity;
    if (look.opacity < 1) out.alpha_mode = AlphaMode::blend;
    if (!look.silhouette) {
        out.emission += xyz(material.base_colour) * look.own_glow + look.added_glow;
        return out;
    }
    const Look::Silhouette& silhouette = *look.silhouette;
    float alpha = out.base_colour.w;
    if (silhouette.through_walls) out.alpha_mode = AlphaMode::blend;
    out.base_colour = {0, 0, 0, alpha};
    out.reflectance = 0;
    out.fog = false;
    out.emission_image = {};
    out.emission_picture = {};
    out.emission = xyz(linear(silhouette.colour));
    // Blending will multiply by alpha, which must not dim the silhouette.
    if (out.alpha_mode == AlphaMode::blend && alpha > 0) out.emission = out.emission / alpha;
    out.through_walls = silhouette.through_walls;
    if (silhouette.through_walls) out.sort_bias = 100'000;
    return out;
}

}  // namespace brenic
