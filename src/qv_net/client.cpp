#include "qv_net/client.hpp"

#include <algorithm>
#include <set>

#include "qv_base/hash.hpp"

namespace qv_net {
namespace {

constexpr std::uint32_t quick_pings = 5;  // at first, to measure the connection soon
constexpr Time quick_ping_interval = second / 10;

std::uint64_t nonce_of(std::uint64_t seed) { return qv_base::mix64(seed + qv_base::splitmix_step); }

// Room sequence numbers wrap around.
bool older(std::uint16_t a, std::uint16_t b) { return static_cast<std::int16_t>(a - b) < 0; }

}  // namespace

Client::Client(const ClientSettings& settings, Time now)
    : settings_(settings), nonce_(nonce_of(settings.seed)), last_heard_at_(now) {
    say_hello(now);
}

// --- Sending ---

void Client::send(const Message& message) {
    auto bytes = write_message(token_, message);
    if (!bytes) return;
    ++counters.sent;
    counters.sent_bytes += bytes->size();
    outgoing.push_back({settings_.server, std::move(*bytes)});
}

void Client::say_hello(Time now) {
    ++hellos_;
    last_hello_at_ = now;
    auto bytes = write_datagram(Hello{.identity = settings_.identity, .nonce = nonce_, .cookie = cookie_});
    ++counters.sent;
    counters.sent_bytes += bytes->size();
    outgoing.push_back({settings_.server, std::move(*bytes)});
}

void Client::ask(RoomOp op, Time now) {
    requests_.push_back({next_request_, std::move(op)});
    if (++next_request_ == 0) next_request_ = 1;
    if (requests_.size() == 1 && phase_ == Phase::connected) send_request(now);
}

void Client::send_request(Time now) {
    if (requests_.empty()) return;
    last_request_at_ = now;
    send(requests_.front());
}

void Client::request_answered(Time now) {
    requests_.pop_front();
    send_request(now);
}

void Client::list_rooms() {
    if (phase_ != Phase::connected) return;
    list_request_ = next_request_;
    if (++next_request_ == 0) next_request_ = 1;
    send(ListRooms{*list_request_});
}

void Client::send_input(Time now) {
    if (!match_) return;
    const Message input = match_->pack(report, clock_, now);
    for (int i = 0; i < match_->copies(); ++i) send(input);
}

void Client::close() {
    if (phase_ == Phase::connected)
        for (int i = 0; i < 3; ++i) send(Bye{ByeReason::left});
    phase_ = Phase::closed;
}

void Client::close_with(ByeReason reason) {
    phase_ = Phase::closed;
    rejoin_.reset();
    events.push_back(LinkClosed{reason});
}

// --- Returning to a seat ---

void Client::return_to(const KeptSeat& seat, Time now) { rejoin_ = Rejoin{.seat = seat, .since = now}; }

void Client::reconnect(Time now) {
    const auto& start = match_->start();
    const KeptSeat seat{settings_.server, start.room, start.seat, start.match, start.secret};
    rejoin_ = Rejoin{.seat = seat, .since = rejoin_ ? rejoin_->since : now};

    ++reconnects_;
    nonce_ = nonce_of(std::rotl(std::uint64_t{reconnects_}, 40) ^ settings_.seed);
    clock_ = {};  // if one of the machines was asleep, its clock stood still meanwhile
    phase_ = Phase::handshake;
    cookie_ = 0;
    token_ = 0;
    pings_ = hellos_ = 0;
    last_heard_at_ = now;
    requests_.clear();
    events.push_back(Reconnecting{});
    say_hello(now);
}

// --- Receiving ---

void Client::receive(Time now, const Address& from, ByteView bytes, Time read_delay) {
    if (phase_ == Phase::closed) return;
    read_delay_ = read_delay;
    ++counters.received;
    counters.received_bytes += bytes.size();
    auto datagram = from == settings_.server ? read_datagram(bytes) : std::unexpected(std::string_view{"a stranger"});
    if (!datagram) {
        ++counters.refused;
        return;
    }
    std::visit([&](auto& record) { take(record, now); }, *datagram);
}

void Client::take(const Challenge& challenge, Time now) {
    if (challenge.nonce != nonce_) return void(++counters.refused);
    if (phase_ != Phase::handshake) return;
    last_heard_at_ = now;
    cookie_ = challenge.cookie;
    say_hello(now);
}

void Client::take(const Accept& accept, Time now) {
    if (accept.nonce != nonce_) return void(++counters.refused);
    last_heard_at_ = now;
    if (phase_ != Phase::handshake) return;
    phase_ = Phase::connected;
    token_ = accept.token;
    // After more Hellos nobody knows which one was answered.
    if (hellos_ <= 2) clock_.sample(since(last_hello_at_, now), accept.server_time, now, read_delay_);
    events.push_back(LinkUp{});
    last_ping_at_ = now;
    ++pings_;
    send(Ping{now, clock_.answer_timeout()});
    if (rejoin_ && !rejoin_->asked) {
        const auto& [server, room, seat, match, secret] = rejoin_->seat;
        rejoin_->asked = true;
        // The return to the seat comes before all other requests.
        requests_.push_front({next_request_, ReturnToSeat{room, seat, rejoin_proof(secret, token_, room, seat), {}}});
        if (++next_request_ == 0) next_request_ = 1;
    }
    send_request(now);
}

void Client::take(const Reject& reject, Time) {
    if (reject.nonce != nonce_) return void(++counters.refused);
    if (phase_ != Phase::handshake) return;
    // A full server may still count the lost connection. The seat is reserved, so keep trying.
    if (rejoin_ && reject.reason == RejectReason::full) return;
    phase_ = Phase::closed;
    events.push_back(reject);
}

void Client::take(Connected& connected, Time now) {
    if (phase_ != Phase::connected || connected.token != token_) return void(++counters.refused);
    last_heard_at_ = now;
    std::visit([&](auto& message) { handle(message, now); }, connected.message);
}

void Client::match_over() {
    match_.reset();
    events.push_back(MatchOver{});
}

void Client::handle(RoomState& state, Time now) {
    const bool at_rest = state.room != 0 && !state.in_match;
    if (state.request != 0 && !requests_.empty() && requests_.front().request == state.request) {
        const bool returned = std::holds_alternative<ReturnToSeat>(requests_.front().op);
        request_answered(now);
        if (returned && at_rest) rejoin_.reset();
    }
    if (room_ && room_->room == state.room && older(state.sequence, room_->sequence)) return;

    const bool return_pending = rejoin_ && std::ranges::any_of(requests_, [](const auto& request) {
                                    return std::holds_alternative<ReturnToSeat>(request.op);
                                });
    if (rejoin_ && rejoin_->asked && !return_pending && at_rest) rejoin_.reset();
    if (match_ && !state.in_match && ((room_ && room_->in_match) || older(match_->start().sequence, state.sequence)))
        match_over();

    state.request = 0;
    if (room_ != state) events.push_back(state);
    room_ = std::move(state);
}

void Client::handle(const RoomError& error, Time now) {
    if (error.request == 0) return void(events.push_back(error));
    if (requests_.empty() || requests_.front().request != error.request) return;
    if (std::holds_alternative<ReturnToSeat>(requests_.front().op)) {
        rejoin_.reset();
        match_.reset();
        room_.reset();
        events.push_back(RejoinFailed{error.fault});
    } else {
        events.push_back(error);
    }
    request_answered(now);
}

void Client::handle(RoomList& list, Time) {
    if (list_request_ != list.request) return void(++counters.refused);
    list_request_.reset();
    std::set<RoomCode> known;
    std::erase_if(list.rooms, [&](const ListedRoom& room) {
        const bool open = room.room != 0 && room.seats > 0 && room.seats <= most_seats && room.members < room.seats;
        return !open || !known.insert(room.room).second;
    });
    std::ranges::sort(list.rooms, {}, &ListedRoom::room);
    events.push_back(std::move(list));
}

void Client::handle(MatchStart& start, Time now) {
    const bool impossible = start.first_tick > settings_.timeline.max_tick;
    // It may have been overtaken by the end of its match, or by the next one.
    const bool late =
        (match_ && match_->start().room == start.room && older(start.sequence, match_->start().sequence)) ||
        (room_ && room_->room == start.room && !room_->in_match && older(start.sequence, room_->sequence));
    // A player needs the server's clock, and one who returns the state of his room. This message will be repeated.
    const bool early = !clock_.known() || !room_ || (rejoin_ && rejoin_->seat.room != start.room);
    if (impossible || late || early) return void(++counters.refused);

    const bool returned = rejoin_ && rejoin_->seat.match == start.match;  // else he comes back to the next match
    if (match_ && match_->start().match != start.match) match_over();
    if (match_ && returned && match_->start().seat != start.seat) match_.reset();
    rejoin_.reset();

    const Tick first_tick = start.first_tick;
    if (match_) {
        if (returned) match_->resume(start, clock_, now);
    } else {
        match_.emplace(settings_.timeline, start, clock_, now);
        last_outcome_.reset();  // if the match is over and this message late, the same outcome ends it again
        if (room_) {
            room_->in_match = true;
            if (!older(start.sequence, room_->sequence)) room_->sequence = start.sequence;
        }
        events.push_back(std::move(start));
    }
    if (returned) events.push_back(Resumed{first_tick});
    send_input(now);
}

void Client::handle(const Outcome& outcome, Time) {
    if (rejoin_) return;  // a returning player needs the state of his room first
    if ((match_ && match_->start().match != outcome.match) || last_outcome_ == outcome) return;
    last_outcome_ = outcome;
    if (match_) match_over();  // the RoomState that says so may come later
    events.push_back(outcome);
}

void Client::handle(Snapshot& state, Time now) {
    if (!match_ || !match_->accept(state, clock_, now, read_delay_)) return void(++counters.refused);
    for (auto& news : match_->news.take(state.first_event, state.events)) events.push_back(std::move(news));
    state.events = {};
    events.push_back(std::move(state));
}

void Client::handle(SnapshotPart& part, Time) {
    // A returning player needs his MatchStart first. Parts that overtake it stay unacknowledged and are sent again.
    if (!match_ || rejoin_ || part.match != match_->start().match) return void(++counters.refused);
    auto [ack, state] = match_->parcels.take(std::move(part));
    if (ack) send(*ack);
    if (state) events.push_back(std::move(*state));
}

void Client::handle(const Ping& ping, Time now) { send(Pong{ping.time, now}); }

void Client::handle(const Pong& pong, Time now) {
    if (pong.echo <= now) clock_.sample(now - pong.echo, pong.time, now, read_delay_);
}

void Client::handle(const Bye& bye, Time now) {
    if (bye.reason == ByeReason::timeout && settings_.rejoin_after > 0 && match_) return reconnect(now);
    close_with(bye.reason);
}

// --- Time ---

void Client::poll(Time now) {
    stamped = 0;
    if (phase_ == Phase::closed) return;
    if (rejoin_ && since(rejoin_->since, now) > settings_.rejoin_window) return close_with(ByeReason::timeout);

    if (phase_ == Phase::handshake) {
        if (since(last_hello_at_, now) < settings_.retry_interval) return;
        if (rejoin_ || hellos_ < settings_.max_hellos) return say_hello(now);
        phase_ = Phase::closed;
        events.push_back(NoAnswer{});
        return;
    }

    const auto silence = since(last_heard_at_, now);
    if (settings_.rejoin_after > 0 && silence > settings_.rejoin_after && match_) return reconnect(now);
    if (silence > settings_.link_timeout) return close_with(ByeReason::timeout);

    const auto interval = pings_ < quick_pings ? quick_ping_interval : settings_.ping_interval;
    if (since(last_ping_at_, now) >= interval) {
        last_ping_at_ = now;
        ++pings_;
        send(Ping{now, clock_.answer_timeout()});
    }
    if (!requests_.empty() && since(last_request_at_, now) >= settings_.retry_interval) send_request(now);

    if (!match_ || rejoin_) return;
    if (match_->is_ahead(clock_, now)) return reconnect(now);
    stamped = match_->stamp(command, clock_, now);
    if (match_->input_due(now)) send_input(now);
}

Time Client::next_deadline(Time now) const {
    if (phase_ == Phase::closed) return no_deadline;
    if (phase_ == Phase::handshake) return last_hello_at_ + settings_.retry_interval;
    auto next = last_ping_at_ + (pings_ < quick_pings ? quick_ping_interval : settings_.ping_interval);
    next = std::min(
        next,
        last_heard_at_ + (match_ && settings_.rejoin_after > 0 ? settings_.rejoin_after : settings_.link_timeout) + 1);
    if (!requests_.empty()) next = std::min(next, last_request_at_ + settings_.retry_interval);
    if (match_ && !rejoin_) next = std::min(next, match_->next_deadline(clock_, now));
    return next;
}

}  // namespace qv_net
