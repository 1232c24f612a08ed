#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "qv_netplay/gathering.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

// Plays matches over lines of all kinds, on a clock of their own, and prints what the players notice of the line and
// how much it carries:
//
//     bench_qv_netplay_bad_line [players [seconds]]
//
// Fails when somebody is dropped, a command arrives changed, or too many of them arrive too late.

using namespace qv_netplay;
using namespace qv_netplay::test;

namespace {

struct Kind {
    const char* name;
    Line line;
    Time slow_frame = 0;
};
constexpr Kind kinds[] = {
    {"at home, 4 ms", {.delay = 2'000}},
    {"good, 40 ms", {.delay = 19'000, .jitter = 2'000}},
    {"bad, 100 ms, 5 % lost", bad_line},
    {"far away, 200 ms", {.delay = 98'000, .jitter = 4'000}},
    {"3 % lost, 30 pictures/s", {.delay = 38'000, .jitter = 4'000, .lost = 30}, second / 30},
    {"3 % lost, 20 pictures/s", {.delay = 38'000, .jitter = 4'000, .lost = 30}, second / 20},
};

double share(std::uint64_t part, std::uint64_t whole) {
    return whole == 0 ? 0 : 100 * static_cast<double>(part) / static_cast<double>(whole);
}

bool play(const Kind& kind, std::size_t players, Time seconds) {
    Gathering game(kind.line);
    const auto room = game.fill_room(players, {.seed = 7, .mode = deathmatch});
    for (auto& guest : game.guests) {
        guest.records = true;
        guest.slow_frame = kind.slow_frame;
    }
    game.run(5 * second);
    const auto down = game.net.bytes_down, up = game.net.bytes_up;
    std::uint64_t changed = 0, played = 0;
    const auto began = std::chrono::steady_clock::now();
    for (Time i = 0; i < 20 * seconds && game.server.match(room); ++i) {
        game.run(second / 20);
        const auto* served = game.server.net().room(room);
        for (const auto& [seat, place] : served->places) {
            if (!place.taken) continue;
            const auto& stamped = std::ranges::find(game.guests, seat, [](const Guest& guest) {
                                      return guest.player->link.room()->own;
                                  })->stamped;
            const auto sent = stamped.find(*place.taken);
            changed += sent == stamped.end() || qv_net::sanitized(sent->second) != place.last_command;
            ++played;
        }
    }
    const std::chrono::duration<double> took = std::chrono::steady_clock::now() - began;

    Replica::Counters sum;
    for (const auto& guest : game.guests) {
        const auto& c = guest.player->replica()->counters;
        sum.predicted += c.predicted;
        sum.extrapolated += c.extrapolated;
        sum.compared += c.compared;
        sum.off += c.off;
        sum.off_in_contact += c.off_in_contact;
        sum.snapped += c.snapped;
        sum.refused += c.refused;
        sum.most_off = std::max(sum.most_off, c.most_off);
    }
    const auto& net = game.server.net();
    const auto late = share(net.counters.missed_inputs, sum.predicted);
    const auto per_player = static_cast<double>(players * seconds) * 1000;
    std::printf(
        "%-24s %5.2f KB/s down, %5.2f up; late commands %.3f %%; shown %u ticks late, %.2f %% without a state; own "
        "fighter off by 5 cm %.2f %% (in contact %.2f %%), jumps %lu, most %.2f m; refused %lu; dropped %zu; %.1f s\n",
        kind.name, static_cast<double>(game.net.bytes_down - down) / per_player,
        static_cast<double>(game.net.bytes_up - up) / per_player, late,
        static_cast<unsigned>(game.guests[0].player->replica()->view_delay()), share(sum.extrapolated, sum.predicted),
        share(sum.off, sum.compared), share(sum.off_in_contact, sum.compared), sum.snapped,
        static_cast<double>(sum.most_off), sum.refused, players - net.sessions(), took.count());
    std::fflush(stdout);
    if (changed > 0) std::printf("    %lu of %lu commands arrived changed\n", changed, played);
    return changed == 0 && net.sessions() == players && late < 0.1;
}

}  // namespace

int main(int argc, char** argv) {
    const auto players = argc > 1 ? std::strtoul(argv[1], nullptr, 10) : 24;
    const auto seconds = argc > 2 ? std::strtoul(argv[2], nullptr, 10) : 300;
    bool fine = true;
    for (const auto& kind : kinds) fine &= play(kind, players, seconds);
    return fine ? 0 : 1;
}
