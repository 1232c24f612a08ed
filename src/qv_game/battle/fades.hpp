#pragma once

#include <optional>
#include <span>
#include <vector>

#include "qv_show/haze.hpp"
#include "qv_show/scene.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_game {

using namespace qv_sim::sim;

// How much of each fighter its viewer is shown: those out of sight are not drawn at all, and nobody appears or vanishes
// from one moment to the next.
class Fades {
  public:
    // After each tick. `visible` are those that the viewer may be shown.
    void tick(const Sim& sim, std::span<const Event> events, const FighterSet& visible, FighterId viewer);

    struct Look {
        FighterId player = no_fighter, viewer = no_fighter;
        const qv_show::TapeFrame& frame;
        const qv_show::Eye& eye;
        bool all = false;   // nobody is hidden
        bool open = false;  // a film: nothing hides anybody, and nobody is seen through
        float seconds = 0;
        bool eased = true;
        std::optional<engine::render::Haze> haze;
    };
    // For each frame; by fighter, 0 for who is not drawn.
    std::span<const float> frame(const Sim& sim, const Look& look);

    // The same of the name over who is shown through walls; it goes as slowly as its fighter.
    float name(FighterId fighter, Tick now) const;

  private:
    struct One {
        bool shown = true;
        Tick since = 0;
        float from = 1;
        std::optional<Tick> placed;
        std::optional<Tick> found;  // when it was last shown through walls
        float sight = 1;            // grass, water and their like
        float clear = 1;            // one sees through friends who stand in the way, and who hide
    };
    static float share(const One& one, float time);

    std::vector<One> all_;
    std::vector<float> opacity_;
    FighterId viewer_ = no_fighter;
    float back_ = 1;              // of the viewer, while the picture has room for his head
    std::optional<Tick> jumped_;  // the viewer changed or was placed: all others appear or go at once
};

// Whom a fighter may see in a match on this machine: what a server would tell its player.
FighterSet shown_to(const Sim& sim, FighterId viewer, FighterId player);

}  // namespace qv_game
