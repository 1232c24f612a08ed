#include "qv_game/menu/network/net_page.hpp"

#include <algorithm>

#include "qv_base/text.hpp"
#include "qv_game/net/discovery.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"

namespace qv_game {

using qv_show::NetRow;
using Aim = NetGame::Aim;
using Screen = NetGame::Screen;

namespace {

auto find(const std::vector<NetworkPage>& rows, const NetworkPage& page) {
    return std::ranges::find_if(rows, [&](const NetworkPage& row) { return row.is_at(page); });
}
bool holds(const std::vector<NetworkPage>& rows, const NetworkPage& page) { return find(rows, page) != rows.end(); }

Reply refuse(NetGame& net, std::string_view why) {
    net.message = words(why);
    return {.sound = error_sound};
}
Reply ask(NetActions actions) {
    Reply reply{.sound = select_sound};
    for (NetAction& action : actions) reply.requests.push_back(std::move(action));
    return reply;
}

// If no address is typed, the game nearby, provided there is only one.
std::string typed_server(const Choices& choices) {
    const NetGame& net = choices.net;
    if (!uses_own_network(choices)) return net.online_host;
    return net.address.empty() && net.found.size() == 1 ? to_text(net.found[0].address) : net.address;
}

// Letters typed next go there, wherever the mouse is.
void focus_field(NetworkPage& page, NetRow field) {
    page.row = field;
    page.index = 0;
    page.text_field = field;
}

Reply reach(NetworkPage& page, Choices& choices, Aim aim, std::string server) {
    if (server.empty()) {
        focus_field(page, NetRow::address);
        return refuse(choices.net, aim == Aim::join ? "net.locked.host_address" : "net.locked.server_address");
    }
    NetActions actions = connect(choices, aim, std::move(server));
    if (!actions.empty()) return ask(std::move(actions));
    focus_field(page, NetRow::address);
    return {.sound = error_sound};
}

Reply enter_room(NetworkPage& page, Choices& choices, Aim aim) {
    NetGame& net = choices.net;
    if (net.screen == Screen::rooms) {
        net.aim = aim;
        net.screen = Screen::connecting;
        return ask({ask_for_room(choices)});
    }
    return reach(page, choices, aim, typed_server(choices));
}

constexpr std::size_t longest_address = 47;  // IPv6 with its port

bool is_listed(NetRow row) { return row == NetRow::game || row == NetRow::room; }

// Rows that stand side by side.
constexpr std::pair<NetRow, NetRow> pairs[] = {{NetRow::join, NetRow::create}, {NetRow::start, NetRow::leave}};

bool step_value(auto& value, int by, std::size_t count) {
    const int next = static_cast<int>(value) + by;
    if (next < 0 || next >= static_cast<int>(count)) return false;
    value = static_cast<std::remove_reference_t<decltype(value)>>(next);
    return true;
}

Reply change(const NetworkPage& page, Choices& choices, int by) {
    using enum NetRow;
    if (page.row == place) {
        const bool own = by > 0;
        if (choices.net.online_host.empty() || own == uses_own_network(choices)) return {.sound = error_sound};
        choices.settings.own_network = own;
        choices.net.own_network_override.reset();
        choices.keep();
        return {.sound = select_sound};
    }
    if (page.row == closed) {
        choices.net.closed = !choices.net.closed;
        return {.sound = select_sound};
    }
    if (page.row == race) {
        auto& hero = choices.hero;
        const int next = stepped(hero ? static_cast<int>(*hero) + 1 : 0, by, qv_sim::config::race_count + 1);
        hero = next == 0 ? std::nullopt : std::optional(static_cast<Race>(next - 1));
        choices.settings.hero = hero;
        choices.keep();
        return ask({choose_race(choices)});
    }
    const bool changed = page.row == mode    ? step_value(choices.mode, by, choices.modes.size())
                         : page.row == teams ? step_value(choices.duo, by, 2)
                         : page.row == cube  ? step_value(choices.cube, by, 3)
                         : page.row == bots  ? step_value(choices.bots, by, 3)
                                             : false;
    return changed ? ask({battle_options(choices)}) : Reply{.sound = error_sound};
}

// Goes to the rooms of a game nearby or, if none is open, to what else can be done there.
Reply pick(NetworkPage& page, Choices& choices) {
    NetGame& net = choices.net;
    const FoundServer& it = net.found[page.index];
    const std::string address = to_text(it.address);
    net.address = it.address.port == first_port ? address.substr(0, address.rfind(':')) : address;
    if (it.info.open_rooms > 0) return reach(page, choices, Aim::rooms, address);
    page.row = is_closed(it.info) || it.info.rooms >= it.info.max_rooms ? NetRow::code : NetRow::create;
    page.index = 0;
    return {.sound = select_sound};
}

Reply enter(NetworkPage& page, Choices& choices) {
    using enum NetRow;
    NetGame& net = choices.net;
    switch (page.row) {
        case rejoin:
            net.screen = Screen::connecting;
            net.aim = Aim::rejoin;
            net.server = to_text(net.offer->seat.server);
            return ask({ReturnToBattle{}});
        case host:
            net.screen = Screen::connecting;
            net.aim = Aim::host;
            net.server = words("net.head.server_here");
            return ask({HostGame{.players = net.seats}});
        case game: return pick(page, choices);
        case more: {
            const std::size_t count = net.screen == Screen::rooms ? net.rooms->rooms.size() : net.found.size();
            page.first = page.first + entries_per_page < count ? page.first + entries_per_page : 0;
            return {.sound = select_sound};
        }
        case nearby: page = {game}; return ask(qv_game::leave(net));
        case address: return reach(page, choices, Aim::rooms, typed_server(choices));
        case room: net.wanted = net.rooms->rooms[page.index].room; return enter_room(page, choices, Aim::join);
        case code:
        case join:
            if (net.code.size() != 6) {
                focus_field(page, code);
                return refuse(net, "net.locked.code");
            }
            net.wanted = static_cast<qv_net::RoomCode>(std::stoul(net.code));
            return enter_room(page, choices, Aim::join);
        case create: return enter_room(page, choices, Aim::create);
        case place: return change(page, choices, uses_own_network(choices) ? -1 : 1);
        case closed: return change(page, choices, 1);
        case race: return {.sound = select_sound, .opens = qv_show::Page::heroes};
        case start: return ask({SendRoomOp{qv_net::StartMatch{}}});
        case leave: return ask(qv_game::leave(net));
        case back:
            if (net.screen == Screen::lobby) {
                net.message.clear();
                return {.sound = back_sound, .closes = true};
            }
            return ask(qv_game::leave(net));
        default: return {};
    }
}

Reply type(const NetworkPage& page, Choices& choices, const Action& action) {
    NetGame& net = choices.net;
    const bool names = page.row == NetRow::name, seeds = page.row == NetRow::seed;
    std::string* field = names                         ? &choices.settings.name
                         : page.row == NetRow::address ? &net.address
                         : page.row == NetRow::code    ? &net.code
                                                       : &choices.seed;
    if (action.act == Act::type) {
        const char32_t letter = action.letter;
        const bool digit = letter >= '0' && letter <= '9';
        const bool fits = page.row == NetRow::address
                              ? field->size() < longest_address && letter < 0x80 &&
                                    (std::isalnum(static_cast<int>(letter)) != 0 ||
                                     std::string_view("-.:[]%").contains(static_cast<char>(letter)))
                              : digit && field->size() < (seeds ? 10 : 6);
        if (names ? !add_to_name(*field, letter) : !fits) return Reply{.sound = error_sound};
        if (!names) *field += qv_base::lower(static_cast<char>(letter));
    } else {
        if (field->empty()) return Reply{.sound = error_sound};
        action.act == Act::erase ? field->pop_back() : field->clear();
    }
    if (names) choices.keep_name();
    Reply reply = seeds ? ask({battle_options(choices)}) : Reply{};
    reply.sound = action.act == Act::type ? digit_sound : back_sound;
    return reply;
}

// Why a row can't be used now.
std::string_view lock_of(const NetworkPage& page, const Choices& choices) {
    using enum NetRow;
    const NetGame& net = choices.net;
    const bool enters = page.row == join || page.row == create || page.row == room || page.row == code;
    if (net.screen == Screen::rooms && enters && !net.connected) return "net.not_connected_yet";
    if (page.row == game) {
        const qv_net::ServerInfo& it = net.found[page.index].info;
        return is_incompatible(net, it) ? "net.locked.version" : is_full(it) ? "net.locked.full" : "";
    }
    if (net.screen != Screen::room || net.owns_room()) return {};
    switch (page.row) {
        case mode:
        case teams:
        case cube:
        case bots:
        case seed: return "net.locked.host_settings";
        case start: return "net.locked.host_start";
        default: return {};
    }
}

}  // namespace

bool is_paged(const Choices& choices, std::size_t count) { return !choices.fingers && count > entries_per_page; }

bool is_incompatible(const NetGame& net, const qv_net::ServerInfo& it) {
    return it.protocol != qv_net::protocol_number || (net.identity && it.identity != *net.identity);
}
bool is_closed(const qv_net::ServerInfo& it) {
    return it.kind == qv_net::ServerKind::hosted_by_client && it.rooms > 0 && it.open_rooms == 0;
}
bool is_full(const qv_net::ServerInfo& it) { return it.max_sessions > 0 && it.sessions >= it.max_sessions; }

bool offers_games_nearby(const Choices& choices) {
    return choices.net.return_result == NetGame::ReturnResult::refused && uses_own_network(choices);
}

std::vector<NetworkPage> rows_of(const Choices& choices) {
    using enum NetRow;
    const NetGame& net = choices.net;
    std::vector<NetworkPage> rows;
    const auto add = [&](auto... more) { (rows.push_back({more}), ...); };
    const auto list = [&](NetRow row, std::size_t count) {
        if (is_paged(choices, count)) add(more);
        for (std::size_t i = 0; i < count; ++i) rows.push_back({row, i});
    };
    switch (net.screen) {
        case Screen::lobby:
            if (net.offer) add(rejoin);
            add(place, name);
            if (uses_own_network(choices)) add(host);
            add(address, code, join, create, closed);
            if (uses_own_network(choices)) list(game, net.found.size());
            add(back);
            break;
        case Screen::rooms:
            list(room, net.rooms ? net.rooms->rooms.size() : 0);
            add(code, join, create, closed, back);
            break;
        case Screen::room:
            add(race, mode);
            if (qv_sim::config::traits_of(choices.modes[choices.mode]).largest_team > 1) add(teams);
            add(cube, bots, seed, start, leave);
            break;
        default:
            if (net.screen == Screen::error && offers_games_nearby(choices)) add(nearby);
            add(back);
    }
    return rows;
}

bool takes_letters(NetRow row, const Choices& choices) {
    return row == NetRow::name || row == NetRow::code || row == NetRow::seed ||
           (row == NetRow::address && uses_own_network(choices));
}

NetRow typing_field(const NetworkPage& focus, const Choices& choices) {
    const auto& field = focus.text_field;
    return field && takes_letters(*field, choices) && holds(rows_of(choices), {*field}) ? *field : focus.row;
}

NetworkPage valid_focus(NetworkPage page, const Choices& choices) {
    const auto rows = rows_of(choices);
    const NetGame& net = choices.net;
    const bool stays = page.screen.value_or(net.screen) == net.screen;
    page.screen = net.screen;
    if (stays && holds(rows, page)) return page;
    if (!stays) {
        page.text_field = net.failed;
        page.first = 0;
    }
    const std::optional<NetRow> wanted = stays ? page.row : net.failed;
    auto next = std::ranges::find_if(rows, [&](const NetworkPage& row) { return row.row == wanted; });
    if (next == rows.end())
        next = std::ranges::find_if(
            rows, [](const NetworkPage& row) { return row.row != NetRow::place && row.row != NetRow::name; });
    page.row = next->row;
    page.index = next->index;
    return page;
}

namespace {

// Returns the sound of the move.
std::string_view focus(NetworkPage& page, Choices& choices, const NetworkPage& to) {
    if (to.is_at(page)) return {};
    page.row = to.row;
    page.index = to.index;
    if (is_listed(to.row)) page.first = to.index / entries_per_page * entries_per_page;
    choices.net.message.clear();
    return move_sound;
}

// By key or click. Merely pointing with the mouse doesn't take the letters away from a field.
std::string_view choose(NetworkPage& page, Choices& choices, const NetworkPage& to) {
    page.text_field = takes_letters(to.row, choices) ? std::optional(to.row) : std::nullopt;
    return focus(page, choices, to);
}

std::optional<Reply> point(NetworkPage& page, Choices& choices, const Action& action) {
    const auto row = static_cast<NetRow>(action.at.row);
    const bool in_list = is_listed(row);
    const NetworkPage at{row, in_list ? action.at.index : 0u};
    if (!holds(rows_of(choices), at)) {
        const bool gone = row == NetRow::game && action.act == Act::click;
        return gone ? std::optional(refuse(choices.net, "net.locked.gone")) : std::nullopt;
    }
    if (action.act == Act::point) return Reply{.sound = focus(page, choices, at)};
    const std::string_view sound = choose(page, choices, at);
    if (const auto lock = lock_of(page, choices); !lock.empty()) return refuse(choices.net, lock);
    if (row == NetRow::address && action.at.index == qv_show::step_forward) return enter(page, choices);
    if (!in_list && action.at.index != 0) return change(page, choices, action.at.index == qv_show::step_back ? -1 : 1);
    return takes_letters(row, choices) ? Reply{.sound = sound} : enter(page, choices);
}

}  // namespace

std::optional<Reply> take(NetworkPage& page, Choices& choices, const Action& action) {
    const auto rows = rows_of(choices);
    page = valid_focus(page, choices);
    switch (action.act) {
        case Act::up:
        case Act::down: {
            const auto at = static_cast<int>(find(rows, page) - rows.begin());
            const int next = stepped(at, way_of(action.act), static_cast<int>(rows.size()));
            return Reply{.sound = choose(page, choices, rows[static_cast<std::size_t>(next)])};
        }
        case Act::left:
        case Act::right:
            for (const auto& [left, right] : pairs)
                if (page.row == left || page.row == right) {
                    const NetworkPage to{action.act == Act::left ? left : right};
                    return Reply{.sound = to.is_at(page) || !holds(rows, to) ? error_sound : choose(page, choices, to)};
                }
            if (const auto lock = lock_of(page, choices); !lock.empty()) return refuse(choices.net, lock);
            return change(page, choices, way_of(action.act));
        case Act::enter: {
            if (const NetRow field = typing_field(page, choices); field != page.row) focus(page, choices, {field});
            if (const auto lock = lock_of(page, choices); !lock.empty()) return refuse(choices.net, lock);
            constexpr NetRow passed[] = {NetRow::name, NetRow::mode, NetRow::teams,
                                         NetRow::cube, NetRow::bots, NetRow::seed};
            if (std::ranges::count(passed, page.row) > 0) return take(page, choices, {Act::down});
            return enter(page, choices);
        }
        case Act::back: {
            NetworkPage back{NetRow::back};
            return enter(back, choices);
        }
        case Act::point:
        case Act::click: return point(page, choices, action);
        case Act::type:
        case Act::erase:
        case Act::clear: {
            const NetworkPage field{typing_field(page, choices)};
            if (const auto lock = lock_of(field, choices); !lock.empty()) return refuse(choices.net, lock);
            if (!takes_letters(field.row, choices)) return std::nullopt;
            focus(page, choices, field);
            page.text_field = field.row;
            return type(field, choices, action);
        }
        default: return std::nullopt;
    }
}

}  // namespace qv_game
