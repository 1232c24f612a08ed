#include "qv_game/net/session.hpp"

#include <algorithm>
#include <array>

#include "qv_base/log.hpp"
#include "qv_game/net/net_play.hpp"
#include "qv_netplay/identity.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {
namespace {

using qv_net::second;
using qv_net::Time;

constexpr qv_base::Log log{"qv_game::net"};
constexpr Time room_list_interval = 2 * second;
constexpr Time out_of_reach_after = 3 * second;  // without a datagram; servers send one every second
constexpr Time port_patience = 10 * second;

qv_net::Address any_port(const qv_net::Address& server) { return {.v6 = server.v6}; }

}  // namespace

Session::Session(SessionOptions options)
    : options_(std::move(options)), tickets_(*options_.machine, options_.ticket), discovery_(*options_.machine) {}

void Session::tell(NetNotice notice) { notices.push_back(std::move(notice)); }

bool Session::has_link() const {
    return play_ && !play_->lost_at && qv_net::since(play_->heard_at, play_->now) < out_of_reach_after;
}

qv_net::Identity Session::identity() const {
    auto identity = qv_netplay::identity_of(*options_.rules);
    identity.build = options_.build.value_or(identity.build);
    return identity;
}

std::optional<qv_net::Identity> Session::known_identity() const {
    return qv_netplay::is_ready(identity_job_) ? std::optional(identity()) : std::nullopt;
}

// --- What the menu asks ---

void Session::carry_out(const NetAction& action) {
    std::visit([this](const auto& it) { act(it); }, action);
}

void Session::act(const HostGame& it) {
    if (!hosted_) {
        auto started = HostedGame::begin(options_.machine, *options_.rules, it.port);
        if (!started) return tell(HostFailed{started.error()});
        hosted_ = std::move(*started);
    }
    tell(Hosted{hosted_->port(), options_.machine->lan_address(hosted_->port())});
    connect(own_server(), std::nullopt);
}

void Session::act(const ConnectTo& it) {
    log.info("net: connecting to {}", to_text(it.server));
    connect(it.server, std::nullopt);
}

void Session::act(const LookUpName& it) {
    log.info("net: looking up {} (port {})", it.name, it.port);
    lookup_ = {it.number, options_.machine->look_up(it.name, it.port)};
}

void Session::act(const SendRoomOp& it) {
    if (!play_) return;
    if (std::holds_alternative<qv_net::LeaveRoom>(it.op) && holds_seat_) tickets_.erase();
    play_->player.link.ask(it.op, now());
}

void Session::act(const WatchRooms& it) {
    watches_rooms_ = it.on;
    asked_for_rooms_at_ = 0;
    ask_for_rooms();
}

void Session::act(const SearchNearby& it) {
    discovery_.search(it.on);
    if (it.on && !identity_job_.valid())
        identity_job_ = options_.machine->make([rules = options_.rules] { qv_netplay::identity_of(*rules); });
}

void Session::act(const ReturnToBattle&) {
    // It expired while the menu still showed it, or there never was one.
    if (!tickets_.ticket()) return tell(ReturnFailed{});
    const auto& seat = tickets_.ticket()->seat;
    log.info("net: returning to the battle in room {} on {}, seat {}", seat.room, to_text(seat.server), seat.seat);
    connect(seat.server, tickets_.ticket());
}

// A player who quits the program in a room leaves that room. In a battle his seat is kept.
Session::~Session() {
    if (!play_) return;
    const auto* match = play_->player.match();
    const bool battle_is_on = play_->player.link.match() && !(match && match->sim.results);
    if (!battle_is_on) act(LeaveNetwork{});
}

void Session::act(const LeaveNetwork&) {
    if (play_) {
        play_->player.link.close();
        send();
        if (holds_seat_) tickets_.erase();
    }
    play_.reset();
    socket_.reset();
    new_match_.reset();
    building_ = returns_ = watches_rooms_ = missed_ = holds_seat_ = false;
}

