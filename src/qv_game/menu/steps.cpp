#include "qv_game/menu/steps.hpp"

#include <algorithm>
#include <filesystem>
#include <fmt/format.h>

#include "engine/asset/library.hpp"
#include "engine/scene/drawing.hpp"
#include "engine/ui/overlay.hpp"
#include "engine/window/window.hpp"
#include "qv_base/log.hpp"
#include "qv_game/battle/matches.hpp"
#include "qv_game/camera/podium.hpp"
#include "qv_game/menu/after_match.hpp"
#include "qv_game/menu/asked_pages.hpp"
#include "qv_show/phone/icons.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {

using engine::ecs::View;

void load_pictures(ClientState& state, const View& view) {
    auto* library = &view.world().need<engine::asset::Library>();
    auto& picture = state.menu.choices.picture;
    picture = [library, kept = std::map<std::string, engine::asset::Handle<engine::asset::Image>>()](
                  const std::string& path) mutable {
        const auto found = kept.find(path);
        if (found != kept.end()) return found->second;
        const bool there = std::filesystem::exists(library->folder() / path);
        return kept[path] =
                   there ? library->load<engine::asset::Image>(path) : engine::asset::Handle<engine::asset::Image>();
    };
    // Loaded now, to be there when a page opens, and when the first fighter falls.
    std::error_code none;
    for (const auto& file : std::filesystem::recursive_directory_iterator(library->folder() / "menu", none))
        if (file.path().extension() == ".png")
            picture(file.path().lexically_relative(library->folder()).generic_string());
}

void prepare_menu(ClientState& state, const View& view) {
    Choices& choices = state.menu.choices;
    choices.rules = state.launch.rules;
    const auto& card = view.get<engine::scene::Canvas>()->device->card();
    choices.card =
        fmt::format("{} · {}", card.name, card.backend == engine::gpu::Backend::vulkan ? "Vulkan" : "OpenGL");
    const cli::Args& args = state.launch.args;
    if (card.kind == engine::gpu::CardKind::processor && !args.adapter) choices.idle_card = engine::gpu::plugged_in();
    set_hands(hands_of(state.device));
    if (std::holds_alternative<Phone>(state.device)) {
        use_phone_pages(state.menu, true);
        qv_show::phone::icons();  // painted now, not in the first moments of a match
    }
    if (state.unattended()) state.seed_entry = args.seed_entry;
    open_requested_pages(state.menu, state.launch);
    if (!state.unattended()) return;
    if (Phone* phone = std::get_if<Phone>(&state.device)) {
        phone->pages.scrolled = args.phone_scroll;
        if (args.phone_keyboard) open_keyboard(phone->pages, state.menu);
    }
}

namespace {

constexpr qv_base::Log log{"qv_game::menu"};

// Logs which match the player has asked for.
void log_match_request(const Reply& reply) {
    for (const Request& request : reply.requests) {
        const auto* start = std::get_if<StartMatch>(&request);
        const auto* it = start ? std::get_if<qv_film::Scenario>(&start->match) : nullptr;
        if (it == nullptr) continue;
        if (it->mode == GameMode::Tutorial)
            log.info("menu: the tutorial, chapter {} step {}", it->chapter, it->step);
        else
            log.info("menu: start: seed={} race={} bots={} mode={} map={}", it->seed,
                     it->race ? fmt::to_string(static_cast<int>(*it->race)) : "random", qv_base::name_of(it->bots),
                     static_cast<int>(it->mode), it->size);
    }
}

// The Cube behind the menu is as large as the player has chosen it. It turns for a day; then a new one takes its place.
void keep_backdrop(ClientState& state) {
    const auto size = static_cast<std::uint8_t>(state.menu.choices.cube + 2);
    if (state.coming.valid() || !state.requests.empty()) return;
    if (state.battle && state.battle->scenario.size == size && !state.battle->sim()->results) return;
    log.info("menu: the Cube {0}×{0}×{0} behind the menu", size);
    state.requests.push_back(StartMatch{backdrop_of(state)});
}

// The ability cards stay open until the player has chosen one. When the time for that is up, he gets the one with the
// focus; modes for one player have no time limit. The tutorial hands out abilities itself.
void ask_for_ability(ClientState& state) {
    Battle& battle = *state.battle;
    const auto* sim = battle.sim();
    const GameMode mode = battle.scenario.mode;
    if (mode == GameMode::Tutorial || sim == nullptr || battle.film || battle.created < 1 || !battle.is_played())
        return;
    Menu& menu = state.menu;
    const auto time = static_cast<float>(sim->config->fighter.ability_choice_time);
    const float left = sim->results ? 0 : 1 - static_cast<float>(sim->tick) / time;
    if (left > 0 && !menu.open() && !std::exchange(battle.asked, true)) {
        const auto turn = qv_sim::mode::rules_of(*sim).allows_turn(*sim, {}, sim->tick);
        const bool rests = !turn && turn.error() == qv_sim::game::TurnRefusal::not_here;
        menu.pages.emplace_back(Cards{.focus = menu.ability, .cube_is_fixed = rests});
    }
    if (menu.pages.empty()) return;
    auto* cards = std::get_if<Cards>(&menu.pages.front());
    if (cards == nullptr) return;
    cards->time_left.reset();
    if (qv_sim::config::traits_of(mode).one_player && !sim->results) return;
    cards->time_left = std::max(left, 0.0f);
    // Early enough for a slow computer and a slow connection.
    constexpr float in_time = 45;  // ticks
    if (left * time > in_time) return;
    menu.ability = cards->focus;
    state.battle->intent.ability = static_cast<qv_sim::config::Ability>(cards->focus);
    menu.pages.erase(menu.pages.begin());
}

// The dialog and the map beside it are turned the same way: to where the player looked when he opened it.
void update_previews(Turns& page, Battle& battle) {
    const auto& sim = *battle.sim();
    battle.map_up.follow(sim.cube, battle.player, sim.fighters[battle.player].room, battle.intent.view);
    update_previews(page, sim, battle.player, battle.map_up.now(sim.cube));
}

// The ability key opens and closes the dialog for a fighter with World Twist. Death and the end of the match close it,
// too.
void toggle_turn_dialog(ClientState& state) {
    Battle& battle = *state.battle;
    const auto* sim = battle.sim();
    if (sim == nullptr || battle.player >= sim->fighters.size()) return;
    const auto& fighter = sim->fighters[battle.player];
    Menu& menu = state.menu;
    const bool may = fighter.ability == qv_sim::config::Ability::WorldTwist && fighter.is_standing() && !sim->results;
    auto* turns = menu.open() ? std::get_if<Turns>(&menu.pages.back()) : nullptr;
    if (may && !menu.open() && battle.is_played() && state.controls.take(Control::ability)) {
        menu.pages.emplace_back(Turns{});
        battle.map_up = {};
        turns = &std::get<Turns>(menu.pages.back());
        state.interface_sounds.push_back(select_sound);
    } else if (turns && (!may || state.controls.take(Control::ability))) {
        menu.pages.pop_back();
        return;
    }
    if (turns) update_previews(*turns, battle);
}

}  // namespace

