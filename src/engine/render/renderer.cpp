#include "engine/render/renderer.hpp"

#include <algorithm>
#include <cmath>

#include "engine/render/blocks.hpp"
#include "engine/render/drawing.hpp"
#include "engine/render/finish.hpp"
#include "engine/render/lamps.hpp"
#include "engine/render/mips.hpp"
#include "engine/render/shadows.hpp"
#include "engine/render/targets.hpp"

namespace engine::render {

namespace {

// Harmonics of the light that surroundings send, turned into what a surface gathers from its half sky.
std::array<Vec4, 9> gathered(const Ambient& ambient, float exposure) {
    constexpr std::array<float, 9> factors{0.282095f,         0.488603f * 2 / 3, 0.488603f * 2 / 3,
                                           0.488603f * 2 / 3, 1.092548f / 4,     1.092548f / 4,
                                           0.315392f / 4,     1.092548f / 4,     0.546274f / 4};
    std::array<Vec4, 9> out;
    for (std::size_t i = 0; i < 9; ++i) out[i] = with_w(ambient.harmonics[i] * (factors[i] * exposure), 0);
    return out;
}

std::uint32_t samples_of(Smoothing smoothing) {
    return smoothing == Smoothing::msaa2 ? 2 : smoothing == Smoothing::msaa4 ? 4 : 1;
}

}  // namespace

// The light that a camera lets through: 1 is white at 1.2 × 2^EV cd/m².
float exposure_of(const Camera& camera) { return 1 / (1.2f * std::exp2(camera.ev100)); }

Ambient Ambient::even(Vec3 colour, float brightness) {
    Ambient ambient;
    ambient.harmonics[0] = colour * (brightness / 0.282095f);
    return ambient;
}

Ambient Ambient::outdoors(Vec3 sky, Vec3 horizon, Vec3 ground, float brightness) {
    // By height y: even + slope × y + bend × (3y² - 1) / 2, which meets all three colours.
    const Vec3 bend = ((sky + ground) * 0.5f - horizon) * (2.0f / 3), even = horizon + bend * 0.5f;
    const Vec3 slope = (sky - ground) * 0.5f;
    Ambient ambient;
    ambient.harmonics[0] = even * (brightness / 0.282095f);
    ambient.harmonics[1] = slope * (brightness / 0.488603f);
    ambient.harmonics[6] = bend * (-0.25f * brightness / 0.315392f);
    ambient.harmonics[8] = bend * (-0.75f * brightness / 0.546274f);
    return ambient;
}

struct Renderer::Inside {
    gpu::Device& device;
    Pipelines pipelines;
    Targets targets;
    Finisher finisher;
    DefaultVertex default_vertex;
    gpu::Sampler shadow_sampler, smooth_sampler;
    gpu::Texture no_shadow, no_sky;
    gpu::Pipeline sky_pipeline[3];  // by samples: 1, 2, 4
    std::vector<std::string> passes;
    FrameCounts counts;
    std::vector<DrawList> spare_lists;

    explicit Inside(gpu::Device& on)
        : device(on),
          pipelines(on),
          targets(on),
          finisher(on, targets),
          default_vertex(make_default_vertex(on)),
          shadow_sampler(on.make_sampler({.mips = false, .wrap = gpu::Wrap::clamp, .compares_depth = true})),
          smooth_sampler(on.make_sampler({.wrap = gpu::Wrap::clamp})),
          no_shadow(on.make_texture({.format = gpu::Format::depth32f, .target = true})),
          no_sky(on.make_texture({.cube = true}, std::vector<std::byte>(24))) {}

    void begin(const gpu::Pass& pass) {
        passes.emplace_back(pass.name);
        device.begin(pass);
    }

