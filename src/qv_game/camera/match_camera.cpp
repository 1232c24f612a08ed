#include "qv_game/camera/match_camera.hpp"

#include <algorithm>
#include <cmath>

#include "engine/scene/components.hpp"
#include "engine/scene/drawing.hpp"
#include "qv_base/log.hpp"
#include "qv_base/table.hpp"
#include "qv_film/stage/run.hpp"
#include "qv_game/battle/aim.hpp"
#include "qv_game/battle/matches.hpp"
#include "qv_game/camera/grading.hpp"
#include "qv_game/camera/podium.hpp"
#include "qv_game/camera/shake.hpp"
#include "qv_game/film/scenery.hpp"
#include "qv_match/rules.hpp"
#include "qv_show/bulks.hpp"
#include "qv_show/haze.hpp"
#include "qv_show/post_level.hpp"
#include "qv_show/poster/views.hpp"
#include "qv_show/sky/sky.hpp"
#include "qv_show/sky/stars.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_game {

namespace {

using engine::Transform;
using engine::asset::Handle;
using engine::ecs::Entity;
using engine::ecs::View;
using engine::ecs::Write;
namespace scene = engine::scene;

constexpr qv_base::Log log{"qv_show::reach"};

struct MatchCamera {
    bool hazy = false;
};

bool looks_through_scope(const ClientState& state, const Fighter& fighter) {
    const bool held = state.controls.held(Control::scope) || state.battle->scenario.hold.scope;
    return held && qv_sim::game::has_scope(fighter.in_hand) && fighter.is_standing();
}

FollowWish wish_of(const ClientState& state, const View& view) {
    const Battle& battle = *state.battle;
    const Fighter& fighter = battle.sim()->fighters[battle.viewed()];
    const bool own = battle.viewed() == battle.player && battle.is_played();
    const scene::Canvas& canvas = *view.get<scene::Canvas>();
    return {.viewed = battle.viewed(),
            .view = own ? battle.intent.view : battle.shown.fighters[battle.viewed()].facing,
            .watched = !own,
            .first = battle.first_person && fighter.is_alive() && !battle.backdrop,
            .overview = state.controls.held(Control::overview),
            .scope = looks_through_scope(state, fighter),
            .fixed = battle.backdrop ? std::optional(CameraMode::orbit) : state.launch.args.camera,
            .created = battle.created,
            .creation_seconds = qv_match::genesis_seconds(),
            .angle = state.quality.angle,
            .aspect = static_cast<float>(canvas.width) / static_cast<float>(canvas.height),
            .seconds = view.get<engine::app::Clock>()->seconds(),
            .eased = !state.is_still_picture()};
}

// Sets up the lens for the chosen quality. --fx takes precedence.
void configure_lens(engine::render::Camera& lens, const ClientState& state, const View& view) {
    using qv_show::PostLevel;
    constexpr qv_base::Table<Quality::Post, PostLevel> levels{{PostLevel::off, PostLevel::low, PostLevel::high}};
    const auto level = levels[state.quality.post];
    lens.smoothing = state.quality.smoothing;
    // A processor spends most of a frame on lighting, so don't light what is hidden.
    lens.depth_prepass = state.quality.depth_prepass.value_or(!state.quality.baked_light &&
                                                              view.get<scene::Canvas>()->device->card().kind ==
                                                                  engine::gpu::CardKind::processor);
    lens.scale = state.quality.scale;
    lens.ambient_occlusion.reset();
    if (state.quality.shadows == Quality::Shadows::high) lens.ambient_occlusion = {.reach = 1.6f, .strength = 1.6f};
    lens.bloom.reset();
    if (state.quality.bloom) lens.bloom = qv_show::bloom_of(view, state.launch.level.value_or(level));
    if (!state.quality.hdr) lens.tone = engine::render::ToneCurve::none;
}

// Logs the effects after the player has changed the settings.
void log_post_effects(const engine::render::Camera& lens, const Quality& quality) {
    constexpr qv_base::Log postfx{"qv_show::postfx"};
    constexpr qv_base::Table<Quality::Post, std::string_view> levels{{"off", "low", "high"}};
    using engine::render::Smoothing;
    const Smoothing smoothing = lens.smoothing;
    const std::string_view name = smoothing == Smoothing::none    ? "Off"
                                  : smoothing == Smoothing::msaa2 ? "Msaa2"
                                  : smoothing == Smoothing::msaa4 ? "Msaa4"
                                                                  : "Fxaa";
    postfx.info("postfx: level={} (settings) bloom={} aa={} msaa={}", levels[quality.post], lens.bloom ? "on" : "off",
                name,
                smoothing == Smoothing::msaa2   ? 2
                : smoothing == Smoothing::msaa4 ? 4
                                                : 1);
}

// The film's camera. None if the film is seen through the eyes of a fighter, who is then watched.
std::optional<Eye> film_eye(Battle& battle, float angle) {
    if (!battle.film) return {};
    const float seconds = (static_cast<float>(battle.shown.tick) - battle.shown.gap) / 60;
    const qv_film::Camera camera =
        battle.film->camera(*battle.sim(), std::max(seconds, 0.0f), scenery_of(battle.shown, *battle.sim()->arena));
    battle.first_person = camera.eyes.has_value();
    battle.watching = {.fighter = camera.eyes, .asked = true};
    if (camera.eyes) return {};
    return Eye{.place = engine::looking_at(camera.eye, camera.look, camera.up), .angle = angle};
}

std::optional<Eye> poster_eye(const ClientState& state, float aspect) {
    const cli::Args& args = state.launch.args;
    const qv_show::TapeFrame& frame = state.battle->shown;
    if (args.card) return qv_show::poster::eye_on_cube(aspect, qv_show::bounding_radius(frame.shape));
    if (const auto& cover = state.launch.play()->cover)
        return qv_show::poster::eye_of(*cover, aspect, qv_show::bounding_radius(frame.shape));
    if (!args.ability_picture) return {};
    return qv_show::poster::eye_on_fighter(frame.fighters[state.battle->player],
                                           static_cast<qv_show::poster::Stand>(*args.ability_picture));
}

// Behind the menu the Cube is part of the title.
std::optional<Eye> title_eye(ClientState& state, const View& view) {
    if (!state.battle->backdrop) return {};
    const qv_show::Title title = frame_title(state, view);
    return Eye{.place = title.camera, .angle = title.angle, .mode = CameraMode::orbit, .outside = 1};
}

// On a phone the table covers the place that the winner would move to.
float podium_seconds(const ClientState& state) {
    const float seconds = state.is_still_picture() ? 2 * winner_view_seconds : state.battle->seconds_since_end;
    return std::holds_alternative<Phone>(state.device) ? std::min(seconds, winner_view_seconds) : seconds;
}

// Over the shoulder, the fighter and what he aims at stay visible, whatever comes between.
std::optional<engine::render::Shown> kept_visible(const Battle& battle) {
    const Eye& eye = battle.eye;
    if (!eye.follows || eye.near >= 1 || eye.outside > 0) return std::nullopt;
    const Body& body = battle.shown.fighters[battle.viewed()];
    const float height = battle.camera.height;
    const Vec3 eyes = body.feet + body.up * height, ahead = engine::rotate(eye.place.rotation, Vec3{0, 0, -1});
    const Vec3 aimed = eye.place.translation + ahead * dot(eyes - eye.place.translation, ahead);
    const float waist = std::lerp(0.45f, 0.1f, battle.camera.look_down) * height;  // over the feet
    return engine::render::Shown{.at = {body.feet + body.up * waist, aimed}, .breadth = 0.05f};
}

// Logs whether there is haze. The whole Cube is seen without it.
void log_haze(const View& view, bool hazy) {
    int count = 0;
    view.each<scene::Drawn>([&](const scene::Drawn& drawn) { count += drawn.range.hazy; });
    if (hazy) return log.info("reach: near, {} ranges back", count);
    log.info("reach: whole, {} ranges lifted", count);
}

// The view that puts the crosshair on `point`. Over the shoulder, the eyes themselves look slightly past it.
Vec3 view_onto(const Battle& battle, FollowWish wish, Vec3 point) {
    wish.eased = false;
    for (int i = 0; i < 3; ++i) {
        FollowCamera fresh;
        const Vec3 from = follow(fresh, *battle.sim(), battle.shown, wish).place.translation;
        if (distance(point, from) > 1) wish.view = engine::normalized(point - from);
    }
    return wish.view;
}

// Raising the rifle to the eyes, or lowering it, keeps the target under the crosshair.
void keep_target(Battle& battle, const FollowWish& wish) {
    const bool lifts = wish.scope && battle.camera.scope == 0, lowers = !wish.scope && battle.camera.scope == 1;
    if ((!lifts && !lowers) || wish.first || battle.eye.outside > 0 || !battle.is_played()) return;
    const Vec3 point = aim(*battle.sim(), battle.shown, battle.eye, battle.player, battle.intent.view).point;
    battle.intent.view = view_onto(battle, wish, point);
}

// In a staged scene, a fighter who aims has his target under the crosshair, as a player would.
void aim_in_scene(const Battle& battle, FollowWish& wish) {
    const auto* host = std::get_if<qv_match::Host>(&battle.match);
    const auto* stage = host ? dynamic_cast<const qv_film::stage::StageRun*>(host->script.get()) : nullptr;
    if (!stage || !stage->plan || !stage->plan->aims || wish.viewed != battle.player) return;
    const auto actor = std::ranges::find(stage->plan->actors, battle.player, &qv_film::stage::StageActor::fighter);
    const Vec3 eyes = qv_sim::game::eyes(*battle.sim(), battle.sim()->fighters[battle.player]);
    wish.view = view_onto(battle, wish, eyes + wish.view * distance(actor->target, eyes));
}

}  // namespace

