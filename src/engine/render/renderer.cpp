#include "engine/render/renderer.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <numeric>
#include <utility>

#include "engine/render/blocks.hpp"
#include "engine/render/corners.hpp"
#include "engine/render/drawing.hpp"
#include "engine/render/finish.hpp"
#include "engine/render/lamps.hpp"
#include "engine/render/mips.hpp"
#include "engine/render/mirrors.hpp"
#include "engine/render/rehearsal.hpp"
#include "engine/render/shadows.hpp"
#include "engine/render/still_shadows.hpp"
#include "engine/render/targets.hpp"
#include "engine/render/temporal_smoothing.hpp"
#include "qv_base/table.hpp"

namespace engine::render {

namespace {

// Turns the light that the surroundings send, as harmonics, into what a surface gathers from its hemisphere.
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

gpu::Area area_of(const Camera& camera, const gpu::Texture& target) {
    return camera.area.value_or(gpu::Area{0, 0, target->shape.width, target->shape.height});
}

gpu::Area scaled(gpu::Area area, float scale) {
    for (std::uint32_t* side : {&area.width, &area.height})
        *side = std::max(static_cast<std::uint32_t>(static_cast<float>(*side) * scale), 1u);
    return area;
}

// Decodes a half float that holds a whole number and is not negative.
std::uint32_t from_half(std::uint32_t half) {
    return half == 0 ? 0
                     : static_cast<std::uint32_t>(std::ldexp((half & 0x3FF) + 1024, static_cast<int>(half >> 10) - 25));
}

// How many pixels have each number.
using Histogram = std::array<std::uint64_t, 256>;

std::uint32_t median(const Histogram& counts) {
    std::uint64_t below = 0;
    const std::uint64_t all = std::accumulate(counts.begin(), counts.end(), below);
    return static_cast<std::uint32_t>(
        std::ranges::find_if(counts, [&](std::uint64_t count) { return 2 * (below += count) >= all; }) -
        counts.begin());
}

// Turns cd/m² into brightness: 1 is white, at 1.2 × 2^EV cd/m².
float exposure_of(const Camera& camera) { return 1 / (1.2f * std::exp2(camera.ev100)); }

}  // namespace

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

// What the passes of one camera's picture share.
struct View {
    const Frame& frame;
    const Camera& camera;
    gpu::Texture target;
    gpu::Area area;
    float aspect = 1, exposure = 1;
    Sight sight;
    Mat4 clip;  // from the world
    ViewBlock block;
    ShadowPlan shadows;
    LampList lamps;
    std::span<const Item> items;
    PassLook look;

    gpu::Texture shadow_map, corners, depth, light;
    std::vector<gpu::Binding> bindings;
    bool depth_begun = false;

    std::size_t number() const { return static_cast<std::size_t>(&camera - frame.cameras.data()); }
};

struct Renderer::Inside {
    gpu::Device& device;
    Pipelines pipelines;
    Targets targets;
    ScreenDrawer screens;
    Finisher finisher;
    TemporalSmoothing temporal_smoothing;
    StillShadows still_shadows;
    DefaultVertex default_vertex;
    Rehearsal rehearsal;
    gpu::Sampler shadow_sampler, smooth_sampler, sky_sampler;
    gpu::Texture no_shadow, no_sky;
    gpu::Pipeline sky_pipeline[2][3];  // by whether the picture keeps alpha, and by samples: 1, 2, 4
    std::vector<std::string> passes;
    FrameCounts counts;
    std::vector<Item> sight, chosen;
    std::vector<std::vector<Item>> casters;  // of each shadow view
    std::vector<std::uint64_t> standing;
    DrawList list;
    std::vector<Run> runs;
    std::vector<PassLook> looks;  // in which each camera's picture was last drawn
    float anisotropy_limit = 8;
    bool joins_lamps = false;

    explicit Inside(gpu::Device& on)
        : device(on),
          pipelines(on),
          targets(on),
          screens(on),
          finisher(on, targets, screens),
          temporal_smoothing(on, screens),
          default_vertex(make_default_vertex(on)),
          rehearsal(on, default_vertex),
          shadow_sampler(on.make_sampler({.mips = false, .wrap = gpu::Wrap::clamp, .compares_depth = true})),
          smooth_sampler(on.make_sampler({.wrap = gpu::Wrap::clamp})),
          sky_sampler(on.make_sampler({.mips = false, .wrap = gpu::Wrap::clamp})),
          no_shadow(on.make_texture({.format = gpu::Format::depth32f, .target = true})),
          no_sky(on.make_texture({.cube = true}, std::vector<std::byte>(24))) {}

