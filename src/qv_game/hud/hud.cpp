#include "qv_game/hud/hud.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <numbers>

#include "engine/scene/drawing.hpp"
#include "engine/ui/overlay.hpp"
#include "qv_base/table.hpp"
#include "qv_film/playback.hpp"
#include "qv_game/frame.hpp"
#include "qv_game/hud/bots.hpp"
#include "qv_game/hud/condition.hpp"
#include "qv_game/hud/feed.hpp"
#include "qv_game/hud/harm.hpp"
#include "qv_game/hud/hints.hpp"
#include "qv_game/hud/map.hpp"
#include "qv_game/hud/marks.hpp"
#include "qv_game/hud/readouts.hpp"
#include "qv_game/hud/tables.hpp"
#include "qv_game/hud/tags.hpp"
#include "qv_game/menu/after_match.hpp"
#include "qv_game/menu/lessons.hpp"
#include "qv_game/touch/match_buttons.hpp"
#include "qv_game/words.hpp"
#include "qv_show/fighters/eyes/scope.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/lines.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {

using qv_sim::config::Weapon;

namespace {

float share_of(Tick part, Tick whole) {
    return whole > 0 ? std::min(static_cast<float>(part) / static_cast<float>(whole), 1.0f) : 0;
}

bool holds_grenade(const Fighter& fighter) {
    using enum qv_sim::sim::HandState;
    return fighter.hand.state != weapon_up && fighter.hand.state != raising;
}

// Has a gun in hand, though no gun has a round left.
bool is_out_of_ammo(const Fighter& fighter) {
    const auto has_rounds = [](const auto& gun) { return gun && gun->loaded + gun->reserve > 0; };
    return fighter.is_standing() && fighter.in_hand != Weapon::Sword && std::ranges::none_of(fighter.guns, has_rounds);
}

// How much of a reload is done, while there is one.
std::optional<float> reload_progress(const Sim& sim, const Fighter& fighter) {
    const auto* gun = sim.config->weapons.firearm(fighter.in_hand);
    if (gun == nullptr || fighter.reload_left == 0) return {};
    return 1 - share_of(fighter.reload_left, gun->reload_time);
}

WeaponsView weapons_of(const ClientState& state, const Sim& sim, const Fighter& fighter) {
    const auto in_hand = static_cast<std::size_t>(fighter.in_hand);
    const bool has_grenade = holds_grenade(fighter);
    WeaponsView weapons{.name = say(fmt::format("weapon.{}", word_of(fighter.in_hand))),
                        .rounds = "∞",
                        .numbered = current_hands() == Hands::keys,
                        .grenades = fighter.grenades,
                        .grenade_key = std::string(key_for("Grenade")),
                        .grenade_in_hand = has_grenade,
                        .charged = sim.biomes->radiation.exposures[fighter.number].charged};
    if (const auto* gun = fighter.gun(fighter.in_hand); gun && *gun) {
        weapons.rounds = fmt::format("{} / {}", (*gun)->loaded, (*gun)->reserve);
        weapons.empty = (*gun)->loaded == 0;
    }
    if (fighter.switch_left > 0) {
        weapons.status = words("battle.switching");
        weapons.progress = 1 - share_of(fighter.switch_left, sim.config->weapons.switch_time);
    } else if (const auto done = reload_progress(sim, fighter)) {
        weapons.status = words("battle.reloading");
        weapons.progress = *done;
    }
    for (std::size_t i = 0; i < weapons.slots.size(); ++i)
        weapons.slots[i] = {.picture = state.menu.choices.picture(
                                fmt::format("menu/killfeed/large/{}.png", picture_of(static_cast<Weapon>(i)))),
                            .carried = i == 0 || fighter.guns[i - 1].has_value(),
                            .in_hand = i == in_hand && !has_grenade};
    return weapons;
}

CrosshairView crosshair_of(const Battle& battle, const Scene& scene, const Fighter& fighter, Vec2 picture) {
    CrosshairView cross{.scoped = qv_show::fighters::scoped(scene) > 0.5f};
    if (fighter.in_hand == Weapon::Sword) return cross;
    const float cone = engine::radians(qv_sim::game::shot_cone(scene.sim, fighter, fighter.in_hand)) / 2;
    cross.gap = std::max(4.0f, std::tan(cone) / std::tan(scene.eye.angle / 2) * picture.y / 2);
    const Tick left = fighter.cooling[static_cast<std::size_t>(fighter.in_hand)];
    const Tick pause = scene.sim.config->weapons.firearm(fighter.in_hand)->shot_interval;
    if (pause >= 18 && left > 0) cross.ready = 1 - share_of(left, pause);
    // Nor can a fighter shoot while he reloads, or with an empty magazine.
    if (const auto done = reload_progress(scene.sim, fighter))
        cross.ready = *done;
    else if (const auto* gun = fighter.gun(fighter.in_hand); gun && *gun && (*gun)->loaded == 0)
        cross.ready = 0;
    if (scene.viewed != scene.player) return cross;
    const Vec3 view = battle.is_played() ? battle.intent.view : engine::rotate(scene.eye.place.rotation, {0, 0, -1});
    const Aim aimed = aim(scene.sim, scene.frame, scene.eye, scene.player, view);
    if (aimed.stopped) cross.stopped = project_to_picture(scene.eye, picture.x / picture.y, *aimed.stopped);
    return cross;
}

// ---- lines of the match

const qv_base::Table<LineStyle, HudLine> styles{{{"", parts::ink, {}},
                                                 {"", {1, 0.85f, 0.3f, 1}, {1, 0.75f, 0.1f, 1}},
                                                 {"", {0.55f, 0.9f, 1, 1}, {0.35f, 0.85f, 1, 1}},
                                                 {"", {1, 0.3f, 0.25f, 1}, {0.9f, 0.1f, 0.1f, 1}}}};

void put_lines(HudView& hud, const Scene& scene, const Names& names, std::string& mode, std::string& end) {
    for (const Line* line : qv_sim::game::lines_for(scene.sim, scene.viewed)) {
        HudLine shown = styles[line->style];
        shown.text = text_of(*line, scene.sim, scene.viewed, names);
        switch (line->slot) {
            case LineSlot::banner:
                hud.banner = shown;
                if (scene.viewed == scene.player)
                    hud.banner->note = affected_note(scene.sim, scene.sim.fighters[scene.viewed]);
                break;
            case LineSlot::standing: hud.standing = shown.text; break;
            case LineSlot::phase:
                if (hud.map) hud.map->phase = shown.text;
                break;
            case LineSlot::darkness: hud.dark = {say("hud.dark"), say("hud.dark_hint")}; break;
            case LineSlot::own_return: break;  // the player's own is shown instead
            case LineSlot::end: end = shown.text; break;
            case LineSlot::mode: mode = shown.text; break;
            case LineSlot::alert:  // a spectator can't help the partner of the fighter he watches
                if (scene.viewed == scene.player || line->audience.kind != AudienceKind::fighter) hud.alert = shown;
                break;
            case LineSlot::lesson: hud.lesson = {.line = shown}; break;
        }
    }
    for (const Line* line : qv_sim::game::lines_for(scene.sim, scene.player))
        if (line->slot == LineSlot::own_return) hud.respawn = text_of(*line, scene.sim, scene.player, names);
}

// ---- what only the fighter itself sees

// If the player doesn't aim himself, there is no crosshair, unless the command line asks for it.
bool shows_crosshair(const ClientState& state) {
    const Battle& battle = *state.battle;
    if (battle.film && !battle.first_person) return false;
    const auto* host = std::get_if<qv_match::Host>(&battle.match);
    const bool aims_itself = host != nullptr && !host->script && host->brains[battle.player];
    return !aims_itself || state.launch.args.show_crosshair;
}

void hide_rounds(qv_show::WeaponsView& weapons) {
    weapons.rounds.clear();
    weapons.status.clear();
    weapons.empty = false;
    weapons.grenades = 0;
}

void put_own_view(HudView& hud, const ClientState& state, const Scene& scene, const Fighter& fighter, Vec2 picture) {
    const Battle& battle = *state.battle;
    std::ranges::move(grenade_marks(scene, picture), std::back_inserter(hud.tags));
    std::ranges::move(help_marks(scene, picture), std::back_inserter(hud.tags));
    // Within the panels, or between the buttons.
    const bool fingers = std::holds_alternative<Phone>(state.device);
    const Vec2 ring = fingers ? Vec2{0.1f, 0.22f} : Vec2{0.33f, 0.3f};
    hud.mate_marks = mate_marks(scene, picture, ring);
    if (auto goal = goal_mark(scene, picture, ring)) hud.mate_marks.push_back(std::move(*goal));
    if (scene.viewed == scene.player) {
        const bool makes_rounds =
            fighter.ability == qv_sim::config::Ability::Ammo && !lacks_stamina(scene.sim, fighter);
        if (is_out_of_ammo(fighter)) hud.advice = words(makes_rounds ? "hud.no_rounds.ammo" : "hud.no_rounds");
        if (holds_grenade(fighter)) hud.advice = fighter.hand.is_live() ? "" : words("hud.throw");
    }
    hud.raise = raised_share(scene);
    hud.down = down_of(scene);
    hud.hit = hit_of(scene, battle.log);
    hud.kill = kill_of(state, scene);
    hud.hurt = arrows_of(scene, battle.log);
    hud.dazed = fighter.daze.until > scene.sim.tick;
    hud.glow = ultimate_glow(scene, fighter);
    hud.wash = wall_wash(scene, battle.log);
    if (fighter.is_standing() && shows_crosshair(state)) hud.crosshair = crosshair_of(battle, scene, fighter, picture);
    if (hud.raise && hud.crosshair) hud.crosshair->stopped.reset();  // he isn't aiming
}

// Also for a fighter who has just died: the red fades instead of vanishing with his death.
void put_damage(HudView& hud, const ClientState& state, const Scene& scene, const Fighter& fighter) {
    constexpr float fades = 60;  // ticks
    hud.flashes = flashes_of(scene, state.battle->log);
    if (const float health = (*hud.bars)[0].share; fighter.is_standing() && health <= 0.25f) {
        const float beat =
            state.is_still_picture() ? 1 : 0.5f + 0.5f * std::cos(static_cast<float>(scene.sim.tick) / 9);
        hud.low_health = 2 * (0.3f - health) * (0.6f + 0.4f * beat);
    } else if (!fighter.is_alive() && fighter.died_at) {
        hud.low_health = 0.6f * std::max(1 - static_cast<float>(scene.sim.tick - *fighter.died_at) / fades, 0.0f);
    }
    if (const auto& flash = state.launch.args.damage_flash)
        hud.flashes = flashes(flash->hp, flash->angle ? std::optional(engine::radians(*flash->angle)) : std::nullopt);
}

}  // namespace

