#include "qv_game/menu/net_page.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_game/documents/heroes.hpp"
#include "qv_game/words.hpp"
#include "qv_netplay/room_options.hpp"

namespace qv_game {

using qv_show::NetRow;
using Aim = NetGame::Aim;
using Screen = NetGame::Screen;

namespace {

constexpr std::size_t most_shown = 3;  // of a list at once

bool holds(const auto& list, const auto& one) { return std::ranges::find(list, one) != list.end(); }

// What the keys go through, from top to bottom.
std::vector<NetworkPage> rows_of(const Choices& choices) {
    using enum NetRow;
    const NetGame& net = choices.net;
    std::vector<NetworkPage> rows;
    const auto add = [&](auto... more) { (rows.push_back({more}), ...); };
    const auto list = [&](NetRow row, std::size_t count) {
        for (std::size_t i = 0; i < count; ++i) rows.push_back({row, i});
    };
    switch (net.screen) {
        case Screen::lobby:
            if (net.offer) add(rejoin);
            add(name, host);
            list(game, net.found.size());
            add(address, code, join, create, closed, back);
            break;
        case Screen::rooms:
            list(room, net.rooms ? net.rooms->rooms.size() : 0);
            add(code, join, create, closed, back);
            break;
        case Screen::room:
            add(race);
            if (net.owns_room()) {
                add(mode);
                if (choices.modes[choices.mode] == GameMode::BattleRoyale) add(teams);
                add(cube, bots, seed, start);
            }
            add(leave);
            break;
        default: add(back);
    }
    return rows;
}

// Where the focus is: a list may have changed under it.
NetworkPage place(const NetworkPage& page, const std::vector<NetworkPage>& rows) {
    if (holds(rows, page)) return page;
    const auto same = std::ranges::find(rows, page.row, &NetworkPage::row);
    if (same != rows.end()) return *same;
    for (const NetRow first : {NetRow::start, NetRow::rejoin, NetRow::host})
        if (holds(rows, NetworkPage{first})) return {first};
    return rows.front();
}

Reply refuse(NetGame& net, std::string_view why) {
    net.message = words(why);
    return {.sound = error_sound};
}
Reply ask(NetActions actions) {
    Reply reply{.sound = select_sound};
    for (NetAction& action : actions) reply.requests.push_back(std::move(action));
    return reply;
}

// Without an address, to the game nearby if there is only one.
std::string typed_server(const NetGame& net) {
    return net.address.empty() && net.found.size() == 1 ? to_text(net.found[0].address) : net.address;
}

Reply enter_room(Choices& choices, Aim aim) {
    NetGame& net = choices.net;
    net.aim = aim;
    if (net.screen == Screen::rooms) {
        net.screen = Screen::connecting;
        return ask({ask_for_room(choices)});
    }
    const std::string server = typed_server(net);
    if (server.empty()) return refuse(net, aim == Aim::join ? "net.locked.host_address" : "net.locked.server_address");
    return ask(connect(choices, aim, server));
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
        case game: return ask(connect(choices, Aim::rooms, to_text(net.found[page.index].address)));
        case address:
            if (net.address.empty()) return refuse(net, "net.locked.server_address");
            return ask(connect(choices, Aim::rooms, net.address));
        case room: net.wanted = net.rooms->rooms[page.index].room; return enter_room(choices, Aim::join);
        case code:
        case join:
            if (net.code.size() != 6) return refuse(net, "net.locked.code");
            net.wanted = static_cast<qv_net::RoomCode>(std::stoul(net.code));
            return enter_room(choices, Aim::join);
        case create: return enter_room(choices, Aim::create);
        case closed: net.closed = !net.closed; return {.sound = select_sound};
        case start: return ask({AskRoom{qv_net::StartMatch{}}});
        case leave: return ask(qv_game::leave(net));
        case back:
            if (net.screen == Screen::lobby) return {.sound = back_sound, .closes = true};
            return ask(qv_game::leave(net));
        default: return {.sound = move_sound};
    }
}

bool step_value(auto& value, int by, std::size_t count) {
    const int next = static_cast<int>(value) + by;
    if (next < 0 || next >= static_cast<int>(count)) return false;
    value = static_cast<std::remove_reference_t<decltype(value)>>(next);
    return true;
}

Reply change(const NetworkPage& page, Choices& choices, int by) {
    using enum NetRow;
    if (page.row == race) {
        auto& hero = choices.settings.hero;
        const int next = stepped(hero ? static_cast<int>(*hero) + 1 : 0, by, qv_sim::config::race_count + 1);
        hero = next == 0 ? std::nullopt : std::optional(static_cast<Race>(next - 1));
        choices.keep();
        return ask({wished_race(choices)});
    }
    const bool changed = page.row == mode    ? step_value(choices.mode, by, choices.modes.size())
                         : page.row == teams ? step_value(choices.duo, by, 2)
                         : page.row == cube  ? step_value(choices.cube, by, 3)
                         : page.row == bots  ? step_value(choices.bots, by, 3)
                                             : false;
    return changed ? ask({battle_options(choices)}) : Reply{.sound = error_sound};
}

std::optional<Reply> type(const NetworkPage& page, Choices& choices, const Action& action) {
    NetGame& net = choices.net;
    const bool names = page.row == NetRow::name, seeds = page.row == NetRow::seed;
    std::string* field = names                         ? &choices.settings.name
                         : page.row == NetRow::address ? &net.address
                         : page.row == NetRow::code    ? &net.code
                         : seeds                       ? &choices.seed
                                                       : nullptr;
    if (field == nullptr) return std::nullopt;
    if (action.act == Act::type) {
        const char32_t letter = action.letter;
        const bool digit = letter >= '0' && letter <= '9';
        const bool fits = page.row == NetRow::address ? field->size() < 34 && letter < 0x80 &&
                                                            (std::isalnum(static_cast<int>(letter)) != 0 ||
                                                             letter == '-' || letter == '.' || letter == ':')
                                                      : digit && field->size() < (seeds ? 10 : 6);
        if (names ? !add_to_name(*field, letter) : !fits) return Reply{.sound = error_sound};
        if (!names) *field += static_cast<char>(std::tolower(static_cast<int>(letter)));
    } else {
        if (field->empty()) return Reply{.sound = error_sound};
        action.act == Act::erase ? field->pop_back() : field->clear();
    }
    if (names) choices.keep_name();
    Reply reply = seeds ? ask({battle_options(choices)}) : Reply{};
    reply.sound = action.act == Act::type ? digit_sound : back_sound;
    return reply;
}

}  // namespace

