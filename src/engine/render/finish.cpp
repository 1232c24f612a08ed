#include "engine/render/finish.hpp"

#include <algorithm>
#include <cmath>

#include "engine/render/culling.hpp"

namespace engine::render {

namespace {

Vec4 texel_of(const gpu::Texture& texture) {
    const auto width = static_cast<float>(texture->shape.width), height = static_cast<float>(texture->shape.height);
    return {1 / width, 1 / height, width, height};
}

// The weight of each bloom level; `low_boost` raises those of the wide ones.
float share_of(const Bloom& rules, std::size_t level, std::size_t levels) {
    const float x = levels < 2 ? 0 : static_cast<float>(level) / static_cast<float>(levels - 1);
    const float boost = (1 - std::pow(1 - x, 1 / std::max(1 - rules.low_curvature, 0.01f))) * rules.low_boost;
    const float kept = 1 - std::clamp((x - rules.high_pass) / 0.05f, 0.0f, 1.0f);
    return std::clamp((rules.intensity + boost * (rules.additive ? 1 : 1 - rules.intensity)) * kept, 0.0f, 1.0f);
}

bool neutral(const Grading& g) {
    return g.saturation == 1 && g.contrast == 1 && g.gamma == 1 && g.gain == 1 && g.lift == 0;
}

}  // namespace

gpu::Texture Finisher::bloom(const Bloom& rules, const gpu::Texture& light, std::vector<std::string>& passes) {
    // Halve the size, from the largest allowed side down to a few texels.
    std::vector<gpu::Texture> sizes;
    const gpu::TextureShape& shape = light->shape;
    const float scale = std::min(
        0.5f, static_cast<float>(rules.largest_side) / static_cast<float>(std::max(shape.width, shape.height)));
    const gpu::Format format = light->shape.format;
    for (float s = scale; static_cast<float>(std::min(shape.width, shape.height)) * s >= 8 && sizes.size() < 6; s /= 2)
        sizes.push_back(targets_.take(format, static_cast<std::uint32_t>(static_cast<float>(shape.width) * s),
                                      static_cast<std::uint32_t>(static_cast<float>(shape.height) * s)));
    if (sizes.empty()) return {};

    struct {
        Vec4 texel, threshold;
    } block;
    for (std::size_t i = 0; i < sizes.size(); ++i) {
        const gpu::Texture& from = i == 0 ? light : sizes[i - 1];
        block.texel = texel_of(from);
        block.threshold = {rules.threshold, rules.threshold * rules.softness, 1 / scale, 0};
        passes.emplace_back("bloom down");
        device_.begin(
            {.name = passes.back(), .colour = gpu::ColourTarget{.texture = sizes[i], .load = gpu::Load::forget}});
        screens_.draw("bloom_down.frag", format, gpu::Blend::none,
                      {{0, i > 0          ? 0
                           : scale < 0.3f ? 2
                                          : 1}},
                      device_.stage(gpu::bytes_of_value(block)), {from});
        device_.end();
    }
    const auto spread = [&](const gpu::Texture& from, const gpu::Texture& over, float share, gpu::Blend blend) {
        block.texel = texel_of(from);
        block.texel.z = share;
        passes.emplace_back("bloom up");
        device_.begin({.name = passes.back(),
                       .colour = gpu::ColourTarget{
                           .texture = over, .load = blend == gpu::Blend::none ? gpu::Load::forget : gpu::Load::keep}});
        screens_.draw("bloom_up.frag", over->shape.format, blend, {}, device_.stage(gpu::bytes_of_value(block)),
                      {from});
        device_.end();
    };
    for (std::size_t i = sizes.size() - 1; i > 0; --i)
        spread(sizes[i], sizes[i - 1], share_of(rules, i, sizes.size()),
               rules.additive ? gpu::Blend::add : gpu::Blend::alpha);
    // Without this pass the texels of a small picture would show as squares. Software renderers sample half floats
    // faster than other HDR formats.
    if (scale < 0.3f) {
        const gpu::TextureShape small = sizes[0]->shape;
        sizes.insert(sizes.begin(), targets_.take(gpu::Format::rgba16f, small.width, small.height));
        spread(sizes[1], sizes[0], 1, gpu::Blend::none);
    }
    for (std::size_t i = 1; i < sizes.size(); ++i) targets_.give_back(sizes[i]);
    return sizes[0];
}

gpu::Texture Finisher::edge_shares(const gpu::Texture& light, std::vector<std::string>& passes) {
    const gpu::Format format = gpu::Format::rgba8;
    const gpu::Texture edges = targets_.take(format, light->shape.width, light->shape.height);
    const gpu::Texture shares = targets_.take(format, light->shape.width, light->shape.height);
    const auto pass = [&](const gpu::Texture& target, std::string_view fragment, const gpu::Texture& from) {
        passes.emplace_back("edges");
        device_.begin(
            {.name = passes.back(), .colour = gpu::ColourTarget{.texture = target, .load = gpu::Load::forget}});
        screens_.draw(fragment, format, gpu::Blend::none, {}, {}, {from});
        device_.end();
    };
    pass(edges, "edges.frag", light);
    pass(shares, "edge_shares.frag", edges);
    targets_.give_back(edges);
    return shares;
}

void Finisher::draw_lines(const Frame& frame, const Camera& camera, gpu::Area area, gpu::Format format,
                          gpu::Format depth_format) {
    struct LineBlock {
        Vec3 from, to;
        Vec4 colour;
        Vec4 width;
    };
    std::vector<LineBlock> lines;
    for (const Line& line : frame.lines)
        if (line.layers & camera.layers) lines.push_back({line.from, line.to, line.colour, {line.width, 0, 0, 0}});
    if (lines.empty()) return;
    const auto width = static_cast<float>(area.width), height = static_cast<float>(area.height);
    struct {
        Mat4 clip_from_world;
        Vec4 pixels;
    } block{clip_from_world(camera.place, camera.vertical_angle, width / height, camera.near),
            {width, height, camera.near, 0}};
    using enum gpu::Attribute;
    device_.set(screens_.pipeline(
        {.vertex = "line.vert",
         .fragment = "line.frag",
         .inputs = {{0, f32x3, 0, 0, true}, {1, f32x3, 0, 12, true}, {2, f32x4, 0, 24, true}, {3, f32x4, 0, 40, true}},
         .constants = {{4, format != gpu::Format::rgba8_srgb}},
         .cull = gpu::Cull::none,
         .depth = gpu::Depth::none,
         .blend = gpu::Blend::alpha,
         .colour = format,
         .depth_format = depth_format}));
    const gpu::Binding binding{.number = 0, .uniforms = device_.stage(gpu::bytes_of_value(block))};
    device_.set(0, device_.make_group(0, {&binding, 1}));
    const gpu::VertexStream stream{device_.stage(gpu::bytes_of(lines)), sizeof(LineBlock)};
    device_.set_vertices(0, {&stream, 1});
    device_.draw({.count = 6, .instances = static_cast<std::uint32_t>(lines.size())});
}

void Finisher::draw(const Frame& frame, const Camera& camera, const gpu::Texture& light, const gpu::Texture& depth,
                    const gpu::Texture& target, gpu::Area area, std::vector<std::string>& passes) {
    const gpu::Texture glow = camera.bloom ? bloom(*camera.bloom, light, passes) : gpu::Texture{};
    const gpu::Texture shares = camera.smoothing == Smoothing::smaa ? edge_shares(light, passes) : gpu::Texture{};
    const Grading& g = camera.grading;
    const float exposure = std::exp2(g.exposure);
    struct {
        Vec4 texel, bloom, balance, grade, lift;
    } block{texel_of(light),
            {camera.bloom ? camera.bloom->intensity : 0, camera.bloom && camera.bloom->additive ? 1.0f : 0.0f, 0, 0},
            {exposure * (1 + 0.2f * g.temperature), exposure * (1 - 0.2f * g.tint),
             exposure * (1 - 0.2f * g.temperature), 0},
            {g.saturation, g.contrast, g.gamma, g.gain},
            {g.lift, 0, 0, 0}};
    const bool whole = area.width == target->shape.width && area.height == target->shape.height;
    const bool holes = !camera.background, looks_around = camera.smoothing == Smoothing::fxaa;
    const gpu::Format format = target->shape.format;
    const gpu::BufferRange uniforms = device_.stage(gpu::bytes_of_value(block));
    enum Edges : std::uint8_t { stay, look_around, have_shares, found };  // as in finish.frag
    const auto cover = [&](Edges edges, Marks marks) {
        screens_.draw("finish.frag", marks == Marks::written ? gpu::Format::none : format,
                      holes ? gpu::Blend::premultiplied : gpu::Blend::none,
                      {{0, static_cast<int>(camera.tone)},
                       {1, edges},
                       {2, glow != nullptr},
                       {3, neutral(g)     ? 0
                           : g.gamma == 1 ? 1
                                          : 2},
                       {4, format != gpu::Format::rgba8_srgb},
                       {5, camera.dither},
                       {6, holes}},
                      uniforms, {light, glow, shares, looks_around ? depth : gpu::Texture{}}, marks);
    };
    // Software renderers would smooth every pixel and then discard the result where there is no edge. So they find the
    // edges first.
    gpu::Texture edges;
    if (looks_around && !holes && device_.card().kind == gpu::CardKind::processor) {
        edges = targets_.take(gpu::Format::depth32f, target->shape.width, target->shape.height);
        passes.emplace_back("edges");
        device_.begin({.name = passes.back(), .depth = gpu::DepthTarget{.texture = edges, .clear = 1}});
        device_.set_viewport(area);
        cover(found, Marks::written);
        device_.end();
    }
    passes.emplace_back("finish");
    gpu::Pass pass{
        .name = passes.back(),
        .colour = gpu::ColourTarget{.texture = target, .load = whole && !holes ? gpu::Load::forget : gpu::Load::keep}};
    if (edges) pass.depth = gpu::DepthTarget{.texture = edges, .load = gpu::Load::keep, .store = false};
    device_.begin(pass);
    device_.set_viewport(area);
    if (edges) {
        cover(stay, Marks::ignored);
        cover(look_around, Marks::tested);
    } else {
        cover(shares ? have_shares : looks_around ? look_around : stay, Marks::none);
    }
    if (!frame.lines.empty() && !camera.target)
        draw_lines(frame, camera, area, format, edges ? gpu::Format::depth32f : gpu::Format::none);
    device_.end();
    if (glow) targets_.give_back(glow);
    if (shares) targets_.give_back(shares);
    if (edges) targets_.give_back(edges);
}

}  // namespace engine::render
