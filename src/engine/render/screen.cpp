#include "engine/render/screen.hpp"

#include <fmt/core.h>

namespace engine::render {

const gpu::Pipeline& ScreenDrawer::pipeline(const gpu::PipelineRules& rules) {
    std::string key =
        fmt::format("{} {} {} {} {}", rules.fragment, static_cast<int>(rules.colour), static_cast<int>(rules.blend),
                    static_cast<int>(rules.depth), static_cast<int>(rules.depth_format));
    for (const auto& [id, value] : rules.constants) key += fmt::format(" {}", value);
    gpu::Pipeline& found = pipelines_[key];
    if (!found) found = device_.make_pipeline(rules);
    return found;
}

void ScreenDrawer::copy_depth(const gpu::Texture& depth) {
    const gpu::Pipeline& laying = pipeline({.vertex = "screen.vert",
                                            .fragment = "copy_depth.frag",
                                            .cull = gpu::Cull::none,
                                            .depth = gpu::Depth::always,
                                            .writes_colour = false,
                                            .depth_format = gpu::Format::depth32f});
    if (!depth) return;
    device_.set(laying);
    const gpu::Binding binding{.number = gpu::view_textures, .texture = depth, .sampler = exact_};
    device_.set(0, device_.make_group(0, {&binding, 1}));
    device_.draw({.count = 3});
}

void ScreenDrawer::draw(std::string_view fragment, gpu::Format format, gpu::Blend blend, const Constants& constants,
                        gpu::BufferRange uniforms, std::initializer_list<gpu::Texture> textures, Marks marks) {
    device_.set(pipeline({.vertex = "screen.vert",
                          .fragment = std::string(fragment),
                          .constants = constants,
                          .cull = gpu::Cull::none,
                          .depth = marks == Marks::written  ? gpu::Depth::always
                                   : marks == Marks::tested ? gpu::Depth::nearer_or_equal
                                                            : gpu::Depth::none,
                          .writes_depth = marks == Marks::written,
                          .writes_colour = marks != Marks::written,
                          .blend = blend,
                          .colour = format,
                          .depth_format = marks == Marks::none ? gpu::Format::none : gpu::Format::depth32f}));
    std::vector<gpu::Binding> bindings{{.number = gpu::view_uniforms, .uniforms = uniforms}};
    std::uint32_t number = gpu::view_textures;
    for (const gpu::Texture& texture : textures) {
        const bool exact = texture && (texture->shape.format == gpu::Format::depth32f || texture->shape.samples > 1);
        bindings.push_back({.number = number++, .texture = texture, .sampler = exact ? exact_ : smooth_});
    }
    device_.set(0, device_.make_group(0, bindings));
    device_.draw({.count = 3});
}

}  // namespace engine::render
