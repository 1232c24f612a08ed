#include "qv_show/fighters/body/held.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <span>

#include "brenic_api/mesh.hpp"
#include "engine/scene/model.hpp"
#include "qv_base/hash.hpp"
#include "qv_show/fighters/body/clips.hpp"
#include "qv_show/fighters/body/item_models.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::Transform;
using engine::asset::Handle;
using engine::asset::Mesh;
using engine::ecs::Entity;
using engine::ecs::View;
using qv_sim::config::Weapon;
namespace scene = engine::scene;

constexpr Transform grenade_in_fist{
    {0.012f, 0, 0.004f}, {}, {held_grenade_scale, held_grenade_scale, held_grenade_scale}};
constexpr float grip_end = 0.13f, blade_end = 1.022f;  // metres from the middle of the hand

// What all blades of a match share.
struct Sabers {
    Handle<Mesh> grip, ring, core, halo;
    Handle<scene::Material> dark, steel, white;
    std::array<Handle<scene::Material>, saber_colours.size()> glows, hazes;
};

struct RodRing {
    float z = 0, share = 1;  // of its radius
    Vec3 lean;               // of its normals
    float light = 1;
};
constexpr std::array<RodRing, 6> capped{{{0, 0, {0, 0, -4}},
                                         {0, 0.8f, {0, 0, -4}},
                                         {0.01f, 1, {}},
                                         {0.97f, 1, {}},
                                         {1, 0.25f, {0, 0, 1}},
                                         {1, 0, {0, 0, 1}}}};
// Ever thinner and fainter towards its tip, or a view along the blade would show the outline of its last ring.
constexpr std::array<RodRing, 8> fading{{{0, 0.5f, {}, 0.3f},
                                         {0.1f, 1, {}},
                                         {0.35f, 1, {}},
                                         {0.55f, 0.9f, {}, 0.75f},
                                         {0.72f, 0.75f, {}, 0.5f},
                                         {0.86f, 0.58f, {}, 0.28f},
                                         {0.95f, 0.42f, {}, 0.1f},
                                         {1, 0.3f, {}, 0}}};

// A rod around the z axis, from 0 to 1.
Mesh rod(float radius, std::span<const RodRing> rings = capped, std::uint32_t sides = 10) {
    Mesh mesh;
    for (const RodRing& ring : rings)
        for (std::uint32_t k = 0; k < sides; ++k) {
            const float angle = static_cast<float>(k) * 2 * engine::pi / static_cast<float>(sides);
            const Vec3 out{std::cos(angle), std::sin(angle), 0};
            brenic_api::add_vertex(mesh, out * (radius * ring.share) + Vec3{0, 0, ring.z},
                                   engine::normalized(out + ring.lean),
                                   engine::Vec4{ring.light, ring.light, ring.light, 1});
        }
    for (std::uint32_t ring = 0; ring + 1 < rings.size(); ++ring)
        for (std::uint32_t k = 0; k < sides; ++k) {
            const std::uint32_t a = ring * sides + k, b = ring * sides + (k + 1) % sides;
            brenic_api::add_triangle(mesh, a, b, b + sides);
            brenic_api::add_triangle(mesh, a, b + sides, a + sides);
        }
    return brenic_api::finished(std::move(mesh));
}

Sabers make_sabers() {
    scene::Material dark, steel, white;
    dark.base_colour = {0.03f, 0.032f, 0.038f, 1};
    steel.base_colour = {0.4f, 0.43f, 0.48f, 1};
    steel.roughness = 0.3f;
    white.base_colour = {3, 3, 3, 1};
    white.lit = white.fog = false;
    Sabers sabers{.grip = Handle(rod(0.019f)),
                  .ring = Handle(rod(0.025f)),
                  .core = Handle(rod(0.013f)),
                  .halo = Handle(rod(0.03f, fading, 20)),
                  .dark = Handle(dark),
                  .steel = Handle(steel),
                  .white = Handle(white)};
    for (std::size_t i = 0; i < saber_colours.size(); ++i) {
        scene::Material light;
        light.alpha_mode = engine::render::AlphaMode::add;
        light.lit = light.fog = false;
        light.stages.fragment = "halo";
        light.base_colour = engine::with_w(saber_colours[i] * 1.1f, 1);
        sabers.glows[i] = Handle(light);
        light.base_colour = engine::with_w(saber_colours[i] * 0.25f, 1);
        sabers.hazes[i] = Handle(light);
    }
    return sabers;
}

