#include "qv_show/fighters/figures.hpp"

#include <algorithm>
#include <cmath>

#include "engine/asset/library.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/fighters/body/capsule.hpp"
#include "qv_show/fighters/body/figure.hpp"
#include "qv_show/fighters/body/roster.hpp"
#include "qv_show/fighters/doubles.hpp"
#include "qv_show/fighters/eyes/arms.hpp"
#include "qv_show/fighters/eyes/own_eyes.hpp"
#include "qv_show/fighters/guardians_and_turrets.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/layouts.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/hiding.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::Transform;
using engine::ecs::Entity;
using engine::ecs::View;
using engine::ecs::Write;
namespace scene = engine::scene;

constexpr Tick corpse_ticks = 330;       // ticks that the dead are seen …
constexpr float fade_ticks = 30;         // … the last of which they spend fading
constexpr float flash_ticks = 8;         // after a hit
constexpr float outline_seconds = 0.2f;  // for an outline to fade in or out
constexpr float turns_seconds = 0.15f;   // time constant of a fallen fighter's turn to the mate who helps him
constexpr float max_spine_bend = 0.65f;  // radians that a trunk bends; head and arms do the rest

// A second copy of a body's parts, while an ability shows it through walls.
struct Outline {
    std::vector<Entity> parts;
    float share = 0;  // of its strength
};
struct Figures {
    engine::asset::Handle<scene::Material> outline;
    bool levels_logged = false;  // their levels of detail are in the log
};

Figures make_figures() {
    scene::Material light;
    light.base_colour = {1.2f, 0.1f, 0.05f, 0.5f};
    light.alpha_mode = engine::render::AlphaMode::blend;
    light.lit = light.fog = false;
    light.through_walls = true;
    light.stages.fragment = "outline";
    light.sort_bias = -2;  // drawn before the body itself
    return {engine::asset::Handle(light)};
}

HandPoints points_for(std::size_t fighters) {
    HandPoints points;
    points.all.resize(fighters);
    points.hands.resize(fighters);
    return points;
}

// For comparing and measuring.
void build_capsules(const View& view, const Scene& scene) {
    for (const Fighter& fighter : scene.sim.fighters) {
        const Entity figure = view.spawn_child(scene.root, Transform{}, scene::Visibility::hidden, CensusKind::fighter);
        Figure plain{.fighter = fighter.number, .plain = true};
        add_capsule(view, scene, figure, plain);
        view.put(figure, Outline{}, std::move(plain));
    }
    view.put(scene.root, make_figures(), points_for(scene.sim.fighters.size()), Blows{});
}

void build(const View& view, const Scene& scene) {
    if (scene.quality.capsules) return build_capsules(view, scene);
    auto& library = view.write<engine::asset::Library>()->unmarked();
    for (const Fighter& fighter : scene.sim.fighters)
        view.spawn_child(scene.root, Transform{}, Figure{.fighter = fighter.number}, Outline{}, CensusKind::fighter,
                         scene::Visibility::hidden,
                         scene::ModelRoot{library.load<scene::Model>(fighter_model_path(fighter.race))});
    view.put(scene.root, make_figures(), points_for(scene.sim.fighters.size()), Blows{});
}

// With the camera over the shoulder, the aim follows the crosshair, and a very near target is far off to the side. The
// body turns only part of the way.
Vec3 facing_of(const Scene& scene, const Figure& figure, const Body& body) {
    constexpr float most = engine::radians(20), steady_seconds = 0.06f;
    const bool own = figure.fighter == scene.viewed && scene.eye.follows && scene.eye.mode == CameraMode::shoulder &&
                     scene.eye.outside <= 0;
    if (!own) {  // bots aim in jerks, their bodies turn smoothly
        if (!scene.eased || body.teleported || figure.facing == Vec3{}) return body.facing;
        const float share = 1 - std::exp(-scene.seconds / steady_seconds);
        const Vec3 way = figure.facing + (body.facing - figure.facing) * share;
        return length(way) > 0.1f ? engine::normalized(way) : body.facing;
    }
    const Vec3 ahead = engine::rotate(scene.eye.place.rotation, {0, 0, -1});
    const auto flat = [&](Vec3 way) { return engine::normalized(way - body.up * dot(way, body.up)); };
    const Vec3 view = flat(ahead), aim = flat(body.facing);
    const float angle = std::atan2(dot(cross(view, aim), body.up), dot(view, aim));
    const float kept = most * std::tanh(angle / most);
    return engine::rotate(engine::about_axis(body.up, kept - angle), body.facing);
}

