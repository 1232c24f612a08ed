#pragma once

#include <deque>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "qv_net/messages.hpp"

// Reliable delivery over datagrams that may get lost: news, once and in order, and the whole match, in parts.
namespace qv_net {

// The server's side: news is kept until the client acknowledges it, and sent again when that takes too long.
struct NewsQueue {
    std::deque<Bytes> waiting;
    std::uint32_t next = 0;  // the number that the next one gets
    std::uint32_t sent = 0;  // all before this number have been sent
    Time repeated_at = 0;

    std::uint32_t first() const { return next - static_cast<std::uint32_t>(waiting.size()); }
    void add(ByteView news) {
        waiting.emplace_back(news.begin(), news.end());
        ++next;
    }
    // The index in `waiting` of the first one to send now.
    std::size_t first_to_send(Time now, Time retry_interval);
    // All before `number` have arrived. False if there were never that many.
    bool acknowledge(std::uint32_t number);
};

// A numbered piece of news, as the client gets it.
struct News {
    std::uint32_t number = 0;
    Bytes bytes;
};

// The client's side: what arrives too early waits for what is missing.
class NewsInbox {
  public:
    explicit NewsInbox(std::uint32_t first = 0) : next_(first) {}

    std::uint32_t next() const { return next_; }
    void skip_to(std::uint32_t number);

    // Returns what can now be delivered in order.
    std::vector<News> take(std::uint32_t first, const Rows& news);

  private:
    void append_ready(std::vector<News>& out);

    std::uint32_t next_;
    std::map<std::uint32_t, Bytes> early_;
    std::size_t early_bytes_ = 0;
};

// A match in parts on its way to a client; its number is the tick that it was saved at.
struct Parcel {
    std::uint8_t match = 0;
    Tick number = 0;
    std::vector<Bytes> parts;
    std::uint64_t received = 0;  // a bit for each part
    Time sent_at = 0;

    Parcel(std::uint8_t match, Tick number, ByteView bytes);
    bool arrived() const;
};

// A whole match, as it arrived.
struct SavedState {
    Tick number = 0;
    Bytes bytes;
};

class ParcelInbox {
  public:
    // Returns the acknowledgement to send, if any, and the match if this was the last missing part.
    std::pair<std::optional<SnapshotAck>, std::optional<SavedState>> take(SnapshotPart part);

  private:
    struct Assembly {
        std::uint32_t number = 0;
        std::vector<Bytes> parts;
        std::uint64_t received = 0;
    };
    std::optional<Assembly> assembly_;
    std::optional<std::uint32_t> last_;  // the last that was complete
};

}  // namespace qv_net
