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

// What stands over a match about the line it comes over: how long it is, who lost it and who is back.
struct LinkWords {
    struct News {
        std::string text;
        qv_net::Time at = 0;
        bool own = false;  // the player's own return, not another's
    };
    std::deque<News> news;
    std::size_t heard = 0;                // of the match's own news
    std::optional<qv_net::Time> lost_at;  // until the player has been told of the return
    std::optional<qv_net::Time> back_at;
    std::unique_ptr<engine::ui::Tree> tree = std::make_unique<engine::ui::Tree>();
};

void show_link(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game