// Radians that a fallen fighter turns on his knees, so that the hand he holds out reaches the mate who helps him, who
// would otherwise kneel inside his head. This doesn't change where shots hit him.
float turn_to_help(const Scene& scene, const Fighter& fighter, const Body& body) {
    if (!fighter.fall || !fighter.fall->raiser || length(fighter.motion.velocity) > 0.3f) return 0;
    const Vec3 way = scene.frame.fighters[*fighter.fall->raiser].feet - body.feet;
    return std::atan2(-dot(way, body.facing), dot(way, cross(body.up, body.facing)));
}

// For a moment a hit makes the whole body shine.
float flash(const Scene& scene, const Fighter& fighter) {
    if (!fighter.hurt_at || !fighter.is_alive()) return 0;
    const float since = scene.frame.now() - static_cast<float>(*fighter.hurt_at);
    return std::clamp(1 - since / flash_ticks, 0.0f, 1.0f);
}

// A fighter out of lava glows until the heat is gone.
float heat_of(const Scene& scene, const Fighter& fighter) {
    if (!fighter.hot_until || *fighter.hot_until <= scene.sim.tick) return 0;
    if (fighter.zone == qv_sim::config::ZoneKind::Lava) return 1;
    const auto whole = static_cast<float>(std::max(scene.sim.config->biomes.forge.heat_time.count, 1u));
    const float left = std::min(static_cast<float>(*fighter.hot_until - scene.sim.tick) / whole, 1.0f);
    return (2 - left) * left;
}

// Copies of all parts, which are drawn through walls.
void draw_outline(const View& view, const Scene& scene, const Figure& figure, Outline& outline, float opacity) {
    const engine::Vec4 colour{1, 1, 1, outline.share * opacity};
    for (Entity twin : outline.parts) {
        if (outline.share <= 0)
            view.despawn(twin);
        else if (auto drawn = view.write<scene::Drawn>(twin); drawn && (*drawn)->colour != colour)
            drawn->edit().colour = colour;
    }
    if (outline.share <= 0) return outline.parts.clear();
    if (!outline.parts.empty()) return;
    for (Entity part : figure.parts) {
        const auto* drawn = view.get<scene::Drawn>(part);
        const Entity twin = view.spawn_child(part, Transform{},
                                             scene::Drawn{.mesh = drawn->mesh,
                                                          .material = view.get<Figures>(scene.root)->outline,
                                                          .colour = colour,
                                                          .range = drawn->range,
                                                          .casts_shadow = false,
                                                          .receives_shadow = false});
        if (const auto* skin = view.get<scene::Skinned>(part)) view.put(twin, *skin);
        outline.parts.push_back(twin);
    }
}

// The weapon's place is that of the last frame, so this adds how its holder has moved since.
std::optional<HandPoint> current_tip(const View& view, Entity entity, const Held& held) {
    auto end = tip_of(view, held);
    const auto* before = view.get<scene::Place>(entity);
    if (!end || before == nullptr) return end;
    const engine::Affine moved = view.get<Transform>(entity)->affine() * inverse(before->world);
    return HandPoint{moved.point(end->at), engine::normalized(moved.vector(end->ahead)),
                     engine::normalized(moved.vector(end->up))};
}

void show(const View& view, const Scene& scene, Entity entity, Figure& figure, Outline& outline,
          Write<scene::Visibility>& visibility, const FighterSet& revealed) {
    const Fighter& fighter = scene.sim.fighters[figure.fighter];
    Body body = scene.frame.fighters[figure.fighter];
    const float opacity = scene.opacity[figure.fighter] * opacity_after_death(scene, fighter) *
                          spirit_opacity(view, scene, figure.fighter) * body_opacity(scene, figure.fighter) *
                          (1 - turret_blend(view, scene, figure.fighter));
    const bool shown = (body.known || fighter.died_at) && opacity > 0;
    visibility.set(shown ? scene::Visibility::inherited : scene::Visibility::hidden);
    figure.facing = body.facing = shown ? facing_of(scene, figure, body) : Vec3{};
    const float way = fighter.is_alive() && revealed.has(figure.fighter) ? 1.0f : -1.0f;
    outline.share = std::clamp(outline.share + (scene.eased ? way * scene.seconds / outline_seconds : way), 0.0f, 1.0f);
    if (!shown) return;
    const float turn = std::remainder(turn_to_help(scene, fighter, body) - figure.turned, 2 * engine::pi);
    figure.turned += turn * (scene.eased ? 1 - std::exp(-scene.seconds / turns_seconds) : 1);
    body.facing = engine::rotate(engine::about_axis(body.up, figure.turned), body.facing);
    Fighter as = fighter;
    const bool with_cube = holds_cube(view, scene, figure.fighter);
    if (with_cube) pose_with_cube(as);
    // A body that is a little transparent is drawn after the outlines. So its own outline shows only where something
    // else hides the body, and no outline covers the fighter that the camera follows.
    const bool before_others = figure.fighter == scene.viewed && !revealed.empty();
    const float over_outline = outline.share > 0 || before_others ? 0.995f : 1.0f;
    const bool stands =
        play(view, scene, entity, figure,
             {.fighter = as,
              .body = body,
              .opacity = std::min(opacity, over_outline),
              .shine = flash(scene, fighter),
              .thrown = lean_of(view.get<Blows>(scene.root)->all[figure.fighter], body, scene.frame.now()),
              .heat = heat_of(scene, fighter),
              .empty = with_cube});
    draw_outline(view, scene, figure, outline, opacity);
    if (auto points = view.write<HandPoints>(scene.root); points && stands) {
        points->unmarked().all[figure.fighter] = current_tip(view, entity, figure.held);
        points->unmarked().hands[figure.fighter] = figure.hand;
    }
}

