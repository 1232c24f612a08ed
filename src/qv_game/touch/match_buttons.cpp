#include "qv_game/touch/match_buttons.hpp"

#include "qv_game/battle/matches.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/tutorial.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {

using qv_show::phone::ButtonsView;
using qv_sim::config::Ability;
using qv_sim::config::Weapon;

namespace {

bool is_local(const Battle& battle) { return std::holds_alternative<qv_match::Host>(battle.match); }

// Those that do something now.
TouchButtons live_buttons(const Sim& sim, const Battle& battle) {
    TouchButtons live;
    const auto add = [&](TouchButton button, bool there = true) { live[static_cast<std::size_t>(button)] = there; };
    using enum TouchButton;
    if (sim.results || battle.player >= sim.fighters.size()) return live;
    const Fighter& own = sim.fighters[battle.player];
    add(map);
    if (!own.in_play || battle.viewed() != battle.player) return live;
    add(joystick);
    add(view);
    if (!own.is_standing()) return live;
    const bool gun = own.in_hand != Weapon::Sword;
    for (const TouchButton always : {fire, left_fire, jump, crouch, weapons, wave}) add(always);
    add(reload, gun);
    add(strike, gun);
    add(scope, qv_sim::game::has_scope(own.in_hand));
    add(ability, own.ability && own.ability != Ability::Ascetic);
    add(ultimate, own.ultimate.until > sim.tick || own.ultimate.charge >= qv_sim::game::full_bar(sim));
    add(grenade, own.grenades > 0);
    return live;
}

std::size_t key(Control control) { return Controls::index(control); }

std::vector<ButtonsView::Key> keys_of(const Battle& battle, const Sim& sim) {
    std::vector<ButtonsView::Key> keys;
    if (const auto* step = qv_sim::mode::current_step(sim); step && !sim.results) {
        if (std::holds_alternative<qv_sim::config::done::Next>(step->done))
            keys.push_back({say("lesson.next"), key(Control::enter)});
        keys.push_back({say("lesson.skip"), key(Control::skip)});
    }
    if (sim.results) {
        const bool course = battle.scenario.mode == qv_film::GameMode::Tutorial;
        if (!is_local(battle))
            keys.push_back({say("phone.net_end"), key(Control::enter)});
        else
            keys.push_back({say(course ? "lesson.next" : "again.label"), key(Control::enter)});
        keys.push_back({say("phone.menu"), key(Control::leave)});
    } else if (is_player_out(battle)) {
        keys.push_back({say("again.label"), key(Control::enter)});
        keys.push_back({"×8", key(Control::fast)});
    }
    return keys;
}

}  // namespace

TouchScreen touch_screen(const ClientState& state, const Phone& phone, Vec2 pixels) {
    const TouchArea area = touch_area(phone.pages, pixels);
    TouchScreen screen{.area = area,
                       .arrangement = current_arrangement(state.settings().touch, area),
                       .live = {},
                       .drawn = state.hud.get()};
    const Battle* battle = state.battle.get();
    if (!battle || !battle->sim()) return screen;
    const Sim& sim = *battle->sim();
    screen.live = live_buttons(sim, *battle);
    // The scoreboard takes their place.
    if (phone.fingers.overview)
        for (const TouchButton under : {TouchButton::joystick, TouchButton::left_fire, TouchButton::weapons})
            screen.live[static_cast<std::size_t>(under)] = false;
    screen.holds_weapon = battle->player < sim.fighters.size() &&
                          sim.fighters[battle->player].hand.state == qv_sim::sim::HandState::weapon_up;
    screen.spectating = !sim.results && battle->player < sim.fighters.size() && !sim.fighters[battle->player].in_play;
    return screen;
}

void put_phone_words(qv_show::HudView& hud, const Scene& scene) {
    const Fighter& own = scene.sim.fighters[scene.player];
    const bool crawls = scene.sim.config->modes.battle_royale.fallen.crawl > 0;
    const bool watches = !own.in_play || scene.viewed != scene.player;
    hud.hint = watches ? can_watch_others(scene.sim, scene.player, scene.viewed) ? say("phone.watch") : ""
               : !own.fall || own.fall->raised_for > 0 ? ""
                                                       : say(crawls ? "phone.crawl" : "phone.down");
    if (hud.lesson) hud.lesson->hint.clear();
    if (hud.result) hud.result->choices.clear();
    for (qv_show::MateMark& mark : hud.mate_marks) mark.text.clear();  // there is no room for words
}

ButtonsView buttons_of(const ClientState& state, const Phone& phone, const Scene& scene, Vec2 pixels) {
    const TouchScreen screen = touch_screen(state, phone, pixels);
    const auto grown = [by = 1 / qv_show::phone::hud_unit](const Rect& rect) {
        return Rect{rect.left * by, rect.top * by, rect.width * by, rect.height * by};
    };
    const Fighter& own = scene.sim.fighters[scene.player];
    ButtonsView shown{.pressed = phone.fingers.pressed(),
                      .stick = stick_of(phone.fingers, screen),
                      .ability = static_cast<std::size_t>(own.ability.value_or(Ability::Shield)),
                      .safe = grown(screen.area.safe),
                      .unit = qv_show::phone::hud_unit * screen.area.scale / phone.pages.scale,
                      .grenade = say("phone.grenade"),
                      .keys = keys_of(*state.battle, scene.sim)};
    // Under a page nothing can be touched, but the map stays.
    const bool covered = state.menu.open();
    for (std::size_t i = 0; i < touch_button_count; ++i) {
        const auto button = static_cast<TouchButton>(i);
        if (screen.live[i] && (!covered || button == TouchButton::map))
            shown.places[i] = grown(place_of(screen.area, screen.arrangement, button));
    }
    if (!covered && !scene.sim.results) shown.pause = key(Control::leave);
    return shown;
}

}  // namespace qv_game
