#include "qv_show/fighters/eyes/arms.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "brenic_api/skeleton.hpp"
#include "engine/asset/library.hpp"
#include "qv_base/table.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/fighters/body/clips.hpp"
#include "qv_show/fighters/body/held.hpp"
#include "qv_show/fighters/body/roster.hpp"
#include "qv_show/fighters/eyes/own_eyes.hpp"
#include "qv_show/fighters/eyes/scope.hpp"
#include "qv_show/fighters/eyes/sway.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::Transform;
using engine::asset::Mesh;
using engine::ecs::Entity;
using engine::ecs::View;
using qv_sim::config::Weapon;
namespace scene = engine::scene;

// Scaled down and close to the camera, the arms look full-sized but never get into a wall.
constexpr float size = 0.35f;
constexpr auto trunk = static_cast<std::uint32_t>(BodyHalf::trunk);

// Where the grip is in front of the eyes: right, up and back, in metres; and how far the weapon is turned inwards.
struct Carried {
    Vec3 grip;
    float inwards = 0;
};
constexpr qv_base::Table<Weapon, Carried> carried{{
    {{0.22f, -0.18f, -0.38f}, 0.05f},
    {{0.13f, -0.185f, -0.5f}, 0.07f},
    {{0.14f, -0.2f, -0.27f}, 0.02f},
    {{0.14f, -0.2f, -0.27f}, 0.02f},
    {{0.14f, -0.2f, -0.27f}, 0.02f},
    {{0.15f, -0.21f, -0.27f}, 0.02f},
}};
constexpr Carried carried_grenade{{0.24f, -0.23f, -0.5f}, 0}, carried_cube{{0.072f, -0.16f, -0.43f}, 0};
constexpr float settle = 0.07f;  // time constant, in seconds, of a change of stance

struct Arms {
    Entity model, hand;
    std::array<std::size_t, 6> joints{};  // indices of `arm_joints` among the nodes
    FighterId fighter = no_fighter;
    Held held;
    std::optional<Stance> stance;
    Vec3 goal, grip;      // where the grip is in the model: in this stance, and eased towards that
    engine::Affine left;  // the left hand on a long weapon, relative to the right hand's socket
    Carried carried;      // eased
    Gait gait;
    Sway sway;
    Transform eye;  // in the last frame
    bool dressed = false;
};

constexpr std::array<std::string_view, 6> arm_joints{"upper_arm_l", "forearm_l", "hand_l",
                                                     "upper_arm_r", "forearm_r", "hand_r"};

// So close to the camera, bright paint in the sun would glow and hide the shape of the arms.
void dull(Mesh& mesh) {
    for (engine::Vec4& colour : mesh.colours) {
        const float share = 1 / (1 + 2 * std::max({colour.x, colour.y, colour.z}));
        colour = engine::with_w(engine::Vec3{colour.x, colour.y, colour.z} * share, colour.w);
    }
}

// Hides everything but the arms of the near body.
void dress(const View& view, const scene::ModelNodes& nodes, Arms& arms) {
    for (std::size_t i = 0; i < nodes.all.size(); ++i) {
        const Entity node = nodes.all[i];
        const std::string& name = view.get<scene::Name>(node)->text;
        if (name == "socket_hand_r") arms.hand = node;
        if (const auto joint = std::ranges::find(arm_joints, name); joint != arm_joints.end())
            arms.joints[static_cast<std::size_t>(joint - arm_joints.begin())] = i;
        const auto level = brenic_api::split_lod_suffix(name);
        if (!level) continue;
        if (*level != 0) view.put(node, scene::Visibility::hidden);
        for (Entity part : view.world().children(node)) {
            const auto* skinned = view.get<scene::Skinned>(part);
            auto drawn = view.write<scene::Drawn>(part);
            if (skinned == nullptr || !drawn || *level != 0) continue;
            std::vector<bool> kept;
            for (Entity joint : skinned->joints)
                kept.push_back(std::ranges::find(arm_joints, view.get<scene::Name>(joint)->text) != arm_joints.end());
            Mesh near = submesh(*(*drawn)->mesh.get(), kept);
            if (near.indices.empty()) {
                view.put(part, scene::Visibility::hidden);
                continue;
            }
            dull(near);
            drawn->edit().mesh = engine::asset::Handle(std::move(near));
            drawn->edit().casts_shadow = false;
            drawn->edit().never_culled = true;
        }
    }
    if (auto animator = view.write<scene::Animator>(nodes.all.front()))
        animator->edit().groups = body_halves((*animator)->model.get()->data);
    arms.dressed = true;
}