void use_menu(ClientState& state, const View& view) {
    if (state.unattended()) return;
    Menu& menu = state.menu;
    const bool fights = state.battle && !state.battle->backdrop;
    // The match that the menu asked for is ready.
    if (menu.waits && fights) {
        menu.waits = false;
        menu.pages.clear();
    }
    if (!menu.open()) {
        menu.frames = 0;
        if (!fights && !state.coming.valid() && state.requests.empty()) menu.pages.emplace_back(MainList{});
        const bool over = fights && state.battle->sim() != nullptr && state.battle->sim()->results;
        // On a pad, the button that jumps also continues. Ignore it for a moment, so that a player who is still jumping
        // sees the result.
        constexpr float hop = winner_view_seconds + 1;
        if (over && current_hands() == Hands::pad && state.battle->seconds_since_end < hop)
            state.controls.forget(Control::enter);
        if (over || offers_next_match(state)) point_at_choices(state);
        if (type_next_seed(state)) return;
        if (over && state.controls.take(Control::leave)) {
            state.controls.forget(Control::enter);
            state.requests.push_back(LeaveMatch{});
        }
        if (fights && state.controls.take(Control::leave)) {
            menu.pages.emplace_back(Pause{});
            state.interface_sounds.push_back(select_sound);
        }
    }
    if (fights) {
        ask_for_ability(state);
        toggle_turn_dialog(state);
    }
    if (!menu.open()) return;
    Phone* phone = std::get_if<Phone>(&state.device);
    Reply reply = phone ? take(phone->pages, menu, state.controls, view.get<engine::app::Clock>()->seconds())
                        : menu.take(state.controls);
    if (!reply.sound.empty()) state.interface_sounds.push_back(reply.sound);
    log_match_request(reply);
    if (reply.twist && state.battle) state.battle->intent.twist = reply.twist;
    if (reply.ability) menu.ability = static_cast<int>(*reply.ability);
    if (reply.ability && state.battle) state.battle->intent.ability = reply.ability;
    std::ranges::move(reply.requests, std::back_inserter(state.requests));
    if (!fights && !menu.waits) keep_backdrop(state);
}

void show_menu(ClientState& state, const View& view) {
    auto& trees = view.write<engine::ui::Overlay>()->unmarked().trees;
    std::erase(trees, state.menu.tree.get());
    if (!state.menu.open()) return;
    if (auto* turns = std::get_if<Turns>(&state.menu.pages.back()); turns && state.battle && state.battle->sim())
        update_previews(*turns, *state.battle);
    const auto& canvas = *view.get<engine::scene::Canvas>();
    const Vec2 pixels{static_cast<float>(canvas.width), static_cast<float>(canvas.height)};
    if (Phone* phone = std::get_if<Phone>(&state.device))
        draw(phone->pages, state.menu, pixels);
    else
        state.menu.draw(pixels);
    trees.push_back(state.menu.tree.get());
}

}  // namespace qv_game
