#include "qv_game/net/ticket.hpp"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "own_folder.hpp"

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
    EXPECT_FALSE(read_ticket(text, 1600));  // nobody waits so long
    EXPECT_TRUE(read_ticket(text, 940));    // the clock was set back
    EXPECT_FALSE(read_ticket(text, 939));
    EXPECT_FALSE(read_ticket(text + "more\n", 1000));
    EXPECT_FALSE(read_ticket(text.substr(0, text.size() - 12), 1000));
    auto other = text;
    other.replace(other.find("seat 3"), 6, "seat x");
    EXPECT_FALSE(read_ticket(other, 1000));
}

TEST(Ticket, OutlivesTheProgram) {
    const OwnFolder own;
    const auto path = own.path / "new" / "rejoin-ticket";
    TicketFile(path).keep(ticket);
    struct stat file {};
    ASSERT_EQ(::stat(path.c_str(), &file), 0);
    EXPECT_EQ(file.st_mode & 0777, 0600u);
    TicketFile anew(path);
    ASSERT_TRUE(anew.ticket());
    EXPECT_EQ(anew.ticket()->seat.secret, ticket.seat.secret);
    anew.erase();
    EXPECT_FALSE(std::filesystem::exists(path));
}

// Two games of one player, of which one breaks down.
TEST(Ticket, IsItsOwnGamesAlone) {
    const OwnFolder own;
    const auto path = own.path / "rejoin-ticket";
    TicketFile first(path);
    first.keep(ticket);
    auto other = ticket;
    other.seat.seat = 4;
    {
        TicketFile second(path);
        EXPECT_FALSE(second.ticket());
        second.keep(other);
    }
    EXPECT_EQ(TicketFile(path).ticket()->seat.seat, 4);
    first.erase();
    first = TicketFile();
    EXPECT_EQ(TicketFile(path).ticket()->seat.seat, 4) << "though the first name is free";
}

}  // namespace
}  // namespace qv_game
