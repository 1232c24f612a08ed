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

// Lessons name what a player does; the player reads the key for it.
struct KeyName {
    std::string_view action, key, pad, touched;
};
constexpr KeyName keys[] = {{"Look", "the mouse", "the right stick", "a finger dragged on the screen"},
                            {"Move", "WASD", "the left stick", "the joystick"},
                            {"Run", "Shift", "the left stick at its edge", "the joystick at its ring"},
                            {"Jump", "Space", "A", "the Jump button"},
                            {"Crouch", "Ctrl", "B", "the Crouch button"},
                            {"Reload", "R", "X", "the Reload button"},
                            {"Ability", "E", "Y", "the ability button"},
                            {"Ultimate", "Q", "▲", "the ult key"},
                            {"Fire", "the left button", "RT", "the fire button"},
                            {"Grenade", "G", "LB", "the grenade cell"},
                            {"Wave", "T", "▼", "the hand button"},
                            {"View", "V", "a press on the right stick", "the View button"},
                            {"Throw", "the left button", "RT", "the fire button"},
                            {"Overview", "Tab", "Back", "a double tap on the map"},
                            {"Back", "Esc", "Start", "the Back key"},
                            {"Weapon", "1 to 6", "◀ ▶", "a weapon slot"},
                            {"Scope", "the right button", "LT", "the Scope button"},
                            {"Next", "Enter", "A", "Next"},
                            {"Skip", "N", "a press on the left stick", "Skip"},
                            {"NextWeapon", "the wheel", "▶", "a weapon slot"},
                            {"Strike", "the middle button", "RB", "the Strike button"},
                            {"Watch", "the left button", "▶", "a tap"},
                            {"Again", "Enter", "A", "Play again"}};

std::string_view name_of(const KeyName& name, Hands hands) {
    return named("key", hands == Hands::keys ? name.key : hands == Hands::pad ? name.pad : name.touched);
}

std::string with_keys(std::string text, Hands hands) {
    for (const KeyName& name : keys) {
        const std::string mark = fmt::format("{{key:{}}}", name.action);
        for (std::size_t at = text.find(mark); at != text.npos; at = text.find(mark))
            text.replace(at, mark.size(), name_of(name, hands));
    }
    return text;
}

}  // namespace

std::string_view key_for(std::string_view action, Hands hands) {
    return name_of(*std::ranges::find(keys, action, &KeyName::action), hands);
}

std::string clock_text(qv_base::Tick ticks) {
    const qv_base::Tick seconds = whole_seconds(ticks);
    return fmt::format("{}:{:02}", seconds / 60, seconds % 60);
}

std::string text_of(const Line& line, const Sim& sim, FighterId viewed, const Names& names, Hands hands) {
    std::vector<std::string> numbers;
    for (std::size_t i = 0; i < line.number_count; ++i)
        numbers.push_back(live_text(line.numbers[i], sim, viewed, names));
    return with_keys(filled(match_words(line.text()), numbers), hands);
}

std::string_view touches(const Sim& sim, const Fighter& fighter) {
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
