#include "qv_game/sound/ears.hpp"

#include "qv_film/run.hpp"

namespace qv_game::sound {

namespace {

constexpr float head = 1.5f;  // metres over the feet

}  // namespace

Ears Ears::at(Vec3 place, Vec3 ahead, Vec3 up, std::optional<FighterId> fighter) {
    const Vec3 right = engine::normalized(cross(ahead, up));
    return {place, engine::normalized(ahead), cross(right, engine::normalized(ahead)), fighter};
}

Ears ears_of(const qv_show::TapeFrame& frame, FighterId fighter) {
    const qv_show::Body& body = frame.fighters[fighter];
    return Ears::at(body.feet + body.up * head, body.facing, body.up, fighter);
}

Ears ears_of(const qv_show::TapeFrame& frame, const qv_film::Camera& camera) {
    if (camera.eyes) return ears_of(frame, *camera.eyes);
    return Ears::at(camera.eye, camera.look - camera.eye, camera.up);
}

}  // namespace qv_game::sound
