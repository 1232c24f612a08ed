#include "qv_show/effects/items.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>

#include "engine/scene/model.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/effects/glows/paints.hpp"
#include "qv_show/effects/glows/shapes.hpp"
#include "qv_show/effects/grenades.hpp"
#include "qv_show/fighters/body/figure.hpp"
#include "qv_show/fighters/body/item_models.hpp"
#include "qv_show/haze.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::Transform;
using engine::asset::Handle;
using engine::ecs::Entity;
using engine::ecs::View;
using qv_sim::config::ItemKind;
namespace scene = engine::scene;

constexpr float lift = 0.4f, size = 1.3f;            // over the floor, and larger than in a hand
constexpr float turns = 1.2f;                        // radians a second
constexpr float dims = 1;                            // seconds until an item is invisible in a dark room
constexpr float fan = 0.7f, fans = 1.2f;             // metres from a point that items share, and metres a second
constexpr float half_gun = 0.6f, half_small = 0.3f;  // half lengths in metres; small: pistols and grenades
constexpr float mark_gone = 2.5f, mark_whole = 5;    // metres from the eye: nearby, the item itself is enough
constexpr engine::Quat slanted{-0.13289425f, 0.068343811f, 0.45220304f, 0.87930691f};

// Colours of the marks that show from afar what lies there, by kind, sRGB.
constexpr std::array<Vec3, 8> tints{{{0.78f, 0.85f, 0.98f},
                                     {1, 0.72f, 0.12f},
                                     {0.55f, 1, 0.2f},
                                     {1, 0.25f, 0.5f},
                                     {0.15f, 0.85f, 1},
                                     {0.49f, 0.3f, 1},
                                     {0.24f, 1, 0.78f},
                                     {1, 0.24f, 0.4f}}};

// The models of all lying and flying items, by number. Grenades are numbered from `grenades` on.
struct Things {
    struct One {
        Entity model, mark;
        ItemKind kind{};
        float light = -1;  // of its room; below 0: not known yet
        float aside = 0;   // metres from its point
        bool seen = false;
    };
    std::map<std::uint64_t, One> all;
    Handle<engine::asset::Mesh> mark;
    std::array<Handle<scene::Material>, tints.size()> lights;
};
constexpr std::uint64_t grenades = std::uint64_t{1} << 32;

Things make_things() {
    Things things;
    things.mark = Handle(pickup_marker());
    for (std::size_t i = 0; i < tints.size(); ++i) {
        scene::Material light = fading_near_eye(light_of(linear(tints[i]) * 2));
        light.custom[0] = {mark_gone, mark_whole, 0, 0};
        things.lights[i] = Handle(light);
    }
    return things;
}

// The middle of a model; none while it is loading.
std::optional<Vec3> middle_of(const View& view, Entity model) {
    const auto* root = view.get<scene::ModelRoot>(model);
    const scene::Model* loaded = root == nullptr ? nullptr : root->model.get();
    if (loaded == nullptr || loaded->meshes.empty()) return {};
    engine::asset::Bounds all = loaded->meshes.front().get()->bounds;
    for (const auto& mesh : loaded->meshes)
        for (std::size_t axis = 0; axis < 3; ++axis) {
            all.low[axis] = std::min(all.low[axis], mesh.get()->bounds.low[axis]);
            all.high[axis] = std::max(all.high[axis], mesh.get()->bounds.high[axis]);
        }
    return all.centre();
}

Things::One& find_or_spawn(const View& view, const Scene& scene, Things& things, std::uint64_t number, ItemKind kind) {
    Things::One& one = things.all[number];
    one.seen = true;
    if (one.model && one.kind == kind) return one;
    if (one.model) view.despawn(one.model);
    if (one.mark) view.despawn(one.mark);
    const auto item = static_cast<kits::Item>(kind);
    one = {.kind = kind, .seen = true};
    one.model = view.spawn_child(scene.root, Transform{}, scene::Visibility::hidden, CensusKind::item,
                                 fighters::ItemModel{item}, fighters::item_root(view, item));
    return one;
}

void put(const View& view, Entity entity, const Transform& where, bool shown) {
    if (auto at = view.write<Transform>(entity)) at->set(where);
    if (auto visibility = view.write<scene::Visibility>(entity))
        visibility->set(shown ? scene::Visibility::inherited : scene::Visibility::hidden);
}

