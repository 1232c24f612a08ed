#pragma once

#include <deque>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "qv_net/messages.hpp"

// What must arrive whole although datagrams get lost: news, each once and in order, and the match itself, in parts.
namespace qv_net {

// The server's half for news: kept until the client has them, and sent again when it should have said so by now.
struct NewsQueue {
    std::deque<Bytes> waiting;
    std::uint32_t next = 0;  // the number that the next one gets
    std::uint32_t sent = 0;  // all before it are on their way
    Time repeated_at = 0;

    std::uint32_t first() const { return next - static_cast<std::uint32_t>(waiting.size()); }
    void add(ByteView news) {
        waiting.emplace_back(news.begin(), news.end());
        ++next;
    }
    // The place in `waiting` from which on they go out now.
    std::size_t due(Time now, Time patience);
    // All before `number` have arrived. False when there are no such.
    bool acknowledge(std::uint32_t number);
};

// A numbered piece of news, as the client gets it.
struct News {
    std::uint32_t number = 0;
    Bytes bytes;
};

// The client's half: what comes too early waits for what is missing.
class NewsInbox {
  public:
    explicit NewsInbox(std::uint32_t first = 0) : next_(first) {}

    std::uint32_t next() const { return next_; }
    void skip_to(std::uint32_t number);

    // What is next in order by now.
    std::vector<News> take(std::uint32_t first, const Rows& news);

  private:
    void hand_out_waiting(std::vector<News>& out);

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
    // What the server is told about it, if anything, and the match when this part was the last.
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
