#include "qv_show/fighters/doubles.hpp"

#include <algorithm>
#include <map>

#include "engine/asset/library.hpp"
#include "engine/scene/model.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/fighters/body/capsule.hpp"
#include "qv_show/fighters/body/figure.hpp"
#include "qv_show/fighters/body/roster.hpp"
#include "qv_show/haze.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/hiding.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::Transform;
using engine::ecs::Entity;
using engine::ecs::View;
using qv_sim::config::Weapon;
namespace scene = engine::scene;

constexpr float revealed_opacity = 0.45f;  // opacity, for viewers who aren't fooled
constexpr float fade_ticks = 20;           // ticks, of an image
constexpr Vec3 agent_grey{0.12f, 0.12f, 0.14f};
constexpr float fade_seconds = 0.3f;  // seconds to fade in or out

// Alive and well, whatever its owner goes through.
Fighter standing_like(const Fighter& owner) {
    Fighter as = owner;
    as.end<Life, Deeds>();
    as.in_play = true;
    as.health = std::max(owner.full_health, 1);
    as.died_at.reset();
    as.hurt_at.reset();
    as.motion.velocity = {};
    as.motion.grounded = true;
    return as;
}

// A point and a direction in a room's coordinates, converted to those of the picture.
Body body_in(const Scene& scene, Room room, Vec3 place, Vec3 facing) {
    const qv_sim::arena::Site site{*scene.sim.arena, scene.frame.cube};
    const Vec3 floor = qv_sim::arena::floor_point(site, room, {place.x, place.y});
    const Vec3 up = qv_sim::geom::up_at(scene.frame.shape, floor), point = floor + up * place.z;
    return {.feet = in_picture(scene.frame, point),
            .up = in_picture(scene.frame, point, up),
            .facing = in_picture(scene.frame, point, world_direction(site, room, facing)),
            .known = true};
}

// Sets the weapon's cooldown, by which a helper's arms recoil like a fighter's.
void show_shot(const Scene& scene, const Helper& helper, Fighter& as) {
    const auto& config = scene.sim.config->weapons;
    const bool copy = helper.kind == HelperKind::copy;
    const Tick interval = copy ? Tick{scene.sim.config->races.race(as.race).ultimate.shot_period}
                               : Tick{config.firearms.at(Weapon::Pistol).shot_interval};
    const Tick left = helper.next_shot - std::min(helper.next_shot, scene.sim.tick);
    const Tick since = interval - std::min(interval, left);
    if (as.in_hand == Weapon::Sword || left == 0) return;
    const Tick whole = config.firearms.at(as.in_hand).shot_interval;
    as.cooling[static_cast<std::size_t>(as.in_hand)] = whole - std::min(whole, since);
}

float distance_from_eye(const Scene& scene, const Body& body) {
    const Vec3 way = scene.eye.place.translation - body.feet;
    return length(way - body.up * std::clamp(dot(way, body.up), 0.0f, 1.8f));
}

void add_helpers(const Scene& scene, std::vector<BodyDouble>& doubles) {
    for (const Helper& helper : scene.sim.laid->helpers) {
        const auto body = std::ranges::find(scene.frame.helpers, helper.number.value, &Body::number);
        if (body == scene.frame.helpers.end()) continue;
        const bool copy = helper.kind == HelperKind::copy;
        Fighter as = standing_like(scene.sim.fighters[helper.owner]);
        as.motion = helper.motion;
        if (!copy) as.in_hand = Weapon::Pistol;
        show_shot(scene, helper, as);
        const bool known = copy && !qv_sim::game::are_enemies(scene.sim, scene.viewed, helper.owner);
        // They start all around their fighter, so they are transparent near the camera.
        const float seen =
            known ? revealed_opacity * std::clamp((distance_from_eye(scene, *body) - 3) / 1.5f, 0.0f, 1.0f) : 1;
        doubles.push_back({{copy ? DoubleKind::copy : DoubleKind::agent, helper.number.value}, as, *body, seen});
    }
}

Body body_of(const Scene& scene, const Statue& statue) {
    return body_in(scene, statue.room, statue.place, statue.facing);
}

