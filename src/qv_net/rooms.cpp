#include <algorithm>

#include "qv_match/names.hpp"
#include "qv_net/server.hpp"

namespace qv_net {

std::size_t Room::players() const {
    return static_cast<std::size_t>(
        std::ranges::count_if(places, [](const auto& p) { return p.second.player.has_value(); }));
}

const Place* Room::owner_place() const {
    const auto place = places.find(owner);
    return place != places.end() && place->second.player ? &place->second : nullptr;
}

const Room* Server::room(RoomCode code) const {
    const auto found = rooms_.find(code);
    return found == rooms_.end() ? nullptr : &found->second;
}

Tick Server::current_tick(const RoomMatch& match) const { return ticks_due(match.start_at, now_, settings_.max_tick); }

// --- What players ask for ---

Server::Answer Server::run(const Address& from, Peer& peer, CreateRoom& op) {
    if (peer.room != 0) return std::unexpected(RoomFault::already_in_room);
    if (op.seats == 0 || op.seats > settings_.max_players) return std::unexpected(RoomFault::bad_value);
    const auto same_owner = std::ranges::count_if(
        rooms_, [machine = machine_of(from)](const auto& room) { return room.second.owner_machine == machine; });
    if (rooms_.size() >= settings_.max_rooms || static_cast<std::size_t>(same_owner) >= settings_.max_rooms_per_ip)
        return std::unexpected(RoomFault::too_many_rooms);

    RoomCode code = 0;
    do code = 100'000 + static_cast<RoomCode>(fresh_number(from.port) % 900'000);
    while (rooms_.contains(code));

    Room room{.owner_machine = machine_of(from), .seats = op.seats, .is_private = op.is_private};
    room.places.emplace(
        0, Place{.name = qv_match::clean_name(op.persona.name), .look = std::move(op.persona.look), .player = from});
    rooms_.emplace(code, std::move(room));
    peer.room = code;
    peer.seat = 0;
    ++room_changes_;
    return {};
}

Server::Answer Server::run(const Address& from, Peer& peer, JoinRoom& op) {
    if (peer.room != 0) return std::unexpected(RoomFault::already_in_room);
    const auto found = rooms_.find(op.room);
    if (found == rooms_.end()) return std::unexpected(RoomFault::not_found);
    auto& room = found->second;
    if (room.match) return std::unexpected(RoomFault::in_match);
    SeatNumber seat = 0;
    while (room.places.contains(seat)) ++seat;
    if (seat >= room.seats) return std::unexpected(RoomFault::full);

    std::vector<std::string> names;
    for (const auto& [other, place] : room.places) names.push_back(place.name);
    room.places.emplace(seat, Place{.name = qv_match::unique_name(qv_match::clean_name(op.persona.name), names),
                                    .look = std::move(op.persona.look),
                                    .player = from});
    peer.room = op.room;
    peer.seat = seat;
    settle(op.room);
    publish_change(op.room, room, &from);
    return {};
}

Server::Answer Server::run(const Address& from, Peer& peer, ChooseRace& op) {
    const auto [room, place, same_peer] = find_seat(peer.room, peer.seat);
    if (!place) return std::unexpected(RoomFault::not_in_room);
    if (room->match) return std::unexpected(RoomFault::in_match);
    if (place->race == op.race) return {};
    place->race = op.race;
    publish_change(peer.room, *room, &from);
    return {};
}

Server::Answer Server::run(const Address& from, Peer& peer, SetOptions& op) {
    const auto [room, place, same_peer] = find_seat(peer.room, peer.seat);
    if (!place) return std::unexpected(RoomFault::not_in_room);
    if (room->owner != peer.seat) return std::unexpected(RoomFault::not_owner);
    if (room->match) return std::unexpected(RoomFault::in_match);
    if (room->options == op.options) return {};
    room->options = std::move(op.options);
    room->bad_settings = false;
    publish_change(peer.room, *room, &from);
    return {};
}

Server::Answer Server::run(const Address&, Peer& peer, StartMatch&) {
    const auto [room, place, same_peer] = find_seat(peer.room, peer.seat);
    if (!place) return std::unexpected(RoomFault::not_in_room);
    if (room->owner != peer.seat) return std::unexpected(RoomFault::not_owner);
    if (room->match) return std::unexpected(RoomFault::in_match);
    if (room->bad_settings) return std::unexpected(RoomFault::bad_settings);
    events.push_back(StartRequested{peer.room});
    return {};
}

Server::Answer Server::run(const Address&, Peer& peer, LeaveRoom&) {
    if (!room(peer.room)) return std::unexpected(RoomFault::not_in_room);
    leave(peer, Leaving::for_good);
    return {};
}

