#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <string>

#include "engine/ecs/view.hpp"
#include "engine/ui/tree.hpp"
#include "qv_net/match_clock.hpp"

namespace qv_game {

struct ClientState;

// What is shown over a network match about its connections: the player's latency, who lost his and who is back.
struct LinkWords {
    struct News {
        std::string text;
        qv_net::Time at = 0;
        bool own = false;  // the player's own return, not another's
    };
    std::deque<News> news;
    std::size_t heard = 0;        // how many of the match's own news have been handled …
    qv_net::Tick start_tick = 0;  // … since this tick, in which the match was joined
    bool returning = false;       // until the player has been told how it went
    std::optional<qv_net::Time> back_at;
    std::optional<qv_net::Tick> bot_since;  // since when a bot plays for the player
    qv_net::Tick bot_played = 0;            // … and for how many ticks one did before
    std::unique_ptr<engine::ui::Tree> tree = std::make_unique<engine::ui::Tree>();
};

void show_link(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game
