#include <algorithm>

#include "qv_net/server.hpp"

namespace qv_net {

void Server::dispatch(const Address& from, Message& message) {
    auto& peer = peers_.at(from);
    const auto room = peer.room;
    std::visit([&](auto& record) { handle(from, peer, record); }, message);
    // Inputs are frequent, and never bring a deadline forward.
    if (std::holds_alternative<Input>(message)) return;
    reschedule(from);
    if (std::holds_alternative<RoomRequest>(message) || std::holds_alternative<Bye>(message)) reschedule(room);
}

void Server::handle(const Address& from, Peer& peer, RoomRequest& request) {
    if (!peer.requests.pass(settings_.requests, now_)) return void(++counters.requests_refused);
    const auto number = request.request;
    if (!peer.recent_requests.empty() && peer.recent_requests.back() == number) {  // the answer got lost
        for (const auto& message : peer.answer) send(from, message);
        return;
    }
    if (std::ranges::find(peer.recent_requests, number) != peer.recent_requests.end())
        return void(++counters.requests_refused);
    const bool enters = std::holds_alternative<CreateRoom>(request.op) || std::holds_alternative<JoinRoom>(request.op);
    if (enters && !may_enter(from)) return void(++counters.requests_refused);  // its client will ask again

    auto answer = std::visit([&](auto& op) { return run(from, peer, op); }, request.op);
    peer.answer.clear();
    if (answer) {
        peer.answer = room_messages(from);
        std::get<RoomState>(peer.answer.front()).request = number;
        std::ranges::move(*answer, std::back_inserter(peer.answer));
    } else {
        peer.answer.push_back(RoomError{number, answer.error()});
    }
    constexpr std::size_t remembered = 64;
    peer.recent_requests.push_back(number);
    if (peer.recent_requests.size() > remembered) peer.recent_requests.pop_front();
    for (const auto& message : peer.answer) send(from, message);
    reschedule(peer.room);
}

void Server::handle(const Address& from, Peer& peer, const ListRooms& request) {
    if (!peer.requests.pass(settings_.requests, now_)) return void(++counters.requests_refused);
    auto list = room_list();
    list.request = request.request;
    send(from, list);
}

// --- Commands ---

void Server::start_inputs(Peer& peer, Tick first_tick) {
    peer.playing = false;
    peer.report = {};
    peer.parcel.reset();
    peer.commands.clear();
    if (first_tick > 0) peer.commands.put(first_tick - 1, {});
    peer.next_tick = peer.first_tick = first_tick;
}

void Server::handle(const Address&, Peer& peer, const Input& input) {
    const auto [room, place, same_peer] = find_seat(peer.room, peer.seat);
    if (!place || !room->match || room->match->number != input.match) return;
    if (!place->news.acknowledge(input.next_event)) ++counters.bad;
    peer.playing = true;
    peer.report = input.report;
    store_commands(peer, *place, *room->match, input);
}

void Server::store_commands(Peer& peer, const Place& place, const RoomMatch& match, const Input& input) {
    constexpr Tick furthest = CommandRing::size / 2;  // past the first missing command
    const auto* before = input.base > 0 ? peer.commands.at(input.base - 1) : nullptr;
    if (input.base > peer.next_tick || (input.base > 0 && !before)) return;
    const Command reference = before ? *before : Command{};
    const Tick due = ticks_due(match.start_at, now_, settings_.max_tick);
    const Tick horizon = qv_base::add_ticks(std::max(place.next_asked, due), settings_.input_horizon);

    for (const auto& run : input.runs) {
        // Each run is encoded against the same command, since the run before it may have been cut short.
        qv_base::ByteReader reader(run.commands, qv_base::Varints::shortest);
        Command command = reference;
        Tick tick = run.first;
        for (std::uint32_t i = 0; i < run.count; ++i, ++tick) {
            if (tick > horizon || tick > peer.next_tick + furthest) break;
            read_command(reader, command);
            if (tick < peer.next_tick || peer.commands.at(tick)) continue;
            if (tick < place.next_asked) ++counters.late_commands;
            peer.commands.put(tick, command);
            while (peer.commands.at(peer.next_tick)) ++peer.next_tick;
        }
    }
}

std::optional<Command> Server::take_input(RoomCode code, SeatNumber seat, Tick tick) {
    const auto [room, place, peer] = find_seat(code, seat);
    if (!place || !room->match) return std::nullopt;
    place->next_asked = std::max(place->next_asked, qv_base::add_ticks(tick, 1));
    if (!peer) return std::nullopt;
    if (const auto* sent = peer->commands.at(tick)) {
        place->last_command = sanitized(*sent);
        place->taken = std::max(place->taken.value_or(0), tick);
        if (place->last_command != *sent) ++counters.commands_corrected;
        return place->last_command;
    }
    if (peer->playing && tick >= peer->first_tick) {
        ++place->missed;
        ++counters.missed_inputs;
    }
    return std::nullopt;
}

// --- The connection ---

void Server::handle(const Address& from, Peer& peer, const Ping& ping) {
    peer.round_trip_hint = std::min({ping.answer_timeout, settings_.rtt_cap, std::uint32_t{second}});
    send(from, Pong{ping.time, now_});
}

void Server::handle(const Address&, Peer& peer, const Pong& pong) {
    if (peer.ping != pong.echo) return void(++counters.bad);
    peer.ping.reset();
    const auto sample = static_cast<std::uint32_t>(std::min(since(pong.echo, now_), second));
    // Rises quickly and falls slowly.
    const auto known = peer.round_trip.value_or(sample);
    peer.round_trip = sample > known ? (known + sample) / 2 : (sample + 7 * known) / 8;
}

void Server::handle(const Address& from, Peer&, const Bye&) { close(from, Leaving::for_good, std::nullopt); }

}  // namespace qv_net
