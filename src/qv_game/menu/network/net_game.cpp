#include "qv_game/menu/network/net_game.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/table.hpp"
#include "qv_game/menu/choices.hpp"
#include "qv_game/net/discovery.hpp"
#include "qv_game/net/server_name.hpp"
#include "qv_game/words.hpp"
#include "qv_match/looks.hpp"
#include "qv_match/names.hpp"
#include "qv_netplay/room_options.hpp"
#include "qv_sim/config/traits.hpp"

namespace qv_game {

using Aim = NetGame::Aim;
using Screen = NetGame::Screen;

namespace {

qv_net::Persona persona(const Choices& choices) {
    return {.name = qv_match::clean_name(choices.settings.name),
            .look = qv_match::looks().to_bytes(choices.settings.looks)};
}

NetAction create_room(const Choices& choices) {
    return SendRoomOp{qv_net::CreateRoom{choices.net.asked_seats, choices.net.closed, persona(choices)}};
}

// Shows an error: its title, then details and what to do about it. `field` is the one to correct.
void fail(NetGame& net, std::vector<std::string> card, std::optional<qv_show::NetRow> field = {}) {
    net.screen = Screen::error;
    net.failed = field;
    net.error = std::move(card);
    net.room.reset();
    net.message.clear();
}

std::string identity(std::string_view whose, std::uint16_t protocol, const qv_net::Identity& it) {
    const auto print = [](std::uint64_t number) { return fmt::format("{:016x}", number); };  // as servers log it
    return say("net.ident", words(whose), protocol, print(it.build), print(it.settings));
}

std::vector<std::string> error_lines(const ServerRejects& it) {
    if (it.reject.reason == qv_net::RejectReason::full) return {say("net.err.full"), say("net.err.full.line")};
    const std::string key = it.reject.reason == qv_net::RejectReason::settings ? "net.err.settings" : "net.err.version";
    return {say(key), identity("net.yours", qv_net::protocol_number, it.ours),
            identity("net.theirs", it.reject.protocol, it.reject.identity), say(key + ".hint")};
}

std::string_view words_of(qv_net::RoomFault fault) {
    constexpr qv_base::Table<qv_net::RoomFault, std::string_view> keys{{"not_found", "full", "in_match", "not_owner",
                                                                        "too_many", "not_in_room", "already",
                                                                        "bad_value", "bad_settings"}};
    return words(fmt::format("net.room_err.{}", keys[fault]));
}

std::vector<std::string> error_lines(qv_net::RoomFault fault, qv_net::RoomCode room) {
    using enum qv_net::RoomFault;
    switch (fault) {
        case not_found:
            return {say("net.err.room_not_found"), say("net.err.room_not_found.line", room_text(room)),
                    say("net.err.room_not_found.check")};
        case full: return {say("net.err.room_full"), say("net.err.room_full.line")};
        case in_match: return {say("net.err.in_match"), say("net.err.in_match.line")};
        case too_many_rooms: return {say("net.err.rooms"), say("net.err.rooms.line"), say("net.err.rooms.hint")};
        default: return {say("net.err.room"), std::string(words_of(fault))};
    }
}

std::vector<std::string> error_lines(qv_net::ByeReason reason) {
    using enum qv_net::ByeReason;
    if (reason == shutdown) return {say("net.err.closed"), say("net.err.closed.line")};
    if (reason == replaced) return {say("net.err.seat_taken"), say("net.err.seat_taken.line")};
    return {say("net.err.lost"), say("net.err.lost.line"), say("net.err.lost.check")};
}

// The name of the player in that seat, as a battle would show it.
std::string name_at(const std::optional<qv_net::RoomState>& room, qv_net::SeatNumber seat) {
    if (room)
        for (const auto& member : room->members)
            if (member.seat == seat && !member.name.empty()) return member.name;
    return say("battle.fighter", seat + 1);
}

std::string span(std::uint64_t seconds) {
    if (seconds == 1) return say("net.span.second");
    if (seconds >= 120 && seconds % 60 == 0) return say("net.span.minutes", seconds / 60);
    return say("net.span.seconds", seconds);
}

std::string clock(std::uint64_t ticks) { return fmt::format("{}:{:02}", ticks / 3600, ticks / 60 % 60); }

// Updates a list. What stays in it keeps its place, so that nobody clicks on the wrong entry.
template <class Entry, class Key>
void renew(std::vector<Entry>& shown, std::vector<Entry> now, Key key) {
    std::ranges::stable_sort(now, {}, [&](const Entry& entry) {
        return std::ranges::find(shown, std::invoke(key, entry), key) - shown.begin();
    });
    shown = std::move(now);
}

struct Listener {
    Choices& choices;
    NetGame& net = choices.net;
    NetActions next{};