void make_saber(const View& view, const Scene& scene, const Fighter& fighter, Entity hand, Held& held) {
    const auto* made = view.get<Sabers>(scene.root);
    const Sabers sabers = made != nullptr ? *made : make_sabers();
    if (made == nullptr) view.put(scene.root, sabers);
    const std::size_t light = saber_colour_index(scene, fighter.number);
    const auto add = [&](Entity under, const Handle<Mesh>& mesh, const Handle<scene::Material>& material, float from,
                         float to, float thick) {
        held.parts.push_back(view.spawn_child(under, Transform{{0, 0, from}, {}, {thick, thick, to - from}},
                                              scene::Drawn{.mesh = mesh, .material = material, .casts_shadow = false}));
    };
    held.item = view.spawn_child(hand, Transform{}, scene::Visibility::inherited);
    add(held.item, sabers.grip, sabers.dark, -0.12f, 0.11f, 1);
    for (const float at : {-0.125f, -0.06f, 0.05f, 0.095f})
        add(held.item, sabers.ring, sabers.steel, at, at + 0.03f, 1);
    held.blade =
        view.spawn_child(held.item, Transform{{0, 0, grip_end}, {}, {1, 1, 0.001f}}, scene::Visibility::inherited);
    add(held.blade, sabers.core, sabers.white, 0, 1, 1);
    add(held.blade, sabers.halo, sabers.glows[light], 0, 1.03f, 0.9f);
    add(held.blade, sabers.halo, sabers.hazes[light], 0, 1.05f, 2);
    held.tip = view.spawn_child(held.blade, Transform{{0, 0, 1}}, scene::Visibility::inherited);
}

// The share of a weapon change in which the old weapon is lowered; then the new one is raised.
constexpr float lowering_share = 0.35f;
constexpr float put_away_seconds = 0.15f;  // seconds

// The share of a weapon change that is done.
float switch_progress(const Scene& scene, const Fighter& fighter) {
    const auto whole = static_cast<float>(scene.sim.config->weapons.switch_time.count);
    if (fighter.switch_left == 0) return 1;
    return std::clamp(1 - (static_cast<float>(fighter.switch_left) + scene.frame.gap) / whole, 0.0f, 1.0f);
}

// How far the hands are lowered at that point.
float lowered(float switch_progress) {
    return std::min(switch_progress / lowering_share, (1 - switch_progress) / (1 - lowering_share));
}

// How far the hands are lowered while a grenade replaces a weapon, or the other way round.
float down_for_grenade(const Scene& scene, Held& held, Fighter& as) {
    HandState& state = as.hand.state;
    if (state == HandState::lowering || state == HandState::raising) {
        const auto whole = static_cast<float>(scene.sim.config->weapons.grenade.lower_time.count);
        const float way = 60 * scene.seconds / whole * (state == HandState::lowering ? 1.0f : -1.0f);
        held.grenade = scene.eased ? held.grenade + way : static_cast<float>(as.hand.lowered) / whole;
        held.grenade = std::clamp(held.grenade, 0.0f, 1.0f);
        state = held.grenade < lowering_share ? HandState::weapon_up : HandState::ready;
    } else {
        held.grenade = state == HandState::weapon_up ? 0 : 1;
    }
    // An arm that has thrown goes down empty and comes up with the next thing.
    constexpr float sinks = 9, rises = 10;  // ticks
    const float thrown = ticks_since_throw(scene, as) - throw_ticks;
    return std::max(lowered(held.grenade), std::clamp(1 + thrown / (thrown < 0 ? sinks : -rises), 0.0f, 1.0f));
}