// How far an item may lie from a point that it shares: less beside a wall, or it would cut into the wall as it turns.
float fan_clearance(const Scene& scene, const qv_sim::arena::Site& site, const Item& item, Vec3 way) {
    const bool small = item.kind == ItemKind::Pistol || item.kind == ItemKind::Grenade;
    const float half = small ? half_small : half_gun;
    const auto along = [&](Vec3 axis) { return dot(in_picture(scene.frame, item.point, axis), way); };
    const Vec3 from = item.point + qv_sim::geom::up_at(scene.frame.shape, item.point) * lift;
    const auto wall = cast_ray(site, qv_sim::arena::For::Shot, from,
                               {along({1, 0, 0}), along({0, 1, 0}), along({0, 0, 1})}, fan + half);
    return wall ? std::max(wall->distance - half, 0.0f) : fan;
}

// An item turns slowly above its mark, so that it stands out from the room even at a distance. In the dark it is
// invisible. `shares`: others lie at the same point; they fan out and circle it together.
void show_item(const View& view, const Scene& scene, Things& things, const Item& item, bool shares) {
    Things::One& one = find_or_spawn(view, scene, things, item.number.value, item.kind);
    if (!one.mark)
        one.mark = view.spawn_child(scene.root, Transform{}, scene::Visibility::hidden, CensusKind::item,
                                    scene::Drawn{.mesh = things.mark,
                                                 .material = things.lights[static_cast<std::size_t>(item.kind)],
                                                 .casts_shadow = false,
                                                 .receives_shadow = false});
    const qv_sim::arena::Site site{*scene.sim.arena, scene.sim.cube};
    const bool lit = scene.sim.lit.has(room_under(site, item.point));
    const float way = scene.eased && one.light >= 0 ? scene.seconds / dims : 1;
    one.light = std::clamp(one.light + (lit ? way : -way), 0.0f, 1.0f);

    const Vec3 up = in_picture(scene.frame, item.point, qv_sim::geom::up_at(scene.frame.shape, item.point));
    const Vec3 floor = in_picture(scene.frame, item.point);
    const float seconds = scene.frame.seconds();
    const float angle = 0.9f * static_cast<float>(item.number.value) + turns * seconds;
    const auto frame = qv_sim::geom::frame_basis(up, {0.3f, 0.5f, 0.8f});
    const engine::Quat upright = engine::rotation_of({-frame.side, up, frame.forward, {}});
    const bool firearm = item.kind < ItemKind::Medkit;
    const engine::Quat level = upright * engine::about_axis({0, 1, 0}, angle);
    const engine::Quat turned = level * (firearm ? slanted : engine::Quat{});
    const Vec3 way_out = engine::rotate(level, {0, 0, item.number.value % 2 == 0 ? 1.0f : -1.0f});  // to either side
    const float aside = shares ? fan_clearance(scene, site, item, way_out) : 0;
    const float step = scene.eased ? fans * scene.seconds : fan;
    one.aside = std::clamp(aside, one.aside - step, one.aside + step);
    // It grows as it comes out of the dark or the haze.
    const float shown = one.light * haze_visibility(haze_of(scene.quality, scene.eye), scene.eye, floor);
    const float scale = size * shown;
    const Vec3 middle = middle_of(view, one.model).value_or(Vec3{});
    put(view, one.model,
        {floor + up * lift + way_out * one.aside - engine::rotate(turned, middle * scale),
         turned,
         {scale, scale, scale}},
        shown > 0);
    const float wide = shown * (1 + 2 * scene.eye.outside);  // from above the Cube, a ring of real size is hair-thin
    put(view, one.mark,
        {floor, fighters::upright_rotation(up, scene.eye.place.translation - floor), {wide, shown, wide}}, shown > 0);
}

}  // namespace

void show_items(const View& view, const Scene& scene) {
    auto found = view.write<Things>(scene.root);
    if (!found) return view.put(scene.root, make_things());
    Things& things = found->unmarked();
    for (auto& [number, one] : things.all) one.seen = false;
    // Items that were dropped at one point are neighbours in the list.
    const auto& items = scene.sim.items;
    for (std::size_t i = 0; i < items.size(); ++i) {
        const bool shares = (i > 0 && items[i - 1].point == items[i].point) ||
                            (i + 1 < items.size() && items[i + 1].point == items[i].point);
        show_item(view, scene, things, items[i], shares);
    }
    for (const auto* list : {&scene.sim.flying, &scene.sim.lying})
        for (const Grenade& grenade : *list) {
            const Flight flight = flight_of(view, scene, grenade);
            const float angle = grenade.rest ? 0 : 9 * scene.frame.seconds();
            put(view, find_or_spawn(view, scene, things, grenades + grenade.number, ItemKind::Grenade).model,
                {flight.at, engine::about_axis({1, 0.3f, 0.2f}, angle), Vec3{1, 1, 1} * flight.size}, true);
        }
    std::erase_if(things.all, [&](const auto& entry) {
        if (entry.second.seen) return false;
        view.despawn(entry.second.model);
        if (entry.second.mark) view.despawn(entry.second.mark);
        return true;
    });
}

}  // namespace qv_show::effects
