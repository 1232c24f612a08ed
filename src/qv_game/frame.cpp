#include "qv_game/frame.hpp"

#include <algorithm>
#include <utility>

#include "brenic/shot.hpp"
#include "engine/asset/library.hpp"
#include "engine/scene/drawing.hpp"
#include "engine/scene/model.hpp"
#include "engine/ui/overlay.hpp"
#include "engine/window/window.hpp"
#include "qv_base/log.hpp"
#include "qv_film/run.hpp"
#include "qv_game/battle/matches.hpp"
#include "qv_game/benchmark.hpp"
#include "qv_game/camera/match_camera.hpp"
#include "qv_game/hud/condition.hpp"
#include "qv_game/hud/hud.hpp"
#include "qv_game/hud/readouts.hpp"
#include "qv_game/menu/after_match.hpp"
#include "qv_game/menu/lessons.hpp"
#include "qv_game/menu/network/net_step.hpp"
#include "qv_game/menu/steps.hpp"
#include "qv_game/menu/title_view.hpp"
#include "qv_game/menu/update.hpp"
#include "qv_game/net/session_step.hpp"
#include "qv_game/touch/match_buttons.hpp"
#include "qv_show/census.hpp"
#include "qv_show/effects/cube/genesis.hpp"
#include "qv_show/effects/cube/veils.hpp"
#include "qv_show/effects/effects.hpp"
#include "qv_show/effects/glows/draw_glows.hpp"
#include "qv_show/effects/glows/glows.hpp"
#include "qv_show/effects/items.hpp"
#include "qv_show/effects/places/phase_marks.hpp"
#include "qv_show/fighters/body/item_models.hpp"
#include "qv_show/fighters/doubles.hpp"
#include "qv_show/fighters/eyes/scope.hpp"
#include "qv_show/fighters/figures.hpp"
#include "qv_show/fighters/guardians_and_turrets.hpp"
#include "qv_show/fighters/held_cube.hpp"
#include "qv_show/fighters/shadow_discs.hpp"
#include "qv_show/poster/cover.hpp"
#include "qv_show/poster/views.hpp"
#include "qv_show/rooms/rooms.hpp"
#include "qv_show/rooms/show_forms.hpp"

