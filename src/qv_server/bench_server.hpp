#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "qv_netplay/memory_net.hpp"
#include "qv_netplay/room_server.hpp"
#include "qv_server/cli.hpp"
#include "qv_server/clock.hpp"

namespace qv_server {

using qv_net::second;
using qv_net::Time;

// What one server measured in one stage.
struct Measured {
    std::optional<std::uint64_t> cpu;  // CPU time of the thread, in microseconds
    qv_netplay::RoomServer::Samples samples;
    Time window = 0;
    std::uint64_t clients_ns = 0;
    std::size_t running = 0;
    std::size_t sessions = 0;
    std::uint64_t states = 0, state_parts = 0, news = 0;
    std::uint64_t missed_inputs = 0, overflows = 0;
};

// A whole server with its players on one thread. The players are connections that press random keys, without a copy of
// the match.
class BenchServer {
  public:
    // `spread`: matches of a stage begin at random within this time.
    BenchServer(const BenchArgs& args, std::size_t number, std::size_t most_matches, Time spread,
                Clock::Pace pace = Clock::Pace::Real);

    // `report` is called every `report_every`; 0: never.
    Measured measure(std::size_t matches, Time warmup, Time stage, Time report_every);

  private:
    struct SimPlayer {
        qv_net::Client client;
        qv_netplay::MemorySocket socket;
        std::int64_t next_change = 0;  // of its command, by the tick of its match
    };
    struct Group {
        std::vector<SimPlayer> players;  // the first leads
        qv_net::RoomCode room = 0;
        std::uint64_t draws = 0;
        Time start_at = 0;
        bool created = false, joined = false, starts = true;
        Time due = 0;  // when it has something to do, if no mail comes before
    };

    void fill(Time now);
    void run_until(Time end, Time report_every);
    static bool has_mail(const Group& group);
    static Time next_due(const Group& group, Time now);
    void play(Group& group, Time now);
    void play(Group& group, SimPlayer& player, Time now);
    void gather(Group& group, Time now);
    std::size_t running() const;
    void report() const;

    const BenchArgs& args_;
    Clock clock_;
    std::shared_ptr<qv_netplay::MemoryNet> net_ = std::make_shared<qv_netplay::MemoryNet>();
    qv_netplay::MemorySocket socket_;
    qv_netplay::Threads threads_;
    qv_netplay::RoomServer server_;
    std::vector<Group> groups_;
    std::size_t wanted_ = 0;
    std::uint32_t next_player_ = 1;
    Time spread_ = 0;
    std::uint64_t clients_ns_ = 0;
};

}  // namespace qv_server
