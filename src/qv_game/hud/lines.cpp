#include "qv_game/hud/lines.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <vector>

#include "qv_game/words.hpp"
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
std::string with_keys(std::string text) {
    constexpr std::pair<std::string_view, std::string_view> keys[] = {{"Look", "the mouse"},
                                                                      {"Move", "WASD"},
                                                                      {"Run", "Shift"},
                                                                      {"Jump", "Space"},
                                                                      {"Crouch", "Ctrl"},
                                                                      {"Reload", "R"},
                                                                      {"Ability", "E"},
                                                                      {"Ultimate", "Q"},
                                                                      {"Fire", "the left button"},
                                                                      {"Grenade", "G"},
                                                                      {"Wave", "T"},
                                                                      {"View", "V"},
                                                                      {"Throw", "the left button"},
                                                                      {"Overview", "Tab"},
                                                                      {"Back", "Esc"},
                                                                      {"Weapon", "1 to 6"},
                                                                      {"Scope", "the right button"},
                                                                      {"Next", "Enter"},
                                                                      {"Skip", "N"},
                                                                      {"NextWeapon", "the wheel"},
                                                                      {"Strike", "the middle button"}};
    for (const auto& [action, key] : keys) {
        const std::string mark = fmt::format("{{key:{}}}", action);
        for (std::size_t at = text.find(mark); at != text.npos; at = text.find(mark))
            text.replace(at, mark.size(), named("key", key));
    }
    return text;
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
    return with_keys(filled(match_words(line.text()), numbers));
}

}  // namespace qv_game
