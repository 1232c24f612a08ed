#include "engine/scene/animation.hpp"

#include <algorithm>
#include <cmath>

namespace engine::scene {

namespace {

using asset::Curve;
using asset::Interpolation;

Vec4 as_vec4(Quat q) { return {q.x, q.y, q.z, q.w}; }
Quat as_quat(Vec4 v) { return {v.x, v.y, v.z, v.w}; }

// Hermite interpolation between two keys `seconds` apart.
Vec4 cubic(const Curve& curve, std::size_t key, float t, float seconds) {
    const Vec4 *from = &curve.values[key * 3], *to = from + 3;
    float t2 = t * t, t3 = t2 * t;
    return from[1] * (2 * t3 - 3 * t2 + 1) + from[2] * (seconds * (t3 - 2 * t2 + t)) + to[1] * (3 * t2 - 2 * t3) +
           to[0] * (seconds * (t3 - t2));
}

// The weighted sums of the clips' values for one node.
struct Blend {
    Vec3 translation, scale{0, 0, 0};
    Vec4 rotation{0, 0, 0, 0};
    float translation_weight = 0, rotation_weight = 0, scale_weight = 0;

    void add(const Curve& curve, Vec4 value, float weight) {
        if (curve.property == Curve::Property::translation) {
            translation += xyz(value) * weight;
            translation_weight += weight;
        } else if (curve.property == Curve::Property::scale) {
            scale += xyz(value) * weight;
            scale_weight += weight;
        } else {
            // q and -q are the same rotation; a sum needs all on the same side.
            float side = rotation.x * value.x + rotation.y * value.y + rotation.z * value.z + rotation.w * value.w;
            rotation = rotation + value * (side < 0 ? -weight : weight);
            rotation_weight += weight;
        }
    }
    void apply(Transform& to) const {
        if (translation_weight > 0) to.translation = translation / translation_weight;
        if (scale_weight > 0) to.scale = scale / scale_weight;
        if (rotation_weight > 0) to.rotation = normalized(as_quat(rotation));
    }
};

void advance(Playing& playing, const asset::Clip& clip, float seconds) {
    playing.time += seconds * playing.speed;
    if (!playing.repeat || clip.duration <= 0) {
        playing.time = std::clamp(playing.time, 0.0f, clip.duration);
        return;
    }
    playing.time = std::fmod(playing.time, clip.duration);
    if (playing.time < 0) playing.time += clip.duration;
}

void animate(const ecs::View& view) {
    float seconds = view.get<app::Clock>()->seconds();
    std::vector<Transform> places;
    view.each<ecs::Write<Animator>>([&](ecs::Write<Animator> animator) {
        const Model* model = animator->model.get();
        if (model == nullptr || animator->playing.empty()) return;
        for (Playing& playing : animator.unmarked().playing)
            if (playing.clip < model->data.clips.size()) advance(playing, model->data.clips[playing.clip], seconds);
        pose(model->data, animator->playing, animator->groups, places);
        for (std::size_t node = 0; node < std::min(places.size(), animator->nodes.size()); ++node)
            if (auto transform = view.write<Transform>(animator->nodes[node])) transform->set(places[node]);
    });
}

}  // namespace

Vec4 value_at(const Curve& curve, float time) {
    const std::size_t values = curve.interpolation == Interpolation::cubic ? 3 : 1, middle = values / 2;
    auto after = std::ranges::upper_bound(curve.times, time);
    if (after == curve.times.begin()) return curve.values[middle];
    auto key = static_cast<std::size_t>(after - curve.times.begin()) - 1;
    if (after == curve.times.end() || curve.interpolation == Interpolation::step)
        return curve.values[key * values + middle];
    float seconds = *after - curve.times[key];
    float t = (time - curve.times[key]) / seconds;
    if (curve.interpolation == Interpolation::cubic) return cubic(curve, key, t, seconds);
    Vec4 from = curve.values[key], to = curve.values[key + 1];
    if (curve.property == Curve::Property::rotation) return as_vec4(slerp(as_quat(from), as_quat(to), t));
    return from + (to - from) * t;
}

void pose(const asset::Model& model, const std::vector<Playing>& playing, const std::vector<std::uint32_t>& groups,
          std::vector<Transform>& out) {
    out.clear();
    for (const asset::ModelNode& node : model.nodes) out.push_back(node.transform);
    std::vector<Blend> blends(model.nodes.size());
    for (const Playing& one : playing) {
        // Weights below a thousandth show nothing and cost as much as the others.
        if (one.clip >= model.clips.size() || !(one.weight >= 0.001f)) continue;
        for (const Curve& curve : model.clips[one.clip].curves)
            if (curve.node >= groups.size() || (groups[curve.node] & one.groups) != 0)
                blends[curve.node].add(curve, value_at(curve, one.time), one.weight);
    }
    for (std::size_t node = 0; node < blends.size(); ++node) blends[node].apply(out[node]);
}

void add_animation(app::App& app) { app.add<animate>(app::Phase::animation); }

}  // namespace engine::scene
