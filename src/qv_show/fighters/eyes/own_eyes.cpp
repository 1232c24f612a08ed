#include "qv_show/fighters/eyes/own_eyes.hpp"

#include "qv_show/smooth.hpp"

namespace qv_show::fighters {

constexpr float first_person_share = 0.6f;  // of the way from the shoulder to the eyes

bool is_in_first_person(const Scene& scene, FighterId fighter) {
    const float needed = scene.eye.mode == CameraMode::first ? 0 : first_person_share;
    return fighter == scene.viewed && scene.eye.mode <= CameraMode::first && scene.eye.outside <= 0.1f &&
           scene.eye.near > needed;
}

float body_opacity(const Scene& scene, FighterId fighter) {
    if (is_in_first_person(scene, fighter)) return 0;
    if (fighter != scene.viewed || scene.eye.near <= 0) return 1;
    return smooth(1 - scene.eye.near / first_person_share);
}

}  // namespace qv_show::fighters
