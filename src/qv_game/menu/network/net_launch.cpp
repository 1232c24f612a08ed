#include <algorithm>
#include <functional>

#include "qv_game/menu/network/net_step.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {

// Does what the command line asks for as if the player had done it in the menu. None of it is saved.
NetActions apply_net_options(NetworkPage& page, Choices& choices, const cli::Args& args) {
    using enum NetGame::Aim;
    NetGame& net = choices.net;
    if (args.net_race)
        choices.hero =
            *args.net_race == cli::RaceWord::random ? std::nullopt : std::optional(static_cast<Race>(*args.net_race));
    if (args.net_place) net.own_network_override = *args.net_place == cli::NetPlace::own;
    net.closed = args.net_private;
    net.seats = args.net_room_size.value_or(net.seats);
    net.starts_at = args.net_start_at;
    net.picks_room = args.net_pick_room;
    if (args.net_host) {
        net.screen = NetGame::Screen::connecting;
        net.aim = host;
        return {HostGame{.port = *args.net_host, .players = net.seats}};
    }
    if (args.net_create) return connect(choices, create, to_text(*args.net_create));
    if (args.net_rooms) return connect(choices, rooms, to_text(*args.net_rooms));
    if (args.net_join) {
        net.own_network_override = true;  // where addresses are typed
        net.address = to_text(*args.net_join);
        page.row = qv_show::NetRow::code;
        if (!args.net_code) return {};
        net.wanted = *args.net_code;
        return connect(choices, join, net.address);
    }
    if (!args.net_rejoin) return {};
    net.screen = NetGame::Screen::connecting;
    net.aim = rejoin;
    return {ReturnToBattle{}};
}

bool waits_for_link(const cli::Args& args) { return args.net_shot_waiting || args.net_shot_state; }

namespace {

bool has_reached(const ClientState& state, const NetMatch* match, cli::NetShotState wanted) {
    using enum cli::NetShotState;
    const NetGame& net = state.menu.choices.net;
    switch (wanted) {
        case rejoining: return match != nullptr && match->link().kind == LinkKind::returning;
        case back: return std::ranges::any_of(state.link.news, &LinkWords::News::own);
        case seat_news: return std::ranges::any_of(state.link.news, std::logical_not{}, &LinkWords::News::own);
        case missed: return net.return_result == NetGame::ReturnResult::missed && net.screen == NetGame::Screen::room;
        case refused: return net.return_result == NetGame::ReturnResult::refused;
        case rejoin_failed: return net.return_result == NetGame::ReturnResult::failed;
    }
    return true;
}

}  // namespace

bool is_ready(const ClientState& state) {
    const cli::Args& args = state.launch.args;
    const NetGame& net = state.menu.choices.net;
    if (!args.asks_for_network() || args.net_wait == 0) return true;
    const NetMatch* match = state.battle ? std::get_if<NetMatch>(&state.battle->match) : nullptr;
    if (match != nullptr && match->sim() == nullptr) match = nullptr;
    if (args.net_freeze && (match == nullptr || match->sim()->tick < *args.net_freeze)) return false;
    if (args.net_shot_waiting && (match == nullptr || match->link().kind != LinkKind::silent)) return false;
    if (args.net_shot_results && (match == nullptr || !match->sim()->results)) return false;
    if (args.net_shot_state) return has_reached(state, match, *args.net_shot_state);
    if (args.net_shot_host && !net.hosted) return false;
    const std::size_t there = net.room ? net.room->members.size() : net.rooms ? net.rooms->rooms.size() : 0;
    if (args.net_wait) return there >= *args.net_wait;
    return net.screen != NetGame::Screen::connecting && net.screen != NetGame::Screen::starting;
}

}  // namespace qv_game
