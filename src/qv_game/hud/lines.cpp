#include "qv_game/hud/lines.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <vector>

#include "qv_game/words.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/orders.hpp"

namespace qv_game {

using namespace qv_sim::sim;

namespace {

constexpr qv_base::Tick second = 60;

qv_base::Tick whole_seconds(qv_base::Tick ticks) { return (ticks + second - 1) / second; }

std::string live_text(const LiveNumber& live, const Sim& sim, FighterId viewed, const Names& names) {
    const auto& fighters = sim.fighters;
    const qv_base::Tick left = live.value > sim.tick ? live.value - sim.tick : 0;
    switch (live.kind) {
        case LiveKind::time_run: return clock_text(sim.tick / second * second);
        case LiveKind::alive: return fmt::to_string(std::ranges::count_if(fighters, &Fighter::in_play));
        case LiveKind::fighters: return fmt::to_string(fighters.size());
        case LiveKind::own_kills: return fmt::to_string(viewed < fighters.size() ? fighters[viewed].kills : 0);
        case LiveKind::most_kills:
            return fmt::to_string(fighters.empty() ? 0 : std::ranges::max(fighters, {}, &Fighter::kills).kills);
        case LiveKind::own_return: {
            const auto timer = std::ranges::find(sim.returns, std::uint32_t{viewed.value}, &Timer::number);
            const bool runs = timer != sim.returns.end() && timer->due > sim.tick;
            return fmt::to_string(runs ? whole_seconds(timer->due - sim.tick) : 0);
        }
        case LiveKind::name: return names(FighterId(live.who));
        default: return clock_text(left);
    }
}

}  // namespace

std::string clock_text(qv_base::Tick ticks) {
    const qv_base::Tick seconds = whole_seconds(ticks);
    return fmt::format("{}:{:02}", seconds / 60, seconds % 60);
}

std::string text_of(const Line& line, const Sim& sim, FighterId viewed, const Names& names) {
    std::vector<std::string> numbers;
    for (std::size_t i = 0; i < line.number_count; ++i)
        numbers.push_back(live_text(line.numbers[i], sim, viewed, names));
    return filled(translate(line.text()), numbers);
}

std::string_view affected_note(const Sim& sim, const Fighter& fighter) {
    if (!fighter.in_play || sim.tick < sim.mode->plan.scramble_end) return {};
    const Ahead& next = sim.calendar->forecast.next;
    if (const auto* blackout = std::get_if<Blackout>(&next))
        return blackout->rooms.has(fighter.room) ? words("hud.dark_too") : "";
    const auto* twist = std::get_if<Twist>(&next);
    if (twist == nullptr) return {};
    const qv_cube::Cell cell = cell_of(sim.cube, qv_cube::block_of(sim.cube.size, fighter.room));
    return cell[twist->move.axis] == twist->move.layer ? words("hud.turns_too") : "";
}

}  // namespace qv_game