Server::Answer Server::run(const Address& from, Peer& peer, ReturnToSeat& op) {
    if (peer.room != 0) return std::unexpected(RoomFault::already_in_room);
    const auto [room, place, other] = find_seat(op.room, op.seat);
    const bool proven = place && place->secret != 0 && (place->player || place->away_since) &&
                        op.proof == rejoin_proof(place->secret, peer.token, op.room, op.seat);
    if (!proven) {
        ++counters.returns_refused;
        return std::unexpected(RoomFault::not_found);
    }

    if (other) {  // the same player, whose old connection has not timed out yet
        const Address old = *place->player;
        other->room = 0;
        close(old, Leaving::silent, ByeReason::replaced);
    }
    const bool from_bot = place->bot;
    place->player = from;
    place->away_since.reset();
    place->bot = false;
    peer.room = op.room;
    peer.seat = op.seat;
    ++counters.seat_returns;

    const Tick tick = room->match ? current_tick(*room->match) : 0;
    events.push_back(
        SeatReturned{op.room, op.seat, from, tick, from_bot && tick < settings_.max_tick, room->match.has_value()});
    settle(op.room);
    publish_change(op.room, *room, &from);
    if (!room->match) return {};
    // The whole match is on its way to this player; older news would only repeat what it holds.
    place->news.waiting.clear();
    start_inputs(peer, tick);
    peer.start_sent_at = now_;
    return std::vector<Message>{match_start(op.room, *room, op.seat, peer)};
}

// --- Leaving ---

void Server::leave(Peer& peer, Leaving how) {
    const auto code = std::exchange(peer.room, 0);
    const auto [room, place, gone] = find_seat(code, peer.seat);
    if (!place) return;
    place->player.reset();
    if (how != Leaving::for_good && place->secret != 0) place->away_since = now_;
    if (!room->match) {
        if (!place->away_since) room->places.erase(peer.seat);
    } else if (how != Leaving::replaced) {
        hand_to_bot(code, peer.seat, *place);
    }
    if (settle(code)) publish_change(code, *room);
}

void Server::hand_to_bot(RoomCode code, SeatNumber seat, Place& place) {
    place.bot = true;
    place.news.waiting.clear();
    const Tick tick = current_tick(*rooms_.at(code).match);
    if (tick < settings_.max_tick) events.push_back(SeatGone{code, seat, tick});
}

bool Server::settle(RoomCode code) {
    auto& room = rooms_.at(code);
    const bool wanted =
        std::ranges::any_of(room.places, [](const auto& p) { return p.second.player || p.second.away_since; });
    if (!wanted) {
        rooms_.erase(code);
        deadlines_.remove(code);
        ++room_changes_;
        return false;
    }
    // During a match nobody needs an owner, so the old one remains as long as his seat is reserved.
    const auto owner = room.places.find(room.owner);
    const bool may_return = room.match && owner != room.places.end() && owner->second.away_since;
    if (room.owner_place() || may_return) return true;
    const auto heir = std::ranges::find_if(room.places, [](const auto& p) { return p.second.player.has_value(); });
    if (heir == room.places.end()) return true;
    room.owner = heir->first;
    room.owner_machine = machine_of(*heir->second.player);
    return true;
}

// --- What players hear of their room ---

void Server::publish_change(RoomCode code, Room& room, const Address* except) {
    ++room.revision;
    ++room_changes_;
    if (since(room.announced_at, now_) >= second / 10) return announce(code, room, except);
    room.unannounced = true;
    reschedule(code);
}

void Server::announce(RoomCode code, Room& room, const Address* except) {
    room.unannounced = false;
    room.announced_at = now_;
    for (const auto& [seat, place] : room.places)
        if (place.player && (!except || *place.player != *except))
            for (const auto& message : room_messages(*place.player)) send(*place.player, message);
    reschedule(code);
}

// The state of the room and, between matches, the outcome of the last one: clients wait for that.
std::vector<Message> Server::room_messages(const Address& address) const {
    const auto state = state_for(address);
    std::vector<Message> messages{state};
    const auto* in = room(state.room);
    if (in && !in->match && in->last_outcome) messages.push_back(*in->last_outcome);
    return messages;
}

RoomState Server::state_for(const Address& address) const {
    const auto peer = peers_.find(address);
    const auto* in = peer == peers_.end() ? nullptr : room(peer->second.room);
    if (!in) return {};
    RoomState state{.room = peer->second.room,
                    .sequence = in->revision,
                    .in_match = in->match.has_value(),
                    .is_private = in->is_private,
                    .owner = in->owner,
                    .own = peer->second.seat,
                    .seats = in->seats,
                    .members = {},
                    .options = in->options};
    for (const auto& [seat, place] : in->places)
        if (place.player) state.members.push_back({seat, place.race, place.name});
    return state;
}