void add_match_camera(ClientState& state, const View& view) {
    constexpr float near = 0.02f;  // metres: recoil brings a weapon right up to the eyes
    view.spawn(MatchCamera{}, Transform{}, scene::Camera{.lens = {.near = near}});
    view.spawn(Transform{}, scene::Sun{{.colour = {1, 0.95f, 0.88f}, .lux = 700}});
    view.insert(scene::Lines{});
    state.requests.push_back(StartMatch{state.menu.main() ? backdrop_of(state) : state.launch.play()->scenario});
}

void place_camera(ClientState& state, const View& view) {
    if (!state.battle || state.battle->sim() == nullptr) return;
    Battle& battle = *state.battle;
    keep_target(battle, wish_of(state, view));
    std::optional<Eye> given = film_eye(battle, state.quality.angle);
    FollowWish wish = wish_of(state, view);
    aim_in_scene(battle, wish);
    if (!given) given = poster_eye(state, wish.aspect);
    if (!given) given = title_eye(state, view);
    if (battle.sim()->results && wish.eased) battle.seconds_since_end += wish.seconds;
    if (!given && !battle.film)
        given = podium_eye(*battle.sim(), battle.shown, state.quality.angle, podium_seconds(state));
    battle.eye = given ? *given : follow(battle.camera, *battle.sim(), battle.shown, wish);
    if (!given && battle.eye.outside <= 0) {
        Transform& place = battle.eye.place;
        place.rotation =
            place.rotation * engine::about_axis({0, 0, 1}, shake(battle.log, battle.shown, battle.viewed()));
    }
    const auto haze = battle.backdrop ? std::nullopt : qv_show::haze_of(state.quality, battle.eye);
    battle.opacity = battle.fades.frame(*battle.sim(), {.player = battle.player,
                                                        .viewer = battle.viewed(),
                                                        .frame = battle.shown,
                                                        .eye = battle.eye,
                                                        .all = battle.backdrop || battle.sim()->results,
                                                        .open = battle.film || state.launch.args.ability_picture,
                                                        .seconds = wish.seconds,
                                                        .eased = wish.eased,
                                                        .haze = haze});
    const Sim& sim = *battle.sim();
    const qv_cube::Room room =
        given ? qv_sim::arena::room_under({*sim.arena, battle.shown.cube}, battle.eye.place.translation)
              : sim.fighters[battle.viewed()].room;
    const RoomLight light = room_light(sim, room, battle.eye);
    const auto seconds = wish.eased && !given ? std::optional(wish.seconds) : std::nullopt;
    adapt(state.sky.apparent_brightness, light.stars, seconds);
    view.each<Write<MatchCamera>, Write<Transform>, Write<scene::Camera>>(
        [&](Write<MatchCamera> own, Write<Transform> place, Write<scene::Camera> camera) {
            if (own->hazy != haze.has_value()) log_haze(view, own.unmarked().hazy = haze.has_value());
            place.set(battle.eye.place);
            // While the world is being created, it is transparent.
            const bool occlusion_culling = battle.created >= 1 && state.quality.occlusion_culling;
            camera.unmarked().lens.bulks =
                occlusion_culling ? qv_show::bulks_of(battle.shown) : decltype(engine::render::Camera::bulks){};
            camera.unmarked().lens.haze = haze;
            camera.unmarked().lens.shown = kept_visible(battle);
            if (state.quality.post != Quality::Post::off) grade(camera.unmarked().lens.grading, light, seconds);
            if (camera->lens.vertical_angle != battle.eye.angle) camera.edit().lens.vertical_angle = battle.eye.angle;
            if (state.lens_quality == state.quality) return;
            const auto old = std::exchange(state.lens_quality, state.quality);
            configure_lens(camera.edit().lens, state, view);
            if (old && (old->post != state.quality.post || old->smoothing != state.quality.smoothing))
                log_post_effects(camera->lens, state.quality);
        });
}

void set_sky_image(const View& view, engine::asset::Image sky) {
    view.each<engine::ecs::With<MatchCamera>, Write<scene::Camera>>([&](Write<scene::Camera> camera) {
        camera.edit().sky = Handle(std::move(sky));
        camera.edit().lens.sky = engine::render::Sky{.brightness = qv_show::sky::brightness};
    });
}

void turn_sky(const View& view, Vec3 eye, engine::Quat rotation) {
    view.each<engine::ecs::With<MatchCamera>, Write<scene::Camera>>([&](Write<scene::Camera> camera) {
        if (auto& sky = camera.unmarked().lens.sky) sky->rotation = rotation;
    });
    qv_show::sky::turn_stars(view, eye, rotation);
}

}  // namespace qv_game