HudView view(const ClientState& state, const Scene& scene) {
    const Battle& battle = *state.battle;
    const Sim& sim = scene.sim;
    const Names names = names_of(battle);
    HudView hud;
    std::string mode, end;
    if (scene.viewed >= sim.fighters.size()) return hud;
    const Fighter& fighter = sim.fighters[scene.viewed];
    const bool watches = scene.viewed != scene.player;
    if (!sim.results) hud.map = map_of(scene, fighter, battle.map_up.now(sim.cube));
    put_lines(hud, scene, names, mode, end);
    if (sim.results) return {.result = result_of(state, scene, names, end)};
    // While the connection is lost, the notice of that is in the middle.
    if (watches || !fighter.in_play || state.link.returning) hud.dark.reset();
    const auto& told = state.link.news;
    if (const auto own = std::ranges::find(told, true, &LinkWords::News::own); own != told.end())
        hud.returned = HudLine{own->text, parts::ink, parts::blue};

    if (battle.scenario.mode == qv_film::GameMode::Single && !hud.banner) hud.banner = HudLine{say("hud.single")};
    hud.bars = bars_of(sim, fighter);
    hud.standing_colour = standing_colour(sim, fighter);
    if (watches) {  // whose health it is
        constexpr float room = 170;
        std::string& health = (*hud.bars)[0].text;
        health = fmt::format("{} · {}", engine::text::sans().fit(names(scene.viewed), 17, room), health);
    }
    hud.seed = say("hud.seed", sim.seed);
    if (!battle.film) hud.hint = hint_of(state, sim);
    hud.feed = feed_of(state, scene);
    hud.notices = notices_of(scene, battle.log);
    hud.mates = mates_of(scene, names);
    if (is_healed_at_home(sim, scene.viewed, battle.log)) hud.home = words("hud.home");
    if (!sim.fighters[scene.player].in_play) hud.death = death_view_of(battle);
    if (hud.lesson) put_lesson(*hud.lesson, battle);
    if (watches) hud.watching = say("watch.label", names(scene.viewed));
    if (offers_next_match(state)) hud.again = words("again.label");
    hud.again_hovered = state.hovered.has_value();
    if (battle.watching.fast) hud.faster = "×8";
    hud.frame_rate = frame_rate_of(state);
    hud.film = film_text(state, scene);

    const Vec2 picture = state.hud->size();
    hud.tags = tags_of(scene, battle.fades, names, picture.x / picture.y);
    if (state.readouts.bots) put_bots(hud, battle, scene, picture.x / picture.y);
    if (scene.eye.outside < 0.5f) {
        put_damage(hud, state, scene, fighter);
        if (fighter.in_play) put_own_view(hud, state, scene, fighter, picture);
    }
    if (fighter.is_standing()) {
        hud.statuses = statuses_of(sim, fighter, battle.log);
        hud.weapons = weapons_of(state, sim, fighter);
        // Servers don't send what others have left.
        if (watches && std::holds_alternative<NetMatch>(battle.match)) hide_rounds(*hud.weapons);
        const auto lately = [&](std::optional<Tick> asked) { return !watches && asked && sim.tick < *asked + 60; };
        hud.ability = ability_of(sim, fighter, lately(battle.denied));
        hud.ultimate = ultimate_of(sim, fighter, lately(battle.ultimate_pressed));
    }
    if (scene.eye.mode == CameraMode::overview) {  // they would cover a room
        hud.weapons.reset();
        hud.ability.reset();
        hud.ultimate.reset();
        hud.hint.clear();
    }
    if (state.controls.held(Control::overview)) hud.board = board_of(battle, scene, names, mode);
    return hud;
}