// Where a stance has the socket of the right hand, and the left hand relative to it.
std::pair<Vec3, engine::Affine> grip_in(const engine::asset::Model& model, Stance stance) {
    const auto clip = std::ranges::find(model.clips, name_of(stance.clip), &engine::asset::Clip::name);
    if (clip == model.clips.end()) return {};
    std::vector<Transform> places;
    engine::scene::pose(model,
                        {{.clip = static_cast<std::uint32_t>(clip - model.clips.begin()),
                          .time = stance.share * clip->duration,
                          .groups = trunk}},
                        body_halves(model), places);
    std::vector<engine::Affine> in_model;
    engine::Affine left, right;
    for (std::size_t i = 0; i < places.size(); ++i) {
        const engine::Affine here = places[i].affine();
        in_model.push_back(model.nodes[i].parent ? in_model[*model.nodes[i].parent] * here : here);
        if (model.nodes[i].name == "hand_l") left = in_model.back();
        if (model.nodes[i].name == "socket_hand_r") right = in_model.back();
    }
    return {right.translation, inverse(right) * left};
}

// Eases the grip towards its place in the current stance, in the model and in front of the eyes.
void follow_grip(const Scene& scene, const Fighter& fighter, const engine::asset::Model& model, bool with_cube,
                 Arms& arms) {
    const Stance stance = stance_of(scene, fighter);
    const bool first = !arms.stance;
    if (arms.stance != stance) {
        const auto [goal, left] = grip_in(model, stance);
        arms.goal = goal;
        if (!with_cube) arms.left = left;  // for the Cube, the left hand lets go from where it is
        arms.stance = stance;
    }
    const bool grenade = stance == Stance{Clip::melee, stance.share} || fighter.hand.state == HandState::ready;
    const Carried& goal = with_cube ? carried_cube : grenade ? carried_grenade : carried[fighter.in_hand];
    const float share = scene.eased && !first ? 1 - std::exp(-scene.seconds / settle) : 1;
    arms.grip += (arms.goal - arms.grip) * share;
    arms.carried.grip += (goal.grip - arms.carried.grip) * share;
    arms.carried.inwards += (goal.inwards - arms.carried.inwards) * share;
}

Transform arms_transform(const Scene& scene, const Fighter& fighter, Arms& arms) {
    const SwayOffset moved = sway(arms.sway, scene, fighter, arms.held.down);
    const Transform& eye = scene.eye.place;
    // The model looks along +z, the camera along -z.
    const engine::Quat turned = eye.rotation * engine::about_axis({0, 1, 0}, moved.turn.y + arms.carried.inwards) *
                                engine::about_axis({1, 0, 0}, moved.turn.x) *
                                engine::about_axis({0, 0, 1}, moved.turn.z) * engine::about_axis({0, 1, 0}, engine::pi);
    const Vec3 grip = eye.translation + engine::rotate(eye.rotation, (arms.carried.grip + moved.at) * size);
    return {grip - engine::rotate(turned, arms.grip * size), turned, {size, size, size}};
}

// The weapon's end is known from the last frame, so this adds how the camera has moved since.
void store_weapon_tip(const View& view, const Scene& scene, Arms& arms) {
    auto points = view.write<HandPoints>(scene.root);
    if (!points || arms.fighter >= points->unmarked().all.size()) return;
    points->unmarked().hands[arms.fighter] = arms.hand;
    const Transform& eye = scene.eye.place;
    if (auto end = tip_of(view, arms.held)) {
        const engine::Quat on = eye.rotation * engine::inverse(arms.eye.rotation);
        end->at = eye.translation + engine::rotate(on, end->at - arms.eye.translation);
        end->ahead = engine::rotate(on, end->ahead);
        end->up = engine::rotate(on, end->up);
        points->unmarked().all[arms.fighter] = end;
    }
    arms.eye = eye;
}

}  // namespace

