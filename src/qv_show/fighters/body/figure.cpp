#include "qv_show/fighters/body/figure.hpp"

#include <algorithm>
#include <cmath>

#include "brenic_api/skeleton.hpp"
#include "engine/asset/library.hpp"
#include "engine/scene/model.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/fighters/body/capsule.hpp"
#include "qv_show/fighters/body/roster.hpp"
#include "qv_show/underfoot.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/layouts.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/game/hands.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::Transform;
using engine::Vec4;
using engine::ecs::Entity;
using engine::ecs::View;
namespace scene = engine::scene;

constexpr float heating_seconds = 0.8f, cooling_seconds = 0.3f;  // seconds until a body glows, and until it stops
// Metres under water; a fallen fighter may lie half on the shore.
constexpr float diving_depth = 1, wading_depth = 0.3f, lying_depth = 0.1f;
constexpr float shallow = 0.3f;     // metres from the shore to that depth
constexpr float sink_speed = 2.5f;  // metres a second
// The colour under water, and how much of the body it hides.
constexpr Vec4 plain_water{0.004f, 0.04f, 0.05f, 0.85f}, living_water{0.001f, 0.018f, 0.018f, 0.98f};

engine::asset::Mesh in_grey(engine::asset::Mesh mesh) {
    for (Vec4& colour : mesh.colours) {
        const float light = 0.12f + 0.5f * (0.3f * colour.x + 0.6f * colour.y + 0.1f * colour.z);
        colour = {light, light, 1.04f * light, colour.w};
    }
    return mesh;
}

// Sets where the far body takes over from the near one, and hides looks that weren't chosen.
void dress(const View& view, const Scene& scene, const scene::ModelNodes& nodes, Figure& figure) {
    const auto race = scene.sim.fighters[figure.fighter].race;
    const std::vector<std::string> hidden = qv_match::looks().hidden_nodes(scene.looks[figure.fighter], race);
    const float far = lod_distance(scene.quality);
    for (Entity node : nodes.all) {
        const std::string& name = view.get<scene::Name>(node)->text;
        if (name == "socket_hand_r") figure.hand = node;
        if (name == "hand_l") figure.left_hand = node;
        if (name == "spine") figure.spine = node;
        if (name == "chest") figure.chest = node;
        if (name == "neck") figure.neck = node;
        if (name == "shoulder_l") figure.shoulders[0] = node;
        if (name == "shoulder_r") figure.shoulders[1] = node;
        const auto level = brenic_api::split_lod_suffix(name);
        if (!level) continue;
        if (std::ranges::find(hidden, name) != hidden.end()) view.put(node, scene::Visibility::hidden);
        for (Entity part : view.world().children(node))
            if (auto drawn = view.write<scene::Drawn>(part)) {
                drawn->edit().range = *level == 0 ? engine::render::VisibleRange{.out_start = far, .out_end = far}
                                                  : engine::render::VisibleRange{.in_start = far, .in_end = far};
                add_rim_light((*drawn)->material);
                if (figure.stone) drawn->edit().mesh = engine::asset::Handle(in_grey(*(*drawn)->mesh.get()));
                figure.parts.push_back(part);
                if (name.starts_with("ring_")) figure.ring.push_back(part);
            }
    }
    if (auto animator = view.write<scene::Animator>(nodes.all.front()))
        animator->edit().groups = body_halves((*animator)->model.get()->data);
    figure.dressed = true;
}

void paint(const View& view, Figure& figure, float opacity, float shine) {
    paint(view, figure.held, {1, 1, 1, opacity});
    const Vec3 light{1 + 1.6f * shine, 1 + 0.5f * shine, 1 + 0.4f * shine};
    const Vec4 colour{light.x * figure.tint.x, light.y * figure.tint.y, light.z * figure.tint.z, opacity};
    if (colour == figure.colour) return;
    figure.colour = colour;
    for (Entity part : figure.parts)
        if (auto drawn = view.write<scene::Drawn>(part)) {
            drawn->edit().colour = colour;
            drawn->edit().casts_shadow = casts_shadow(colour.w);
        }
}

// When a wall pushes the camera close to the player's head, a ring of light around it would fill the picture.
void fade_ring(const View& view, const Scene& scene, const Figure& figure, const Body& body) {
    constexpr float head = 1.7f, gone = 1.1f, whole = 1.9f;  // metres
    const float away = distance(scene.eye.place.translation, body.feet + body.up * head);
    const bool own = scene.eye.follows && figure.fighter == scene.viewed;
    const float share = own ? std::clamp((away - gone) / (whole - gone), 0.0f, 1.0f) : 1;
    for (Entity part : figure.ring)
        if (auto drawn = view.write<scene::Drawn>(part); drawn && (*drawn)->colour.w != figure.colour.w * share)
            drawn->edit().colour.w = figure.colour.w * share;
}

