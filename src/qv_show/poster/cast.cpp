#include "qv_show/poster/cast.hpp"

#include <algorithm>
#include <cmath>

#include "brenic_api/skeleton.hpp"
#include "engine/asset/library.hpp"
#include "engine/asset/shapes.hpp"
#include "engine/scene/animation.hpp"
#include "engine/scene/model.hpp"
#include "qv_base/table.hpp"
#include "qv_match/looks.hpp"
#include "qv_show/effects/glows/paints.hpp"
#include "qv_show/effects/glows/shapes.hpp"
#include "qv_show/fighters/body/held.hpp"
#include "qv_show/fighters/body/roster.hpp"

namespace qv_show::poster {

namespace {

using engine::Transform;
using engine::asset::Handle;
using engine::ecs::Entity;
using engine::ecs::View;
using engine::ecs::Write;
namespace scene = engine::scene;

constexpr Pose with_long_gun{Clip::idle, Clip::aim_rifle};
constexpr qv_base::Table<qv_sim::config::Race, std::pair<Weapon, Pose>> cast{{
    {Weapon::AutoRifle, {Clip::crouch, Clip::aim_rifle}},
    {Weapon::Shotgun, {Clip::walk, Clip::aim_rifle, 0.1f}},
    {Weapon::Railgun, with_long_gun},
    {Weapon::Sword, {Clip::run, Clip::melee, 0.1f, 0.15f}},
    {Weapon::Pistol, {Clip::walk, Clip::aim_pistol, 0.6f}},
    {Weapon::Rifle, with_long_gun},
    {Weapon::Rifle, with_long_gun},
    {Weapon::Railgun, with_long_gun},
    {Weapon::AutoRifle, with_long_gun},
    {Weapon::Pistol, {Clip::idle, Clip::aim_pistol}},
    {Weapon::Sword, {Clip::idle, Clip::hold_sword}},
    {Weapon::Shotgun, with_long_gun},
}};

Vec3 light_of(Weapon weapon) { return weapon == Weapon::Railgun ? Vec3{0.7f, 0.5f, 2.2f} : Vec3{2, 1.1f, 0.4f}; }

scene::Playing playing(const engine::asset::Model& model, Clip clip, float at, fighters::BodyHalf half) {
    const auto found = std::ranges::find(model.clips, fighters::name_of(clip), &engine::asset::Clip::name);
    const float duration = found == model.clips.end() ? 0 : found->duration;
    return {.clip = static_cast<std::uint32_t>(found - model.clips.begin()),
            .time = duration > 0 ? std::fmod(at, duration) : 0,
            .speed = 0,
            .groups = static_cast<std::uint32_t>(half)};
}

// Component of a held weapon. If it fires, its muzzle flashes as soon as the model has loaded.
struct Held {
    bool fires = false;
    Vec3 light;
};

// A star of fire at the muzzle, and the path of the shot.
void flash(const View& view, Entity muzzle, Vec3 light) {
    const Handle soft(effects::soft_glow());
    const auto shine = [&](engine::asset::Mesh mesh, const Transform& place, Vec3 colour,
                           const Handle<engine::asset::Image>& picture) {
        view.spawn_child(muzzle, place,
                         scene::Drawn{.mesh = Handle(std::move(mesh)),
                                      .material = Handle(effects::light_of(colour, picture)),
                                      .casts_shadow = false});
    };
    const engine::Quat along = engine::about_axis({0, 1, 0}, engine::pi / 2);
    for (int i = 0; i < 3; ++i)
        shine(effects::square(),
              {{0, 0, 0.16f},
               engine::about_axis({0, 0, 1}, engine::pi * static_cast<float>(i) / 3) * along,
               {0.34f, 0.13f, 1}},
              light * 3, soft);
    shine(effects::square(), {{0, 0, 0.05f}, {}, {0.3f, 0.3f, 1}}, light * 2, soft);
    shine(engine::asset::box({0.006f, 0.006f, 12}), {{0, 0, 12.3f}}, light * 1.5f, {});
    view.spawn_child(muzzle, Transform{{0, 0, 0.2f}},
                     scene::Lamp{{.colour = light, .lumens = 20'000, .range = 4, .radius = 0.1f}});
}

void pose(const View& view, const scene::ModelNodes& nodes, const Model& model) {
    const std::vector<std::string> hidden = qv_match::looks().hidden_nodes({}, model.race);
    for (const Entity node : nodes.all) {
        const std::string& name = view.get<scene::Name>(node)->text;
        if (name == "socket_hand_r")
            view.spawn_child(node, Transform{}, Held{model.fires, light_of(model.weapon)},
                             scene::ModelRoot{view.write<engine::asset::Library>()->unmarked().load<scene::Model>(
                                 fighters::item_model_path(model.weapon))});
        const auto level = brenic_api::split_lod_suffix(name);
        if (!level) continue;
        const bool worn = std::ranges::find(hidden, name) == hidden.end();
        if (*level != 0 || !worn) view.put(node, scene::Visibility::hidden);
    }
    auto animator = view.write<scene::Animator>(nodes.all.front());
    const engine::asset::Model& data = (*animator)->model.get()->data;
    animator->edit().groups = fighters::body_halves(data);
    animator->edit().playing = {playing(data, model.pose.legs, model.pose.legs_at, fighters::BodyHalf::legs),
                                playing(data, model.pose.trunk, model.pose.trunk_at, fighters::BodyHalf::trunk)};
}

}  // namespace

Model model_for(Race race) {
    const auto& [weapon, pose] = cast[race];
    return {.race = race, .weapon = weapon, .pose = pose};
}

void put_on_stage(const View& view, Entity stage, const Model& model, const Transform& place) {
    view.spawn_child(stage, place, Model(model),
                     scene::ModelRoot{view.write<engine::asset::Library>()->unmarked().load<scene::Model>(
                         fighters::fighter_model_path(model.race))});
}

void pose_all(const View& view) {
    view.each<Write<Model>, scene::ModelNodes>([&](Entity, Write<Model> model, const scene::ModelNodes& nodes) {
        if (model->posed) return;
        model.unmarked().posed = true;
        pose(view, nodes, *model);
    });
    view.each<Write<Held>, scene::ModelNodes>([&](Entity, Write<Held> held, const scene::ModelNodes& nodes) {
        if (!held->fires) return;
        held.unmarked().fires = false;
        flash(view, nodes.all.back(), held->light);  // the muzzle is the last node
    });
}

}  // namespace qv_show::poster
