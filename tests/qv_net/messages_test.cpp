#include "qv_net/messages.hpp"

#include <gtest/gtest.h>

namespace qv_net {
namespace {

Rows rows(std::initializer_list<std::size_t> sizes) {
    Rows rows;
    for (const auto size : sizes) rows.add(Bytes(size, 7));
    return rows;
}

const Persona bob{"Bob", {1, 2}};

const Datagram examples[] = {
    Hello{.identity = {1, 2}, .nonce = 3, .cookie = 4},
    Challenge{1, 2},
    Accept{1, 2, 3},
    Reject{.nonce = 1, .reason = RejectReason::full},
    Discover{5},
    ServerInfo{.nonce = 1, .open_rooms = 2, .kind = ServerKind::hosted_by_client},
    Connected{9, RoomRequest{1, CreateRoom{4, true, bob}}},
    Connected{9, RoomRequest{1, JoinRoom{123456, bob}}},
    Connected{9, RoomRequest{1, ChooseRace{3}}},
    Connected{9, RoomRequest{1, SetOptions{{1, 2, 3}}}},
    Connected{9, RoomRequest{1, StartMatch{}}},
    Connected{9, RoomRequest{1, LeaveRoom{}}},
    Connected{9, RoomRequest{1, ReturnToSeat{123456, 2, 77, bob}}},
    Connected{9, RoomState{.room = 123456, .is_private = true, .members = {{1, 2, "Bob"}}, .options = {9}}},
    Connected{9, ListRooms{1}},
    Connected{9, RoomList{1, true, {{123456, 1, 2, 3, "Bob"}}}},
    Connected{9, RoomError{0, RoomFault::bad_settings}},
    Connected{9, MatchStart{.spec = {1, 2}, .names = {{0, "Bob"}, {3, "Ann"}}, .looks = {{3, {1}}}}},
    Connected{9, Outcome{.finished = true, .winner = 4, .tick = 300, .digest = 5}},
    Connected{9, Input{.next_event = 200, .base = 5, .runs = {{5, 2, {0, 0}}, {300, 1, {1}}}}},
    Connected{9, Snapshot{.tick = 70,
                          .base = 75,
                          .taken = 70,
                          .own = {1},
                          .watched = 2,
                          .seen = 3,
                          .records = rows({1, 63}),
                          .first_event = 8,
                          .events = rows({127})}},
    Connected{9, SnapshotPart{1, 600, 1, 2, {5, 6}}},
    Connected{9, SnapshotAck{1, 600, 3}},
    Connected{9, Ping{1, 2}},
    Connected{9, Pong{1, 2}},
    Connected{9, Bye{ByeReason::replaced}},
};

TEST(Messages, ArriveAsTheyWereSent) {
    for (const auto& datagram : examples) {
        const auto bytes = write_datagram(datagram);
        ASSERT_TRUE(bytes) << bytes.error();
        const auto read = read_datagram(*bytes);
        ASSERT_TRUE(read) << read.error() << " in kind " << int((*bytes)[0]);
        EXPECT_EQ(write_datagram(*read), bytes);
        // No byte may be missing at the end, and none may follow.
        EXPECT_FALSE(read_datagram(ByteView(*bytes).first(bytes->size() - 1)));
        auto longer = *bytes;
        longer.push_back(0);
        EXPECT_FALSE(read_datagram(longer));
    }
    EXPECT_EQ(write_datagram(examples[0])->size(), 64u);
    EXPECT_EQ(write_datagram(examples[3])->size(), 28u);
    EXPECT_EQ(write_datagram(examples[4])->size(), 48u);
    EXPECT_EQ(write_datagram(examples[5])->size(), 43u);
    EXPECT_EQ(write_datagram(examples[10])->size(), 8u);
}

TEST(Messages, InvalidOnesAreRefused) {
    const struct {
        Bytes bytes;
        std::string_view fault;
    } cases[] = {
        {{}, "short"},
        {Bytes(1201, 0), "too long"},
        {{7, 0, 0, 0}, "short"},
        {{7, 0, 0, 0, 0}, "unknown kind"},
        {{0x10, 0, 0, 0, 0, 1, 0, 7}, "room operation"},
        {{0x10, 0, 0, 0, 0, 1, 0, 0, 4, 2}, "room flags"},
        {{0x10, 0, 0, 0, 0, 1, 0, 1, 1, 0, 0, 0, 1, '!', 0}, "name character"},
        {{0x10, 0, 0, 0, 0, 1, 0, 1, 1, 0, 0, 0, 17}, "name too long"},
        {{0x12, 0, 0, 0, 0, 0, 0, 9}, "room error"},
        {{0x3F, 0, 0, 0, 0, 4}, "bye reason"},
        {{0x25, 0, 0, 0, 0, 1, 5, 2, 2, 1, 0, 9}, "snapshot parts"},
        {{0x26, 0, 0, 0, 0, 1, 0x80, 0}, "overlong varint"},
        {{0x26, 0, 0, 0, 0, 1, 0xFF, 0xFF, 0xFF, 0xFF, 0x10}, "varint overflow"},
        {{0x24, 0, 0, 0, 0, 1, 0, 1, 5, 0, 0, 0, 1, 9}, "own record past the first part"},
        {{0x24, 0, 0, 0, 0, 1, 0, 0, 5, 0, 7}, "input acknowledgement"},
        {{0x24, 0, 0, 0, 0, 1, 0, 1, 5, 0, 0, 0, 0, 1, 64}, "record length"},
    };
    for (const auto& c : cases) EXPECT_EQ(read_datagram(c.bytes).error(), c.fault);

    EXPECT_FALSE(write_message(1, MatchStart{.spec = Bytes(401)}));
    EXPECT_FALSE(write_message(1, MatchStart{.names = {{3, "Ann"}, {3, "Bob"}}}));
    EXPECT_FALSE(write_message(1, Input{.base = 5, .runs = {{4, 1, {0}}}}));
}

}  // namespace
}  // namespace qv_net
