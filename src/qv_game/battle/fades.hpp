#pragma once

#include <optional>
#include <span>
#include <vector>

#include "qv_show/haze.hpp"
#include "qv_show/scene.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_game {

using namespace qv_sim::sim;

// How opaque the viewer sees each fighter. Those out of sight are not drawn at all, and nobody pops in or out.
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
    // Call it every frame. Returns the opacity of each fighter, 0 for those who are not drawn.
    std::span<const float> frame(const Sim& sim, const Look& look);

    // The same for the name above a fighter who is shown through walls. It fades as slowly as he does.
    float name(FighterId fighter, Tick now) const;

  private:
    struct One {
        bool shown = true;
        Tick since = 0;
        float from = 1;
        std::optional<Tick> placed;
        std::optional<Tick> found;  // when it was last shown through walls
        float sight = 1;            // goes to 0 in grass, water and the like
        float clear = 1;            // friends who hide or stand in the way are see-through
    };
    static float share(const One& one, float time);

    std::vector<One> all_;
    std::vector<float> opacity_;
    FighterId viewer_ = no_fighter;
    float own_opacity_ = 1;       // the viewer's own: 0 while his head doesn't fit into the picture
    std::optional<Tick> jumped_;  // the viewer changed or was placed: all others appear or go at once
};

// Whom a fighter may see in a match on this machine: those that a server would report to his player.
FighterSet shown_to(const Sim& sim, FighterId viewer, FighterId player);

}  // namespace qv_game
