#include "qv_sim/mode/programme.hpp"

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/flow.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/mode/rules.hpp"

namespace qv_sim::mode {

Mode make_mode(const MatchSetup& setup) {
    const auto& flow = setup.config->flow;
    Mode mode{.kind = setup.mode, .player = setup.player};
    mode.drive.lead = beat(flow, 2);
    mode.drive.warning = flow.twist_warning;
    mode.drive.rotation = flow.twist_rotation;
    traits_of(setup.mode).rules->plan(setup, mode);
    return mode;
}

void turn_at_random(Mode& mode, Tick start, std::uint32_t start_twists, config::Chance repeat, Tick end) {
    mode.plan = {.scramble_end = start, .solved_at = start};
    mode.drive.at_random = true;
    mode.drive.quick_count = start_twists;
    mode.drive.quick_ticks = start / start_twists;
    mode.drive.repeat_permille = repeat.thousandths;
    mode.drive.end = end;
}

void scramble_for_menu(qv_cube::Cube& cube) {
    for (std::uint8_t turn = 0; turn < 2 * cube.size; ++turn)
        qv_cube::turn(cube, {0, static_cast<qv_cube::Axis>(turn % 3), static_cast<std::uint8_t>(turn % cube.size)});
}

}  // namespace qv_sim::mode
