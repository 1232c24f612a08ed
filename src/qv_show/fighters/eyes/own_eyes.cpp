#include "qv_show/fighters/eyes/own_eyes.hpp"

#include "qv_show/smooth.hpp"

namespace qv_show::fighters {

constexpr float leaves_eyes = 0.6f;  // of the way from the shoulder to the eyes

bool seen_from_own_eyes(const Scene& scene, FighterId fighter) {
    const float needed = scene.eye.mode == CameraMode::first ? 0 : leaves_eyes;
    return fighter == scene.viewed && scene.eye.mode <= CameraMode::first && scene.eye.outside <= 0.1f &&
           scene.eye.near > needed;
}

float seen_from_outside(const Scene& scene, FighterId fighter) {
    if (seen_from_own_eyes(scene, fighter)) return 0;
    if (fighter != scene.viewed || scene.eye.near <= 0) return 1;
    return smooth(1 - scene.eye.near / leaves_eyes);
}

}  // namespace qv_show::fighters
