#include "qv_game/net/session_step.hpp"

#include <cstdlib>

#include "brenic/run_files.hpp"
#include "engine/app/app.hpp"
#include "qv_game/net/net_play.hpp"
#include "qv_game/sound/player.hpp"
#include "qv_netplay/room_options.hpp"

namespace qv_game {

SessionOptions session_options(const cli::Launch& launch) {
    const auto& args = launch.args;
    SessionOptions options{.rules = launch.rules};
    if (args.short_match) options.rules = std::make_shared<qv_match::RuleSet>(qv_netplay::short_match_rules());
    const auto folder = brenic::run_files::settings_folder("quarvel");
    if (folder) options.ticket = *folder / "rejoin-ticket";
    if (args.net_ticket) options.ticket = *args.net_ticket;
    if (args.net_rejoin_timeout) options.rejoin_window = *args.net_rejoin_timeout * qv_net::second;
    if (args.net_cut) options.cut = SessionOptions::Cut{args.net_cut->tick, args.net_cut->length};
    options.build = args.net_build;
    options.freeze_tick = args.net_freeze;
    options.autopilot = args.autopilot;
    return options;
}

void step_session(ClientState& state, const engine::ecs::View& view) {
    Battle* battle = state.battle.get();
    const NetMatch* net = battle ? std::get_if<NetMatch>(&battle->match) : nullptr;
    if (net == nullptr) {
        state.session.frame({});
    } else {
        const auto play = net->play;
        net->watch(battle->viewed());
        const int taken = state.session.frame(command_now(*battle), [&] {
            record_tick(*battle, *play->player.match());
            sound::hear_tick(state, view);
            if (!state.is_still_picture()) play->tape.push(battle->now);  // a still picture shows the newest tick
        });
        if (taken > 0) spend_presses(battle->intent);
        play->tape.advance(view.get<engine::app::Clock>()->seconds());
        // Like a crash: no goodbye is sent, and the ticket stays.
        const auto& quit_at = state.launch.args.net_quit_at;
        if (quit_at && net->sim() != nullptr && net->sim()->tick >= *quit_at) std::_Exit(0);
    }
    if (auto match = state.session.new_match()) state.requests.push_back(StartMatch{std::move(*match)});
}

}  // namespace qv_game
