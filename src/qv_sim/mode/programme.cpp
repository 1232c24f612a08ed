#include "qv_sim/mode/programme.hpp"

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/flow.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/mode/timers.hpp"
#include "qv_sim/mode/tutorial.hpp"

namespace qv_sim::mode {

using config::GameMode;

namespace {

void turn_at_random(Mode& mode, std::uint32_t start_twists, config::Chance repeat, Tick end) {
    mode.drive.at_random = true;
    mode.drive.quick_count = start_twists;
    mode.drive.quick_ticks = mode.plan.scramble_end / start_twists;
    mode.drive.repeat_permille = repeat.thousandths;
    mode.drive.end = end;
}

}  // namespace

Mode make_mode(const MatchSetup& setup) {
    const auto& config = *setup.config;
    const int pace = setup.mode == GameMode::BattleRoyale ? setup.size : 2;
    Mode mode{.kind = setup.mode, .player = setup.player};
    if (setup.mode == GameMode::Tutorial) {
        mode.player = student_race(setup);
        mode.lessons = Lessons{.chapter = setup.chapter, .step = setup.step};
    }
    mode.plan = draw_plan(setup.mode, config, setup.size, setup.seed);
    mode.drive.lead = beat(config.flow, pace);
    mode.drive.warning = config.flow.twist_warning;
    mode.drive.rotation = config.flow.twist_rotation;

    const auto& deathmatch = config.modes.deathmatch;
    if (setup.mode == GameMode::Deathmatch)
        turn_at_random(mode, deathmatch.start_twists, deathmatch.repeat, deathmatch.time_limit);
    // The Cube behind the menu turns for as long as anybody looks.
    if (setup.mode == GameMode::MenuBackdrop) turn_at_random(mode, 1, {250}, longest_match);
    return mode;
}

void mix(qv_cube::Cube& cube) {
    for (std::uint8_t turn = 0; turn < 2 * cube.size; ++turn)
        qv_cube::turn(cube, {0, static_cast<qv_cube::Axis>(turn % 3), static_cast<std::uint8_t>(turn % cube.size)});
}

}  // namespace qv_sim::mode
