#include "qv_show/rooms/zones/zone_paints.hpp"

#include <utility>

#include "brenic/living.hpp"
#include "qv_show/rooms/paints.hpp"
#include "qv_sim/config/props.hpp"

namespace qv_show::rooms {

namespace {

Material paint(Vec3 colour, float roughness, float glow = 0, float opacity = 1) {
    return brenic::make_material(
        {.colour = {engine::with_w(colour, 1)}, .roughness = roughness, .glow = glow, .opacity = opacity});
}

// Of water or lava.
ZoneMaterials pool_materials(const Arena& arena, Room room, ZoneKind kind, const brenic::RoomFloor& floor, bool living,
                             const Handle<engine::asset::Image>& coast) {
    const bool lava = kind == ZoneKind::Lava;
    Material pool =
        lava ? paint({1, 0.55f, 0.05f}, 0.6f, 0.8f) : paint({0.22f, 0.92f, 0.95f}, 0.05f, living ? 0.45f : 0.08f);
    // Without waves, the reflection of a lamp would be one white streak right across it.
    if (!lava && !living) pool.reflectance = 0;
    Material shore = shade(lava ? 0.8f : 0.65f);         // scorched earth, wet sand
    if (lava) shore.emission = {0.13f, 0.016f, 0.002f};  // it glows where nothing else lights it
    const Handle<Material> rim(std::move(shore));
    if (living) {
        const Vec3 origin = to_room(arena.frames[room], Vec3{});
        pool = brenic::as_pool(std::move(pool), {.lava = lava,
                                                 .floor = floor,
                                                 .side = arena.shape.room_size,
                                                 .origin = {origin.x, origin.y},
                                                 .shore = coast});
    }
    // The shader of a living pool draws its own crust and foam.
    const Handle<Material> flakes = living ? Handle<Material>()
                                    : lava ? Handle(paint({0.24f, 0.09f, 0.06f}, 0.9f, 0.04f))
                                           : Handle(paint({0.6f, 0.97f, 1}, 0.2f, 0.1f));
    return {Handle(std::move(pool)), rim, flakes, living};
}

}  // namespace

ZoneMaterials zone_materials(const Arena& arena, Room room, ZoneKind kind, bool living,
                             const Handle<engine::asset::Image>& coast) {
    const auto& frame = arena.frames[room];
    const auto way = [&](Vec3 in_room) {
        return engine::normalized(to_block(frame, in_room) - to_block(frame, Vec3{}));
    };
    const brenic::RoomFloor floor{way({0, 0, 1}), way({1, 0, 0}), way({0, 1, 0})};
    switch (kind) {
        case ZoneKind::Water:
        case ZoneKind::Lava: return pool_materials(arena, room, kind, floor, living, coast);
        case ZoneKind::Grass: {
            Material blades = paint({0.36f, 0.62f, 0.2f}, 0.9f);
            blades.cull = engine::gpu::Cull::none;  // both sides are lit from above
            const Vec3 foot = to_block(frame, Vec3{});
            if (living) blades = brenic::as_grass(std::move(blades), {.floor = floor, .height = dot(foot, floor.up)});
            return {Handle(paint({0.16f, 0.3f, 0.09f}, 1)), {}, Handle(std::move(blades)), living};
        }
        case ZoneKind::Spores: {
            const Vec3 foot = to_block(frame, Vec3{});
            Material cloud = brenic::as_mist(paint({0.76f, 0.71f, 0.44f}, 1, 0, 0.65f),
                                             {.floor = floor, .height = dot(foot, floor.up), .top = 1.1f});
            return {Handle(paint({0.55f, 0.5f, 0.3f}, 1)), {}, Handle(std::move(cloud)), true};
        }
        case ZoneKind::Track: {
            Material wires = glowing({1, 1, 1});
            return {Handle(paint({0.08f, 0.12f, 0.13f}, 0.4f)), {}, Handle(std::move(wires))};
        }
        case ZoneKind::DarkWell: {
            Material darkness = paint({0.62f, 0.5f, 0.95f}, 1);
            darkness.lit = false;  // a lit surface would shine, however black
            return {Handle(std::move(darkness)), Handle(shade(1))};
        }
        case ZoneKind::Tile: return {Handle(paint({0.4f, 0.24f, 0.95f}, 0.2f, 0.8f))};
        case ZoneKind::Clearing: break;
    }
    const Material bare = paint({0.5f, 0.43f, 0.34f}, 0.95f);
    Material fading = bare;
    fading.alpha_mode = engine::render::AlphaMode::blend;
    return {Handle(bare), Handle(std::move(fading)), Handle(Material{})};
}

}  // namespace qv_show::rooms
