#include "qv_show/plain/crosshair.hpp"

#include "engine/scene/components.hpp"

namespace qv_show::plain {

void show_crosshair(const engine::ecs::View& view, const Scene& scene) {
    const Eye& eye = scene.eye;
    if (eye.outside > 0 || scene.film != nullptr) return;
    auto& lines = view.write<engine::scene::Lines>()->edit().all;
    constexpr engine::Vec4 white{1, 1, 1, 1};
    const auto at = [&](float x, float y) {
        return eye.place.translation + engine::rotate(eye.place.rotation, {x, y, -1});
    };
    for (const float side : {-1.0f, 1.0f}) {
        lines.push_back({.from = at(side * 0.005f, 0), .to = at(side * 0.014f, 0), .colour = white, .width = 2});
        lines.push_back({.from = at(0, side * 0.005f), .to = at(0, side * 0.014f), .colour = white, .width = 2});
    }
}

}  // namespace qv_show::plain
