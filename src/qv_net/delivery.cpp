#include "qv_net/delivery.hpp"

#include <algorithm>

namespace qv_net {
namespace {

std::uint64_t all_of(std::size_t parts) { return ~std::uint64_t{0} >> (most_parcel_parts - parts); }

}  // namespace

std::size_t NewsQueue::first_to_send(Time now, Time retry_interval) {
    if (sent <= first() || since(repeated_at, now) >= retry_interval) {
        repeated_at = now;
        return 0;
    }
    return sent - first();
}

bool NewsQueue::acknowledge(std::uint32_t number) {
    if (number > next) return false;
    const auto arrived = number > first() ? number - first() : 0;
    waiting.erase(waiting.begin(), waiting.begin() + arrived);
    return true;
}

void NewsInbox::skip_to(std::uint32_t number) {
    next_ = std::max(next_, number);
    while (!early_.empty() && early_.begin()->first < next_) {
        early_bytes_ -= early_.begin()->second.size();
        early_.erase(early_.begin());
    }
}

std::vector<News> NewsInbox::take(std::uint32_t first, const Rows& news) {
    constexpr std::uint32_t furthest = 512;
    constexpr std::size_t most_early = 128, most_early_bytes = 12'288;
    std::vector<News> out;
    std::uint32_t number = first;
    for (const auto bytes : news) {
        if (number == next_) {
            out.push_back({next_++, Bytes(bytes.begin(), bytes.end())});
        } else if (number > next_ && number - next_ <= furthest && !early_.contains(number)) {
            early_.emplace(number, Bytes(bytes.begin(), bytes.end()));
            early_bytes_ += bytes.size();
        }
        ++number;
    }
    while (early_.size() > most_early || early_bytes_ > most_early_bytes) {
        early_bytes_ -= early_.rbegin()->second.size();
        early_.erase(std::prev(early_.end()));
    }
    append_ready(out);
    return out;
}

void NewsInbox::append_ready(std::vector<News>& out) {
    while (!early_.empty() && early_.begin()->first <= next_) {
        auto first = early_.extract(early_.begin());
        early_bytes_ -= first.mapped().size();
        if (first.key() == next_) out.push_back({next_++, std::move(first.mapped())});
    }
}

Parcel::Parcel(std::uint8_t in_match, Tick tick, ByteView bytes) : match(in_match), number(tick) {
    for (; !bytes.empty(); bytes = bytes.subspan(std::min(bytes.size(), parcel_part_bytes))) {
        const auto part = bytes.first(std::min(bytes.size(), parcel_part_bytes));
        parts.emplace_back(part.begin(), part.end());
    }
}

bool Parcel::arrived() const { return received == all_of(parts.size()); }

std::pair<std::optional<SnapshotAck>, std::optional<SavedState>> ParcelInbox::take(SnapshotPart part) {
    SnapshotAck ack{part.match, part.parcel, all_of(part.count)};
    if (last_ && part.parcel <= *last_) return {ack, std::nullopt};
    if (assembly_ && part.parcel < assembly_->number) return {};
    if (!assembly_ || part.parcel > assembly_->number) assembly_.emplace(part.parcel, std::vector<Bytes>(part.count));
    auto& [number, parts, received] = *assembly_;
    if (parts.size() != part.count) return {};

    if (parts[part.index].empty()) parts[part.index] = std::move(part.payload);
    received |= std::uint64_t{1} << part.index;
    ack.received = received;
    if (received != all_of(parts.size())) return {ack, std::nullopt};

    SavedState state{number, {}};
    for (const auto& piece : parts) state.bytes.insert(state.bytes.end(), piece.begin(), piece.end());
    last_ = number;
    assembly_.reset();
    return {ack, std::move(state)};
}

}  // namespace qv_net