// A blade extends while the hand comes up, and retracts while it goes down.
float blade_extension(const Scene& scene, const Fighter& fighter, const Held& held) {
    const float left = 1 - held.down;
    return std::clamp(switch_progress(scene, fighter) < lowering_share ? left : 1.6f * left, 0.001f, 1.0f);
}

// Things shrink before they are replaced, and the next one grows: none turns into another.
Transform place_in_hand(const Held& held) {
    constexpr float goes = 0.7f;  // of the way down
    Transform place = held.thing == kits::Item::grenade ? grenade_in_fist : Transform{};
    place.scale = place.scale * std::clamp((1 - held.down) / (1 - goes), 0.001f, 1.001f - held.away);
    return place;
}

void extend_blade(const View& view, Entity blade, float share) {
    if (auto place = view.write<Transform>(blade))
        place->set({{0, 0, grip_end}, {}, {1, 1, (blade_end - grip_end) * share}});
}

std::optional<kits::Item> thing_in_hand(const Scene& scene, const Fighter& fighter) {
    if (!fighter.is_standing() || scene.bare.has(fighter.number)) return {};
    // On the tick of the throw it is still in the hand: it is seen flying from the next one on.
    if (const float since = ticks_since_throw(scene, fighter); since < throw_ticks)
        return since > 0 ? std::nullopt : std::optional(kits::Item::grenade);
    switch (fighter.hand.state) {
        case HandState::ready:
        case HandState::held:
        case HandState::swinging: return kits::Item::grenade;
        default: return static_cast<kits::Item>(fighter.in_hand);
    }
}

void find_magazine(const View& view, Held& held) {
    const auto* nodes = view.get<scene::ModelNodes>(held.item);
    const auto* root = view.get<scene::ModelRoot>(held.item);
    if (nodes == nullptr || root == nullptr) return;
    const scene::Model& model = *root->model.get();
    const auto material = std::ranges::find(model.data.materials, "magazine", &engine::asset::ModelMaterial::name);
    if (material == model.data.materials.end()) return;
    const auto& wanted = model.materials[static_cast<std::size_t>(material - model.data.materials.begin())];
    for (Entity node : nodes->all)
        for (Entity part : view.world().children(node))
            if (const auto* drawn = view.get<scene::Drawn>(part); drawn != nullptr && drawn->material == wanted) {
                const engine::asset::Bounds& bounds = drawn->mesh.get()->bounds;
                held.magazine = part;
                held.magazine_end = (bounds.low + bounds.high) * 0.5f;
                held.magazine_end.y = std::min(held.magazine_end.y, bounds.low.y + 0.03f);
            }
}

}  // namespace

bool holds_cube(const View& view, const Scene& scene, FighterId fighter) {
    const auto* points = view.get<HandPoints>(scene.root);
    return points != nullptr && points->cube_holder == fighter;
}

std::size_t saber_colour_index(const Scene& scene, FighterId fighter) {
    return qv_base::mix64(scene.sim.seed + (fighter.value + 1) * qv_base::splitmix_step) % saber_colours.size();
}

std::string item_model_path(Weapon weapon) {
    return fmt::format("models/items/{}.glb", kits::name_of(static_cast<kits::Item>(weapon)));
}

bool is_letting_go(const Fighter& fighter, const Held& held) {
    return !fighter.is_standing() && held.thing && held.down < 1;
}

void lower_old_weapon(const Scene& scene, Held& held, Fighter& as) {
    const float grenade = down_for_grenade(scene, held, as);
    const bool armed = held.thing && *held.thing != kits::Item::grenade;
    const float done = armed ? switch_progress(scene, as) : 1;
    // Scrolling on starts another change before the hands are up: they go down again from where they are.
    const float way = lowering_share * static_cast<float>(scene.sim.config->weapons.switch_time.count) / 60;
    const bool falls = !as.is_standing(), sinks = falls || done < lowering_share;
    const float on = sinks ? held.down + (scene.eased ? scene.seconds / way : 0) : 0;
    held.down = falls && !scene.eased ? 1 : std::clamp(on, std::max(lowered(done), grenade), 1.0f);
    if (armed && sinks) as.in_hand = static_cast<Weapon>(*held.thing);
}

