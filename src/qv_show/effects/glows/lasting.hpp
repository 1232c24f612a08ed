#pragma once

#include <vector>

#include "qv_show/effects/glows/glows.hpp"

namespace qv_show::effects {

// States of a fighter that shine for as long as they last.
enum class LastingState : std::uint8_t {
    healing,
    scan,
    mirror,
    heat,
    radiation,
    charge,
    tangle,
    ultimate,
    link,
    water,  // this and the next ones stay where they were left
    lava,
    eraser
};

// Fades such lights in. When one is over, its last frame fades out around its fighter.
class Lasting {
  public:
    // Call it in every frame in which the state lasts; `add()` adds its light to `glows`.
    void keep(const Scene& scene, Glows& glows, FighterId fighter, LastingState kind, auto&& add) {
        const std::size_t first = glows.all.size(), first_flare = glows.flares.size();
        add();
        keep(scene, glows, fighter, kind, first, first_flare);
    }
    // Call it once per frame, after the last `keep`.
    void fade(const Scene& scene, Glows& glows);

  private:
    struct One {
        FighterId fighter;
        LastingState kind{};
        float share = 0;  // of its light
        bool here = true;
        Vec3 feet;
        std::vector<Glow> glows;
        std::vector<Flare> flares;
    };
    std::vector<One> all_;
    bool begun_ = false;  // what lasts in the first frame doesn't fade in

    void keep(const Scene& scene, Glows& glows, FighterId fighter, LastingState kind, std::size_t first,
              std::size_t first_flare);
};

}  // namespace qv_show::effects
