#include "engine/render/rehearsal.hpp"

#include <algorithm>

namespace engine::render {

namespace {

constexpr std::uint32_t width = 64, height = 32;

asset::Mesh triangle() {
    return {.positions = {{-0.1f, -0.1f, 0}, {0.1f, -0.1f, 0}, {0, 0.1f, 0}}, .normals = {3, Vec3{0, 0, 1}}};
}
asset::Mesh skinned_triangle() {
    asset::Mesh mesh = triangle();
    mesh.joints.assign(3, {});
    mesh.weights.assign(3, {1, 0, 0, 0});
    return mesh;
}

}  // namespace

Rehearsal::Rehearsal(gpu::Device& device, const DefaultVertex& fallback)
    : device_(device),
      still_(upload(device, fallback, triangle())),
      skinned_(upload(device, fallback, skinned_triangle())) {}

void Rehearsal::expect(const std::vector<PassLook>& looks) {
    if (looks == looks_) return;
    looks_ = looks;
    done_.clear();
}

Frame Rehearsal::next(const Frame& frame, const std::vector<PassLook>& looks) {
    // The loading picture should keep moving: only as many at once as the driver manages in time.
    using namespace std::chrono_literals;
    const auto now = std::chrono::steady_clock::now();
    at_once_ = std::clamp<std::size_t>(now - last_ < 50ms ? at_once_ * 2 : at_once_ / 2, 1, 64);
    last_ = now;

    if (!screen_) {
        const auto small = [&](gpu::Format format) {
            return device_.make_texture({.format = format, .width = width, .height = height, .target = true});
        };
        screen_ = small(gpu::Format::rgba8);
        view_ = small(gpu::Format::rgba8_srgb);
    }
    Frame small{.sun = frame.sun, .ambient = frame.ambient, .lines = frame.lines};
    for (const PassLook& look : looks) {
        small.foreseen.spots |= look.spots > 0;
        small.foreseen.spot_shadows |= look.spots > 1;
        small.foreseen.sun_cascades = std::max<std::uint32_t>(small.foreseen.sun_cascades, look.sun_cascades);
    }
    if (small.foreseen.spot_shadows)
        small.lamps.push_back(
            {.position = {0, 0, 1}, .spot = true, .direction = {0, 0, -1}, .shadow_size = 64, .layers = ~0ull});
    for (Camera camera : frame.cameras) {
        camera.place = {};
        camera.target = camera.target ? view_ : screen_;
        camera.area.reset();
        small.cameras.push_back(std::move(camera));
    }
    on_stage_.clear();
    for (const Thing& thing : frame.things) {
        if (on_stage_.size() == at_once_) break;
        const bool skinned = !thing.joints.empty() && thing.mesh->skinned();
        const Wearer wearer{thing.material->number, skinned, thing.layers};
        if (done_.contains(wearer) || !on_stage_.insert(wearer).second) continue;
        Thing actor{.mesh = skinned ? &skinned_ : &still_,
                    .material = thing.material,
                    .place = Transform{{0, 0, -2}}.affine(),
                    .layers = thing.layers,
                    .casts_shadow = thing.casts_shadow,
                    .never_culled = true};
        if (skinned) actor.joints = {&joint_, 1};
        small.things.push_back(actor);
        // Anything solid may fade later.
        actor.colour.w = 0.5f;
        if (!thing.material->blended()) small.things.push_back(actor);
    }
    return small;
}

void Rehearsal::mark_done() { done_.merge(on_stage_); }

}  // namespace engine::render