std::optional<Reply> take(NetworkPage& page, Choices& choices, const Action& action) {
    const auto rows = rows_of(choices);
    page = place(page, rows);
    const auto focus = [&](const NetworkPage& to) {
        if (to == page) return std::string_view();
        page = to;
        choices.net.message.clear();
        return move_sound;
    };
    switch (action.act) {
        case Act::up:
        case Act::down: {
            const auto at = static_cast<int>(std::ranges::find(rows, page) - rows.begin());
            const int next = stepped(at, way_of(action.act), static_cast<int>(rows.size()));
            return Reply{.sound = focus(rows[static_cast<std::size_t>(next)])};
        }
        case Act::left:
        case Act::right: return change(page, choices, way_of(action.act));
        case Act::enter: return enter(page, choices);
        case Act::back: {
            NetworkPage back{NetRow::back};
            return enter(back, choices);
        }
        case Act::point:
        case Act::click: {
            const auto row = static_cast<NetRow>(action.at.row);
            const bool in_list = row == NetRow::game || row == NetRow::room;
            const NetworkPage at{row, in_list ? action.at.index : 0u};
            if (!holds(rows, at)) return std::nullopt;
            const std::string_view sound = focus(at);
            if (action.act == Act::point) return Reply{.sound = sound};
            if (!in_list && action.at.index != 0)
                return change(page, choices, action.at.index == qv_show::step_back ? -1 : 1);
            const bool is_field = row == NetRow::address || row == NetRow::code;
            return is_field ? Reply{.sound = sound} : enter(page, choices);
        }
        case Act::type:
        case Act::erase:
        case Act::clear: return type(page, choices, action);
        default: return std::nullopt;
    }
}

// ---- the picture

namespace {

using Shown = qv_show::NetworkView;
using Kind = Shown::Kind;
using Lines = std::vector<Shown::Line>;

std::string text(std::string_view key) { return std::string(words(key)); }

struct Painter {
    const NetworkPage& focus;
    const Choices& choices;
    Lines lines{};

    void say(Kind kind, std::string words) { lines.push_back({.kind = kind, .text = std::move(words)}); }
    Shown::Line& add(Kind kind, NetRow row, std::string words, std::string note = "", std::size_t index = 0) {
        const auto state = qv_show::parts::state(focus == NetworkPage{row, index});
        return lines.emplace_back(Shown::Line{.kind = kind,
                                              .text = std::move(words),
                                              .note = std::move(note),
                                              .row = row,
                                              .index = index,
                                              .state = state});
    }
    void field(NetRow row, std::string label, const std::string& value, std::string empty, std::string note = "") {
        auto& line = add(Kind::field, row, std::move(label), std::move(note));
        const bool typing = line.state == qv_show::parts::State::focused && choices.cursor;
        line.value = value.empty() && !typing ? qv_show::parts::Entry{std::move(empty), true}
                                              : qv_show::parts::Entry{typing ? value + "_" : value};
    }
    void choice(NetRow row, std::string label, std::string value, bool open) {
        auto& line = add(Kind::choice, row, std::move(label));
        line.value = {std::move(value)};
        if (!open) line.state = qv_show::parts::State::disabled;
    }

