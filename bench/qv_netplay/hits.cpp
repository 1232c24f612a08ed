#include <cstdio>
#include <map>
#include <set>

#include "qv_netplay/gathering.hpp"
#include "qv_sim/game/shots.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

// Whether shots hit what a player sees: how many of the bullets that meet a running target on the shooter's own screen
// hurt it on the server, for each kind of line. Fails below 95 %.

using namespace qv_netplay;
using namespace qv_netplay::test;

namespace {

constexpr float runs = 3;  // m/s

struct Meeting {
    sim::FighterId shooter, target;
    Tick fired = 0;

    friend auto operator<=>(const Meeting&, const Meeting&) = default;
};

// The player's own bullets that were in the air a tick ago and have since met a fighter.
struct Screen {
    std::vector<sim::Bullet> flying;

    void look(const Guest& guest, std::set<Meeting>& met) {
        const auto& match = guest.player->match()->sim;
        const auto own = guest.player->replica()->own();
        for (const auto& bullet : flying) {
            const auto same = [&](const sim::Bullet& it) {
                return it.shot == bullet.shot && it.direction == bullet.direction;
            };
            if (std::ranges::any_of(match.bullets, same)) continue;
            const auto hit = qv_sim::game::trace(match, qv_sim::arena::For::Shot, bullet.position, bullet.direction,
                                                 bullet.speed / 60, {.shooter = own});
            const auto target = static_cast<sim::FighterId>(hit.struck.number);
            if (hit.struck.kind == sim::StruckKind::fighter && length(match.fighters[target].motion.velocity) >= runs)
                met.insert({own, target, bullet.shot & ~qv_sim::game::predicted});
        }
        flying.clear();
        for (const auto& bullet : match.bullets)
            if (bullet.shooter == own && bullet.shot & qv_sim::game::predicted) flying.push_back(bullet);
    }
};

bool play(int round_trip_ms) {
    constexpr Tick flight = 45;  // the longest that a bullet takes to its target, with some time for the damage
    std::size_t shots = 0, landed = 0;
    for (const std::uint64_t seed : {7, 8, 9}) {
        std::set<Meeting> seen;
        std::map<std::pair<sim::FighterId, sim::FighterId>, std::set<Tick>> hurt;
        Gathering game({.delay = static_cast<Time>(round_trip_ms) * 500});
        const auto room = game.fill_room(12, {.seed = seed, .mode = deathmatch});
        std::map<const Player*, Screen> screens;
        for (auto& guest : game.guests)
            guest.on_tick = [&](const Guest& it) { screens[it.player.get()].look(it, seen); };
        game.run(5 * second);  // until it is there
        for (Tick last = 0; game.now < 200 * second;) {
            game.run(2'000);
            const auto* host = game.server.match(room);
            if (!host || host->sim.results) break;
            if (host->sim.tick == last) continue;
            last = host->sim.tick;
            for (const auto& event : host->events)
                if (const auto* it = std::get_if<sim::Damaged>(&event); it && it->cause.kind == sim::CauseKind::weapon)
                    hurt[{it->cause.fighter, it->fighter}].insert(last);
                else if (const auto* stopped = std::get_if<sim::ShieldStopped>(&event))
                    hurt[{stopped->attacker, stopped->fighter}].insert(last);
        }
        for (const auto& it : seen) {
            const auto& ticks = hurt[{it.shooter, it.target}];
            const auto hit = ticks.lower_bound(it.fired);
            landed += hit != ticks.end() && *hit <= it.fired + flight;
        }
        shots += seen.size();
    }
    const double share = shots == 0 ? 0 : 100 * static_cast<double>(landed) / static_cast<double>(shots);
    std::printf("%3d ms: %zu shots met a running target on the screen, %.1f %% of them hit it\n", round_trip_ms, shots,
                share);
    std::fflush(stdout);
    return share >= 95;
}

}  // namespace

int main() {
    bool fine = true;
    for (const int round_trip : {20, 100, 200}) fine &= play(round_trip);
    return fine ? 0 : 1;
}
