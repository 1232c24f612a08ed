#include "qv_show/effects/items.hpp"

#include <cmath>
#include <map>

#include "engine/asset/library.hpp"
#include "engine/scene/model.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::Transform;
using engine::ecs::Entity;
using engine::ecs::View;
using qv_sim::config::ItemKind;
namespace scene = engine::scene;

constexpr float lift = 0.45f, bob = 0.06f;  // metres over the floor
constexpr float turns = 0.9f;               // radians a second

// Everything that lies or flies has a model, by its number; grenades count from another end.
struct Things {
    struct One {
        Entity model;
        ItemKind kind{};
        bool seen = false;
    };
    std::map<std::uint64_t, One> all;
};
constexpr std::uint64_t grenades = std::uint64_t{1} << 32;

std::string model_of(ItemKind kind) {
    constexpr std::string_view names[] = {"sword", "pistol",  "assault_rifle", "shotgun",
                                          "rifle", "railgun", "medkit",        "grenade"};
    return "models/items/" + std::string(names[static_cast<std::size_t>(kind)]) + ".glb";
}

void place(const View& view, const Scene& scene, Things& things, std::uint64_t number, ItemKind kind,
           const Transform& where) {
    Things::One& one = things.all[number];
    if (one.model && one.kind != kind) {
        view.despawn(one.model);
        one.model = {};
    }
    one.seen = true;
    if (!one.model) {
        auto& library = view.write<engine::asset::Library>()->unmarked();
        one.kind = kind;
        one.model = view.spawn_child(scene.root, where, scene::ModelRoot{library.load<scene::Model>(model_of(kind))});
    } else if (auto at = view.write<Transform>(one.model)) {
        at->set(where);
    }
}

// It turns slowly, so that one sees from afar what is no part of the room.
Transform lying(const Scene& scene, Vec3 point, std::uint32_t number) {
    const Vec3 up = in_picture(scene.frame, point, qv_sim::geom::up_at(scene.frame.shape, point));
    const float time = (static_cast<float>(scene.frame.tick) - scene.frame.gap) / 60 + static_cast<float>(number % 97);
    const auto frame = qv_sim::geom::frame_basis(up, {0.3f, 0.5f, 0.8f});
    const engine::Quat upright = engine::rotation_of({-frame.side, up, frame.forward, {}});
    const Vec3 at = in_picture(scene.frame, point) + up * (lift + bob * std::sin(2 * time));
    return {at, upright * engine::about_axis({0, 1, 0}, turns * time)};
}

}  // namespace

void show_items(const View& view, const Scene& scene) {
    auto found = view.write<Things>(scene.root);
    if (!found) return view.put(scene.root, Things{});
    Things& things = found->unmarked();
    for (auto& [number, one] : things.all) one.seen = false;
    for (const Item& item : scene.sim.items)
        place(view, scene, things, item.number.value, item.kind, lying(scene, item.point, item.number.value));
    for (const auto* list : {&scene.sim.flying, &scene.sim.lying})
        for (const Grenade& grenade : *list) {
            const Vec3 at = grenade.position - grenade.velocity * (scene.frame.gap / 60);
            const float angle = grenade.rest ? 0 : 9 * (static_cast<float>(scene.frame.tick) - scene.frame.gap) / 60;
            place(view, scene, things, grenades + grenade.number, ItemKind::Grenade,
                  {in_picture(scene.frame, at), engine::about_axis({1, 0.3f, 0.2f}, angle)});
        }
    std::erase_if(things.all, [&](const auto& entry) {
        if (!entry.second.seen) view.despawn(entry.second.model);
        return !entry.second.seen;
    });
}

}  // namespace qv_show::effects