    // Those of a long list that stand around the focus.
    void list(NetRow row, std::size_t count, auto&& words_of) {
        const std::size_t at = focus.row == row ? focus.index : 0;
        const std::size_t first =
            count <= most_shown ? 0 : std::min(at - std::min<std::size_t>(at, 1), count - most_shown);
        for (std::size_t i = first; i < std::min(count, first + most_shown); ++i) {
            auto [title, note] = words_of(i);
            add(Kind::button, row, std::move(title), std::move(note), i);
        }
    }
    void ways_in() {
        field(NetRow::code, text("net.item.code"), choices.net.code, text("net.code.placeholder"));
        add(Kind::button, NetRow::join, text("net.item.join"));
        add(Kind::button, NetRow::create, text("net.item.create"),
            text(choices.net.closed ? "net.create.private" : "net.create.open"));
        add(Kind::check, NetRow::closed, text("net.item.private")).on = choices.net.closed;
    }
};

std::pair<std::string, std::string> words_of(const FoundServer& it) {
    const bool same = it.info.protocol == qv_net::protocol_number;
    const std::string_view kind =
        words(it.info.kind == qv_net::ServerKind::hosted_by_client ? "net.found.hosted" : "net.found.server");
    const std::string rooms = it.info.open_rooms == 0   ? text("net.found.no_rooms")
                              : it.info.open_rooms == 1 ? text("net.found.one_room")
                                                        : say("net.found.rooms", it.info.open_rooms);
    return {to_text(it.address), fmt::format("{} · {}", kind, same ? rooms : text("net.found.other_version"))};
}

// On a phone the games nearby stand on one side, the ways by address and code on the other.
void show_lobby(Painter& page, Painter& other) {
    const NetGame& net = page.choices.net;
    const bool fingers = page.choices.fingers;
    if (net.offer) {
        page.say(Kind::heading, text("net.offer.heading"));
        page.add(Kind::button, NetRow::rejoin, text("net.item.rejoin"),
                 say("net.offer.line", room_text(net.offer->seat.room), to_text(net.offer->seat.server),
                     net.offer->seat.seat + 1));
    }
    page.field(NetRow::name, text("net.item.name"), page.choices.settings.name, text("net.name.placeholder"));
    page.add(Kind::button, NetRow::host, text("net.item.host"), text("net.head.join"));
    page.say(Kind::heading, text(fingers ? "net.head.local_short" : "net.head.local"));
    if (net.found.empty()) page.say(Kind::note, text("net.searching"));
    page.list(NetRow::game, net.found.size(), [&](std::size_t i) { return words_of(net.found[i]); });
    other.say(Kind::heading, text(fingers ? "net.head.by_code" : "net.head.server"));
    other.field(NetRow::address, text("net.item.address"), net.address, text("net.address.placeholder"),
                fingers ? "" : text("net.address.note"));
    other.ways_in();
}

void show_rooms(Painter& page) {
    const auto& rooms = page.choices.net.rooms;
    if (!rooms || rooms->rooms.empty())
        page.say(Kind::note, text(rooms ? "net.no_rooms" : "net.status.asking"));
    else
        page.list(NetRow::room, rooms->rooms.size(), [&](std::size_t i) {
            const auto& it = rooms->rooms[i];
            return std::pair(fmt::format("{} · {}", room_text(it.room), it.name),
                             say("net.listed.players", it.members, it.seats, it.seats - it.members));
        });
    if (rooms && rooms->more) page.say(Kind::note, text("net.more_rooms"));
    page.say(Kind::heading, text("net.head.with_code"));
    page.ways_in();
}

std::string tell_line(const NetGame& net) {
    if (net.hosted) return say("net.tell.port", *net.hosted);
    return say(net.room->is_private ? "net.tell.room_on" : "net.tell.open", net.server);
}

void show_room(Painter& page, Painter& beside) {
    const Choices& choices = page.choices;
    const NetGame& net = choices.net;
    page.say(Kind::heading, text("net.head.room_code"));
    page.say(Kind::code, room_text(net.room->room));
    page.say(Kind::note, tell_line(net));
    page.say(Kind::heading, say("net.places", net.room->members.size(), net.room->seats));
    for (const auto& member : net.room->members) {
        std::string_view note = member.seat == net.room->own ? words("net.head.you") : "";
        if (member.seat == net.room->owner) note = words("net.head.host");
        page.lines.push_back({.kind = Kind::member,
                              .text = member.name,
                              .note = std::string(note),
                              .colour = member.race == 0 || member.race > qv_sim::config::race_count
                                            ? qv_show::parts::dim
                                            : qv_show::race_colour(static_cast<Race>(member.race - 1))});
    }

    const auto& hero = choices.settings.hero;
    beside.choice(NetRow::race, text("net.item.race"), hero ? hero_of(*hero).name.now() : text("menu.race.random"),
                  true);
    const bool own = net.owns_room();
    beside.say(Kind::heading, text(own ? "net.head.battle" : "net.head.battle_by_host"));
    const auto battle = qv_netplay::RoomOptions::read(net.room->options, qv_match::Pilot::Normal);
    const auto mode = own ? choices.modes[choices.mode] : static_cast<GameMode>(battle.game_type.value_or(0));
    const bool known = holds(choices.modes, mode);
    beside.choice(NetRow::mode, text("net.item.mode"),
                  known ? match_words(choices.rules->config->modes.name(mode)) : text("net.listed.unknown_mode"), own);
    const bool duo = own ? choices.duo : battle.teams == 2;
    if (mode == GameMode::BattleRoyale)
        beside.choice(NetRow::teams, text("net.item.teams"), text(duo ? "menu.teams.duo" : "menu.teams.solo"), own);
    const int cube = own ? choices.cube + 2 : battle.cube.value_or(2);
    beside.choice(NetRow::cube, text("net.item.cube"), fmt::format("{0}×{0}×{0}", cube), own);
    constexpr std::string_view levels[] = {"menu.bots.easy", "menu.bots.normal", "menu.bots.hard"};
    const std::size_t bots = own                                     ? choices.bots
                             : battle.pilot == qv_match::Pilot::Easy ? 0
                             : battle.pilot == qv_match::Pilot::Hard ? 2
                                                                     : 1;
    beside.choice(NetRow::bots, text("net.item.bots"), text(levels[bots]), own);
    if (own) {
        beside.field(NetRow::seed, text("net.item.seed"), choices.seed, text("menu.seed.random"));
        beside.add(Kind::button, NetRow::start, text("net.item.start"));
    } else {
        beside.say(Kind::note, text("net.note.waiting"));
    }
    beside.add(Kind::button, NetRow::leave, text("net.item.leave"));
}

std::string doing(const NetGame& net) {
    switch (net.aim) {
        case Aim::host: return text("net.status.starting");
        case Aim::create: return text("net.status.creating_server");
        case Aim::join: return say("net.status.joining", room_text(net.wanted));
        case Aim::rejoin: return text("net.status.returning");
        default: return say("net.status.connecting_to", net.server);
    }
}

}  // namespace

