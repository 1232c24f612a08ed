#include "qv_net/server.hpp"

#include <algorithm>
#include <cstring>

namespace qv_net {
namespace {

constexpr Time ping_interval = second;
constexpr Time start_interval = second / 5;      // between two MatchStarts for a client that doesn't answer
constexpr Time idle_announce_interval = second;  // between two announcements of a room without a match
constexpr Time announce_interval = second / 10;  // changes that follow each other closely are announced together

// For the keyed hash.
std::array<std::uint64_t, 3> words_of(const Address& address) {
    std::array<std::uint64_t, 3> words{};
    std::memcpy(words.data(), address.ip.data(), address.ip.size());
    words[2] = std::uint64_t{address.port} << 1 | address.v6;
    return words;
}

std::uint16_t short_count(std::size_t count) { return qv_base::saturate<std::uint16_t>(count); }

}  // namespace

Server::Server(const ServerSettings& settings) : settings_(settings), hash_(settings.key) {}

std::uint64_t Server::fresh_number(std::uint64_t salt) { return hash_({++fresh_numbers_, now_, salt}); }

std::uint64_t Server::cookie(const Address& from, std::uint64_t nonce, std::uint64_t period) const {
    const auto [high, low, port] = words_of(from);
    return std::max<std::uint64_t>(hash_({high, low, port, nonce, period}), 1);
}

// --- Sending ---

void Server::send_datagram(const Address& to, const Datagram& datagram) {
    auto bytes = write_datagram(datagram);
    qv_base::invariant(bytes.has_value(), "the server says only what a datagram holds");
    ++counters.sent;
    counters.sent_bytes += bytes->size();
    outgoing.push_back({to, std::move(*bytes)});
}

void Server::send(const Address& to, const Message& message) {
    const auto peer = peers_.find(to);
    if (peer == peers_.end()) return;
    auto bytes = write_message(peer->second.token, message);
    qv_base::invariant(bytes.has_value(), "the server says only what a datagram holds");
    ++counters.sent;
    counters.sent_bytes += bytes->size();
    outgoing.push_back({to, std::move(*bytes)});
}

// --- Receiving ---

void Server::receive(Time now, const Address& from, ByteView bytes) {
    now_ = now;
    const auto peer = peers_.find(from);
    std::uint32_t token = 0;
    if (bytes.size() >= 5) std::memcpy(&token, &bytes[1], sizeof(token));
    const bool connected = peer != peers_.end() && bytes.size() >= 5 && bytes[0] >= 0x10 && token == peer->second.token;

    // A connection isn't throttled for what others send under its address.
    const bool passes = connected ? peer->second.datagrams.pass(settings_.datagrams, now)
                                  : datagram_throttles_.pass(from, settings_.datagrams, settings_.address_slots, now);
    if (!passes) return void(++counters.throttled);

    auto datagram = read_datagram(bytes);
    if (!datagram) return void(++counters.bad);
    if (const auto* hello = std::get_if<Hello>(&*datagram)) return greet(from, *hello);
    if (const auto* discover = std::get_if<Discover>(&*datagram)) return send_server_info(from, *discover);
    auto* message = std::get_if<Connected>(&*datagram);
    if (!message) return void(++counters.bad);
    if (!connected) return void(++counters.unconnected);
    peer->second.last_heard_at = now;
    dispatch(from, message->message);
}

void Server::greet(const Address& from, const Hello& hello) {
    const auto reject = [&](RejectReason reason) {
        send_datagram(from, Reject{.nonce = hello.nonce, .reason = reason, .identity = settings_.identity});
    };
    if (hello.protocol != protocol_number) return reject(RejectReason::protocol);
    if (hello.identity.build != settings_.identity.build) return reject(RejectReason::build);
    if (hello.identity.settings != settings_.identity.settings) return reject(RejectReason::settings);

    const auto known = peers_.find(from);
    if (known != peers_.end() && known->second.nonce == hello.nonce)
        return send_datagram(from, Accept{hello.nonce, known->second.token, now_});

    const auto period = now_ / std::max<Time>(settings_.cookie_period, 1);
    const auto current = cookie(from, hello.nonce, period);
    const bool proven =
        hello.cookie == current || (period > 0 && hello.cookie == cookie(from, hello.nonce, period - 1));
    if (!proven) return send_datagram(from, Challenge{hello.nonce, current});

    if (known != peers_.end()) close(from, Leaving::replaced, std::nullopt);
    if (peers_.size() >= settings_.max_sessions) return reject(RejectReason::full);
    // Silent connections may be old ones of the players who connect now: when a router restarts, all players behind it
    // come back from other ports. So the limit is for those that speak, and twice as high for all together.
    std::size_t all = 0, heard = 0;
    for (const auto& [address, peer] : peers_) {
        if (machine_of(address) != machine_of(from)) continue;
        ++all;
        heard += since(peer.last_heard_at, now_) < 2 * ping_interval;
    }
    const auto most = settings_.max_sessions_per_ip;
    if (heard >= most || all / 2 >= most || !may_enter(from)) {
        ++counters.refused_per_ip;
        return reject(RejectReason::full);
    }

    const auto token = std::max<std::uint32_t>(static_cast<std::uint32_t>(fresh_number(hello.nonce)), 1);
    peers_.emplace(from, Peer{.token = token,
                              .nonce = hello.nonce,
                              .last_heard_at = now_,
                              .last_ping_at = now_,
                              .datagrams = Throttle(settings_.datagrams, now_),
                              .requests = Throttle(settings_.requests, now_)});
    reschedule(from);
    events.push_back(PeerConnected{from});
    send_datagram(from, Accept{hello.nonce, token, now_});
}

// Limits how often a machine may connect or enter a room. All its players may do so at once, and soon again, but nobody
// can guess the codes of private rooms by trying them all, or flood the operator's log.
bool Server::may_enter(const Address& from) {
    constexpr std::size_t many = 1'000'000;
    const auto burst = static_cast<std::uint32_t>(4 * std::min(settings_.max_sessions_per_ip, many));
    return entry_throttles_.pass(from, {.per_second = 1, .burst = burst}, settings_.address_slots, now_);
}

void Server::send_server_info(const Address& to, const Discover& discover) {
    const auto open = std::ranges::count_if(rooms_, [](const auto& room) { return room.second.open(); });
    send_datagram(to, ServerInfo{.nonce = discover.nonce,
                                 .identity = settings_.identity,
                                 .open_rooms = short_count(static_cast<std::size_t>(open)),
                                 .kind = settings_.kind,
                                 .rooms = short_count(rooms_.size()),
                                 .max_rooms = short_count(settings_.max_rooms),
                                 .sessions = short_count(peers_.size()),
                                 .max_sessions = short_count(settings_.max_sessions),
                                 .max_players = settings_.max_players});
}

// --- The end of a connection ---

void Server::close(const Address& address, Leaving how, std::optional<ByeReason> goodbye) {
    const auto peer = peers_.find(address);
    if (peer == peers_.end()) return;
    if (goodbye) send(address, Bye{*goodbye});
    leave(peer->second, how);
    peers_.erase(peer);
    deadlines_.remove(address);
    events.push_back(PeerClosed{address, goodbye.value_or(ByeReason::left)});
}

void Server::close_all() {
    while (!peers_.empty()) close(Address(peers_.begin()->first), Leaving::silent, ByeReason::shutdown);
}

// --- Time ---

// How long somebody may be silent.
Time Server::silence_limit(const Address& address, const Peer& peer) const {
    const auto* in = room(peer.room);
    if (in && in->match) return settings_.match_timeout;
    return is_loopback(address) ? settings_.host_timeout : settings_.idle_timeout;
}

void Server::reschedule(const Address& address) {
    const auto found = peers_.find(address);
    if (found == peers_.end()) return deadlines_.remove(address);
    const auto& peer = found->second;
    auto deadline = std::min(later(peer.last_ping_at, ping_interval),
                             later(peer.last_heard_at, later(silence_limit(address, peer), 1)));
    if (peer.parcel) deadline = std::min(deadline, later(peer.parcel->sent_at, parcel_retry_interval(peer)));
    deadlines_.set(address, deadline);
}

void Server::reschedule(RoomCode code) {
    const auto* room = this->room(code);
    if (!room) return deadlines_.remove(code);
    Time deadline = no_deadline;
    const auto by = [&](Time time, Time wait) { deadline = std::min(deadline, later(time, wait)); };
    if (room->unannounced) by(room->announced_at, announce_interval);
    if (!room->match) by(room->announced_at, idle_announce_interval);
    for (const auto& [seat, place] : room->places) {
        if (place.away_since) by(*place.away_since, later(settings_.seat_reserve, 1));
        if (!room->match) continue;
        if (place.away_since && !place.bot) by(*place.away_since, settings_.match_timeout + 1);
        const auto peer = place.player ? peers_.find(*place.player) : peers_.end();
        if (peer != peers_.end() && !peer->second.playing) by(peer->second.start_sent_at, start_interval);
    }
    if (deadline == no_deadline)
        deadlines_.remove(code);
    else
        deadlines_.set(code, deadline);
}

void Server::poll(Time now) {
    now_ = now;
    const auto due = deadlines_.take_due(now);
    for (const auto& key : due)
        if (const auto* address = std::get_if<Address>(&key)) poll_peer(*address);
    for (const auto& key : due)
        if (const auto* code = std::get_if<RoomCode>(&key)) poll_room(*code);
}

void Server::poll_peer(const Address& address) {
    const auto found = peers_.find(address);
    if (found == peers_.end()) return;
    auto& peer = found->second;
    if (since(peer.last_heard_at, now_) > silence_limit(address, peer))
        return close(address, Leaving::silent, ByeReason::timeout);

    if (since(peer.last_ping_at, now_) >= ping_interval) {
        peer.ping = peer.last_ping_at = now_;
        send(address, Ping{now_, 0});
    }
    const auto* in = room(peer.room);
    if (peer.parcel && (!in || !in->match || peer.parcel->match != in->match->number)) peer.parcel.reset();
    if (peer.parcel && since(peer.parcel->sent_at, now_) >= parcel_retry_interval(peer)) send_parcel(address, peer);
    reschedule(address);
}

void Server::poll_room(RoomCode code) {
    const auto found = rooms_.find(code);
    if (found == rooms_.end()) return;
    auto& room = found->second;

    bool change = false;
    for (auto at = room.places.begin(); at != room.places.end();) {
        auto& [seat, place] = *at++;
        if (!place.away_since) continue;
        const auto away = since(*place.away_since, now_);
        if (room.match && !place.bot && away > settings_.match_timeout) {
            hand_to_bot(code, seat, place);
            change = true;
        }
        if (away <= settings_.seat_reserve) continue;
        place.away_since.reset();
        if (!room.match) room.places.erase(SeatNumber(seat));
        change = true;
    }
    if (change) {
        if (!settle(code)) return;
        publish_change(code, room);
    }
    const auto since_announced = since(room.announced_at, now_);
    if ((room.unannounced && since_announced >= announce_interval) ||
        (!room.match && since_announced >= idle_announce_interval))
        announce(code, room, nullptr);
    if (room.match)
        for (const auto& [seat, place] : room.places) {
            const auto peer = place.player ? peers_.find(*place.player) : peers_.end();
            if (peer == peers_.end() || peer->second.playing) continue;
            if (since(peer->second.start_sent_at, now_) >= start_interval) send_match_start(code, seat);
        }
    reschedule(code);
}

}  // namespace qv_net
