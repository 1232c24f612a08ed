#include "engine/render/temporal_smoothing.hpp"

#include <cmath>

namespace engine::render {

namespace {

// The Halton sequence: evenly spread between 0 and 1, without a visible pattern.
float halton(std::uint32_t number, std::uint32_t base) {
    float spot = 0, part = 1;
    for (; number > 0; number /= base) {
        part /= static_cast<float>(base);
        spot += part * static_cast<float>(number % base);
    }
    return spot;
}

}  // namespace

Vec2 TemporalSmoothing::jitter(std::size_t camera, gpu::Area area) const {
    const std::uint32_t number = (camera < cameras_.size() ? cameras_[camera].frames : 0) % 16 + 1;
    return {(halton(number, 2) * 2 - 1) / static_cast<float>(area.width),
            (halton(number, 3) * 2 - 1) / static_cast<float>(area.height)};
}

gpu::Texture TemporalSmoothing::join(std::size_t camera, const Camera& lens, const Mat4& clip,
                                     const gpu::Texture& depth, const gpu::Texture& light,
                                     std::vector<std::string>& passes) {
    if (camera >= cameras_.size()) cameras_.resize(camera + 1);
    SoFar& so_far = cameras_[camera];
    const gpu::TextureShape& shape = light->shape;
    const Vec2 jitter = this->jitter(camera, {0, 0, shape.width, shape.height});
    if (!so_far.picture || so_far.picture->shape != shape)
        so_far = {.picture = device_.make_texture(shape), .next = device_.make_texture(shape), .clip = clip};
    const float y = std::tan(lens.vertical_angle / 2);
    const float x = y * static_cast<float>(shape.width) / static_cast<float>(shape.height);
    // The first frames count alike; later, old ones fade out.
    const float share = std::max(1 / static_cast<float>(so_far.frames + 1), 0.08f);
    struct {
        Mat4 before;
        Vec4 ray, jitter;
    } block{so_far.clip * matrix(lens.place), {x, -y, lens.near, share}, {jitter.x, jitter.y, 0, 0}};
    passes.emplace_back("steady");
    device_.begin(
        {.name = passes.back(), .colour = gpu::ColourTarget{.texture = so_far.next, .load = gpu::Load::forget}});
    screens_.draw("steady.frag", shape.format, gpu::Blend::none, {}, device_.stage(gpu::bytes_of_value(block)),
                  {light, depth, so_far.picture});
    device_.end();
    std::swap(so_far.picture, so_far.next);
    so_far.clip = clip;
    ++so_far.frames;
    return so_far.picture;
}

}  // namespace engine::render