void show_arms(const View& view, const Scene& scene) {
    Fighter fighter = scene.sim.fighters[scene.viewed];
    const bool with_cube = holds_cube(view, scene, scene.viewed);
    if (with_cube) pose_with_cube(fighter);
    auto found = view.write<Arms>(scene.root);
    if (!found) return view.put(scene.root, Arms{});
    Arms& arms = found->unmarked();
    const bool is_turret = std::ranges::count(scene.sim.laid->turrets, scene.viewed, &Turret::owner) > 0;
    const bool has_arms = fighter.is_standing() || is_letting_go(fighter, arms.held);
    const bool shown = is_in_first_person(scene, scene.viewed) && has_arms && !is_turret && scoped(scene) < 0.5f;
    // They are loaded before they are seen: the camera may switch to first person at any time.
    if (arms.fighter != scene.viewed && (shown || scene.eye.follows)) {
        if (arms.model) view.despawn(arms.model);
        auto& library = view.write<engine::asset::Library>()->unmarked();
        arms = {.fighter = scene.viewed};
        arms.model = view.spawn_child(scene.root, Transform{}, scene::Visibility::hidden, CensusKind::camera,
                                      scene::ModelRoot{library.load<scene::Model>(fighter_model_path(fighter.race))});
        return;
    }
    if (!arms.model) return;
    const auto* nodes = view.get<scene::ModelNodes>(arms.model);
    if (auto visibility = view.write<scene::Visibility>(arms.model))
        visibility->set(shown && nodes != nullptr ? scene::Visibility::inherited : scene::Visibility::hidden);
    if (nodes != nullptr && !arms.dressed) dress(view, *nodes, arms);
    if (!shown || nodes == nullptr) return;
    lower_old_weapon(scene, arms.held, fighter);
    const auto old = arms.held.thing;
    hold(view, scene, fighter, arms.hand, arms.held, with_cube);
    if (arms.held.down > 0.5f && arms.held.thing != old) {  // below the picture, where the jump isn't seen
        arms.stance.reset();
        arms.gait.moved = false;
    }
    store_weapon_tip(view, scene, arms);
    if (auto animator = view.write<scene::Animator>(nodes->all.front())) {
        scene::Animator& moved = animator->edit();
        const engine::asset::Model& model = moved.model.get()->data;
        follow_grip(scene, fighter, model, with_cube, arms);
        view.write<Transform>(arms.model)->set(arms_transform(scene, fighter, arms));
        if (!fighter.is_standing()) return;  // they sink in their last pose
        // `sway` swings blades and deals blows with the whole arm: the body's own clips are too far from the eyes.
        if (fighter.in_hand == Weapon::Sword) fighter.cooling = {};
        fighter.strike_left = 0;
        animate(arms.gait, scene, fighter, model, moved.playing);
        std::erase_if(moved.playing, [](const scene::Playing& one) { return one.groups != trunk; });
    }
}

namespace {

// The shortest rotation from one direction to another.
engine::Quat arc(Vec3 from, Vec3 to) {
    const Vec3 axis = cross(from, to);
    const float whole = 1 + dot(from, to);
    return whole < 1e-4f ? engine::about_axis({0, 1, 0}, engine::pi)
                         : engine::normalized({axis.x, axis.y, axis.z, whole});
}

// A reloading hand pulls the magazine out, fetches the next one from below the picture and pushes it in.
engine::Affine reloading_hand(engine::Affine hand, const Held& held, const engine::Affine& weapon, engine::Quat eye) {
    const auto during = [&](float from, float there, float back, float to) {
        return smooth((*held.loaded - from) / (there - from)) * smooth((to - *held.loaded) / (to - back));
    };
    const Vec3 out = engine::rotate(engine::rotation_of(weapon), {0, -0.14f, 0}) * during(0.2f, 0.32f, 0.66f, 0.77f);
    const Vec3 away = engine::rotate(eye, {-0.15f, -0.5f, 0}) * during(0.28f, 0.46f, 0.5f, 0.7f);
    const Vec3 fist = hand.point(left_fist);
    // A pistol's magazine is in the grip, where the hand is anyway.
    const float near = held.thing == kits::Item::pistol ? 1 : during(0.03f, 0.18f, 0.8f, 0.97f);
    hand.translation += (weapon.point(held.magazine_end) + out + away - fist) * near;
    return hand;
}

// On a pistol, the left hand wraps around the right one, turned and moved aside so far that its back, its fingers and
// both wrists are visible.
engine::Affine wrapped_left_hand(const engine::Affine& hand, const engine::Affine& weapon) {
    const engine::Quat held = engine::rotation_of(weapon);
    const engine::Quat turn = held * engine::about_axis({0, 1, 0}, 0.4f) * engine::inverse(held);
    const Vec3 fist = hand.point(left_fist), aside = engine::rotate(held, {0.02f, -0.006f, 0});
    return Transform{fist + aside + engine::rotate(turn, hand.translation - fist), turn * engine::rotation_of(hand)}
        .affine();
}

bool holds_long_gun(const Held& held) {
    using kits::Item;
    return held.thing >= Item::auto_rifle && held.thing <= Item::railgun;
}

// Where the left hand goes instead of where the clips put it. `waved`: the offset that brings a waving hand into view.
engine::Affine left_hand(const Arms& arms, const engine::Affine& posed, const engine::Affine& weapon, engine::Quat eye,
                         const std::optional<Vec3>& waved) {
    engine::Affine hand = posed;
    if (waved)
        hand.translation += *waved;
    else if (holds_long_gun(arms.held))  // recoil moves each arm differently: this hand stays on the weapon
        hand = weapon * arms.left;
    else if (arms.held.thing == kits::Item::pistol)
        hand = wrapped_left_hand(weapon * arms.left, weapon);
    else
        hand.translation += engine::rotate(eye, {-0.2f, -0.9f, 0});  // one hand is enough for a blade or a grenade
    if (const float away = smooth(arms.held.away); !waved && away > 0) {
        const Vec3 palm = posed.translation + engine::rotate(eye, {-0.13f, 0.02f, 0});
        hand = Transform{hand.translation + (palm - hand.translation) * away,  // the Cube is between the hands
                         slerp(engine::rotation_of(hand), engine::rotation_of(posed), away)}
                   .affine();
    }
    return arms.held.magazine && arms.held.loaded ? reloading_hand(hand, arms.held, weapon, eye) : hand;
}

}  // namespace

