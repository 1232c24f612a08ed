#include <algorithm>
#include <fmt/format.h>

#include "qv_game/menu/hero_texts.hpp"
#include "qv_game/menu/network/net_page.hpp"
#include "qv_game/menu/pages/main_list.hpp"
#include "qv_game/words.hpp"
#include "qv_netplay/room_options.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"

// What the network's pages say.
namespace qv_game {

using qv_show::NetRow;
using Aim = NetGame::Aim;
using Screen = NetGame::Screen;

namespace {

using Shown = qv_show::NetworkView;
using Kind = Shown::Kind;
using Lines = std::vector<Shown::Line>;

std::string text(std::string_view key) { return std::string(words(key)); }

struct PageWriter {
    const NetworkPage& focus;
    const Choices& choices;
    Lines lines{};

    void say(Kind kind, std::string words) { lines.push_back({.kind = kind, .text = std::move(words)}); }
    void head(std::string_view key) { say(Kind::heading, text(key)); }
    void note(std::string_view key) { say(Kind::note, text(key)); }
    Shown::Line& add(Kind kind, NetRow row, std::string words, std::string note = "", std::size_t index = 0) {
        const auto state = qv_show::parts::state(focus.is_at({row, index}));
        return lines.emplace_back(Shown::Line{.kind = kind,
                                              .text = std::move(words),
                                              .note = std::move(note),
                                              .row = row,
                                              .index = index,
                                              .state = state});
    }
    void field(NetRow row, std::string_view label, const std::string& value, std::string empty, std::string note = "") {
        auto& line = add(Kind::field, row, text(label), std::move(note));
        const bool typing =
            takes_letters(row, choices) && typing_field(focus, choices) == row && current_hands() == Hands::keys;
        line.value = value.empty() && !typing ? qv_show::parts::Entry{std::move(empty), true}
                                              : qv_show::parts::Entry{typing ? value + "_" : value};
        line.value.typing = typing;
    }
    void choice(NetRow row, std::string_view label, std::string value, bool open, std::string note = "") {
        auto& line = add(Kind::choice, row, text(label), std::move(note));
        line.value = {std::move(value)};
        if (!open && line.state != qv_show::parts::State::focused) line.state = qv_show::parts::State::disabled;
        line.on = open;
    }