namespace qv_game {

namespace {

using engine::app::Phase;
using engine::ecs::View;

constexpr int fast_ticks = 8;  // for each tick, while a dead player fast-forwards

// On a touch screen: how many pixels a unit needs for buttons to be as large as on a phone, if there is room for them.
float finger_unit(const engine::window::Window* window, Vec2 pixels) {
    constexpr float units_an_inch = 160;
    const float inch = window ? window->pixels_per_inch() : 0;
    return std::clamp(inch / units_an_inch, 1.0f, std::max(std::min(pixels.x / 800, pixels.y / 380), 1.0f));
}

// ---- the steps, in the order of the frame

// Not while the camera is outside the Cube, nor while the player watches somebody else.
void toggle_first_person(const ClientState& state, Battle& battle) {
    constexpr qv_base::Log log{"qv_game::camera"};
    const auto* sim = battle.sim();
    const bool sees = sim != nullptr && !sim->results && battle.player < sim->fighters.size() &&
                      sim->fighters[battle.player].in_play && battle.viewed() == battle.player && !state.menu.open();
    if (!sees || state.controls.held(Control::overview) || state.launch.args.camera) return;
    battle.first_person = !battle.first_person;
    log.info("camera: the near view is now {}", battle.first_person);
}

void read_input(ClientState& state, const View& view) {
    const auto* input = view.get<engine::window::Input>();
    if (input == nullptr || state.unattended()) return;
    const auto* window = view.get<engine::window::Window>();
    const bool focused = window == nullptr || window->focused;
    engine::window::Input heard;
    if (focused) heard = *input;
    if (is_emulated_phone(state.device)) mouse_to_touch(heard);
    if (state.ignores_next_motion && heard.motion != Vec2{}) {
        state.ignores_next_motion = false;
        heard.motion = {};
    }
    const float seconds = view.get<engine::app::Clock>()->seconds();
    read_controls(heard, seconds, state.controls);
    const auto& canvas = *view.get<engine::scene::Canvas>();
    const Vec2 pixels{static_cast<float>(canvas.width), static_cast<float>(canvas.height)};
    if (focused)
        switch_device(state.device, state.menu, heard, heard.touches.empty() ? 1 : finger_unit(window, pixels),
                      seconds);
    set_hands(hands_of(state.device));
    if (Phone* phone = std::get_if<Phone>(&state.device)) {
        if (!focused) let_go(*phone, state.menu);
        // After the match has ended, too: its last screen offers what comes next.
        if (state.battle && !state.battle->backdrop && !state.menu.open()) {
            phone->pages.taps.let_go();  // the page may have closed under a finger
            phone->pages.open = 0;
            read_touches(phone->fingers, touch_screen(state, *phone, pixels), seconds, state.controls);
        } else {
            phone->fingers = {};
        }
    }
    use_menu(state, view);
    Readouts& readouts = state.readouts;
    if (state.controls.take(Control::frame_rate)) toggle_fps_counter(state);
    if (state.controls.take(Control::bot_labels)) readouts.bots = !readouts.bots;
    if (state.controls.take(Control::camera_readout)) readouts.camera = !readouts.camera;
    if (!state.battle) return;
    Battle& battle = *state.battle;
    if (state.controls.take(Control::view)) toggle_first_person(state, battle);
    if (battle.sim() != nullptr && state.controls.pressed(Control::ability) && battle.is_played() &&
        lacks_stamina(*battle.sim(), battle.sim()->fighters[battle.player]))
        battle.denied = battle.sim()->tick;
    if (battle.sim() != nullptr && state.controls.pressed(Control::ultimate) && battle.is_played())
        battle.ultimate_pressed = battle.sim()->tick;
    take(battle.intent, state.controls);
    if (battle.sim() == nullptr) return;
    const Vec3 up = battle.shown.fighters[battle.player].up;
    turn_view(battle.intent, up, state.controls.turn * (scope_share(battle.camera) * state.applied.look_speed));
}

void hold_pointer(ClientState& state, const View& view) {
    const auto* window = view.get<engine::window::Window>();
    if (window == nullptr || state.unattended()) return;
    const bool held =
        state.is_playing() && !offers_next_match(state) && window->focused && !is_emulated_phone(state.device);
    if (held == state.pointer_held) return;
    state.pointer_held = state.ignores_next_motion = held;
    auto& changed = view.write<engine::window::Window>()->unmarked();
    changed.hold_pointer(held);
    changed.set_text_input(!held);  // pages have fields to type in
}

// Most desktops don't notice that somebody plays with a pad, and a host's computer that falls asleep ends the game of
// his guests. But a game that has been left alone lets the screen rest.
void keep_screen_on(ClientState& state, const View& view) {
    constexpr std::chrono::minutes patience{10};
    const auto* window = view.get<engine::window::Window>();
    if (window == nullptr || state.unattended()) return;
    const bool among_friends = state.session.has_link() || state.session.serves_friends();
    window->keep_screen_on(among_friends || std::chrono::steady_clock::now() - window->last_press < patience);
}

void battle_tick(ClientState& state, const View&) {
    if (!state.battle) return;
    const int ticks = state.battle->watching.fast ? fast_ticks : 1;
    for (int i = 0; i < ticks; ++i) tick(*state.battle);
}

void watch_others(ClientState& state, const View&) {
    if (!state.battle || state.battle->sim() == nullptr) return;
    Battle& battle = *state.battle;
    const int step = static_cast<int>(state.controls.pressed(Control::next_fighter)) -
                     static_cast<int>(state.controls.pressed(Control::previous_fighter));
    watch(battle.watching, *battle.sim(), battle.log, battle.player,
          {.step = step, .faster = state.controls.pressed(Control::fast)});
}

// A new world begins in the dark. Until its first light the window keeps its last picture, the hero that the player has
// chosen, rather than show an empty sky.
void wait_for_light(ClientState& state, const View& view) {
    if (state.unattended()) return;
    const bool dark = state.battle && state.battle->created < qv_show::effects::genesis_light_start;
    view.write<engine::scene::Canvas>()->unmarked().wanted = !dark;
}

void show_frame(ClientState& state, const View& view) {
    if (!state.battle || state.battle->sim() == nullptr) return;
    show(*state.battle, state.is_still_picture() ? 1 : view.get<engine::app::Clock>()->overstep());
    if (state.launch.play()->cover) state.battle->shown.turning = qv_show::poster::turning_of();
}

void show_poster(ClientState& state, const View& view) {
    const auto& cover = state.launch.play()->cover;
    const auto& ability = state.launch.args.ability_picture;
    const auto scene = cover || ability ? scene_of(state, 0) : std::nullopt;
    if (!scene) return;
    if (ability) return qv_show::poster::add_picture_props(view, *scene, static_cast<qv_show::poster::Stand>(*ability));
    const auto& canvas = *view.get<engine::scene::Canvas>();
    qv_show::poster::show_cover(view, *scene, *cover,
                                static_cast<float>(canvas.width) / static_cast<float>(canvas.height));
}

template <auto draw>
void draw_battle(ClientState& state, const View& view) {
    if (const auto scene = scene_of(state, view.get<engine::app::Clock>()->seconds())) draw(view, *scene);
}

// The picture of an ability shows nothing else.
void show_items(ClientState& state, const View& view) {
    if (!state.launch.args.ability_picture) draw_battle<qv_show::effects::show_items>(state, view);
}

// Whether everything that a picture of the match needs is loaded. A model that failed to load and has no stand-in ends
// the run, because the picture would be wrong.
bool is_ready(const ClientState& state, const View& view) {
    using engine::scene::ModelNodes, engine::scene::ModelRoot;
    if (!state.battle || state.sky.coming.valid() || view.get<engine::asset::Library>()->loading() > 0) return false;
    bool ready = is_ready(state);
    view.each<ModelRoot, engine::ecs::Without<ModelNodes>>([&](engine::ecs::Entity entity, const ModelRoot& root) {
        const auto& model = root.model.asset();
        const bool failed = model.state == engine::asset::LoadState::failed;
        const auto* visibility = view.get<engine::scene::Visibility>(entity);
        if (failed && visibility != nullptr && *visibility == engine::scene::Visibility::hidden) return;
        ready = false;
        if (!failed) return;
        qv_base::Log{"qv_game"}.error("shot: no picture without {}: {}", model.path, model.error);
        engine::app::ask_to_exit(view, 1);
    });
    return ready;
}

void take_census(ClientState& state, const View& view) {
    if (!state.launch.args.census || !is_ready(state, view)) return;
    if (const auto scene = scene_of(state, 0)) view.write<qv_show::Census>()->unmarked().follow(view, *scene);
}

// Whether a film cuts to another shot before its next picture, give or take a tick.
bool cuts(const ClientState& state, engine::app::Nanoseconds from, engine::app::Nanoseconds to) {
    constexpr float tick = 1 / 60.0f;
    const auto seconds = [&](engine::app::Nanoseconds time) {
        return static_cast<float>(state.frames->from) * tick + std::chrono::duration<float>(time).count();
    };
    return std::ranges::any_of(state.battle->film->film->shots, [&](const qv_film::CameraShot& shot) {
        return shot.start > seconds(from) - tick && shot.start < seconds(to) + tick;
    });
}

// A film advances once its picture has been taken. After a cut or a long step the next picture waits until what has
// come into view is loaded.
engine::app::Nanoseconds film_step(ClientState& state, const View& view) {
    constexpr engine::app::Nanoseconds long_step{50'000'000};
    const auto next = state.frames->time(view.get<brenic::shot::State>()->requested);
    const auto last = std::exchange(state.film_time, next), step = next - last;
    if (step > long_step || (step.count() > 0 && cuts(state, last, next))) {
        view.world().insert(brenic::shot::SceneNotReady{});
        state.film_wait_frames = 2;
    }
    return step;
}

// Logs every tenth picture. The zeros are there because no draw call covers several meshes.
void tell_draws(ClientState&, const View& view) {
    constexpr qv_base::Log log{"qv_game::game::kits"};
    const std::uint64_t number = view.get<engine::scene::Snapshot>()->number;
    if (number == 0 || number % 10 != 0) return;
    const auto& counts = view.get<engine::scene::Canvas>()->renderer->counts();
    log.debug("draws: opaque 0 multidraw sets, {} batched bins, {} single; alpha mask 0/{}/{}; blended {} items",
              counts.whole.joined, counts.whole.single, counts.with_holes.joined, counts.with_holes.single,
              counts.clear);
}

// In unattended runs time advances by frames instead of by the clock, and only once everything is loaded.
void end_frame(ClientState& state, const View& view) {
    if (state.battle) state.battle->events.clear();
    state.interface_sounds.clear();
    if (!state.unattended()) return;
    engine::app::Clock& clock = view.write<engine::app::Clock>()->edit();
    clock.next_delta = engine::app::Nanoseconds{0};
    if (!is_ready(state, view)) {
        if (state.frames) view.world().insert(brenic::shot::SceneNotReady{});  // else the same picture is taken again
        return;
    }
    if (state.film_wait_frames > 0) {
        --state.film_wait_frames;
        return;
    }
    view.world().remove<brenic::shot::SceneNotReady>();
    // What the link shows soon passes, so take the picture at once. The match behind it has long been drawn.
    if (const auto* shot = view.get<brenic::shot::State>();
        waits_for_link(state.launch.args) && shot != nullptr && shot->phase == brenic::shot::State::Phase::waiting)
        view.write<brenic::shot::State>()->edit().countdown = 0;
    if (state.is_still_picture()) return;
    state.battle->paused = false;
    if (state.frames) {
        clock.next_delta = film_step(state, view);
        return;
    }
    const auto step = static_cast<float>(clock.step.count());
    clock.next_delta = engine::app::Nanoseconds{static_cast<std::int64_t>(step * state.launch.play()->pace)};
}

using Run = void (*)(ClientState&, const View&);

void measure(std::string_view name, Run run, const View& view) {
    const auto start = std::chrono::steady_clock::now();
    run(view.world().need<ClientState>(), view);
    view.write<Benchmark>()->unmarked().add(name, std::chrono::steady_clock::now() - start);
}

void end_measured_frame(const View& view) {
    if (view.get<ClientState>()->battle == nullptr) return;
    Benchmark& benchmark = view.write<Benchmark>()->unmarked();
    if (!benchmark.end_frame(view.get<engine::app::Clock>()->seconds())) return;
    std::fputs(benchmark.table().c_str(), stdout);
    engine::app::ask_to_exit(view, 0);
}

struct Step {
    Phase phase;
    std::string_view name;
    Run run;
    bool only_seen = false;
};
constexpr bool picture = true;
constexpr Step steps[] = {
    {Phase::startup, "apply_settings", apply_settings},
    {Phase::startup, "load_pictures", load_pictures, picture},
    {Phase::startup, "prepare_menu", prepare_menu},
    {Phase::startup, "prepare_update", prepare_update},
    {Phase::startup, "add_match_camera", add_match_camera},
    {Phase::startup, "open_sound", sound::open_sound},
    {Phase::pre_update, "read_input", read_input},
    {Phase::pre_update, "follow_lessons", follow_lessons},
    {Phase::pre_update, "hold_pointer", hold_pointer},
    {Phase::pre_update, "keep_screen_on", keep_screen_on},
    {Phase::fixed_loop, "step_session", step_session},
    {Phase::fixed_loop, "follow_session", follow_session},
    {Phase::fixed_loop, "create_world", create_world},
    {Phase::fixed_update, "battle_tick", battle_tick},
    {Phase::fixed_update, "hear_tick", sound::hear_tick},
    {Phase::update, "apply_settings", apply_settings},
    {Phase::update, "begin_next", begin_next},
    {Phase::update, "end_film", end_film},
    {Phase::update, "follow_update", follow_update},
    {Phase::update, "carry_out", carry_out},
    {Phase::update, "wait_for_light", wait_for_light, picture},
    {Phase::update, "show_sky", show_sky, picture},
    {Phase::update, "watch_others", watch_others},
    {Phase::update, "show_frame", show_frame},
    {Phase::update, "place_camera", place_camera},
    {Phase::update, "light_surroundings", light_surroundings, picture},
    {Phase::update, "show_rooms", draw_battle<qv_show::show_rooms>, picture},
    {Phase::update, "show_forms", draw_battle<qv_show::show_forms>, picture},
    {Phase::update, "show_figures", draw_battle<qv_show::fighters::show_figures>, picture},
    {Phase::update, "show_hero", show_hero, picture},
    {Phase::update, "show_held_cube", draw_battle<qv_show::fighters::show_held_cube>, picture},
    {Phase::update, "show_doubles", draw_battle<qv_show::fighters::show_doubles>, picture},
    {Phase::update, "show_guardians_and_turrets", draw_battle<qv_show::fighters::show_guardians_and_turrets>, picture},
    {Phase::update, "show_blocks", draw_battle<qv_show::fighters::show_blocks>, picture},
    {Phase::update, "show_scope", draw_battle<qv_show::fighters::show_scope>, picture},
    {Phase::update, "show_discs", draw_battle<qv_show::fighters::show_discs>, picture},
    {Phase::update, "show_items", show_items, picture},
    {Phase::update, "show_effects", draw_battle<qv_show::effects::show_effects>, picture},
    {Phase::update, "show_veils", draw_battle<qv_show::effects::show_veils>, picture},
    {Phase::update, "show_phase_marks", draw_battle<qv_show::effects::show_phase_marks>, picture},
    {Phase::update, "show_genesis", draw_battle<qv_show::effects::show_genesis>, picture},
    {Phase::update, "draw_glows", draw_battle<qv_show::effects::draw_glows>, picture},
    {Phase::update, "show_poster", show_poster, picture},
    {Phase::update, "show_link", show_link},
    {Phase::after_animation, "bend_figures", draw_battle<qv_show::fighters::bend_figures>, picture},
    {Phase::update, "show_hud", show_hud},
    {Phase::update, "show_menu", show_menu},
    {Phase::last, "play_sounds", sound::play_sounds},
    {Phase::last, "take_census", take_census, picture},
    {Phase::last, "end_frame", end_frame},
    {Phase::capture, "tell_draws", tell_draws, picture},
};

FighterSet bare_hands(const ClientState& state) {
    if (state.battle->film) return state.battle->film->bare;
    FighterSet bare;
    if (state.launch.args.ability_picture == cli::AbilityPicture::ascetic) bare.add(state.battle->player);
    return bare;
}

qv_show::GuardianDark guardian_dark(const ClientState& state) {
    using qv_show::GuardianDark, qv_film::stage::Scene;
    const auto& stage = state.launch.args.stage;
    return stage == Scene::guardian_plain     ? GuardianDark::none
           : stage == Scene::guardian_spheres ? GuardianDark::air
                                              : GuardianDark::whole;
}

}  // namespace

std::optional<Scene> scene_of(const ClientState& state, float seconds) {
    if (!state.battle || state.battle->sim() == nullptr) return {};
    const Battle& battle = *state.battle;
    return Scene{.sim = battle.after ? *battle.after : *battle.sim(),
                 .frame = battle.shown,
                 .events = battle.events,
                 .player = battle.player,
                 .viewed = battle.viewed(),
                 .opacity = battle.opacity,
                 .looks = battle.looks,
                 .film = battle.film.get(),
                 .bare = bare_hands(state),
                 .eye = battle.eye,
                 .quality = state.quality,
                 .root = battle.root,
                 .created = battle.created,
                 .seconds = seconds,
                 .turns_cube = state.menu.open() && std::holds_alternative<Turns>(state.menu.pages.back()),
                 .guardian_dark = guardian_dark(state),
                 .eased = !state.is_still_picture()};
}

void add_game(engine::app::App& app, ClientState state, bool seen) {
    if (state.unattended()) app.world.insert(brenic::shot::SceneNotReady{});
    const auto seconds = state.launch.args.benchmark;
    engine::ui::add_overlay(app);
    if (state.launch.args.census) app.world.insert(qv_show::Census{});
    app.world.insert(qv_show::effects::Glows{});
    app.world.insert(std::move(state));
    for (const Step& step : steps) {
        if (step.only_seen && !seen) continue;
        if (seconds)
            app.add(step.phase, std::string(step.name),
                    [step](const View& view) { measure(step.name, step.run, view); });
        else
            app.add(step.phase, std::string(step.name),
                    [run = step.run](const View& view) { run(view.world().need<ClientState>(), view); });
    }
    if (!seconds) return;
    app.world.insert(Benchmark(*seconds));
    app.add(Phase::last, "end_measured_frame", end_measured_frame);
}

}  // namespace qv_game