namespace {

Vec2 pixels_of(const engine::ecs::View& world) {
    const auto& canvas = *world.get<engine::scene::Canvas>();
    return {static_cast<float>(canvas.width), static_cast<float>(canvas.height)};
}

void show_slogan(ClientState& state, const engine::ecs::View& world, const qv_show::poster::Cover& cover) {
    state.hud->begin(pixels_of(world), 1);
    qv_show::poster::write_slogan(*state.hud, cover);
    state.hud->end();
    world.write<engine::ui::Overlay>()->unmarked().trees.push_back(state.hud.get());
}

bool wants_hud(const ClientState& state) {
    const Battle& battle = *state.battle;
    if (battle.backdrop || battle.created < 1 || state.launch.args.poster) return false;
    // Behind the ability cards the Cube is being scrambled, which is enough to look at.
    if (state.menu.open() && std::holds_alternative<Cards>(state.menu.pages.front())) return false;
    return !battle.film || battle.film->film->hud;
}

// Where the panels were in the last frame, in units.
std::vector<engine::ui::Rect> panels_of(const engine::ui::Tree& hud) {
    std::vector<engine::ui::Rect> panels;
    for (const engine::ui::Id id :
         {id_of(Page::panel, 0), id_of(Page::panel, 1), id_of(Page::panel, 2), id_of(Page::hint, 0)})
        if (const auto place = hud.where(id))
            panels.push_back({place->left / hud.unit(), place->top / hud.unit(), place->width / hud.unit(),
                              place->height / hud.unit()});
    return panels;
}

}  // namespace