    void list(NetRow row, std::size_t count, auto&& words_of) {
        const bool paged = is_paged(choices, count);
        const std::size_t first = paged && focus.first < count ? focus.first : 0;
        const std::size_t end = paged ? std::min(count, first + entries_per_page) : count;
        if (paged)
            add(Kind::button, NetRow::more, text("net.item.more"), fmt::format("{}–{} / {}", first + 1, end, count));
        for (std::size_t i = first; i < end; ++i) {
            auto [title, note] = words_of(i);
            add(Kind::button, row, std::move(title), std::move(note), i);
        }
    }
    void add_join_rows() {
        const bool closed = choices.net.closed;
        field(NetRow::code, "net.item.code", choices.net.code, text("net.code.placeholder"));
        add(Kind::button, NetRow::join, text("net.item.join"));
        add(Kind::button, NetRow::create, text("net.item.create"),
            text(closed ? "net.create.private" : "net.create.open"))
            .joined = true;
        add(Kind::check, NetRow::closed, text("net.item.private"), closed ? "" : text("net.private.note")).on = closed;
    }
};

std::pair<std::string, std::string> words_of(const FoundServer& it, const NetGame& net) {
    const qv_net::ServerInfo& info = it.info;
    const bool hosted = info.kind == qv_net::ServerKind::hosted_by_client;
    const bool old =
        info.protocol != qv_net::protocol_number || (net.identity && info.identity.build != net.identity->build);
    std::string line(words(hosted ? "net.found.hosted" : "net.found.server"));
    const auto add = [&](std::string_view more) { line.append(" · ").append(more); };
    if (is_incompatible(net, info)) {
        add(words(old ? "net.found.other_version" : "net.found.other_settings"));
    } else {
        add(is_closed(info)        ? text("net.found.busy")
            : info.open_rooms == 0 ? text("net.found.no_rooms")
            : info.open_rooms == 1 ? text("net.found.one_room")
                                   : say("net.found.rooms", info.open_rooms));
        if (is_full(info))
            add(words("net.found.full"));
        else if (!hosted)
            add(words(info.rooms < info.max_rooms ? "net.found.room_free" : "net.found.no_new"));
        add(words("net.found.same"));
    }
    const std::string address = to_text(it.address);
    return {address.starts_with("127.") || address.starts_with("[::1]") ? say("net.this_computer", address) : address,
            line};
}

std::string summary_text(const Choices& choices, std::uint8_t summary) {
    constexpr int unknown = 31;
    const int mode = summary & 31, cube = summary >> 6;
    std::string line = mode == unknown ? text("net.listed.unknown_mode")
                                       : translate(choices.rules->config->modes.name(static_cast<GameMode>(mode)));
    if (summary & 32) line += fmt::format(" · {}", words("menu.teams.duo"));
    return fmt::format("{} · {}", line,
                       cube == 0 ? text("net.listed.unknown_cube") : fmt::format("{0}×{0}×{0}", cube + 1));
}

void show_lobby(PageWriter& page, PageWriter& beside) {
    const Choices& choices = page.choices;
    const NetGame& net = choices.net;
    const bool home = uses_own_network(choices);
    if (net.offer) {
        page.head("net.offer.heading");
        page.add(Kind::button, NetRow::rejoin, text("net.item.rejoin"), offer_line(*net.offer));
    }
    const bool online = !net.online_host.empty();
    auto& place = page.add(Kind::places, NetRow::place, text("net.item.place"), home ? "" : text("net.internet_note"));
    place.value = {text("net.place.internet")};
    if (!online) place.value.text += fmt::format(" · {}", words("menu.soon"));
    place.button = text("net.place.own");
    place.second = home;
    place.on = online;
    const std::string& name = choices.settings.name;
    page.field(NetRow::name, "net.item.name", name, text("net.name.placeholder"));
    page.note(name.empty() ? "net.no_name" : "net.name.note");
    if (home) {
        page.head("net.head.server_here");
        page.add(Kind::button, NetRow::host, text("net.item.host"));
    }
    // What the player types is on the right, what he picks on the left.
    const bool fingers = choices.fingers;
    const std::string address = home ? net.address : net.online_host;
    beside.head(!home ? "net.head.server" : fingers ? "net.head.by_code" : "net.head.join");
    beside.field(NetRow::address, "net.item.address", address, text("net.address.placeholder"));
    if (!fingers)
        beside.lines.back().button = text("net.head.show_rooms");
    else if (!address.empty())
        beside.add(Kind::button, NetRow::address, text("net.head.show_rooms"), "", qv_show::step_forward);
    if (beside.focus.row == NetRow::address && (home || !fingers))
        beside.note(address.empty() || fingers ? "net.fields.note" : "net.address.note");
    else
        beside.note("net.head.or");
    beside.add_join_rows();
    if (!home) return;
    page.head(fingers ? "net.head.local_short" : "net.head.local");
    page.note(net.found.empty() ? "net.searching" : "net.found.note");
    page.list(NetRow::game, net.found.size(), [&](std::size_t i) { return words_of(net.found[i], net); });
}

// What the player waits for.
std::string status_text(const NetGame& net) {
    if (net.looks_up) return say("net.status.lookup", net.server);
    if (net.aim == Aim::host && !net.connected)
        return net.hosted ? say("net.status.hosted", *net.hosted) : text("net.status.starting");
    if (net.aim == Aim::rejoin)
        return net.offer ? say("net.status.returning_to", room_text(net.offer->seat.room), net.server)
                         : text("net.status.returning");
    if (!net.connected) {
        const bool creates = net.aim == Aim::create;
        return net.server.empty()
                   ? text("net.status.connecting")
                   : say(creates ? "net.status.connecting_server" : "net.status.connecting_to", net.server);
    }
    return net.aim == Aim::join     ? say("net.status.joining", room_text(net.wanted))
           : net.aim == Aim::create ? text("net.status.creating_server")
           : net.aim == Aim::host   ? text("net.status.creating")
                                    : text("net.status.asking");
}

void show_rooms(PageWriter& page, PageWriter& beside) {
    const auto& rooms = page.choices.net.rooms;
    const std::size_t count = rooms ? rooms->rooms.size() : 0;
    page.say(Kind::heading, !rooms       ? status_text(page.choices.net)
                            : count == 0 ? text("net.no_rooms")
                            : count == 1 ? text("net.status.one_room")
                                         : say("net.status.rooms", count));
    if (count > 0) page.note("net.rooms_note");
    page.list(NetRow::room, count, [&](std::size_t i) {
        const auto& it = rooms->rooms[i];
        const std::string room = say("net.listed.room", room_text(it.room));
        return std::pair(
            it.name.empty() ? room : fmt::format("{} · {}", room, say("net.listed.host", it.name)),
            fmt::format("{} · {}", say("net.listed.players", it.members, it.seats, std::max(it.seats - it.members, 0)),
                        summary_text(page.choices, it.summary)));
    });
    if (rooms && rooms->more) page.note("net.more_rooms");
    // On the right, so that a growing list doesn't push it away. A phone has no room there.
    PageWriter& right = page.choices.fingers ? page : beside;
    right.head("net.head.with_code");
    right.note("net.room_hint");
    right.add_join_rows();
}

// What to tell friends who want to join.
std::string tell_line(const NetGame& net) {
    if (net.hosted) return net.nearby.empty() ? say("net.tell.port", *net.hosted) : say("net.tell.ip", net.nearby);
    const bool known = !net.server.empty() && !net.server.starts_with("127.");
    if (!net.room->is_private && known)
        return say(net.owns_room() ? "net.tell.open_host" : "net.tell.open", net.server);
    if (!known) return text(net.owns_room() ? "net.tell.server" : "net.tell.host");
    const bool typed = net.server != net.online_host;
    return say(net.owns_room() && typed ? "net.tell.name" : "net.tell.room_on", net.server);
}

void show_members(PageWriter& page) {
    const auto& room = *page.choices.net.room;
    page.head("net.head.players");
    page.say(Kind::note, fmt::format("{} · {}", say("net.places", room.members.size(), room.seats),
                                     words(room.is_private ? "net.places.private" : "net.places.open")));
    // Partners are shown side by side, in the order of the seats. A last one without a partner gets a bot.
    const bool pairs = qv_netplay::RoomOptions::read(room.options, qv_match::Pilot::Normal).teams == 2;
    for (const auto& member : room.members) {
        std::string note(member.seat == room.own ? words("net.head.you") : "");
        if (member.seat == room.owner) note += fmt::format("{}{}", note.empty() ? "" : " · ", words("net.head.host"));
        const bool joins = pairs && page.lines.back().kind == Kind::member && !page.lines.back().joined;
        page.lines.push_back({.kind = Kind::member,
                              .text = member.name.empty() ? say("battle.fighter", member.seat + 1) : member.name,
                              .note = std::move(note),
                              .joined = joins,
                              .colour = member.race == 0 || member.race > qv_sim::config::race_count
                                            ? qv_show::parts::dim
                                            : qv_show::race_colour(static_cast<Race>(member.race - 1))});
    }
    if (pairs && room.members.size() % 2 != 0)
        page.lines.push_back(
            {.kind = Kind::member, .text = text("net.head.bot"), .joined = true, .colour = qv_show::parts::faint});
}

void show_battle(PageWriter& page) {
    const Choices& choices = page.choices;
    const NetGame& net = choices.net;
    const bool own = net.owns_room();
    const auto& hero = choices.hero;
    page.choice(NetRow::race, "net.item.race", hero ? hero_of(*hero).name.now() : text("menu.race.random"), true);
    if (hero) page.say(Kind::note, hero_of(*hero).strengths.now());
    page.head(own ? "net.head.battle" : "net.head.battle_by_host");
    const auto battle = qv_netplay::RoomOptions::read(net.room->options, qv_match::Pilot::Normal);
    const auto mode = own ? choices.modes[choices.mode] : static_cast<GameMode>(battle.mode.value_or(0));
    const bool open = !own && !battle.mode, known = std::ranges::count(choices.modes, mode) > 0;
    page.choice(NetRow::mode, "net.item.mode",
                open    ? text("net.server_mode")
                : known ? translate(choices.rules->config->modes.name(mode))
                        : say("net.mode.type", static_cast<int>(mode) + 1),
                own,
                open    ? text("net.note.server_mode")
                : known ? ""
                        : text("net.unknown_mode"));
    const bool duo = own ? choices.duo : battle.teams == 2;
    if (known && qv_sim::config::traits_of(mode).largest_team > 1)
        page.choice(NetRow::teams, "net.item.teams", text(duo ? "menu.teams.duo" : "menu.teams.solo"), own);
    if (known && !open) page.say(Kind::note, mode_line(choices, mode, duo));
    const int cube = own ? choices.cube + 2 : battle.cube.value_or(2);
    page.choice(NetRow::cube, "net.item.cube", fmt::format("{0}×{0}×{0}", cube), own,
                own ? cube_line(choices, mode, cube) : "");
    if (own) page.note("menu.cube.note_all");
    constexpr std::string_view levels[] = {"menu.bots.easy", "menu.bots.normal", "menu.bots.hard"};
    const std::size_t bots = own                                     ? choices.bots
                             : battle.pilot == qv_match::Pilot::Easy ? 0
                             : battle.pilot == qv_match::Pilot::Hard ? 2
                                                                     : 1;
    page.choice(NetRow::bots, "net.item.bots", text(levels[bots]), own);
    const std::string seed = own ? choices.seed : battle.seed ? fmt::to_string(*battle.seed) : "";
    page.field(NetRow::seed, "net.item.seed", seed, text("menu.seed.random"),
               text(own ? "menu.seed.note" : "net.note.set_by_host"));
    auto& start = page.add(Kind::button, NetRow::start, text("net.item.start"),
                           own ? say("net.note.bots", words(levels[bots])) : text("net.note.waiting"));
    start.on = own;
    if (!own && start.state == qv_show::parts::State::idle) start.state = qv_show::parts::State::disabled;
    if (!choices.fingers) page.add(Kind::button, NetRow::leave, text("net.item.leave")).joined = true;
}

}  // namespace

qv_show::NetworkView view(const NetworkPage& page, const Choices& choices) {
    const NetGame& net = choices.net;
    const NetworkPage focus = valid_focus(page, choices);
    PageWriter left{focus, choices}, right{focus, choices};
    std::string_view subtitle = "net.sub.connecting";
    switch (net.screen) {
        case Screen::lobby:
            subtitle = "net.sub.lobby";
            show_lobby(left, right);
            break;
        case Screen::rooms:
            subtitle = "net.sub.rooms";
            show_rooms(left, right);
            break;
        case Screen::room:
            subtitle = "net.sub.room";
            left.head("net.head.room_code");
            left.say(Kind::code, room_text(net.room->room));
            if (net.connected)
                left.say(Kind::note, tell_line(net));
            else
                left.say(Kind::alarm, text("net.not_connected"));
            show_members(left);
            show_battle(right);
            break;
        case Screen::error:
            subtitle = "net.sub.error";
            for (const std::string& line : net.error) left.say(&line == &net.error[0] ? Kind::alarm : Kind::note, line);
            if (offers_games_nearby(choices)) left.add(Kind::button, NetRow::nearby, text("net.head.local"));
            break;
        case Screen::connecting:
            left.say(Kind::alarm, status_text(net));
            left.note(net.aim == Aim::rejoin ? "net.rejoin.note" : "net.connecting.note");
            break;
        default:
            subtitle = "net.sub.starting";
            left.say(Kind::alarm, text("net.starting"));
            if (net.seat) left.say(Kind::note, say("net.seat", *net.seat + 1));
            if (!net.connected) left.note("net.not_connected");
    }
    const bool in_room = net.screen == Screen::room;
    if (!net.message.empty()) (in_room || right.lines.empty() ? left : right).say(Kind::alarm, net.message);
    std::string back = in_room                            ? text("net.item.leave")
                       : net.screen == Screen::connecting ? text("net.item.cancel")
                                                          : fmt::format("‹ {}", words("net.item.back"));
    if (!choices.fingers && in_room) back.clear();
    return {.title = text("net.title"),
            .subtitle = text(subtitle),
            .hint = text(in_room ? "net.hint.room" : "net.hint"),
            .lines = std::move(left.lines),
            .beside = std::move(right.lines),
            .back = std::move(back),
            .back_row = in_room ? NetRow::leave : NetRow::back,
            .back_state = qv_show::parts::state(focus.row == NetRow::back)};
}

}  // namespace qv_game