    void operator()(const FoundServers& it) { renew(net.found, it.servers, &FoundServer::address); }
    void operator()(const Hosted& it) {
        net.hosted = it.port;
        net.nearby = it.nearby ? to_text(*it.nearby) : "";
    }
    void operator()(const HostFailed& it) {
        fail(net, {say("net.err.host_failed"), say("net.err.host_failed.line", it.why)});
    }
    void operator()(const NameFound& it) {
        if (it.number == net.lookups && std::exchange(net.looks_up, false))
            next.push_back(ConnectTo{it.address, net.server});
    }
    void operator()(const NameNotFound& it) {
        if (it.number != net.lookups || !std::exchange(net.looks_up, false)) return;
        fail(net, {say("net.err.not_found"), say("net.err.lookup", net.server, it.why), say("net.err.not_found.check")},
             typed_address());
    }
    void operator()(const ServerAccepts&) {
        net.connected = true;
        net.failed.reset();
        if (net.aim == Aim::rooms) {
            next.push_back(WatchRooms{true});
        } else if (net.aim != Aim::rejoin) {
            next.push_back(ask_for_room(choices));
        }
    }
    void operator()(const ServerRejects& it) { fail(net, error_lines(it)); }
    void operator()(const NobodyAnswers&) {
        const bool here = net.aim == Aim::host;  // an address that nobody has typed
        fail(net,
             {say("net.err.no_answer"), here ? say("net.err.no_answer.none") : say("net.err.no_answer.at", net.server),
              say("net.err.no_answer.check"), say("net.err.firewall", first_port, first_port + host_ports - 1)},
             typed_address());
    }
    void operator()(const qv_net::RoomState& it) {
        const bool entered = !net.room;
        const bool owned = net.owns_room();
        if (!entered && !owned && it.owner == it.own) adopt(it);
        const std::string now = name_at(it, it.owner);
        if (!entered && net.room->owner != it.owner)
            net.message = owned                ? say("net.host_left.away", now)
                          : it.owner == it.own ? say("net.host_left.you", net.owner)
                                               : say("net.host_left.other", net.owner, now);
        net.room = it;
        if (entered || std::ranges::count(it.members, it.owner, &qv_net::RoomMember::seat) > 0) net.owner = now;
        if (net.starts_at && net.owns_room() && it.members.size() >= *net.starts_at) {
            net.starts_at.reset();
            next.push_back(SendRoomOp{qv_net::StartMatch{}});
        }
        if (!entered) return;
        if (net.screen == Screen::connecting || net.screen == Screen::rooms) net.screen = Screen::room;
        next.insert(next.begin(), {WatchRooms{false}, choose_race(choices)});
        if (net.owns_room()) next.insert(next.begin(), battle_options(choices));
    }
    void operator()(const qv_net::RoomError& it) {
        const bool too_large = it.fault == qv_net::RoomFault::bad_value && net.asked_seats > 1;
        if (net.screen == Screen::connecting && net.aim == Aim::create && too_large) {
            net.asked_seats /= 2;
            next.push_back(create_room(choices));
        } else if (net.screen == Screen::connecting && net.aim == Aim::join && net.rooms) {
            // The list was out of date.
            using enum qv_net::RoomFault;
            net.screen = Screen::rooms;
            net.failed = typed_code();
            net.message = it.fault == not_found  ? say("net.room_gone", room_text(net.wanted))
                          : it.fault == full     ? say("net.room_full_now")
                          : it.fault == in_match ? say("net.room_started")
                                                 : std::string(words_of(it.fault));
            next.push_back(WatchRooms{true});
        } else if (net.screen != Screen::connecting) {
            net.message = words_of(it.fault);
        } else {
            fail(net, error_lines(it.fault, net.wanted), typed_code());
        }
    }
    void operator()(const qv_net::RoomList& it) {
        if (!net.rooms) net.rooms.emplace();
        net.rooms->more = it.more;
        renew(net.rooms->rooms, it.rooms, &qv_net::ListedRoom::room);
        if (it.rooms.empty() || !std::exchange(net.picks_room, false)) return;
        net.aim = Aim::join;
        net.wanted = it.rooms[0].room;
        next.push_back(ask_for_room(choices));
    }
    void operator()(const BattleStarts& it) {
        net.screen = Screen::starting;
        net.seat = it.seat;
        net.message.clear();
        net.return_result = {};
    }
    void operator()(const BattleOver&) {
        if (net.screen == Screen::starting || net.screen == Screen::battle) net.screen = Screen::room;
    }
    void operator()(const BattleMissed& it) {
        net.return_result = NetGame::ReturnResult::missed;
        net.screen = net.room ? Screen::room : Screen::lobby;
        const std::string time = clock(it.ticks);
        const std::string winner = it.name.empty() && it.winner ? name_at(net.room, *it.winner) : it.name;
        net.message = !it.finished ? say("rejoin.missed.stopped", time)
                      : it.won     ? say("rejoin.missed.you_won", time)
                      : it.winner  ? say("rejoin.missed.seat_won", time, winner)
                                   : say("rejoin.missed.no_winner", time);
    }
    void operator()(const BadBattle& it) {
        fail(net, {say("net.err.bad_match"), say("net.err.bad_match.line", it.why), say("net.err.version.hint")});
    }
    void operator()(const SessionEnded& it) { fail(net, error_lines(it.reason)); }
    void operator()(const SeatLost&) {
        net.return_result = NetGame::ReturnResult::refused;
        fail(net, {say("net.err.seat_gone"), say("net.err.seat_gone.line"),
                   say(uses_own_network(choices) ? "net.err.seat_gone.nearby" : "net.err.seat_gone.hint")});
    }
    void operator()(const ReturnFailed& it) {
        net.return_result = NetGame::ReturnResult::failed;
        if (it.seconds == 0) {
            net.screen = Screen::lobby;
            net.message = words("net.offer.none");
            return;
        }
        fail(net, {say("net.err.lost"), say("net.err.lost.line"), say("net.err.rejoin_failed.line", span(it.seconds)),
                   say("net.err.lost.check")});
    }