void log_levels(const View& view, const Scene& scene) {
    std::size_t models = 0;
    std::vector<int> far;
    bool settled = true;
    view.each<Figure, Outline>([&](const Figure& figure, const Outline&) {
        const Body& body = scene.frame.fighters[figure.fighter];
        if (!body.known || scene.opacity[figure.fighter] <= 0) return;
        settled &= figure.dressed || figure.plain || is_in_first_person(scene, figure.fighter);
        models += figure.dressed;
        if (distance(scene.eye.place.translation, body.feet) >= lod_distance(scene.quality))
            far.push_back(figure.fighter.value);
    });
    if (!settled || models == 0) return;
    view.write<Figures>(scene.root)->unmarked().levels_logged = true;
    report_levels(models, std::move(far));
}

}  // namespace

float opacity_after_death(const Scene& scene, const Fighter& fighter) {
    if (fighter.is_alive()) return 1;
    if (!fighter.died_at) return 0;
    const float over = scene.frame.now() - static_cast<float>(*fighter.died_at);
    // A fighter who respawns elsewhere is gone from here by then.
    const bool returns = scene.sim.mode && qv_sim::config::traits_of(scene.sim.mode->kind).by_kills;
    const Tick until = returns ? scene.sim.config->modes.deathmatch.respawn.count : corpse_ticks;
    return std::clamp((static_cast<float>(until) - over) / fade_ticks, 0.0f, 1.0f);
}

void show_figures(const View& view, const Scene& scene) {
    if (view.get<Figures>(scene.root) == nullptr) return build(view, scene);
    if (!scene.quality.capsules) report_models(view, scene);
    const FighterSet revealed = qv_sim::game::revealed_to(scene.sim, scene.viewed);
    HandPoints& points = view.write<HandPoints>(scene.root)->unmarked();
    points.all.assign(scene.sim.fighters.size(), {});
    points.hands.assign(scene.sim.fighters.size(), {});
    record_blows(scene, view.write<Blows>(scene.root)->unmarked());
    view.each<Write<Figure>, Write<Outline>, Write<scene::Visibility>>(
        [&](Entity entity, Write<Figure> figure, Write<Outline> outline, Write<scene::Visibility> visibility) {
            show(view, scene, entity, figure.unmarked(), outline.unmarked(), visibility, revealed);
        });
    if (!scene.quality.capsules && !view.get<Figures>(scene.root)->levels_logged) log_levels(view, scene);
    show_arms(view, scene);
}

void bend_figures(const View& view, const Scene& scene) {
    lift_arms(view, scene);
    view.each<Figure>([&](const Figure& figure) {
        if (figure.left_hand) carry_magazine(view, figure.held, figure.model, figure.hand, figure.left_hand);
        if (!figure.spine || figure.lean == Lean{}) return;
        const auto turn = [&](Entity joint, const engine::Quat& by) {
            if (auto place = view.write<Transform>(joint)) place->edit().rotation = by * (*place)->rotation;
        };
        const float bow = std::clamp(figure.lean.ahead, -max_spine_bend, max_spine_bend);
        const engine::Quat half =
            engine::about_axis({1, 0, 0}, bow / 2) * engine::about_axis({0, 0, 1}, figure.lean.right / 2);
        for (Entity joint : {figure.spine, figure.chest}) turn(joint, half);
        if (bow == figure.lean.ahead) return;
        const engine::Quat rest = engine::about_axis({1, 0, 0}, figure.lean.ahead - bow);
        for (Entity joint : {figure.neck, figure.shoulders[0], figure.shoulders[1]}) turn(joint, rest);
    });
}

}  // namespace qv_show::fighters
