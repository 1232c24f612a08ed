#include "qv_game/battle/matches.hpp"

#include <algorithm>
#include <array>
#include <fmt/ranges.h>

#include "engine/asset/library.hpp"
#include "engine/scene/drawing.hpp"
#include "qv_base/log.hpp"
#include "qv_film/playback.hpp"
#include "qv_game/battle/match_sky.hpp"
#include "qv_game/battle/watching.hpp"
#include "qv_game/net/net_play.hpp"
#include "qv_match/names.hpp"
#include "qv_match/rules.hpp"
#include "qv_show/title.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/tutorial.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/orders.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {

namespace {

using engine::ecs::View;

constexpr qv_base::Log log{"qv_game::battle"};

// With the looks that players have sent to the server. Whoever sent none gets the default look.
void dress_players(const NetMatch& match, std::vector<qv_match::Look>& looks) {
    const auto& link = match.play->player.link.match();
    if (!link) return;
    const qv_match::Host& host = *match.host();
    const qv_match::LookCatalog& catalog = qv_match::looks();
    for (std::size_t seat = 0; seat < host.seat_fighters.size(); ++seat)
        if (link->start().seats >> seat & 1) looks[host.seat_fighters[seat]] = {};
    for (const auto& [seat, bytes] : link->start().looks) {
        if (seat >= host.seat_fighters.size()) continue;
        const Fighter& fighter = host.sim.fighters[host.seat_fighters[seat]];
        looks[fighter.number] = catalog.look_of(catalog.from_bytes(bytes), fighter.race);
        log.info("match: the look of seat {}: {}", seat + 1, catalog.text_of(looks[fighter.number], fighter.race));
    }
}

// The player's fighter gets the name and the look that he chose, bots get random ones. Films and replays have their
// own, and a server has named everybody in its match.
void dress(const ClientState& state, Battle& battle) {
    if (qv_match::Host* host = battle.host()) {
        if (!state.unattended() && battle.is_played()) {
            const std::string name = qv_match::clean_name(state.settings().name);
            host->name_seats(host->spec.seed, std::array{std::pair{battle.seat, name.empty() ? "Player" : name}});
            log.info("match: the player is named {}", host->name_of(battle.player));
        }
        log.info("match: names {}", fmt::join(host->seat_names, ", "));
    }
    const Sim& sim = *battle.sim();
    const qv_match::LookCatalog& catalog = qv_match::looks();
    for (const Fighter& fighter : sim.fighters)
        battle.looks[fighter.number] = catalog.draw(fighter.race, sim.seed, fighter.number);
    if (battle.film)
        for (std::size_t actor = 0; actor < battle.film->fighters.size(); ++actor)
            battle.looks[battle.film->fighters[actor]] = battle.film->film->actors[actor].wear;
    if (const auto* net = std::get_if<NetMatch>(&battle.match)) return dress_players(*net, battle.looks);
    if (!state.unattended() && battle.is_played()) {
        const Fighter& own = sim.fighters[battle.player];
        battle.looks[battle.player] = catalog.look_of(state.settings().looks, own.race);
        const std::string text = catalog.text_of(battle.looks[battle.player], own.race);
        log.info("match: the player's look: {}", text.empty() ? "default" : text);
    }
    std::vector<std::string> changed;
    for (const Fighter& fighter : sim.fighters)
        if (const std::string text = catalog.text_of(battle.looks[fighter.number], fighter.race); !text.empty())
            changed.push_back(fmt::format("{} {}", fighter.number.value, text));
    if (!changed.empty()) log.info("match: looks: {}", fmt::join(changed, ", "));
}

void begin(ClientState& state, const View& view, std::unique_ptr<Battle> made) {
    const cli::Play& play = *state.launch.play();
    if (state.battle) view.despawn(state.battle->root);
    const bool first = state.battle == nullptr;
    state.battle = std::move(made);
    Battle& battle = *state.battle;
    battle.root = view.spawn(engine::Transform{});
    dress(state, battle);
    battle.backdrop = battle.scenario.mode == qv_film::GameMode::MenuBackdrop || state.launch.args.card || play.cover;
    if (battle.backdrop && !play.cover) qv_show::add_cube_light(view, battle.root);
    battle.paused = play.unattended;
    const bool scripted = battle.host() != nullptr && battle.host()->script != nullptr;
    battle.created = play.unattended || battle.backdrop || scripted ? state.launch.args.creation.value_or(1) : 0;
    battle.first_person = state.applied.levels->camera == 1;
    if (first && state.launch.args.follow) battle.watching = {.fighter = state.launch.args.follow, .asked = true};
    // A picture shows a paused match, in which the player may have died long ago. The fighter that is watched instead
    // may see others than the player did.
    if (const Sim* sim = battle.sim(); battle.paused && sim != nullptr && !battle.film && !battle.backdrop) {
        watch(battle.watching, *sim, battle.log, battle.player, {});
        if (const FighterId viewed = battle.viewed(); viewed != battle.player)
            battle.fades.tick(*sim, {}, shown_to(*sim, viewed, battle.player), viewed);
    }
    battle.watching.fast_after_death = state.launch.args.fast;
}

void carry_out(ClientState& state, const View& view, StartMatch& start) {
    if (auto* net = std::get_if<NetMatch>(&start.match)) {
        if (net->sim() == nullptr) return;
        state.coming = {};  // or a finished backdrop would replace it
        state.sky.seed = net->sim()->seed;
        return begin(state, view, begin_battle(std::move(*net)));
    }
    const auto& scenario = std::get<qv_film::Scenario>(start.match);
    state.coming =  // in place of any other that was being made
        state.machine().make([scenario, rules = state.launch.rules] { return begin_battle(scenario, *rules); });
    state.sky.seed = scenario.seed;
}

void carry_out(ClientState& state, const View& view, LeaveMatch&) {
    if (!state.battle || state.battle->backdrop) return;
    view.despawn(state.battle->root);
    state.battle.reset();
    state.coming = {};                                 // the next match, if the player had already asked for it
    if (!state.menu.main()) state.menu.pages.clear();  // they were about that match
}

void carry_out(ClientState& state, const View&, NetAction& action) { state.session.carry_out(action); }

void carry_out(ClientState&, const View& view, Quit&) { engine::app::ask_to_exit(view, 0); }

void carry_out(ClientState& state, const View&, UpdatePress& press) {
    if (!state.update) return;
    if (press == UpdatePress::download) state.update->download();
    if (press == UpdatePress::cancel) state.update->cancel();
    if (press == UpdatePress::restart) state.update->restart();
}

}  // namespace