void add_statues(const Scene& scene, std::vector<BodyDouble>& doubles) {
    for (const Statue& statue : scene.sim.laid->statues) {
        Fighter as = standing_like(scene.sim.fighters[statue.owner]);
        as.in_hand = statue.weapon;
        as.crouched = statue.crouched;
        as.motion.grounded = statue.grounded;
        const Body body = body_of(scene, statue);
        // It stands where its owner stood, so it is transparent to a camera inside it.
        doubles.push_back({{DoubleKind::statue, statue.owner.value},
                           as,
                           body,
                           std::clamp(distance_from_eye(scene, body) / 0.4f - 1.2f, 0.0f, 1.0f)});
    }
}

void add_decoys(const Scene& scene, std::vector<BodyDouble>& doubles) {
    for (const Decoy& decoy : scene.sim.biomes->decoys) {
        if (scene.film == nullptr && !qv_sim::game::sees_decoy(scene.sim, scene.viewed, decoy.fighter)) continue;
        Fighter as = scene.sim.fighters[decoy.fighter];
        auto& motion = as.motion;
        motion.velocity = decoy.up * (2 * dot(motion.velocity, decoy.up)) - motion.velocity;
        motion.up = decoy.up;
        motion.facing = decoy.facing;
        motion.position = decoy.point;
        const Vec3 point = decoy.point - motion.velocity * (scene.frame.gap / 60);
        const Body body{.feet = in_picture(scene.frame, point),
                        .up = in_picture(scene.frame, point, decoy.up),
                        .facing = in_picture(scene.frame, point, decoy.facing),
                        .known = true};
        doubles.push_back(
            {{DoubleKind::decoy, decoy.fighter.value}, as, body, scene.film == nullptr ? 1 : revealed_opacity});
    }
}

void add_images(const Scene& scene, std::vector<BodyDouble>& doubles) {
    const auto home = scene.sim.config->races.race(scene.sim.fighters[scene.viewed].race).home_biome;
    if (scene.film == nullptr && home == qv_sim::config::Biome::QuantumField) return;
    for (const Ghost& image : scene.sim.biomes->quantum_field.ghosts) {
        Fighter as = standing_like(scene.sim.fighters[image.fighter]);
        as.in_hand = static_cast<Weapon>(image.style);
        as.crouched = image.crouched;
        const float left = static_cast<float>(image.end) - static_cast<float>(scene.frame.tick) + scene.frame.gap;
        doubles.push_back({{DoubleKind::image, image.end * 256 + image.fighter.value},
                           as,
                           body_in(scene, image.room, image.place, image.facing),
                           revealed_opacity * std::clamp(left / fade_ticks, 0.0f, 1.0f)});
    }
}

struct Shown {
    Entity entity;
    BodyDouble last;
    float share = 0;  // of its opacity, while it fades in or out
    bool here = true;
};
struct Doubles {
    std::map<BodyDouble::Key, Shown> all;
};

// Until its model is there, it has no parts to fade.
bool is_there(const View& view, const Shown& shown) {
    const auto* figure = view.get<Figure>(shown.entity);
    return figure != nullptr && (figure->dressed || figure->plain);
}

Entity spawn_double(const View& view, const Scene& scene, const BodyDouble& one) {
    const bool agent = one.key.kind == DoubleKind::agent;
    auto& library = view.write<engine::asset::Library>()->unmarked();
    Figure figure{.fighter = one.as.number, .stone = one.key.kind == DoubleKind::statue};
    // Agents all wear the same suit, in a dark shade of their owner's colour.
    if (agent) figure.tint = look_of(scene.sim.config->races.race(one.as.race).home_biome).colour * 0.3f + agent_grey;
    if (scene.quality.capsules) {
        const Entity entity = view.spawn_child(scene.root, Transform{}, scene::Visibility::hidden, CensusKind::decoy);
        figure.plain = true;
        add_capsule(view, scene, entity, figure);
        view.put(entity, std::move(figure));
        return entity;
    }
    return view.spawn_child(scene.root, Transform{one.body.feet, upright_rotation(one.body.up, one.body.facing)},
                            scene::Visibility::hidden, CensusKind::decoy, std::move(figure),
                            scene::ModelRoot{library.load<scene::Model>(agent ? "models/fighters/support.glb"
                                                                              : fighter_model_path(one.as.race))});
}

}  // namespace

