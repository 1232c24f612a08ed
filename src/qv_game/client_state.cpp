#include "qv_game/client_state.hpp"

#include "qv_game/net/session_step.hpp"

namespace qv_game {

ClientState first_state(const cli::Launch& launch, const std::shared_ptr<qv_netplay::Machine>& machine) {
    ClientState state{.launch = launch};
    // Cameras and rounded corners take up a little of a phone's short sides.
    if (const auto scale = launch.args.phone)
        state.device = Phone{.pages = {.scale = *scale, .margin = 24}, .emulated = true};
    state.menu.choices.machine = machine;
    SessionOptions options = session_options(launch);
    options.machine = machine;
    state.session = Session(std::move(options));
    state.frames = film::frames_of(launch);
    state.readouts = {.frame_rate = launch.args.show_fps, .bots = launch.args.debug_bots};
    return state;
}

}  // namespace qv_game
