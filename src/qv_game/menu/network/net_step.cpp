#include "qv_game/menu/network/net_step.hpp"

#include "qv_base/log.hpp"
#include "qv_game/battle/matches.hpp"
#include "qv_game/net/net_play.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

using Screen = NetGame::Screen;

namespace {

constexpr qv_base::Log log{"qv_game::net"};

void open_pages(Menu& menu) {
    menu.pages.clear();
    menu.pages.emplace_back(MainList{.focus = 1});
    menu.pages.emplace_back(NetworkPage{});
}

// Whether the player's fighter is alive or will come back.
bool can_fight(const NetMatch& match) {
    const Sim* sim = match.sim();
    if (sim == nullptr || sim->results || match.play->player.replica() == nullptr) return false;
    return sim->fighters[match.own()].in_play || !qv_sim::config::traits_of(sim->mode->kind).last_one_wins;
}

// A battle hides the pages while it is on. They come back when it ends or fails.
void follow_battle(ClientState& state) {
    NetGame& net = state.menu.choices.net;
    const NetMatch* match = state.battle ? std::get_if<NetMatch>(&state.battle->match) : nullptr;
    net.fights = match && can_fight(*match);
    if (match == nullptr) {
        if (!std::exchange(net.plays, false)) return;
        if (net.screen == Screen::battle)  // the player has left it
            for (NetAction& action : leave(net)) state.requests.push_back(std::move(action));
        // A picture of the page needs the Cube behind it, which the menu doesn't request in unattended runs.
        if (state.unattended()) state.requests.push_back(StartMatch{backdrop_of(state)});
        return open_pages(state.menu);
    }
    net.plays = true;
    if (net.screen == Screen::starting) {
        net.screen = Screen::battle;
        state.menu.pages.clear();
    }
    const bool over = match->sim() == nullptr || match->sim()->results;
    if (over && net.screen == Screen::battle) net.screen = Screen::room;
    // A battle may come up that its player no longer needs: he left as it began, or it ended while he was away and his
    // room says how.
    const bool is_shown = net.screen == Screen::battle || (over && net.screen == Screen::room);
    // A player who returns just as it ends is back in his room already, but sees the results first.
    if (is_shown && state.menu.main()) state.menu.pages.clear();
    if (!is_shown || (over && state.controls.take(Control::enter))) state.requests.push_back(LeaveMatch{});
}

}  // namespace

void follow_session(ClientState& state, const engine::ecs::View&) {
    if (state.unattended() && !state.launch.args.asks_for_network()) return;
    Menu& menu = state.menu;
    NetGame& net = menu.choices.net;
    if (!net.searches || state.session.ticket()) net.offer = state.session.ticket();  // no row moves in the lobby
    if (!net.identity) net.identity = state.session.known_identity();
    net.serves_friends = state.session.serves_friends();
    if (net.screen == Screen::starting || net.screen == Screen::room) net.connected = state.session.has_link();
    if (!std::exchange(net.began, true)) {
        if (state.launch.args.asks_for_network()) {
            open_pages(menu);
            auto& page = std::get<NetworkPage>(menu.pages.back());
            for (NetAction& action : apply_net_options(page, menu.choices, state.launch.args))
                state.requests.push_back(std::move(action));
        }
        const std::string& name = menu.choices.settings.name;
        log.info("net: the player's name is {}", name.empty() ? "not chosen" : name);
    }
    for (const NetNotice& notice : std::exchange(state.session.notices, {}))
        for (NetAction& action : handle_notice(menu.choices, notice)) state.requests.push_back(std::move(action));
    follow_battle(state);
    // A player who is no longer in the room has no race to choose for it.
    if (const auto* heroes = menu.open() ? std::get_if<HeroSelect>(&menu.pages.back()) : nullptr;
        heroes && heroes->in_room && net.screen != Screen::room)
        menu.pages.pop_back();
    // When the player leaves a battle, the session follows a moment later. Until then it still has the ticket, and a
    // lobby that searches keeps what it offers.
    const bool wanted = net.screen == Screen::lobby && menu.open() &&
                        std::holds_alternative<NetworkPage>(menu.pages.back()) &&
                        (net.searches || state.requests.empty());
    if (std::exchange(net.searches, wanted) != wanted) state.requests.push_back(SearchNearby{wanted});
}

}  // namespace qv_game