void show_hud(ClientState& state, const engine::ecs::View& world) {
    count_frame(state.readouts, world);
    auto& trees = world.write<engine::ui::Overlay>()->unmarked().trees;
    std::erase(trees, state.hud.get());
    if (const auto& cover = state.launch.play()->cover; cover && cover->title) return show_slogan(state, world, *cover);
    const Vec2 pixels = pixels_of(world);
    const auto scene = scene_of(state, 0);
    if (!scene || !wants_hud(state)) {  // what isn't shown can't be clicked
        state.hud->begin(pixels, 1);
        return state.hud->end();
    }
    if (const FighterId viewed = scene->viewed; viewed < scene->sim.fighters.size())
        state.battle->map_up.follow(scene->sim.cube, viewed, scene->sim.fighters[viewed].room,
                                    scene->frame.fighters[viewed].facing);
    if (const auto* phone = std::get_if<Phone>(&state.device)) {
        state.hud->begin(pixels, touch_area(phone->pages, pixels).scale * qv_show::phone::hud_unit);
        HudView shown = view(state, *scene);
        put_phone_words(shown, *scene);
        qv_show::phone::draw(*state.hud, shown, buttons_of(state, *phone, *scene, pixels), state.hud_images);
    } else {
        const std::vector<engine::ui::Rect> panels = panels_of(*state.hud);
        state.hud->begin(pixels, hud_unit(pixels));
        HudView shown = view(state, *scene);
        move_off_panels(panels, state.hud->size(), shown.mate_marks);
        qv_show::draw(*state.hud, shown, state.hud_images);
    }
    state.hud->end();
    trees.insert(trees.begin(), state.hud.get());
}

}  // namespace qv_game