RoomList Server::room_list() const {
    constexpr std::size_t most = 32;
    RoomList list;
    if (!settings_.list_rooms) return list;
    for (const auto& [code, room] : rooms_) {
        if (!room.open()) continue;
        list.more = list.rooms.size() == most;
        if (list.more) break;
        const auto* owner = room.owner_place();
        list.rooms.push_back({code, static_cast<std::uint8_t>(room.places.size()), room.seats, room.summary,
                              owner ? owner->name : std::string()});
    }
    return list;
}

void Server::set_room_summary(RoomCode code, std::uint8_t summary, bool playable) {
    const auto room = rooms_.find(code);
    if (room == rooms_.end()) return;
    room->second.summary = summary;
    room->second.bad_settings = !playable;
}

void Server::refuse_start(RoomCode code, RoomFault why) {
    const auto* in = room(code);
    if (in && in->owner_place()) send(*in->owner_place()->player, RoomError{0, why});
}

// --- The match of a room ---

std::optional<RoomFault> Server::start_match(RoomCode code, const MatchOffer& offer, Time now) {
    constexpr Time tick_duration = duration_of_ticks(1), time_to_prepare = second / 5;
    now_ = now;
    const auto found = rooms_.find(code);
    if (offer.spec.size() > 400) return RoomFault::bad_value;
    if (found == rooms_.end()) return RoomFault::not_found;
    auto& room = found->second;
    if (room.match) return RoomFault::in_match;

    std::erase_if(room.places, [](const auto& place) { return !place.second.player; });
    RoomMatch match{.spec = offer.spec, .spec_hash = offer.spec_hash, .number = matches_++};
    Time longest = 0;
    const auto most_lead = std::max<std::uint64_t>(settings_.max_input_delay, 1);
    for (auto& [seat, place] : room.places) {
        auto& peer = peers_.at(*place.player);
        const Time round_trip = std::min<Time>(peer.round_trip.value_or(peer.round_trip_hint), second);
        longest = std::max(longest, round_trip);
        const auto way = (1 + settings_.delay_ticks) * tick_duration + round_trip / 2;
        const std::uint64_t lead = offer.lead ? *offer.lead : (way + tick_duration - 1) / tick_duration;

        place.lead = static_cast<std::uint8_t>(std::clamp<std::uint64_t>(lead, 1, most_lead));
        place.secret = std::max<std::uint64_t>(fresh_number(std::uint64_t{code} * 256 + seat), 1);
        place.news = {};
        place.last_command = {};
        place.taken.reset();
        place.missed = 0;
        place.next_asked = 0;
        match.lead = std::max(match.lead, place.lead);
        match.seats |= 1u << seat;
        start_inputs(peer, 0);
    }
    match.start_at = later(now, longest + settings_.start_delay + time_to_prepare);
    room.match = std::move(match);
    room.last_outcome.reset();
    ++room.revision;
    ++room_changes_;
    for (const auto& [seat, place] : room.places) {
        send_match_start(code, seat);
        reschedule(*place.player);
    }
    reschedule(code);
    return std::nullopt;
}

MatchStart Server::match_start(RoomCode code, const Room& room, SeatNumber seat, const Peer& peer) const {
    const auto& match = *room.match;
    const auto& own = room.places.at(seat);
    MatchStart start{.sequence = room.revision,
                     .match = match.number,
                     .lead = own.lead,
                     .start_time = match.start_at,
                     .seat = seat,
                     .seats = match.seats,
                     .spec_hash = match.spec_hash,
                     .spec = match.spec,
                     .room = code,
                     .secret = own.secret,
                     .first_tick = peer.first_tick,
                     .state_interval = std::max<std::uint8_t>(settings_.state_interval, 1),
                     .first_event = own.news.first(),
                     .names = {},
                     .looks = {}};
    for (const auto& [other, place] : room.places) {
        if (!place.name.empty()) start.names.emplace_back(other, place.name);
        if (!place.look.empty()) start.looks.emplace_back(other, place.look);
    }
    return start;
}

void Server::send_match_start(RoomCode code, SeatNumber seat) {
    const auto [room, place, peer] = find_seat(code, seat);
    if (!peer || !room->match) return;
    peer->start_sent_at = now_;
    send(*place->player, match_start(code, *room, seat, *peer));
}

void Server::end_match(RoomCode code, Outcome outcome) {
    const auto found = rooms_.find(code);
    if (found == rooms_.end() || !found->second.match) return;
    auto& room = found->second;
    outcome.match = room.match->number;
    room.match.reset();
    room.last_outcome = outcome;
    std::erase_if(room.places, [](const auto& place) { return !place.second.player && !place.second.away_since; });
    for (auto& [seat, place] : room.places) place.bot = false;
    room.announced_at = 0;
    if (!settle(code)) return;
    publish_change(code, room);
    for (const auto& [seat, place] : room.places)
        if (place.player) reschedule(*place.player);
}

}  // namespace qv_net