  private:
    using Field = std::optional<qv_show::NetRow>;

    // The field that the player has typed in and may have to correct.
    Field typed_address() const { return net.server == net.address ? Field(qv_show::NetRow::address) : Field(); }
    Field typed_code() const {
        const bool typed = net.aim == Aim::join && net.code == fmt::format("{:06}", net.wanted);
        return typed ? Field(qv_show::NetRow::code) : Field();
    }

    // Keeps the battle as the previous host had set it.
    void adopt(const qv_net::RoomState& room) {
        const auto battle = qv_netplay::RoomOptions::read(room.options, qv_match::Pilot::Normal);
        const auto mode = std::ranges::find(choices.modes, static_cast<GameMode>(battle.mode.value_or(0)));
        if (mode != choices.modes.end()) choices.mode = static_cast<std::uint8_t>(mode - choices.modes.begin());
        if (const auto edge = battle.cube.value_or(2); edge >= 2 && edge <= 4)
            choices.cube = static_cast<std::uint8_t>(edge - 2);
        choices.duo = battle.teams == 2;
        choices.bots = battle.pilot == qv_match::Pilot::Easy ? 0 : battle.pilot == qv_match::Pilot::Hard ? 2 : 1;
        choices.seed = battle.seed ? fmt::to_string(*battle.seed) : "";
        choices.seed_is_random = false;
    }
};

}  // namespace

NetActions handle_notice(Choices& choices, const NetNotice& notice) {
    // Ignore what still arrives from a server that the player has left, or that has failed him.
    const Screen screen = choices.net.screen;
    const bool gone = screen == Screen::lobby || screen == Screen::error;
    if (gone && !std::holds_alternative<FoundServers>(notice)) return {};
    Listener listener{choices};
    std::visit(listener, notice);
    return std::move(listener.next);
}

NetActions connect(Choices& choices, Aim aim, std::string server) {
    NetGame& net = choices.net;
    const auto where = read_server(server);
    if (!where) {
        net.message = words("net.address.refuse");
        return {};
    }
    net.aim = aim;
    net.server = std::move(server);
    net.connected = false;
    net.screen = aim == Aim::rooms ? Screen::rooms : Screen::connecting;
    net.rooms.reset();
    net.message.clear();
    if (const auto* address = std::get_if<qv_net::Address>(&*where)) return {ConnectTo{*address, ""}};
    const auto& host = std::get<HostName>(*where);
    net.looks_up = true;
    return {LookUpName{host.name, host.port, ++net.lookups}};
}

NetActions leave(NetGame& net) {
    net.screen = Screen::lobby;
    net.room.reset();
    net.rooms.reset();
    net.hosted.reset();
    net.seat.reset();
    net.looks_up = net.connected = false;
    net.return_result = {};
    net.message.clear();
    return {LeaveNetwork{}};
}

NetAction ask_for_room(Choices& choices) {
    NetGame& net = choices.net;
    if (net.aim == Aim::join) return SendRoomOp{qv_net::JoinRoom{net.wanted, persona(choices)}};
    net.asked_seats = net.seats;
    return create_room(choices);
}

NetAction battle_options(const Choices& choices) {
    constexpr qv_match::Pilot pilots[] = {qv_match::Pilot::Easy, qv_match::Pilot::Normal, qv_match::Pilot::Hard};
    const GameMode mode = choices.modes[choices.mode];
    const bool duo = choices.duo && qv_sim::config::traits_of(mode).largest_team > 1;
    const qv_netplay::RoomOptions options{.seed = choices.typed_seed(),
                                          .cube = static_cast<std::uint8_t>(choices.cube + 2),
                                          .mode = static_cast<std::uint8_t>(mode),
                                          .teams = static_cast<std::uint8_t>(duo ? 2 : 1),
                                          .pilot = pilots[choices.bots]};
    return SendRoomOp{qv_net::SetOptions{options.to_bytes()}};
}

NetAction choose_race(const Choices& choices) {
    const auto& hero = choices.hero;
    return SendRoomOp{qv_net::ChooseRace{static_cast<std::uint8_t>(hero ? static_cast<int>(*hero) + 1 : 0)}};
}

bool uses_own_network(const Choices& choices) {
    return choices.net.own_network_override.value_or(choices.settings.own_network) || choices.net.online_host.empty();
}

std::string offer_line(const Ticket& ticket) {
    return say("net.offer.line", room_text(ticket.seat.room), to_text(ticket.seat.server), ticket.seat.seat + 1);
}

std::string room_text(qv_net::RoomCode room) { return fmt::format("{:03} {:03}", room / 1000, room % 1000); }

}  // namespace qv_game
