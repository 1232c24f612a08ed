#include "engine/render/mirrors.hpp"

#include <cmath>

namespace engine::render {

gpu::Texture add_reflections(gpu::Device& device, Targets& targets, ScreenDrawer& screens, const Camera& camera,
                             const gpu::Texture& depth, const gpu::Texture& light, std::vector<std::string>& passes) {
    const auto width = static_cast<float>(depth->shape.width), height = static_cast<float>(depth->shape.height);
    const float y = std::tan(camera.vertical_angle / 2), pixel = 2 * y / height;
    struct {
        Vec4 ray, reach;
    } block{{pixel, pixel, -pixel * width / 2, -y}, {camera.mirrors->reach, camera.near, 0, 0}};
    const gpu::Format format = light->shape.format;
    const gpu::Texture mirrored = targets.take(format, depth->shape.width, depth->shape.height);
    passes.emplace_back("mirrors");
    device.begin({.name = passes.back(), .colour = gpu::ColourTarget{.texture = mirrored, .load = gpu::Load::forget}});
    screens.draw("mirrors.frag", format, gpu::Blend::none, {}, device.stage(gpu::bytes_of_value(block)),
                 {light, depth});
    device.end();
    return mirrored;
}

}  // namespace engine::render
