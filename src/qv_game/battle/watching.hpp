#pragma once

#include <optional>
#include <span>

#include "qv_show/scene.hpp"

namespace qv_game {

using namespace qv_show;

// Who is dead looks on through the eyes of others: of a partner, or first of the one who killed him.
struct Watching {
    std::optional<FighterId> fighter;  // none: the player's own
    bool asked = false;                // by whoever started the run: the player's life changes nothing
    std::optional<Tick> lost_at;       // since when the one who is watched, or the player, lies dead
    bool fast = false;                 // the rest of a local match runs eight times as fast
    bool hasty = false;                // … from the player's death on, without a key
};

struct WatchWish {
    int step = 0;  // to the next or the previous fighter
    bool faster = false;
};

// After the ticks of each frame; `log` are the events of the last seconds.
void watch(Watching& watching, const Sim& sim, std::span<const Happened> log, FighterId player, const WatchWish& wish);

// Whether there is somebody else to look on through.
bool has_other_eyes(const Sim& sim, FighterId player, FighterId viewed);

}  // namespace qv_game
