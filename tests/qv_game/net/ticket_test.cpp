#include "qv_game/net/ticket.hpp"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "own_folder.hpp"
#include "qv_netplay/world.hpp"

namespace qv_game {
namespace {

const Ticket ticket{.seat = {qv_net::ipv4(10, 0, 0, 1, 46225), 123456, 3, 200, 0xABCDEF}, .start = 5, .saved = 1000};

TEST(Ticket, IsReadAsItWasWritten) {
    const auto text = write_ticket(ticket);
    EXPECT_EQ(text,
              "quarvel rejoin ticket 1\nserver 10.0.0.1:46225\nroom 123456\nseat 3\nmatch 200\nsecret "
              "0000000000abcdef\nstart 5\nsaved 1000\n");
    const auto read = read_ticket(text, 1599);
    ASSERT_TRUE(read);
    EXPECT_EQ(write_ticket(*read), text);
    EXPECT_FALSE(read_ticket(text, 1600));  // nobody waits that long
    EXPECT_TRUE(read_ticket(text, 940));    // the clock was set back
    EXPECT_FALSE(read_ticket(text, 939));
    EXPECT_FALSE(read_ticket(text + "more\n", 1000));
    EXPECT_FALSE(read_ticket(text.substr(0, text.size() - 12), 1000));
    auto other = text;
    other.replace(other.find("seat 3"), 6, "seat x");
    EXPECT_FALSE(read_ticket(other, 1000));
}

struct TicketFiles : testing::Test {
    TicketFile open(const std::filesystem::path& path) {
        world.run(qv_net::second);  // until all is written
        return {machine, path};
    }
    qv_netplay::test::World world;
    qv_netplay::Machine& machine = *world.add_machine();
};

TEST_F(TicketFiles, OutliveTheProgram) {
    const OwnFolder own;
    const auto path = own.path / "new" / "rejoin-ticket";
    open(path).keep(ticket);
    world.run(qv_net::second);
    struct stat file {};
    ASSERT_EQ(::stat(path.c_str(), &file), 0);
    EXPECT_EQ(file.st_mode & 0777, 0600u);
    TicketFile anew = open(path);
    ASSERT_TRUE(anew.ticket());
    EXPECT_EQ(anew.ticket()->seat.secret, ticket.seat.secret);
    anew.erase();
    world.run(qv_net::second);
    EXPECT_FALSE(std::filesystem::exists(path));
}

TEST_F(TicketFiles, AreRenewedWhenTheClockWasSetBack) {
    TicketFile file(machine, {});
    world.run(100 * qv_net::second);
    file.keep(ticket);
    world.now = qv_net::second;
    file.renew();
    EXPECT_EQ(file.ticket()->saved, machine.unix_seconds());
}

// Two games of one player, one of which crashes.
TEST_F(TicketFiles, BelongToTheirOwnGameAlone) {
    const OwnFolder own;
    const auto path = own.path / "rejoin-ticket";
    std::optional<TicketFile> first = open(path);
    first->keep(ticket);
    auto other = ticket;
    other.seat.seat = 4;
    {
        TicketFile second = open(path);
        EXPECT_FALSE(second.ticket());
        second.keep(other);
    }
    EXPECT_EQ(open(path).ticket()->seat.seat, 4);
    first->erase();
    first.reset();
    EXPECT_EQ(open(path).ticket()->seat.seat, 4) << "although the first name is free";
}

}  // namespace
}  // namespace qv_game