qv_show::NetworkView view(const NetworkPage& page, const Choices& choices) {
    const NetGame& net = choices.net;
    const NetworkPage focus = place(page, rows_of(choices));
    Painter left{focus, choices}, right{focus, choices};
    std::string_view subtitle = "net.sub.connecting";
    switch (net.screen) {
        case Screen::lobby:
            subtitle = "net.sub.lobby";
            show_lobby(left, choices.fingers ? right : left);
            break;
        case Screen::rooms:
            subtitle = "net.sub.rooms";
            show_rooms(left);
            break;
        case Screen::room:
            subtitle = "net.sub.room";
            show_room(left, right);
            break;
        case Screen::error:
            subtitle = "net.sub.error";
            for (const std::string& line : net.error) left.say(&line == &net.error[0] ? Kind::alarm : Kind::note, line);
            break;
        case Screen::connecting: left.say(Kind::alarm, doing(net)); break;
        default: subtitle = "net.sub.starting"; left.say(Kind::alarm, text("net.starting"));
    }
    if (!net.message.empty()) left.say(Kind::alarm, net.message);
    const bool in_room = net.screen == Screen::room;
    std::string back = text(in_room                            ? "net.item.leave"
                            : net.screen == Screen::connecting ? "net.item.cancel"
                                                               : "net.item.back");
    if (choices.fingers)
        std::erase_if(right.lines, [](const Shown::Line& line) { return line.row == NetRow::leave; });
    else if (!in_room)
        left.add(Kind::button, NetRow::back, std::exchange(back, ""));
    return {.title = text("net.title"),
            .subtitle = text(subtitle),
            .hint = text("net.hint"),
            .lines = std::move(left.lines),
            .beside = std::move(right.lines),
            .back = std::move(back),
            .back_row = in_room ? NetRow::leave : NetRow::back};
}

}  // namespace qv_game