void hold(const View& view, const Scene& scene, const Fighter& fighter, Entity hand, Held& held, bool empty) {
    if (held.blade) extend_blade(view, held.blade, blade_extension(scene, fighter, held));
    if (auto place = view.write<Transform>(held.item)) place->set(place_in_hand(held));
    const float way = scene.eased ? scene.seconds / put_away_seconds : 1;
    held.away = std::clamp(held.away + (empty ? way : -way), 0.0f, 1.0f);
    const auto none = held.away < 1 ? held.thing : std::nullopt;
    const auto thing = empty ? none : thing_in_hand(scene, fighter);
    const bool loads = fighter.reload_left > 0 && thing == static_cast<kits::Item>(fighter.in_hand);
    held.loaded = loads ? std::optional(reload_progress(scene, fighter)) : std::nullopt;
    if (loads && thing == held.thing && !held.magazine) find_magazine(view, held);
    if ((thing == held.thing && !held.lost) || !hand) return;
    if (is_letting_go(fighter, held)) {
        held.lost = true;
        return;
    }
    if (held.thing) view.despawn(held.item);
    held = {.thing = thing, .down = held.down, .grenade = held.grenade, .away = held.away};
    if (!thing) return;
    if (*thing == kits::Item::sword) return make_saber(view, scene, fighter, hand, held);
    held.item = view.spawn_child(hand, place_in_hand(held), ItemModel{*thing}, item_root(view, *thing));
}

engine::Affine place_in(const View& view, Entity node, Entity model) {
    engine::Affine place;
    for (; node && node != model; node = view.world().parent(node)) place = view.get<Transform>(node)->affine() * place;
    return place;
}

void carry_magazine(const View& view, const Held& held, Entity model, Entity right_socket, Entity left_hand) {
    if (!held.magazine) return;
    const float done = held.loaded.value_or(0);
    const float taken = smooth((done - 0.2f) / 0.05f) * smooth((0.77f - done) / 0.05f);
    Vec3 moved;
    if (taken > 0) {
        const engine::Affine from_weapon = inverse(place_in(view, right_socket, model));
        moved = ((from_weapon * place_in(view, left_hand, model)).point(left_fist) - held.magazine_end) * taken;
    }
    if (auto place = view.write<Transform>(held.magazine)) place->set({moved});
}

void paint(const View& view, Held& held, engine::Vec4 colour) {
    const auto* nodes = !held.thing || held.blade ? nullptr : view.get<scene::ModelNodes>(held.item);
    if (held.parts.empty() && nodes != nullptr)
        for (Entity node : nodes->all)
            for (Entity part : view.world().children(node))
                if (view.get<scene::Drawn>(part) != nullptr) held.parts.push_back(part);
    if (held.blade) colour.w *= colour.w * colour.w;  // so bright that a third of its light would still look white
    if (held.parts.empty() || colour == held.colour) return;
    held.colour = colour;
    for (Entity part : held.parts)
        if (auto drawn = view.write<scene::Drawn>(part)) {
            drawn->edit().colour = colour;
            drawn->edit().casts_shadow = casts_shadow(colour.w);
        }
}

std::optional<HandPoint> tip_of(const View& view, const Held& held) {
    if (!held.thing) return {};
    // The last node is the socket at the weapon's end; a grenade has none.
    const auto* nodes = held.blade ? nullptr : view.get<scene::ModelNodes>(held.item);
    if (!held.blade && nodes == nullptr) return {};
    const scene::Place* place = view.get<scene::Place>(held.blade ? held.tip : nodes->all.back());
    if (place == nullptr) return {};
    return HandPoint{place->world.translation, engine::normalized(place->world.z), engine::normalized(place->world.y)};
}

}  // namespace qv_show::fighters