void carry_out(ClientState& state, const View& view) {
    for (Request& request : std::exchange(state.requests, {}))
        std::visit([&](auto& one) { carry_out(state, view, one); }, request);
    if (!state.is_finished(state.coming)) return;
    auto made = state.coming.get();
    if (made) return begin(state, view, std::move(*made));
    log.error("match: {}", made.error());
    if (!state.battle) engine::app::ask_to_exit(view, 1);
    // The player may choose another one.
    if (!std::exchange(state.menu.waits, false)) return;
    if (auto* heroes = std::get_if<HeroSelect>(&state.menu.pages.back())) heroes->begins = false;
}

void begin_next(ClientState& state, const View&) {
    if (!state.battle || state.battle->host() == nullptr || state.menu.open() || state.coming.valid()) return;
    if (!(state.battle->sim()->results || is_player_out(*state.battle)) || !state.controls.take(Control::enter)) return;
    if (!is_course_done(state)) return state.requests.push_back(StartMatch{next_match(state)});
    state.requests.push_back(LeaveMatch{});
    state.menu.pages = {MainList{}, PlaySetup{}};
}

// The program ends with the film.
void end_film(ClientState& state, const View& view) {
    if (state.unattended() || !state.battle || !state.battle->film) return;
    const qv_film::Film& film = *state.battle->film->film;
    const auto part = shown_part(film, state.launch.args.film_from, state.launch.args.film_to);
    if (state.battle->now.tick >= part->to) engine::app::ask_to_exit(view, 0);
}

void create_world(ClientState& state, const View& view) {
    if (!state.battle || state.battle->paused) return;
    Battle& battle = *state.battle;
    if (!battle.rehearsed && battle.created > 0 && view.get<engine::asset::Library>()->loading() == 0) {
        battle.rehearsed = true;
        view.insert(engine::scene::Rehearsing{});
    }
    const float whole = qv_match::genesis_seconds();
    if (const auto* net = std::get_if<NetMatch>(&battle.match)) {
        // Finished when the battle begins, also for a player who comes late.
        const auto left = net->countdown();
        battle.created = std::max(battle.created, left ? 1 - *left / whole : 1.0f);
    } else {
        battle.created = std::min(battle.created + view.get<engine::app::Clock>()->seconds() / whole, 1.0f);
    }
}

qv_film::Scenario backdrop_of(const ClientState& state) {
    const qv_film::Scenario& asked = state.launch.play()->scenario;
    return {.seed = asked.seed,
            .mode = qv_film::GameMode::MenuBackdrop,
            .size = static_cast<std::uint8_t>(state.menu.choices.cube + 2),
            .play_to = asked.play_to};
}

bool is_player_out(const Battle& battle) {
    constexpr Tick pause = 120;  // the player first sees how he died
    const auto* host = std::get_if<qv_match::Host>(&battle.match);
    if (host == nullptr || battle.film || battle.backdrop || host->is_over() || host->journal || battle.watching.asked)
        return false;
    const Fighter& own = host->sim.fighters[battle.player];
    const bool returns = std::ranges::count(host->sim.returns, std::uint32_t{battle.player.value}, &Timer::number) > 0;
    return !own.in_play && !returns && own.died_at && host->sim.tick >= *own.died_at + pause;
}

bool is_course_done(const ClientState& state) {
    return state.battle->scenario.mode == qv_film::GameMode::Tutorial && !next_chapter(state.menu.choices);
}

qv_film::Scenario next_match(const ClientState& state) {
    qv_film::Scenario next = state.battle->scenario;
    next.play_to = 0;
    if (next.mode == qv_film::GameMode::Tutorial) {
        next.chapter = next_chapter(state.menu.choices).value_or(0);
        next.step = 0;
        return next;
    }
    const std::uint64_t played = next.seed;
    if (state.launch.play()->seeded)
        ++next.seed;
    else if (state.settings().new_seed_after_match)
        while (next.seed == played) next.seed = state.menu.choices.random_seed();
    return next;
}

}  // namespace qv_game