// All copies of a model share its materials, so a figure that is wet or hot gets its own copies of them.
void apply_water_and_heat(const View& view, const Scene& scene, Figure& figure, const Role& role) {
    const float way = metres_under_water(scene, role.fighter) - figure.deep, most = sink_speed * scene.seconds;
    figure.deep += scene.eased ? std::clamp(way, -most, most) : way;
    const bool is_dry = figure.deep <= 0 && figure.glow <= 0;
    if (is_dry && figure.dry.empty()) return;
    const float floor = dot(role.body.feet, role.body.up);
    constexpr float none = -1;  // well below the feet
    const Vec4 water = engine::with_w(role.body.up, floor + (figure.deep > 0 ? figure.deep : none));
    const Vec4 heat{figure.glow, floor};
    figure.dry.resize(figure.parts.size());
    for (std::size_t i = 0; i < figure.parts.size(); ++i) {
        auto drawn = view.write<scene::Drawn>(figure.parts[i]);
        if (!drawn || (*drawn)->material.get() == nullptr) continue;
        auto& dry = figure.dry[i];
        if (!dry) {
            dry = (*drawn)->material;
            drawn->edit().material = engine::asset::Handle(*dry.get());
        }
        const auto& custom = (*drawn)->material.get()->custom;
        if (is_dry) {
            drawn->edit().material = dry;
        } else if (custom[1] != water || custom[2] != heat) {
            auto& changed = (*drawn)->material.edit().custom;
            changed[1] = water;
            changed[3] = scene.quality.living ? living_water : plain_water;
            changed[2] = heat;
        }
    }
    if (is_dry) figure.dry.clear();
}

}  // namespace

float metres_under_water(const Scene& scene, const Fighter& fighter) {
    const bool stands = fighter.is_alive() && fighter.motion.grounded;
    if (fighter.zone != qv_sim::config::ZoneKind::Water || !stands) return 0;
    const float deep = fighter.fall ? lying_depth : qv_sim::game::is_diving(fighter) ? diving_depth : wading_depth;
    return deep * std::clamp(metres_into_water(scene, fighter.motion.position) / shallow, 0.0f, 1.0f);
}

void add_rim_light(engine::asset::Handle<scene::Material> material, Vec3 rim) {
    if (material.get() == nullptr || !material.get()->stages.fragment.empty()) return;
    material.edit().stages.fragment = "figure";
    material.edit().custom[0] = engine::with_w(rim, 0);
}

engine::Quat upright_rotation(Vec3 up, Vec3 facing) {
    const auto frame = qv_sim::geom::frame_basis(up, facing);
    return engine::rotation_of({-frame.side, up, frame.forward, {}});
}

namespace {

// A race without a model gets a common stand-in in the colour of its home, or a capsule if that is missing, too.
void stand_in(const View& view, const Scene& scene, Entity entity, Figure& figure) {
    if (const auto* nodes = view.get<scene::ModelNodes>(figure.model))
        view.put(nodes->all.front(), scene::Visibility::hidden);
    view.remove<scene::ModelRoot>(figure.model);
    if (figure.model != entity) {
        figure.plain = true;
        return add_capsule(view, scene, entity, figure);
    }
    const auto race = scene.sim.fighters[figure.fighter].race;
    if (race != qv_sim::config::Race::Humans)
        figure.tint = look_of(scene.sim.config->races.race(race).home_biome).colour;
    auto& library = view.write<engine::asset::Library>()->unmarked();
    figure.model = view.spawn_child(entity, Transform{}, scene::Visibility::inherited,
                                    scene::ModelRoot{library.load<scene::Model>("models/fighters/support.glb")});
}

}  // namespace

bool play(const View& view, const Scene& scene, Entity entity, Figure& figure, const Role& role) {
    if (auto place = view.write<Transform>(entity))
        place->set({role.body.feet, upright_rotation(role.body.up, role.body.facing)});
    const float up = std::clamp(dot(role.body.facing, role.body.up), -1.0f, 1.0f);
    figure.lean = role.thrown;
    if (role.fighter.is_standing()) figure.lean.ahead -= std::asin(up);
    const float way = role.heat - figure.glow;
    figure.glow +=
        scene.eased ? std::clamp(way, -scene.seconds / cooling_seconds, scene.seconds / heating_seconds) : way;
    paint(view, figure, role.opacity, role.shine);
    Fighter as = role.fighter;
    lower_old_weapon(scene, figure.held, as);
    if (figure.plain) {
        pose_capsule(view, scene, entity, role);
        hold(view, scene, as, figure.hand, figure.held, role.empty);
        return true;
    }
    if (figure.model == Entity{}) figure.model = entity;
    const auto* model = view.get<scene::ModelRoot>(figure.model);
    if (!figure.dressed && model != nullptr && needs_stand_in(model->model)) {
        stand_in(view, scene, entity, figure);
        return false;
    }
    const auto* nodes = view.get<scene::ModelNodes>(figure.model);
    if (nodes == nullptr) return false;
    if (!figure.dressed) {
        dress(view, scene, *nodes, figure);
        figure.colour = {1, 1, 1, 1};
        paint(view, figure, role.opacity, role.shine);
    }
    fade_ring(view, scene, figure, role.body);
    apply_water_and_heat(view, scene, figure, role);
    hold(view, scene, as, figure.hand, figure.held, role.empty);
    if (auto animator = view.write<scene::Animator>(nodes->all.front());
        animator && (!role.still || (*animator)->playing.empty())) {
        scene::Animator& moved = animator->edit();
        figure.gait.down = figure.held.down;
        animate(figure.gait, scene, as, moved.model.get()->data, moved.playing);
    }
    return true;
}

}  // namespace qv_show::fighters
