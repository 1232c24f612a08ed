#pragma once

#include <vector>

#include "qv_show/effects/glows/glows.hpp"

namespace qv_show::effects {

// What gives a fighter light for as long as it lasts.
enum class Lasts : std::uint8_t {
    healing,
    scan,
    mirror,
    heat,
    radiation,
    charge,
    tangle,
    ultimate,
    link,
    water,  // this and what follows stays where it was left
    lava,
    eraser
};

// Such lights come softly. When they are over, what was seen of them last fades away round their fighter.
class Lasting {
  public:
    // In every frame in which it lasts; `add()` adds its light to `glows`.
    void keep(const Scene& scene, Glows& glows, FighterId fighter, Lasts kind, auto&& add) {
        const std::size_t first = glows.all.size(), first_flare = glows.flares.size();
        add();
        keep(scene, glows, fighter, kind, first, first_flare);
    }
    // After all that lasts.
    void fade(const Scene& scene, Glows& glows);

  private:
    struct One {
        FighterId fighter;
        Lasts kind{};
        float share = 0;  // of its light
        bool here = true;
        Vec3 feet;
        std::vector<Glow> glows;
        std::vector<Flare> flares;
    };
    std::vector<One> all_;
    bool begun_ = false;  // whatever lasts in the first frame has come before it

    void keep(const Scene& scene, Glows& glows, FighterId fighter, Lasts kind, std::size_t first,
              std::size_t first_flare);
};

}  // namespace qv_show::effects
