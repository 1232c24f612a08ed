#include "brenic_api/viewport.hpp"

namespace brenic_api {

std::optional<engine::Vec2> world_to_viewport(const ViewportCamera& camera, engine::Vec3 point) {
    engine::Vec4 clip = camera.clip_from_view * engine::with_w(engine::inverse(camera.place).point(point), 1);
    engine::Vec3 seen = engine::xyz(clip) / clip.w;
    // Written so that NaN fails.
    if (!(seen.z >= 0 && seen.z <= 1) || seen.x != seen.x || seen.y != seen.y) return {};
    return engine::Vec2{camera.origin.x + camera.size.x * (seen.x + 1) / 2,
                        camera.origin.y + camera.size.y * (1 - seen.y) / 2};
}

}  // namespace brenic_api