float spirit_opacity(const View& view, const Scene& scene, FighterId fighter) {
    constexpr float inside = 0.2f, free = 0.8f;  // metres
    const auto& statues = scene.sim.laid->statues;
    const auto statue = std::ranges::find(statues, fighter, &Statue::owner);
    const auto* doubles = view.get<Doubles>(scene.root);
    if (statue == statues.end() || doubles == nullptr) return 1;
    const auto shown = doubles->all.find({DoubleKind::statue, fighter.value});
    if (shown == doubles->all.end() || !is_there(view, shown->second)) return 1;
    const float away = distance(body_of(scene, *statue).feet, scene.frame.fighters[fighter].feet);
    return std::clamp((away - inside) / (free - inside), 0.0f, 1.0f);
}

std::vector<BodyDouble> doubles_of(const Scene& scene) {
    std::vector<BodyDouble> doubles;
    // The view from outside is a map, not the match.
    if (scene.eye.outside > 0.5f && scene.sim.fighters[scene.player].is_alive()) return doubles;
    add_helpers(scene, doubles);
    add_statues(scene, doubles);
    add_decoys(scene, doubles);
    add_images(scene, doubles);
    const auto haze = haze_of(scene.quality, scene.eye);
    for (BodyDouble& one : doubles) {
        one.opacity *= haze_visibility(haze, scene.eye, one.body.feet);
        // They run through fighters, so they fade out right in front of the camera.
        if (one.key.kind != DoubleKind::statue)
            one.opacity *= std::clamp((distance_from_eye(scene, one.body) - 1) / 1.5f, 0.0f, 1.0f);
    }
    return doubles;
}

std::vector<BodyDouble> drawn_doubles(const View& view, const Scene& scene) {
    std::vector<BodyDouble> drawn;
    if (const auto* doubles = view.get<Doubles>(scene.root))
        for (const auto& [key, shown] : doubles->all) {
            drawn.push_back(shown.last);
            drawn.back().opacity *= is_there(view, shown) ? shown.share : 0;
        }
    return drawn;
}

void show_doubles(const View& view, const Scene& scene) {
    auto found = view.write<Doubles>(scene.root);
    if (!found) return view.put(scene.root, Doubles{});
    auto& all = found->unmarked().all;
    const float step = scene.eased ? scene.seconds / fade_seconds : 1;
    for (auto& [key, shown] : all) shown.here = false;
    for (const BodyDouble& one : doubles_of(scene)) {
        const auto known = all.find(one.key);
        if (known == all.end()) {
            const bool replaces = one.key.kind == DoubleKind::statue;  // the fighter there is hidden at once
            all.emplace(one.key, Shown{spawn_double(view, scene, one), one, replaces ? 1.0f : 0.0f});
        } else {
            known->second.last = one;
            known->second.here = true;
        }
    }
    for (auto& [key, shown] : all) shown.share = std::clamp(shown.share + (shown.here ? step : -step), 0.0f, 1.0f);
    std::erase_if(all, [&](const auto& known) {
        const bool gone = !known.second.here && known.second.share == 0;
        if (gone) view.despawn(known.second.entity);
        return gone;
    });
    for (const auto& [key, shown] : all) {
        auto figure = view.write<Figure>(shown.entity);
        if (!figure) continue;
        if (is_there(view, shown)) view.write<scene::Visibility>(shown.entity)->set(scene::Visibility::inherited);
        play(view, scene, shown.entity, figure->unmarked(),
             {.fighter = shown.last.as,
              .body = shown.last.body,
              .opacity = shown.last.opacity * shown.share,
              .still = key.kind == DoubleKind::statue || key.kind == DoubleKind::image});
    }
}

}  // namespace qv_show::fighters