void Session::connect(const qv_net::Address& server, const std::optional<Ticket>& back) {
    auto socket = options_.machine->bind(any_port(server));
    if (!socket) {
        log.warning("net: no socket: {}", socket.error().message());
        return tell(NobodyAnswers{});
    }
    socket_ = std::move(*socket);
    port_tried_at_ = now();
    const qv_net::ClientSettings settings{.server = server,
                                          .identity = identity(),
                                          .seed = options_.machine->random(),
                                          .rejoin_window = options_.rejoin_window};
    play_ = std::make_shared<NetPlay>(NetPlay{.player = {settings, *options_.rules, now(), options_.machine.get()}});
    play_->player.freeze_tick = options_.freeze_tick;
    if (options_.autopilot) play_->autopilot.emplace(options_.autopilot);
    building_ = missed_ = holds_seat_ = false;
    returns_ = back.has_value();
    if (back) play_->player.link.return_to(back->seat, now());
    send();
}

void Session::ask_for_rooms() {
    const Time time = now();
    const bool due = asked_for_rooms_at_ == 0 || time - asked_for_rooms_at_ >= room_list_interval;
    if (!watches_rooms_ || !play_ || !due || play_->player.link.phase() != qv_net::Client::Phase::connected) return;
    asked_for_rooms_at_ = time;
    play_->player.link.list_rooms();
}

// --- A frame ---

int Session::frame(const qv_sim::sim::Command& command, const std::function<void()>& on_tick) {
    if (auto found = discovery_.step(now())) tell(std::move(*found));
    if (qv_netplay::is_ready(lookup_.answer)) {
        auto found = lookup_.answer.get();
        if (found)
            tell(NameFound{lookup_.number, *found});
        else
            tell(NameNotFound{lookup_.number, std::move(found.error())});
    }
    if (serves_friends() && !hosted_->in_use()) {
        const qv_net::Address closed = own_server();
        hosted_.reset();
        discovery_.forget(closed);
    }
    if (!play_) {
        tickets_.forget_old();
        return 0;
    }

    const auto play = play_;  // its events may end the session
    play->now = now();
    receive();
    const bool flies_alone = play->autopilot && play->player.replica();
    const int taken = play->player.frame(
        play->now,
        flies_alone
            ? play->autopilot->command(play->player.match()->sim, *options_.rules, play->player.replica()->own())
            : command,
        on_tick);
    for (const auto& event : std::exchange(play->player.events, {})) {
        if (play_ != play) break;
        hear(event);
    }
    if (play_ == play) watch_build();
    if (play_ != play) return taken;
    ask_for_rooms();
    cut_line();
    tickets_.renew();
    change_port();
    send();
    return taken;
}

void Session::receive() {
    std::array<std::uint8_t, qv_net::most_datagram_bytes + 1> buffer;
    for (int i = 0; i < 1000; ++i) {
        const auto received = socket_->receive(buffer);
        if (!received || !*received) return;
        if (play_->now < cut_until_) continue;
        play_->heard_at = play_->now;
        play_->player.receive(play_->now, (*received)->from, std::span(buffer).first((*received)->size),
                              (*received)->read_delay);
    }
}

// When one end has changed its address, a router may still send what comes from a known port to the old one. So players
// who return but get no answer try another port now and then.
void Session::change_port() {
    const auto& link = play_->player.link;
    if (!link.returning() || link.phase() != qv_net::Client::Phase::handshake) port_tried_at_ = play_->now;
    if (play_->now - port_tried_at_ < port_patience) return;
    port_tried_at_ = play_->now;
    if (auto socket = options_.machine->bind(any_port(link.server()))) socket_ = std::move(*socket);
}

void Session::send() {
    for (const auto& mail : std::exchange(play_->player.link.outgoing, {}))
        if (now() >= cut_until_) socket_->send(mail);
}

void Session::cut_line() {
    const auto* match = play_->player.match();
    if (!options_.cut || cut_done_ || !match || match->sim.tick < options_.cut->at) return;
    cut_done_ = true;
    cut_until_ = play_->now + options_.cut->length;
    log.info("net: the link is cut at tick {} for {} s (--net-cut)", match->sim.tick,
             static_cast<double>(options_.cut->length) / static_cast<double>(second));
}

