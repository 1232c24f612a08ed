#pragma once

#include <cmath>
#include <vector>

namespace qv_show {

// When a light flashed: up by a tenth of white, and down again. One that is nearly white all the time does not flash.
struct Flashes {
    std::vector<int> ticks;
    float last = 0;  // the highest since it began to rise, or the lowest since it began to fall
    bool rises = false;

    void see(int tick, float light) {
        constexpr float step = 0.1f, white = 0.8f;
        if (rises ? light > last : light < last) last = light;
        if (std::abs(light - last) < step || std::min(light, last) > white) return;
        if (rises) ticks.push_back(tick);
        rises = !rises;
        last = light;
    }
    // More than three a second can harm people.
    bool harms(int tick) const { return ticks.size() > 3 && ticks[ticks.size() - 4] + 60 > tick; }
};

}  // namespace qv_show
