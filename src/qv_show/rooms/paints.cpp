#include "qv_show/rooms/paints.hpp"

#include <utility>

#include "engine/asset/library.hpp"
#include "qv_base/log.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/effects/glows/paints.hpp"

namespace qv_show::rooms {

namespace {

using engine::asset::Library;

using Clock = std::chrono::steady_clock;

constexpr qv_base::Log log{"qv_show::rooms"};
constexpr std::uint32_t ground_side = 512, sample_side = 32;

// A ground is painted once, however many matches are played on it.
void request_ground_textures(PaintedGrounds& grounds, std::size_t number, Library& library) {
    PaintedGrounds::One& ground = grounds.all[number];
    if (ground.pending || ground.colours) return;
    if (grounds.asked++ == 0) grounds.since = Clock::now();
    ground.average = paint_ground(number, sample_side).average;
    ground.pending = library.make<GroundTextures>([number] { return paint_ground(number, ground_side); });
}

// Along the top of all walls: white, with a third of the room's own light.
Vec3 strip_light(qv_sim::config::Biome biome) {
    constexpr Vec3 white{4.4f, 5.35f, 6.3f};
    const Vec3 light = linear(look_of(biome).light);
    return white * (2 / 3.0f) + light * (length(white) / length(light) / 3);
}

void make_ground_material(RoomViews& views, PaintedGrounds& grounds, Library& library, std::size_t number,
                          float roughness, int slabs) {
    BiomeGround& ground = views.grounds[number];
    Material solid;
    solid.roughness = roughness;
    solid.reflectance = 0.35f;
    if (views.quality.detailed_floors) {
        request_ground_textures(grounds, number, library);
        ground.average = grounds.all[number].average;
        solid.base_colour = engine::with_w(ground.average, 1);
        solid.stages.fragment = "ground";
        solid.custom[0].x = static_cast<float>(slabs);
    }
    Material fading = solid;
    fading.alpha_mode = engine::render::AlphaMode::blend;
    fading.sort_bias = -200;  // the shade of things lies on it
    fading.custom[0].y = number == gravel;
    ground.solid = Handle(std::move(solid));
    ground.fading = Handle(std::move(fading));
}

void make_ground_materials(RoomViews& views, PaintedGrounds& grounds, Library& library) {
    std::size_t plain = 0;
    const auto start = Clock::now();
    for (const auto& layout : views.arena->layouts) {
        const auto number = static_cast<std::size_t>(layout.biome);
        if (views.grounds[number].solid) continue;
        const BiomeLook& look = look_of(layout.biome);
        views.strips[static_cast<std::size_t>(layout.biome)] = Handle(glowing(strip_light(layout.biome)));
        views.rims[static_cast<std::size_t>(layout.biome)] = Handle(glowing(linear(look.light) * 3));
        views.lines[static_cast<std::size_t>(layout.biome)] = Handle(glowing(linear(look.light) * 1.2f));
        make_ground_material(views, grounds, library, number, look.ground_roughness, slabs_of(layout.biome));
        if (layout.biome == qv_sim::config::Biome::Garden && views.quality.detailed_floors)
            make_ground_material(views, grounds, library, gravel, 0.95f, 0);
        plain += !views.quality.detailed_floors;
    }
    if (plain > 0)
        log.info("ground: {}; plain grounds for a software renderer, average colours in {:.0f} ms", plain,
                 milliseconds(Clock::now() - start));
}

// Keeps what was painted since the last frame.
void collect_ground_textures(PaintedGrounds& grounds) {
    bool pending = false;
    for (PaintedGrounds::One& ground : grounds.all) {
        if (!ground.pending) continue;
        if (!ground.pending.get()) {
            pending = true;
            continue;
        }
        GroundTextures pictures = std::move(ground.pending.edit());
        ground.pending = {};
        grounds.bytes += pictures.colours.pixels.size() + pictures.normals.pixels.size();
        ground.colours = Handle(std::move(pictures.colours));
        ground.normals = Handle(std::move(pictures.normals));
    }
    if (pending || grounds.asked == 0) return;
    log.info("ground: {} textures of {}x{} with mip levels, {:.1f} MB, in {:.0f} ms", 2 * grounds.asked, ground_side,
             ground_side, static_cast<double>(grounds.bytes) / (1 << 20), milliseconds(Clock::now() - grounds.since));
    grounds.asked = grounds.bytes = 0;
}

// Materials of baked or glowing meshes need no lighting.
void disable_lighting(const RoomViews& views) {
    std::vector<Handle<Material>> materials{views.metal, views.rings, views.bare, views.glow};
    for (const auto* each : {&views.strips, &views.rims, &views.lines})
        materials.insert(materials.end(), each->begin(), each->end());
    for (const BiomeGround& ground : views.grounds) materials.insert(materials.end(), {ground.solid, ground.fading});
    for (const Handle<Material>& material : materials)
        if (material) material.edit().lit = false;
}

}  // namespace

Material glowing(Vec3 light) {
    Material out;
    out.base_colour = {0, 0, 0, 1};
    out.emission = light;
    out.roughness = 0.4f;
    return out;
}

Material shade(float darkest) {
    Material out;
    out.base_colour = {0, 0, 0, darkest};
    out.lit = false;
    out.alpha_mode = engine::render::AlphaMode::blend;
    out.sort_bias = -100;  // drawn before all other transparent things, except grounds
    return out;
}

void make_room_materials(RoomViews& views, PaintedGrounds& grounds, Library& library) {
    make_ground_materials(views, grounds, library);
    Material metal;
    metal.metallic = 0.25f;
    views.metal = Handle(metal);
    views.rings = Handle(glowing({1, 3, 4}));
    Material bare;
    bare.roughness = 0.85f;
    views.bare = Handle(bare);
    Material glow;
    glow.lit = false;
    views.glow = Handle(glow);
    Material painted;  // its colours include the light
    painted.lit = painted.fog = false;
    views.painted = Handle(painted);
    Material haze;
    haze.base_colour = {0.006f, 0, 0, 1};
    haze.lit = false;
    haze.alpha_mode = engine::render::AlphaMode::blend;
    haze.double_sided = true;
    haze.cull = engine::gpu::Cull::none;
    views.haze = Handle(haze);
    Material gleam;
    gleam.lit = gleam.fog = false;
    gleam.alpha_mode = engine::render::AlphaMode::add;
    gleam.cull = engine::gpu::Cull::none;
    gleam.base_image = Handle(effects::soft_glow());
    views.gleam = Handle(gleam);
    views.shade = Handle(shade(1));
    Material fixture;
    fixture.base_colour = {0.006f, 0.0065f, 0.0078f, 1};
    fixture.lit = false;
    views.fixture = Handle(fixture);
    if (views.quality.baked_light || !views.quality.lit_structure) disable_lighting(views);
}

void apply_ground_textures(RoomViews& views, PaintedGrounds& grounds) {
    collect_ground_textures(grounds);
    for (std::size_t biome = 0; biome < views.grounds.size(); ++biome) {
        BiomeGround& ground = views.grounds[biome];
        const PaintedGrounds::One& painted = grounds.all[biome];
        if (ground.shown || !ground.solid || !views.quality.detailed_floors || !painted.colours) continue;
        ground.shown = true;
        for (const Handle<Material>& material : {ground.solid, ground.fading}) {
            Material& look = material.edit();
            look.base_colour = {1, 1, 1, 1};
            look.base_image = painted.colours;
            look.normal_image = painted.normals;
        }
    }
}

}  // namespace qv_show::rooms
