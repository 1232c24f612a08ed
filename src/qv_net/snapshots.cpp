#include <algorithm>

#include "qv_net/server.hpp"

namespace qv_net {
namespace {

constexpr std::size_t payload = 1159;  // of a part: records and news, each with a byte for its length
constexpr std::size_t most_records = 64;
constexpr std::size_t most_news = 255;
constexpr std::size_t most_own_bytes = 255;
constexpr std::size_t most_match_bytes = most_parcel_parts * parcel_part_bytes;

bool fits(const Rows& rows, std::size_t most, ByteView row, std::size_t left) {
    return rows.count < most && row.size() < left;
}

}  // namespace

Server::Seat Server::find_seat(RoomCode code, SeatNumber seat) {
    const auto room = rooms_.find(code);
    if (room == rooms_.end()) return {};
    const auto place = room->second.places.find(seat);
    if (place == room->second.places.end()) return {&room->second, nullptr, nullptr};
    const auto peer = place->second.player ? peers_.find(*place->second.player) : peers_.end();
    return {&room->second, &place->second, peer == peers_.end() ? nullptr : &peer->second};
}

Report Server::report(RoomCode code, SeatNumber seat) const {
    const auto* in = room(code);
    const auto place = in ? in->places.find(seat) : decltype(in->places.end()){};
    if (!in || place == in->places.end() || !place->second.player) return {};
    const auto peer = peers_.find(*place->second.player);
    return peer == peers_.end() ? Report{} : peer->second.report;
}

SendResult Server::send_news(RoomCode code, SeatNumber seat, ByteView news) {
    if (news.empty() || news.size() > most_news_bytes) return SendResult::too_long;
    const auto [room, place, peer] = find_seat(code, seat);
    if (!place || !room->match) return SendResult::no_seat;
    if (!peer) return SendResult::gone;
    if (place->news.waiting.size() >= std::max<std::size_t>(settings_.event_capacity, 1)) {
        ++counters.news_overflows;
        close(Address(*place->player), Leaving::silent, ByeReason::timeout);
        return SendResult::overflow;
    }
    place->news.add(news);
    return SendResult::sent;
}

SendResult Server::send_state(RoomCode code, SeatNumber seat, const SeatState& state) {
    const auto too_long = [](ByteView record) { return record.empty() || record.size() > most_record_bytes; };
    if (state.own.size() > most_own_bytes || std::ranges::any_of(state.records, too_long)) return SendResult::too_long;
    const auto [room, place, peer] = find_seat(code, seat);
    if (!place || !room->match) return SendResult::no_seat;
    if (!peer) return SendResult::gone;
    if (!peer->playing) return SendResult::sent;

    std::vector<Snapshot> parts;
    auto record = state.records.begin();
    const Time retry_interval = peer->round_trip.value_or(peer->round_trip_hint) + state_interval();
    std::size_t news = place->news.first_to_send(now_, state.last_news ? 0 : retry_interval);
    bool news_fitted = true;
    while (parts.empty() || ((record != state.records.end() || (news < place->news.waiting.size() && news_fitted)) &&
                             parts.size() < most_parts)) {
        auto& part = parts.emplace_back();
        part.match = room->match->number;
        part.part = static_cast<std::uint8_t>(parts.size() - 1);
        part.tick = state.tick;
        part.base = peer->next_tick;
        if (place->taken && *place->taken <= state.tick) part.taken = place->taken;
        part.missed = place->missed;
        std::size_t left = payload;
        if (part.part == 0) {
            part.own.assign(state.own.begin(), state.own.end());
            part.watched = state.watched;
            part.seen = state.seen;
            left -= state.own.size();
        }
        for (; record != state.records.end() && fits(part.records, most_records, *record, left); ++record) {
            left -= record->size() + 1;
            part.records.add(*record);
        }
        part.first_event = place->news.first() + static_cast<std::uint32_t>(news);
        for (; news < place->news.waiting.size() && fits(part.events, most_news, place->news.waiting[news], left);
             ++news) {
            left -= place->news.waiting[news].size() + 1;
            part.events.add(place->news.waiting[news]);
        }
        news_fitted = part.events.count > 0;
    }
    if (record != state.records.end()) return SendResult::too_long;
    place->news.sent = place->news.first() + static_cast<std::uint32_t>(news);
    counters.state_parts += parts.size();
    for (auto& part : parts) {
        part.more = &part != &parts.back();
        send(*place->player, std::move(part));
    }
    return SendResult::sent;
}

SendResult Server::send_match(RoomCode code, SeatNumber seat, Tick tick, ByteView match) {
    if (match.empty() || match.size() > most_match_bytes) return SendResult::too_long;
    const auto [room, place, peer] = find_seat(code, seat);
    if (!place || !room->match) return SendResult::no_seat;
    if (!peer) return SendResult::gone;
    peer->parcel.emplace(room->match->number, tick, match);
    send_parcel(*place->player, *peer);
    reschedule(*place->player);
    return SendResult::sent;
}

void Server::send_parcel(const Address& to, Peer& peer) {
    auto& parcel = *peer.parcel;
    parcel.sent_at = now_;
    for (std::size_t i = 0; i < parcel.parts.size(); ++i)
        if (!(parcel.received >> i & 1))
            send(to, SnapshotPart{parcel.match, parcel.number, static_cast<std::uint8_t>(i),
                                  static_cast<std::uint8_t>(parcel.parts.size()), parcel.parts[i]});
}

Time Server::parcel_retry_interval(const Peer& peer) const {
    return std::max<Time>(peer.round_trip.value_or(peer.round_trip_hint), second / 5) + second / 20;
}

void Server::handle(const Address&, Peer& peer, const SnapshotAck& ack) {
    if (!peer.parcel || peer.parcel->match != ack.match || peer.parcel->number != ack.parcel) return;
    peer.parcel->received |= ack.received & (~std::uint64_t{0} >> (most_parcel_parts - peer.parcel->parts.size()));
    if (peer.parcel->arrived()) peer.parcel.reset();
}

}  // namespace qv_net
