#include "qv_show/effects/glows/lasting.hpp"

#include <algorithm>
#include <span>
#include <utility>

#include "qv_show/smooth.hpp"

namespace qv_show::effects {

namespace {

constexpr float fade_in_time = 0.25f, fade_out_time = 0.4f;  // seconds

void dim(std::span<Glow> glows, std::span<Flare> flares, float share) {
    for (Glow& glow : glows) glow.opacity *= share;
    for (Flare& flare : flares) flare.lumens *= share;
}

}  // namespace

void Lasting::keep(const Scene& scene, Glows& glows, FighterId fighter, LastingState kind, std::size_t first,
                   std::size_t first_flare) {
    const std::span shining = std::span(glows.all).subspan(first);
    const std::span lighting = std::span(glows.flares).subspan(first_flare);
    auto one = std::ranges::find_if(all_, [&](const One& it) { return it.fighter == fighter && it.kind == kind; });
    if (one == all_.end()) one = all_.insert(one, One{.fighter = fighter, .kind = kind});
    one->here = true;
    one->share = std::min(one->share + (scene.eased && begun_ ? scene.seconds / fade_in_time : 1), 1.0f);
    one->feet = scene.frame.fighters[fighter].feet;
    one->glows.assign(shining.begin(), shining.end());
    one->flares.assign(lighting.begin(), lighting.end());
    dim(shining, lighting, smooth(one->share));
}

void Lasting::fade(const Scene& scene, Glows& glows) {
    begun_ = true;
    constexpr float leap = 1;  // metres in a frame: if a fighter jumps farther, the light stays behind
    for (One& one : all_) {
        if (std::exchange(one.here, false)) continue;
        one.share -= scene.eased ? scene.seconds / fade_out_time : 1;
        if (one.share <= 0 || scene.opacity[one.fighter] <= 0) {
            one.share = 0;
            continue;
        }
        const Vec3 feet = scene.frame.fighters[one.fighter].feet, way = feet - one.feet;
        one.feet = feet;
        if (one.kind < LastingState::water && length(way) < leap) {
            for (Glow& glow : one.glows) glow.place.translation += way;
            for (Flare& flare : one.flares) flare.at += way;
        }
        const std::size_t first = glows.all.size(), first_flare = glows.flares.size();
        glows.all.insert(glows.all.end(), one.glows.begin(), one.glows.end());
        glows.flares.insert(glows.flares.end(), one.flares.begin(), one.flares.end());
        dim(std::span(glows.all).subspan(first), std::span(glows.flares).subspan(first_flare), smooth(one.share));
    }
    std::erase_if(all_, [](const One& one) { return one.share <= 0; });
}

}  // namespace qv_show::effects
