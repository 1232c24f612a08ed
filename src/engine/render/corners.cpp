#include "engine/render/corners.hpp"

#include <cmath>

namespace engine::render {

gpu::Texture compute_ambient_occlusion(gpu::Device& device, Targets& targets, ScreenDrawer& screens,
                                       const Camera& camera, Vec3 sun, const gpu::Texture& depth,
                                       std::vector<std::string>& passes) {
    const auto width = static_cast<float>(depth->shape.width), height = static_cast<float>(depth->shape.height);
    const float y = std::tan(camera.vertical_angle / 2), pixel = 2 * y / height;
    const AmbientOcclusion corners = camera.ambient_occlusion.value_or(AmbientOcclusion{.strength = 0});
    const ContactShadows contact = camera.contact_shadows.value_or(ContactShadows{.reach = 0});
    // The axes of the depth picture: right, down and ahead.
    const Vec3 seen_sun{dot(sun, camera.place.x), -dot(sun, camera.place.y), -dot(sun, camera.place.z)};
    struct {
        Vec4 ray, reach, sun;
    } block{{pixel, pixel, -pixel * width / 2, -y},
            {corners.reach, corners.reach / pixel, corners.strength, camera.near},
            with_w(seen_sun, contact.reach)};

    const gpu::Format format = gpu::Format::rgba8;
    const gpu::Texture rough = targets.take(format, depth->shape.width, depth->shape.height);
    const gpu::Texture mean = targets.take(format, depth->shape.width, depth->shape.height);
    const auto pass = [&](const gpu::Texture& target, std::string_view fragment, const Constants& constants,
                          const gpu::Texture& from) {
        passes.emplace_back("corners");
        device.begin(
            {.name = passes.back(), .colour = gpu::ColourTarget{.texture = target, .load = gpu::Load::forget}});
        screens.draw(fragment, format, gpu::Blend::none, constants, device.stage(gpu::bytes_of_value(block)), {from});
        device.end();
    };
    pass(rough, "corners.frag", {{0, corners.strength > 0 ? 8 : 0}, {1, contact.reach > 0}}, depth);
    pass(mean, "corners_mean.frag", {}, rough);
    pass(rough, "corners_mean.frag", {}, mean);  // after a single pass the sampling pattern still shows
    targets.give_back(mean);
    return rough;
}

}  // namespace engine::render
