#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <thread>

#include "qv_game/net/session.hpp"
#include "qv_netplay/autopilot.hpp"
#include "qv_netplay/room_options.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

// A player without a window, for trials with real processes (tools/net-trial). A bot plays its fighter, in short
// matches:
//
//     bench_qv_game_net_player host PORT PLAYERS            hosts a game, and starts the battle with this many players
//     bench_qv_game_net_player create ADDRESS PLAYERS       the same in a room on a server
//     bench_qv_game_net_player join ADDRESS                 enters the first room that waits for players
//     bench_qv_game_net_player back                         returns by the ticket
//     bench_qv_game_net_player find                         lists the games nearby until it is stopped
//
// ADDRESS is an address or a name, with a port.
// NET_TICKET names the file of the ticket, NET_CUT=TICK:SECONDS loses all datagrams for a while, and at the tick
// NET_QUIT_AT the program ends as if it had crashed. It prints what happens, one line each, and ends with the battle.

using namespace qv_game;

namespace {

struct Trial {
    Session session;
    std::uint8_t players = 2;
    bool creates = false, joins = false, started = false, over = false;
    std::optional<NetMatch> match;
    qv_netplay::Autopilot pilot{qv_match::Pilot::Normal};
    int status = 0;

    void say(const char* what) {
        std::printf("%s\n", what);
        std::fflush(stdout);
    }
    void end(const char* what, int with) {
        say(what);
        over = true;
        status = with;
    }

    void hear(const ServerAccepts&) {
        say("connected");
        if (creates) session.carry_out(SendRoomOp{qv_net::CreateRoom{.seats = players, .persona = {"Host", {}}}});
        if (joins) session.carry_out(WatchRooms{true});
    }
    void hear(const qv_net::RoomList& list) {
        if (!joins || list.rooms.empty()) return;
        joins = false;
        session.carry_out(WatchRooms{false});
        session.carry_out(SendRoomOp{qv_net::JoinRoom{list.rooms.front().room, {"Guest", {}}}});
    }
    void hear(const qv_net::RoomState& room) {
        std::printf("room %u: %zu players%s\n", room.room, room.members.size(), room.in_match ? ", in a battle" : "");
        std::fflush(stdout);
        if (!creates || started || room.members.size() < players) return;
        started = true;
        session.carry_out(SendRoomOp{qv_net::StartMatch{}});
    }
    void hear(const BattleStarts&) { say("battle starts"); }
    void hear(const BattleOver&) { end("battle over", 0); }
    void hear(const BattleMissed&) { end("battle missed", 0); }
    void hear(const SessionEnded& it) {
        end(it.reason == qv_net::ByeReason::shutdown ? "the server closed" : "session ended", 3);
    }
    void hear(const Hosted&) { say("hosted"); }
    void hear(const FoundServers& list) {
        std::printf("games nearby: %zu\n", list.servers.size());
        for (const auto& it : list.servers) say(to_text(it.address).c_str());
    }
    void hear(const NameFound& it) {
        say(to_text(it.address).c_str());
        session.carry_out(ConnectTo{it.address, {}});
    }
    void hear(const auto&) { end("refused", 2); }

    void frame() {
        const auto* sim = match ? match->sim() : nullptr;
        qv_sim::sim::Command command;
        if (sim) command = pilot.command(*sim, match->host()->rules, match->own());
        session.frame(command);
        for (const auto& notice : std::exchange(session.notices, {}))
            std::visit([this](const auto& it) { hear(it); }, notice);
        if (auto new_match = session.new_match()) match = std::move(new_match);
        if (!match) return;
        const auto link = match->link();
        static bool lost = false;
        if (std::exchange(lost, link.kind == LinkKind::returning) != lost)
            say(lost ? "link lost" : "back in the battle");
        if (sim && sim->results) {
            static bool told = false;
            if (!std::exchange(told, true)) say("results are in");
        }
        const char* quit_at = std::getenv("NET_QUIT_AT");
        if (quit_at && sim && sim->tick >= std::strtoul(quit_at, nullptr, 10)) {
            say("breaks down");
            std::_Exit(9);
        }
    }
};

SessionOptions options() {
    SessionOptions it{.rules = std::make_shared<qv_match::RuleSet>(qv_netplay::short_match_rules())};
    if (const char* ticket = std::getenv("NET_TICKET")) it.ticket = ticket;
    unsigned tick = 0, seconds = 0;
    if (const char* cut = std::getenv("NET_CUT"); cut && std::sscanf(cut, "%u:%u", &tick, &seconds) == 2)
        it.cut = SessionOptions::Cut{tick, seconds * qv_net::second};
    return it;
}

}  // namespace

int main(int argc, char** argv) {
    const std::string_view what = argc > 1 ? argv[1] : "";
    const auto players = static_cast<std::uint8_t>(argc > 3 ? std::strtoul(argv[3], nullptr, 10) : 2);
    Trial trial{.session = Session(options()),
                .players = players,
                .creates = what == "host" || what == "create",
                .joins = what == "join"};
    const auto address = argc > 2 ? qv_net::read_address(argv[2]) : std::nullopt;
    if (what == "host")
        trial.session.carry_out(HostGame{static_cast<std::uint16_t>(std::strtoul(argv[2], nullptr, 10)), players});
    else if (what == "back")
        trial.session.carry_out(ReturnToBattle{});
    else if (what == "find")
        trial.session.carry_out(SearchNearby{true});
    else if (address)
        trial.session.carry_out(ConnectTo{*address, {}});
    else if (const std::string_view name = argc > 2 ? argv[2] : ""; name.contains(':'))
        trial.session.carry_out(LookUpName{std::string(name.substr(0, name.rfind(':'))),
                                           static_cast<std::uint16_t>(std::atoi(&name[name.rfind(':') + 1]))});
    else
        return 1;

    while (!trial.over) {
        trial.frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(8));
    }
    trial.session.carry_out(LeaveNetwork{});
    return trial.status;
}
