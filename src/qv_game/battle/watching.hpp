#pragma once

#include <optional>
#include <span>

#include "qv_show/scene.hpp"

namespace qv_game {

using namespace qv_show;

// A dead player watches through the eyes of others: a partner's, or else first his killer's.
struct Watching {
    std::optional<FighterId> fighter;  // none: the player's own
    bool asked = false;                // by the command line or a film: applies even while the player lives
    std::optional<Tick> lost_at;       // when the one who is watched, or the player, died
    bool fast = false;                 // the rest of a local match runs eight times as fast
    bool fast_after_death = false;     // … from the player's death on, without a key
};

struct WatchWish {
    int step = 0;  // to the next or the previous fighter
    bool faster = false;
};

// After the ticks of each frame; `log` are the events of the last seconds.
void watch(Watching& watching, const Sim& sim, std::span<const TimedEvent> log, FighterId player,
           const WatchWish& wish);

// Whether there is somebody else to watch.
bool can_watch_others(const Sim& sim, FighterId player, FighterId viewed);

}  // namespace qv_game