// --- What the server says ---

// Messages that are passed on to the menu as they are, and what ends the session.
void Session::hear(const qv_net::ClientEvent& event) {
    if (std::holds_alternative<qv_net::LinkUp>(event)) {
        if (!play_->lost_at) tell(ServerAccepts{});
        return;
    }
    if (const auto* it = std::get_if<qv_net::RoomState>(&event)) return tell(*it);
    if (const auto* it = std::get_if<qv_net::RoomError>(&event)) return tell(*it);
    if (const auto* it = std::get_if<qv_net::RoomList>(&event)) return tell(*it);
    if (const auto* it = std::get_if<qv_net::Reject>(&event)) return end(ServerRejects{*it, identity()});
    if (std::holds_alternative<qv_net::NoAnswer>(event)) return end(NobodyAnswers{});
    if (std::holds_alternative<qv_net::RejoinFailed>(event)) {
        tickets_.erase();
        return end(SeatLost{});
    }
    if (const auto* it = std::get_if<qv_net::LinkClosed>(&event)) {
        // That seat is no longer kept.
        if (it->reason == qv_net::ByeReason::replaced || it->reason == qv_net::ByeReason::shutdown) tickets_.erase();
        const bool gave_up = play_->lost_at || returns_;
        if (gave_up && it->reason == qv_net::ByeReason::timeout)
            return end(ReturnFailed{options_.rejoin_window / second});
        return end(SessionEnded{it->reason});
    }
    hear_rest(event);
}

// … and how the battle goes.
void Session::hear_rest(const qv_net::ClientEvent& event) {
    if (const auto* it = std::get_if<qv_net::MatchStart>(&event)) {
        building_ = true;
        missed_ = returns_ = false;
        cut_done_ = false;
        keep_ticket(*it);
    }
    if (std::holds_alternative<qv_net::Reconnecting>(event) && !play_->lost_at) play_->lost_at = play_->now;
    if (std::holds_alternative<qv_net::Resumed>(event)) {
        play_->lost_at.reset();
        returns_ = false;
    }
    if (std::holds_alternative<qv_net::MatchOver>(event)) {
        const auto* match = play_->player.match();
        play_->lost_at.reset();
        building_ = false;  // it may have ended before it was built
        missed_ = !match || !match->sim.results;
        if (!missed_) tell(BattleOver{});
    }
    if (const auto* it = std::get_if<qv_net::Outcome>(&event)) {
        // A player who comes back by his ticket may find the battle over.
        const bool own = returns_ && tickets_.ticket() && tickets_.ticket()->seat.match == it->match;
        if (!missed_ && !own) return;
        missed_ = returns_ = false;
        const auto& room = play_->player.link.room();
        const auto* match = play_->player.match();
        const bool known = match && it->winner && *it->winner < match->seat_names.size();
        tell(BattleMissed{it->finished, it->winner, known ? match->seat_names[*it->winner] : "",
                          it->winner && room && *it->winner == room->own, it->tick});
    }
}

void Session::watch_build() {
    if (!building_) return;
    if (const auto& why = play_->player.refused; !why.empty()) return end(BadBattle{why});
    if (!play_->player.match()) return;
    building_ = false;
    play_->tape = {};
    new_match_ = NetMatch{play_};
    tell(BattleStarts{play_->player.link.match()->start().seat});
}

void Session::end(NetNotice why) {
    const bool no_way_back = std::holds_alternative<BadBattle>(why);
    if (play_) {
        play_->player.link.close();
        send();
    }
    if (no_way_back) tickets_.erase();
    play_.reset();
    socket_.reset();
    new_match_.reset();
    building_ = returns_ = false;
    tell(std::move(why));
}

// A game hosted here ends with this program, so there would be nothing to return to.
void Session::keep_ticket(const qv_net::MatchStart& start) {
    if (hosted_ && play_->player.link.server() == own_server()) return;
    holds_seat_ = true;
    tickets_.keep({.seat = {play_->player.link.server(), start.room, start.seat, start.match, start.secret},
                   .start = start.start_time});
}

}  // namespace qv_game