void lift_arms(const View& view, const Scene& scene) {
    const auto* arms = view.get<Arms>(scene.root);
    const auto* nodes = arms == nullptr ? nullptr : view.get<scene::ModelNodes>(arms->model);
    if (nodes == nullptr || !arms->dressed || !is_in_first_person(scene, scene.viewed)) return;
    const engine::asset::Model& model = view.get<scene::ModelRoot>(arms->model)->model.get()->data;
    std::vector<engine::Affine> in_model;
    for (std::size_t i = 0; i < nodes->all.size(); ++i) {
        const engine::Affine here = view.get<Transform>(nodes->all[i])->affine();
        in_model.push_back(model.nodes[i].parent ? in_model[*model.nodes[i].parent] * here : here);
    }
    const engine::Quat eye = inverse(view.get<Transform>(arms->model)->rotation) * scene.eye.place.rotation;
    const auto put = [&](std::size_t node, const engine::Affine& place) {
        view.write<Transform>(nodes->all[node])->edit() = {place.translation, engine::rotation_of(place)};
    };
    const engine::Affine weapon = place_in(view, arms->hand, arms->model);
    // From where the clip waves, at head height, to where the camera sees the hand.
    std::optional<Vec3> waved;
    if (scene.sim.fighters[scene.viewed].wave_left > 0)
        waved = inverse(view.get<Transform>(arms->model)->affine()).point(scene.eye.place.translation) +
                engine::rotate(eye, {-0.36f, -0.1f, -0.55f}) - Vec3{0.36f, 1.98f, 0.08f};
    for (const std::size_t side : {0, 1}) {
        const std::size_t upper = arms->joints[3 * side], fore = arms->joints[3 * side + 1],
                          hand = arms->joints[3 * side + 2];
        const Vec3 shoulder = in_model[upper].translation, elbow = in_model[fore].translation,
                   wrist = in_model[hand].translation;
        const float whole_upper = distance(shoulder, elbow), whole_fore = distance(elbow, wrist);
        if (whole_upper < 0.01f || whole_fore < 0.01f) return;
        // The elbow goes to the side, down and back, so that the right arm doesn't hide the left hand.
        const Vec3 down = engine::normalized(engine::rotate(eye, {side == 0 ? -0.3f : 0.5f, -0.72f, 0.62f}));
        const engine::Affine held = side == 0 ? left_hand(*arms, in_model[hand], weapon, eye, waved) : in_model[hand];
        const Vec3 new_elbow = held.translation + down * whole_fore;
        const engine::Affine above = in_model[*model.nodes[upper].parent];
        const engine::Affine lifted_upper =
            Transform{new_elbow + down * whole_upper,
                      arc((elbow - shoulder) / whole_upper, down * -1.0f) * engine::rotation_of(in_model[upper])}
                .affine();
        const engine::Affine lifted_fore =
            Transform{new_elbow, arc((wrist - elbow) / whole_fore, down * -1.0f) * engine::rotation_of(in_model[fore])}
                .affine();
        put(upper, inverse(above) * lifted_upper);
        put(fore, inverse(lifted_upper) * lifted_fore);
        put(hand, inverse(lifted_fore) * held);
    }
    carry_magazine(view, arms->held, arms->model, arms->hand, nodes->all[arms->joints[2]]);
}

Mesh submesh(const Mesh& mesh, const std::vector<bool>& joints) {
    const auto hangs = [&](std::uint32_t corner) {
        const auto& numbers = mesh.joints[corner];
        const engine::Vec4 w = mesh.weights[corner];
        const std::array weights{w.x, w.y, w.z, w.w};
        float sum = 0;
        for (std::size_t i = 0; i < 4; ++i)
            if (numbers[i] < joints.size() && joints[numbers[i]]) sum += weights[i];
        return sum >= 0.5f;
    };
    Mesh part = mesh;
    part.indices.clear();
    for (std::size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
        const auto triangle = std::span(mesh.indices).subspan(i, 3);
        if (std::ranges::all_of(triangle, hangs))
            part.indices.insert(part.indices.end(), triangle.begin(), triangle.end());
    }
    return part;
}

}  // namespace qv_show::fighters