    gpu::Texture draw_shadows(const Frame& frame, const Camera& camera, const ShadowPlan& plan);
    void draw_camera(const Frame& frame, const Camera& camera, const gpu::Texture& screen);
    void draw_list(const DrawList& list, const std::vector<gpu::Binding>& view);
    void draw_sky(const Camera& camera, float aspect, std::uint32_t samples, float exposure);
};

void Renderer::Inside::draw_list(const DrawList& list, const std::vector<gpu::Binding>& view) {
    if (list.batches.empty()) return;
    const gpu::VertexStream instances{device.stage(gpu::bytes_of(list.instances)), sizeof(InstanceBlock)};
    std::vector<gpu::Group> groups;
    for (std::size_t i = 0; i < std::max<std::size_t>(list.joints.size(), 1); ++i) {
        std::vector<gpu::Binding> bindings = view;
        if (!list.joints.empty())
            bindings.push_back({.number = 3, .uniforms = device.stage(gpu::bytes_of(list.joints[i]))});
        groups.push_back(device.make_group(0, bindings));
    }

    const Batch* last = nullptr;
    for (const Batch& batch : list.batches) {
        if (!last || last->pipeline != batch.pipeline) device.set(*batch.pipeline);
        if (!last || last->joints != batch.joints) device.set(0, groups[batch.joints]);
        if (!last || last->material != batch.material) device.set(1, batch.material->group);
        if (!last || last->mesh != batch.mesh) {
            std::array<gpu::VertexStream, vertex_streams + 1> streams;
            std::ranges::copy(batch.mesh->streams, streams.begin());
            streams[instance_stream] = instances;
            device.set_vertices(0, streams);
            device.set_indices(batch.mesh->indices);
        }
        device.draw_indexed({.count = batch.mesh->count, .instances = batch.count, .first_instance = batch.first});
        last = &batch;
        ++counts.draws;
    }
}

gpu::Texture Renderer::Inside::draw_shadows(const Frame& frame, const Camera& camera, const ShadowPlan& plan) {
    if (plan.empty()) return no_shadow;
    const gpu::Texture map = targets.take(gpu::Format::depth32f, plan.width, plan.height);
    begin({.name = "shadows", .depth = gpu::DepthTarget{.texture = map}});
    for (const ShadowView& view : plan.views) {
        DrawList list;
        fill(list, casters(frame, view.frustum, camera.layers), {.purpose = Purpose::shadow}, pipelines);
        ViewBlock block{.clip_from_world = view.clip_from_world};
        device.set_area(view.area);
        draw_list(list, {{.number = 0, .uniforms = device.stage(gpu::bytes_of_value(block))},
                         {.number = 5, .texture = no_sky}});
        counts.shadow_draws += static_cast<std::uint32_t>(list.batches.size());
    }
    device.end();
    return map;
}

void Renderer::Inside::draw_sky(const Camera& camera, float aspect, std::uint32_t samples, float exposure) {
    gpu::Pipeline& pipeline = sky_pipeline[samples / 2];
    if (!pipeline)
        pipeline = device.make_pipeline({.vertex = "sky.vert",
                                         .fragment = "sky.frag",
                                         .cull = gpu::Cull::none,
                                         .depth = gpu::Depth::nearer_or_equal,
                                         .writes_depth = false,
                                         .colour = scene_format,
                                         .depth_format = gpu::Format::depth32f,
                                         .samples = samples});
    const Quat turn = inverse(camera.sky->rotation);
    const float y = std::tan(camera.vertical_angle / 2), light = camera.sky->brightness * exposure;
    struct {
        Vec4 ahead, right, down, light;
    } block{with_w(rotate(turn, -normalized(camera.place.z)), 0),
            with_w(rotate(turn, normalized(camera.place.x) * (y * aspect)), 0),
            with_w(rotate(turn, normalized(-camera.place.y) * y), 0),
            {light, light, light, 1}};
    const gpu::Binding bindings[] = {{.number = 0, .uniforms = device.stage(gpu::bytes_of_value(block))},
                                     {.number = 4, .texture = camera.sky->cube, .sampler = smooth_sampler}};
    device.set(pipeline);
    device.set(0, device.make_group(0, bindings));
    device.draw({.count = 3});
}

// The passes of one camera's picture: shadows, ahead, scene, then what Finisher draws.
void Renderer::Inside::draw_camera(const Frame& frame, const Camera& camera, const gpu::Texture& screen) {
    const gpu::Texture& target = camera.target ? camera.target : screen;
    const gpu::Area area = camera.area.value_or(gpu::Area{0, 0, target->shape.width, target->shape.height});
    if (area.width == 0 || area.height == 0) return;
    const float aspect = static_cast<float>(area.width) / static_cast<float>(area.height);
    const float exposure = exposure_of(camera);
    const Frustum frustum = frustum_of(camera, aspect);

    ViewBlock block{.clip_from_world = clip_from_world(camera.place, camera.vertical_angle, aspect, camera.near),
                    .eye = with_w(camera.place.translation, frame.seconds),
                    .ambient = gathered(frame.ambient, exposure)};
    if (frame.sun) {
        block.sun_towards = with_w(normalized(frame.sun->towards), 0);
        block.sun_light = with_w(frame.sun->colour * (frame.sun->lux * exposure / pi), 0);
    }
    const ShadowPlan plan = plan_shadows(frame, camera, aspect, block);
    const gpu::Texture shadow_map = draw_shadows(frame, camera, plan);
    block.shadow_map.z = 1 / static_cast<float>(shadow_map->shape.width);
    block.shadow_map.w = 1 / static_cast<float>(shadow_map->shape.height);

    const LampList lamps = list_lamps(frame, camera, frustum, area, exposure, plan.spots);
    block.lamp_tiles = lamps.tiles;
    block.lamp_counts = lamps.counts;
    counts.lamps += static_cast<std::uint32_t>(lamps.lamps.size());
    if (camera.fog) {
        // 95 % of the light is lost over the reach.
        block.fog = with_w(camera.fog->colour, 4.32f / std::max(camera.fog->reach, 0.01f));
        block.fog_start.x = camera.fog->start;
    }
    if (camera.sky) {
        const Quat turn = inverse(camera.sky->rotation);
        const float light = camera.sky->brightness * exposure;
        block.sky_turn = {turn.x, turn.y, turn.z, turn.w};
        block.reflected = {light, light, light, static_cast<float>(camera.sky->cube->shape.mips - 1)};
    }

    std::uint32_t samples = samples_of(camera.smoothing);
    if (samples == 2 && !device.draws_into(scene_format, 2)) samples = 4;
    const PassLook look{.samples = static_cast<std::uint8_t>(samples),
                        .sun_cascades = static_cast<std::uint8_t>(plan.cascades),
                        .spots = static_cast<std::uint8_t>(plan.spots.empty() ? lamps.spots : 2),
                        .surroundings = camera.sky.has_value(),
                        .fog = camera.fog.has_value()};
    std::vector<Item> items = in_sight(frame, camera, frustum);
    counts.seen += static_cast<std::uint32_t>(items.size());

    const std::vector<gpu::Binding> view{
        {.number = 0, .uniforms = device.stage(gpu::bytes_of_value(block))},
        {.number = 1, .uniforms = device.stage(gpu::bytes_of(lamps.lamps))},
        {.number = 2, .uniforms = device.stage(gpu::bytes_of(lamps.masks))},
        {.number = 4, .texture = shadow_map, .sampler = shadow_sampler},
        {.number = 5, .texture = camera.sky ? camera.sky->cube : no_sky, .sampler = smooth_sampler}};

    const gpu::Texture depth = targets.take(gpu::Format::depth32f, area.width, area.height, samples);
    std::vector<Item> ahead;
    std::ranges::copy_if(items, std::back_inserter(ahead),
                         [](const Item& item) { return item.thing->occluder && !item.thing->material->blended(); });
    const bool drew_ahead = !ahead.empty();
    if (drew_ahead) {
        PassLook first = look;
        first.purpose = Purpose::ahead;
        DrawList list;
        fill(list, std::move(ahead), first, pipelines);
        begin({.name = "ahead", .depth = gpu::DepthTarget{.texture = depth}});
        draw_list(list, view);
        device.end();
    }

    const gpu::Texture colour = targets.take(scene_format, area.width, area.height);
    const gpu::Texture drawn = samples > 1 ? targets.take(scene_format, area.width, area.height, samples) : colour;
    const Vec3 back = camera.background.value_or(Vec3{});
    DrawList list;
    fill(list, std::move(items), look, pipelines);
    begin({.name = "scene",
           .colour = gpu::ColourTarget{.texture = drawn,
                                       .clear = {back.x, back.y, back.z, camera.background ? 1.0f : 0.0f},
                                       .store = samples == 1,
                                       .resolve = samples > 1 ? colour : gpu::Texture{}},
           .depth = gpu::DepthTarget{
               .texture = depth, .load = drew_ahead ? gpu::Load::keep : gpu::Load::clear, .store = false}});
    draw_list(list, view);
    if (camera.sky) draw_sky(camera, aspect, samples, exposure);
    device.end();
    targets.give_back(depth);
    if (samples > 1) targets.give_back(drawn);
    if (!plan.empty()) targets.give_back(shadow_map);

    finisher.draw(frame, camera, colour, target, area, passes);
    targets.give_back(colour);
}

// ---- the outside

Renderer::Renderer(gpu::Device& device) : inside_(std::make_unique<Inside>(device)) {}
Renderer::~Renderer() = default;

MeshRef Renderer::make_mesh(const asset::Mesh& mesh) {
    return std::make_shared<const Mesh>(upload(inside_->device, inside_->default_vertex, mesh));
}

MaterialRef Renderer::make_material(const Surface& surface) {
    auto material = std::make_shared<Material>();
    fill(inside_->device, inside_->pipelines, *material, surface);
    return material;
}

void Renderer::change(const MaterialRef& material, const Surface& surface) {
    // The renderer made it, and not as a constant.
    fill(inside_->device, inside_->pipelines, const_cast<Material&>(*material), surface);
}

Picture Renderer::make_picture(const asset::Image& given) {
    const bool shrinks = given.mip_levels == 1 && !given.sampling.nearest && std::max(given.width, given.height) > 1;
    const asset::Image made = shrinks ? with_mips(given) : asset::Image{};
    const asset::Image& image = shrinks ? made : given;
    constexpr gpu::Format formats[] = {gpu::Format::r8, gpu::Format::rgba8, gpu::Format::rgba8_srgb};
    const gpu::TextureShape shape{.format = formats[static_cast<std::size_t>(image.format)],
                                  .width = image.width,
                                  .height = image.height,
                                  .mips = image.mip_levels,
                                  .cube = image.cube};
    return {inside_->device.make_texture(shape, std::as_bytes(std::span(image.pixels))),
            inside_->device.make_sampler({.smooth = !image.sampling.nearest,
                                          .wrap = image.sampling.repeat ? gpu::Wrap::repeat : gpu::Wrap::clamp,
                                          .anisotropy = image.mip_levels > 1 ? 8.0f : 1.0f})};
}

gpu::Texture Renderer::make_screen(std::uint32_t width, std::uint32_t height) {
    return inside_->device.make_texture(
        {.format = gpu::Format::rgba8, .width = width, .height = height, .target = true});
}

Picture Renderer::make_view(std::uint32_t width, std::uint32_t height) {
    return {inside_->device.make_texture(
                {.format = gpu::Format::rgba8_srgb, .width = width, .height = height, .target = true}),
            inside_->device.make_sampler({.mips = false, .wrap = gpu::Wrap::clamp})};
}

void Renderer::draw(const Frame& frame, const gpu::Texture& screen) {
    inside_->passes.clear();
    inside_->counts = {};
    inside_->targets.start_frame();
    for (const Camera& camera : frame.cameras) inside_->draw_camera(frame, camera, screen);
}

const std::vector<std::string>& Renderer::passes() const { return inside_->passes; }
const FrameCounts& Renderer::counts() const { return inside_->counts; }

}  // namespace engine::render
