#include "qv_sim/mode/programme.hpp"

#include "qv_sim/config/config.hpp"

namespace qv_sim::mode {

using config::GameMode;

namespace {

// The Cube behind the menu turns now and then for as long as anybody looks.
constexpr std::uint32_t menu_start_twists = 1;
constexpr Tick menu_start_time = 120;
constexpr std::uint16_t menu_repeat_permille = 250;
constexpr Tick longest_match = 24 * 60 * 60 * config::ticks_per_second;

void turn_at_random(Mode& mode, std::uint32_t start_twists, Tick start_time, std::uint16_t repeat, Tick end) {
    mode.plan.scramble_end = mode.plan.solved_at = start_time;
    mode.drive.at_random = true;
    mode.drive.quick_count = start_twists;
    mode.drive.quick_ticks = start_time / start_twists;
    mode.drive.repeat_permille = repeat;
    mode.drive.end = end;
}

}  // namespace

Mode make_mode(const MatchSetup& setup) {
    const auto& config = *setup.config;
    const int pace = setup.mode == GameMode::BattleRoyale ? setup.size : 2;
    Mode mode{.kind = setup.mode, .player = setup.player};
    mode.drive.lead = beat(config.flow, pace);
    mode.drive.warning = config.flow.twist_warning;
    mode.drive.rotation = config.flow.twist_rotation;

    const auto& deathmatch = config.modes.deathmatch;
    if (setup.mode == GameMode::BattleRoyale) mode.plan = draw_plan(config, setup.size, setup.seed);
    if (setup.mode == GameMode::Deathmatch)
        turn_at_random(mode, deathmatch.start_twists, deathmatch.start_time, deathmatch.repeat.thousandths,
                       deathmatch.time_limit);
    if (setup.mode == GameMode::MenuBackdrop)
        turn_at_random(mode, menu_start_twists, menu_start_time, menu_repeat_permille, longest_match);
    return mode;
}

}  // namespace qv_sim::mode