    void begin(const gpu::Pass& pass) {
        passes.emplace_back(pass.name);
        device.begin(pass);
    }

    void draw(const Frame& frame, const gpu::Texture& screen);
    void draw_camera(const Frame& frame, const Camera& camera, const gpu::Texture& screen);
    bool rehearse(const Frame& frame);
    PixelCounts count_pixels(const Frame& frame, const gpu::Texture& screen);
    PassLook wanted_look(const Frame& frame, const Camera& camera) const;
    PassLook choose_look(const View& view);

    void prepare_view(View& view);
    void draw_shadows(View& view);
    void draw_casters(const ShadowView& from, std::span<const Item> items);
    gpu::Texture cache_still_shadows(const View& view, const ShadowView& from, std::vector<Item>& items);
    void bind(View& view);
    void draw_depth_prepass(View& view);
    void draw_ambient_occlusion(View& view);
    void draw_scene(View& view);
    void draw_sky(const View& view);
    // What the card needs of the list that was filled last.
    struct Staged {
        gpu::VertexStream instances;
        std::vector<gpu::Group> groups;  // one for each window of joints
    };
    Staged stage_list(const std::vector<gpu::Binding>& bindings);
    // Returns the number of triangles.
    std::uint64_t draw_batches(const Staged& staged, std::span<const Batch> batches, const Sight& limits);
    void count_scene();
};

void Renderer::Inside::draw(const Frame& frame, const gpu::Texture& screen) {
    passes.clear();
    counts = {};
    targets.start_frame();
    still_shadows.start_frame();
    // What no camera fills must be black, not garbage from the card's memory.
    const auto first = std::ranges::find_if(frame.cameras, [](const Camera& c) { return !c.target; });
    if (screen && (first == frame.cameras.end() || first->area || !first->background)) {
        begin({.name = "black", .colour = gpu::ColourTarget{.texture = screen, .clear = {0, 0, 0, 1}}});
        device.end();
    }
    for (const Camera& camera : frame.cameras) draw_camera(frame, camera, screen);
    counts.target_bytes = targets.bytes() + still_shadows.bytes();
}

// The passes of one camera's picture, in their order.
void Renderer::Inside::draw_camera(const Frame& frame, const Camera& camera, const gpu::Texture& screen) {
    const gpu::Texture& target = camera.target ? camera.target : screen;
    const gpu::Area area = area_of(camera, target);
    if (area.width == 0 || area.height == 0) return;
    View view{.frame = frame, .camera = camera, .target = target, .area = scaled(area, camera.scale)};
    prepare_view(view);
    draw_shadows(view);
    draw_ambient_occlusion(view);
    bind(view);
    draw_depth_prepass(view);
    draw_scene(view);
    finisher.draw(frame, camera, view.light, view.depth, target, area, passes);
    targets.give_back(view.light);
    targets.give_back(view.depth);
}

PassLook Renderer::Inside::wanted_look(const Frame& frame, const Camera& camera) const {
    std::uint32_t samples = samples_of(camera.smoothing);
    if (samples == 2 && !device.can_draw_into(gpu::Format::rgba16f, 2)) samples = 4;
    const bool mirrors = camera.mirrors && samples == 1 && camera.background;
    const Foreseen& foreseen = frame.foreseen;
    std::uint32_t spots = foreseen.spot_shadows ? 2 : foreseen.spots;
    for (const Lamp& lamp : frame.lamps)
        if (lamp.spot) spots = std::max(spots, lamp.shadow_size ? 2u : 1u);
    const std::uint32_t cascades = frame.sun && frame.sun->shadows ? frame.sun->shadows->cascades : 0;
    return {.samples = static_cast<std::uint8_t>(samples),
            .sun_cascades = static_cast<std::uint8_t>(
                std::min<std::size_t>(std::max(cascades, foreseen.sun_cascades), most_cascades)),
            .spots = static_cast<std::uint8_t>(joins_lamps ? 0 : spots),
            .joined_lamps = joins_lamps,
            .surroundings = camera.sky.has_value(),
            .fog = camera.fog.has_value(),
            .ambient_occlusion = camera.ambient_occlusion || camera.contact_shadows,
            .mirrors = mirrors,
            .keeps_alpha = mirrors || !camera.background ||
                           device.card().kind == gpu::CardKind::processor ||  // faster to pack and unpack
                           (samples > 1 && !device.can_draw_into(gpu::Format::rg11b10f, samples))};
}

bool Renderer::Inside::rehearse(const Frame& frame) {
    std::vector<PassLook> wanted;
    for (const Camera& camera : frame.cameras) wanted.push_back(wanted_look(frame, camera));
    rehearsal.expect(wanted);
    const Frame small = rehearsal.next(frame, wanted);
    if (small.things.empty()) return true;
    const auto real_looks = looks;
    looks = wanted;
    pipelines.missing = false;
    draw(small, {});
    if (!pipelines.missing) rehearsal.mark_done();
    looks = real_looks;
    return false;
}

PixelCounts Renderer::Inside::count_pixels(const Frame& given, const gpu::Texture& screen) {
    Frame frame = given;
    PixelCounts sum;
    // Counts the lamps that are listed (1) or light the pixel (2).
    const auto count = [&](Camera& camera, std::uint8_t which, Histogram& lamps) {
        camera = {.place = camera.place,
                  .vertical_angle = camera.vertical_angle,
                  .near = camera.near,
                  .far = camera.far,
                  .layers = camera.layers,
                  .bulks = camera.bulks,
                  .area = camera.area,
                  .haze = camera.haze,
                  .depth_prepass = camera.depth_prepass,
                  .smoothing = Smoothing::none};
        View view{.frame = frame, .camera = camera, .target = screen, .area = area_of(camera, screen)};
        prepare_view(view);
        view.look.counts = which;
        view.look.keeps_alpha = true;
        draw_shadows(view);
        bind(view);
        draw_depth_prepass(view);
        draw_scene(view);
        const std::vector<std::byte> pixels = device.read(view.light);
        sum.filled = 0;
        for (std::size_t at = 0; at < pixels.size(); at += 8) {
            std::array<std::uint16_t, 3> halves;  // times filled, times lit, and the lamps of all those times
            std::memcpy(halves.data(), &pixels[at], sizeof halves);
            sum.filled += from_half(halves[0]);
            if (const std::uint32_t lit = from_half(halves[1])) ++lamps.at(std::min(from_half(halves[2]) / lit, 255u));
        }
        targets.give_back(view.light);
        targets.give_back(view.depth);
    };
    const auto camera = std::ranges::find_if(frame.cameras, [](const Camera& c) { return !c.target; });
    if (camera == frame.cameras.end()) return sum;
    Histogram listed{}, lighting{};
    const bool blocking = std::exchange(pipelines.blocking, true);
    count(*camera, 1, listed);
    count(*camera, 2, lighting);
    pipelines.blocking = blocking;
    return {.filled = sum.filled, .lamps = median(listed), .lamps_that_light = median(lighting)};
}

// A new look needs new pipelines for everything in sight. Until they are ready, the picture keeps its old one.
PassLook Renderer::Inside::choose_look(const View& view) {
    const PassLook wanted = wanted_look(view.frame, view.camera);
    const std::size_t camera = view.number();
    if (camera >= looks.size()) looks.resize(camera + 1, wanted);
    PassLook& last = looks[camera];
    if (pipelines.blocking || last == wanted) return last = wanted;
    bool complete = true;
    for (const Item& item : view.items)
        complete &= pipelines.find(*item.thing->material, wanted, look_of(item)) != nullptr;
    return complete ? last = wanted : last;
}

// Finds what is in sight and what lights it.
void Renderer::Inside::prepare_view(View& view) {
    const Camera& camera = view.camera;
    const Frame& frame = view.frame;
    ViewBlock& block = view.block;
    view.aspect = static_cast<float>(view.area.width) / static_cast<float>(view.area.height);
    view.exposure = exposure_of(camera);
    view.sight = {frustum_of(camera, view.aspect), Hidden(camera)};
    view.clip = clip_from_world(camera.place, camera.vertical_angle, view.aspect, camera.near);
    block.clip_from_world = view.clip;
    if (camera.smoothing == Smoothing::taa) {
        const Vec2 jitter = temporal_smoothing.jitter(view.number(), view.area);
        block.clip_from_world =
            Mat4{{Vec4{1, 0, 0, 0}, Vec4{0, 1, 0, 0}, Vec4{0, 0, 1, 0}, Vec4{jitter.x, jitter.y, 0, 1}}} * view.clip;
    }
    block.eye = with_w(camera.place.translation, frame.seconds);
    block.lower_right = with_w(normalized(camera.place.x * 0.8f - camera.place.y * 0.6f), 0);
    block.fog_start.z = 1 / static_cast<float>(view.area.width);
    block.fog_start.w = 1 / static_cast<float>(view.area.height);
    block.ambient = gathered(frame.ambient, view.exposure);
    if (frame.sun) {
        block.sun_towards = with_w(normalized(frame.sun->towards), 0);
        // One that casts no shadows stands for the whole sky, so its highlight is broad and not the sun's disc.
        const float breadth = frame.sun->shadows ? 0 : 0.2f;
        block.sun_light = with_w(frame.sun->colour * (frame.sun->lux * view.exposure / pi), breadth);
    }
    if (camera.fog) {
        // 95 % of the light is lost over the reach.
        block.fog = with_w(camera.fog->colour, 4.32f / std::max(camera.fog->reach, 0.01f));
        block.fog_start.x = camera.fog->start;
    }
    if (camera.sky) {
        const Quat turn = inverse(camera.sky->rotation);
        const float light = camera.sky->brightness * view.exposure;
        block.sky_turn = {turn.x, turn.y, turn.z, turn.w};
        block.reflected = {light, light, light, static_cast<float>(camera.sky->cube->shape.mips - 1)};
    }
    find_in_sight(sight, frame, camera, view.sight.frustum);
    view.items = sight;
    view.look = choose_look(view);
    view.shadows = plan_shadows(frame, camera, view.look, view.aspect, block);
    if (view.look.joined_lamps) {
        for (Item& item : sight)
            if (item.thing->material->surface.lit)
                item.light = join_lamps(frame.lamps, camera.layers, box_of(*item.thing).centre, view.exposure);
    } else {
        view.lamps = list_lamps(frame, camera, view.sight.frustum, view.area, view.exposure, view.look.spots > 0,
                                view.shadows.spots);
    }
    block.lamp_tiles = view.lamps.tiles;
    block.lamp_counts = view.lamps.counts;
    counts.lamps += static_cast<std::uint32_t>(view.lamps.lamps.size());
    counts.seen += static_cast<std::uint32_t>(view.items.size());
}

Renderer::Inside::Staged Renderer::Inside::stage_list(const std::vector<gpu::Binding>& bindings) {
    Staged staged{.instances = {device.stage(gpu::bytes_of(list.instances)), sizeof(InstanceBlock)}, .groups = {}};
    for (std::size_t i = 0; i < std::max<std::size_t>(list.joints.size(), 1); ++i) {
        std::vector<gpu::Binding> all = bindings;
        if (!list.joints.empty()) all.push_back({.number = 3, .uniforms = device.stage(gpu::bytes_of(list.joints[i]))});
        staged.groups.push_back(device.make_group(0, all));
    }
    return staged;
}

std::uint64_t Renderer::Inside::draw_batches(const Staged& staged, std::span<const Batch> batches,
                                             const Sight& limits) {
    const Batch* last = nullptr;
    std::uint64_t corners = 0;
    for (const Batch& batch : batches) {
        find_runs(runs, batch, limits);
        if (runs.empty()) continue;
        if (!last || last->pipeline != batch.pipeline) device.set(*batch.pipeline);
        if (!last || last->joints != batch.joints) device.set(0, staged.groups[batch.joints]);
        if (!last || last->material != batch.material) device.set(1, batch.material->group);
        if (!last || last->mesh != batch.mesh) {
            std::array<gpu::VertexStream, vertex_streams + 1> streams;
            std::ranges::copy(batch.mesh->streams, streams.begin());
            streams[instance_stream] = staged.instances;
            device.set_vertices(0, streams);
            device.set_indices(batch.mesh->indices);
        }
        last = &batch;
        for (const Run& run : runs) {
            device.draw_indexed(
                {.count = run.count, .first = run.first, .instances = batch.count, .first_instance = batch.first});
            corners += std::uint64_t{run.count} * batch.count;
            ++counts.draws;
        }
    }
    return corners / 3;
}

void Renderer::Inside::count_scene() {
    for (const Batch& batch : std::span(list.batches).first(list.solid)) {
        const bool holes = batch.material->surface.alpha_mode == AlphaMode::mask;
        FrameCounts::Solid& solid = holes ? counts.with_holes : counts.whole;
        ++(batch.count > 1 ? solid.joined : solid.single);
    }
    for (const Batch& batch : std::span(list.batches).subspan(list.solid)) counts.clear += batch.count;
}

void Renderer::Inside::draw_casters(const ShadowView& from, std::span<const Item> items) {
    fill(list, items, {.purpose = Purpose::shadow}, pipelines);
    if (list.batches.empty()) return;
    const ViewBlock block{.clip_from_world = from.clip_from_world};
    counts.shadow_triangles +=
        draw_batches(stage_list({{.number = 0, .uniforms = device.stage(gpu::bytes_of_value(block))},
                                 {.number = 5, .texture = no_sky}}),
                     list.batches, {from.frustum});
    counts.shadow_draws += static_cast<std::uint32_t>(list.batches.size());
}

// Returns the cached shadows of things that stand still, if there are any, and removes these things from `items`.
gpu::Texture Renderer::Inside::cache_still_shadows(const View& view, const ShadowView& from, std::vector<Item>& items) {
    StillShadow& kept = still_shadows.of(view.number(), from);
    const std::size_t still = kept.part(items, standing);
    if (kept.drawn != standing) {
        kept.drawn = standing;
        if (!kept.map)
            kept.map = device.make_texture({.format = gpu::Format::depth32f,
                                            .width = from.area.width,
                                            .height = from.area.height,
                                            .target = true});
        const bool missed = std::exchange(pipelines.missing, false);
        begin({.name = "still shadows", .depth = gpu::DepthTarget{.texture = kept.map}});
        draw_casters(from, std::span(items).first(still));
        device.end();
        if (pipelines.missing) kept.drawn.clear();  // draw it again once all pipelines are ready
        pipelines.missing |= missed;
    }
    items.erase(items.begin(), items.begin() + static_cast<std::ptrdiff_t>(still));
    return still > 0 ? kept.map : gpu::Texture{};
}

void Renderer::Inside::draw_shadows(View& view) {
    const ShadowPlan& plan = view.shadows;
    view.shadow_map = plan.empty() ? no_shadow : targets.take(gpu::Format::depth32f, plan.width, plan.height);
    view.block.shadow_map.z = 1 / static_cast<float>(view.shadow_map->shape.width);
    view.block.shadow_map.w = 1 / static_cast<float>(view.shadow_map->shape.height);
    if (plan.empty()) return;
    casters.resize(std::max(casters.size(), plan.views.size()));
    std::vector<gpu::Texture> still(plan.views.size());
    const std::size_t cascades = plan.views.size() - plan.spots.size();
    for (std::size_t i = 0; i < plan.views.size(); ++i) {
        find_casters(casters[i], view.frame, view.camera, plan.views[i].frustum);
        if (i < cascades) continue;
        still[i] = cache_still_shadows(view, plan.views[i], casters[i]);
        const Lamp& lamp = view.frame.lamps[plan.spots[i - cascades].lamp];
        std::erase_if(casters[i], [&](const Item& item) {
            return !view.sight.frustum.touches_shadow(box_of(*item.thing), lamp.position, lamp.range);
        });
    }
    begin({.name = "shadows", .depth = gpu::DepthTarget{.texture = view.shadow_map}});
    for (std::size_t i = 0; i < plan.views.size(); ++i) {
        device.set_viewport(plan.views[i].area);
        if (i >= cascades) screens.copy_depth(still[i]);
        draw_casters(plan.views[i], casters[i]);
    }
    device.end();
}

void Renderer::Inside::draw_ambient_occlusion(View& view) {
    if (!view.look.ambient_occlusion) return;
    const std::uint32_t width = std::max(view.area.width / 2, 1u), height = std::max(view.area.height / 2, 1u);
    chosen.clear();
    std::ranges::copy_if(view.items, std::back_inserter(chosen), [](const Item& item) { return item.solid(); });
    fill(list, chosen, {.purpose = Purpose::ahead}, pipelines);
    const gpu::Texture depth = targets.take(gpu::Format::depth32f, width, height);
    begin({.name = "small depth", .depth = gpu::DepthTarget{.texture = depth}});
    draw_batches(stage_list({{.number = 0, .uniforms = device.stage(gpu::bytes_of_value(view.block))},
                             {.number = 5, .texture = no_sky}}),
                 list.batches, view.sight);
    device.end();
    view.corners =
        compute_ambient_occlusion(device, targets, screens, view.camera, xyz(view.block.sun_towards), depth, passes);
    targets.give_back(depth);
}

// Uniforms and textures for all following passes.
void Renderer::Inside::bind(View& view) {
    view.bindings = {
        {.number = 0, .uniforms = device.stage(gpu::bytes_of_value(view.block))},
        {.number = 1, .uniforms = device.stage(gpu::bytes_of(view.lamps.lamps))},
        {.number = 2, .uniforms = device.stage(gpu::bytes_of(view.lamps.masks))},
        {.number = 4, .texture = view.shadow_map, .sampler = shadow_sampler},
        {.number = 5, .texture = view.camera.sky ? view.camera.sky->cube : no_sky, .sampler = smooth_sampler},
        {.number = 6, .texture = view.corners, .sampler = smooth_sampler}};
}

// A depth pre-pass of solid things, so that hidden pixels are never lit. Things with holes are left out, as a custom
// shader may cut these.
void Renderer::Inside::draw_depth_prepass(View& view) {
    view.depth = targets.take(gpu::Format::depth32f, view.area.width, view.area.height, view.look.samples);
    if (!view.camera.depth_prepass) return;
    chosen.clear();
    std::ranges::copy_if(view.items, std::back_inserter(chosen), [](const Item& item) {
        return item.solid() && item.thing->material->surface.alpha_mode != AlphaMode::mask;
    });
    if (chosen.empty()) return;
    PassLook look = view.look;
    look.purpose = Purpose::ahead;
    fill(list, chosen, look, pipelines);
    begin({.name = "ahead", .depth = gpu::DepthTarget{.texture = view.depth}});
    draw_batches(stage_list(view.bindings), list.batches, view.sight);
    device.end();
    view.depth_begun = true;
}

// The main pass: solid things, the sky behind them, then transparent things. Samples are resolved once, at the end.
void Renderer::Inside::draw_scene(View& view) {
    const std::uint32_t samples = view.look.samples;
    const gpu::Format format = view.look.format();
    view.light = targets.take(format, view.area.width, view.area.height);
    const gpu::Texture drawn =
        samples > 1 ? targets.take(format, view.area.width, view.area.height, samples) : view.light;
    const Vec3 back = view.camera.background.value_or(Vec3{});
    fill(list, view.items, view.look, pipelines);
    count_scene();
    const Staged staged = stage_list(view.bindings);
    const bool steadied = view.camera.smoothing == Smoothing::taa && samples == 1;
    const bool smoothed = view.camera.smoothing == Smoothing::fxaa;

    begin({.name = "scene",
           .colour = gpu::ColourTarget{.texture = drawn,
                                       .clear = {back.x, back.y, back.z, view.camera.background ? 1.0f : 0.0f}},
           .depth = gpu::DepthTarget{.texture = view.depth,
                                     .load = view.depth_begun ? gpu::Load::keep : gpu::Load::clear,
                                     .store = steadied || smoothed || view.look.mirrors}});
    counts.triangles += draw_batches(staged, std::span(list.batches).first(list.solid), view.sight);
    if (view.camera.sky) draw_sky(view);
    counts.triangles += draw_batches(staged, std::span(list.batches).subspan(list.solid), view.sight);
    device.end();
    if (view.look.mirrors) {
        const gpu::Texture plain = view.light;
        view.light = add_reflections(device, targets, screens, view.camera, view.depth, plain, passes);
        targets.give_back(plain);
    }
    if (steadied) {
        const gpu::Texture rough = view.light;
        view.light = temporal_smoothing.join(view.number(), view.camera, view.clip, view.depth, rough, passes);
        targets.give_back(rough);
    }
    targets.give_back(view.corners);
    targets.give_back(view.shadow_map);
    if (samples > 1) {
        begin({.name = "resolve", .colour = gpu::ColourTarget{.texture = view.light, .load = gpu::Load::forget}});
        screens.draw("resolve.frag", format, gpu::Blend::none, {{0, view.look.samples}}, {}, {drawn});
        device.end();
        targets.give_back(drawn);
    }
}

void Renderer::Inside::draw_sky(const View& view) {
    const Camera& camera = view.camera;
    gpu::Pipeline& pipeline = sky_pipeline[view.look.keeps_alpha][view.look.samples / 2];
    if (!pipeline)
        pipeline = device.make_pipeline({.vertex = "sky.vert",
                                         .fragment = "sky.frag",
                                         .cull = gpu::Cull::none,
                                         .depth = gpu::Depth::nearer_or_equal,
                                         .writes_depth = false,
                                         .colour = view.look.format(),
                                         .depth_format = gpu::Format::depth32f,
                                         .samples = view.look.samples});
    const Quat turn = inverse(camera.sky->rotation);
    const float y = std::tan(camera.vertical_angle / 2), light = camera.sky->brightness * view.exposure;
    struct {
        Vec4 ahead, right, down, light;
    } block{with_w(rotate(turn, -normalized(camera.place.z)), 0),
            with_w(rotate(turn, normalized(camera.place.x) * (y * view.aspect)), 0),
            with_w(rotate(turn, normalized(-camera.place.y) * y), 0),
            {light, light, light, 1}};
    const gpu::Binding bindings[] = {{.number = 0, .uniforms = device.stage(gpu::bytes_of_value(block))},
                                     {.number = 4, .texture = camera.sky->cube, .sampler = sky_sampler}};
    device.set(pipeline);
    device.set(0, device.make_group(0, bindings));
    device.draw({.count = 3});
}

// ---- the public interface

Renderer::Renderer(gpu::Device& device) : inside_(std::make_unique<Inside>(device)) {}
Renderer::~Renderer() = default;

MeshRef Renderer::make_mesh(const asset::Mesh& mesh) {
    return std::make_shared<const Mesh>(upload(inside_->device, inside_->default_vertex, mesh));
}

MaterialRef Renderer::make_material(const Surface& surface) {
    auto material = std::make_shared<Material>();
    fill(inside_->device, *material, surface);
    return material;
}

void Renderer::change(const MaterialRef& material, const Surface& surface) {
    // The renderer didn't create it as a constant, so the cast is safe.
    fill(inside_->device, const_cast<Material&>(*material), surface);
}

Picture Renderer::make_picture(const asset::Image& given) {
    const bool shrinks = given.mip_levels == 1 && !given.sampling.nearest && std::max(given.width, given.height) > 1;
    const asset::Image made = shrinks ? with_mips(given) : asset::Image{};
    const asset::Image& image = shrinks ? made : given;
    constexpr qv_base::Table<asset::PixelFormat, gpu::Format> formats{
        {gpu::Format::r8, gpu::Format::rgba8, gpu::Format::rgba8_srgb}};
    const gpu::TextureShape shape{.format = formats[image.format],
                                  .width = image.width,
                                  .height = image.height,
                                  .mips = image.mip_levels,
                                  .cube = image.cube};
    return {inside_->device.make_texture(shape, std::as_bytes(std::span(image.pixels))),
            inside_->device.make_sampler({.smooth = !image.sampling.nearest,
                                          .wrap = image.sampling.repeat ? gpu::Wrap::repeat : gpu::Wrap::clamp,
                                          .anisotropy = image.mip_levels > 1 ? inside_->anisotropy_limit : 1.0f})};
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

void Renderer::draw(const Frame& frame, const gpu::Texture& screen) { inside_->draw(frame, screen); }
void Renderer::set_anisotropy_limit(float most) { inside_->anisotropy_limit = most; }
void Renderer::set_joins_lamps(bool joins) { inside_->joins_lamps = joins; }
void Renderer::set_blocking(bool blocking) { inside_->pipelines.blocking = blocking; }
bool Renderer::rehearse(const Frame& frame) { return inside_->rehearse(frame); }

PixelCounts Renderer::count_pixels(const Frame& frame, const gpu::Texture& screen) {
    return inside_->count_pixels(frame, screen);
}

const std::vector<std::string>& Renderer::passes() const { return inside_->passes; }
const FrameCounts& Renderer::counts() const { return inside_->counts; }

}  // namespace engine::render
