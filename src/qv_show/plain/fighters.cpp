#include "qv_show/plain/fighters.hpp"

#include <algorithm>
#include <cmath>

#include "brenic_api/skeleton.hpp"
#include "engine/asset/library.hpp"
#include "engine/scene/animation.hpp"
#include "qv_base/text.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::plain {

namespace {

using engine::Transform;
using engine::ecs::Entity;
using engine::ecs::View;
using engine::ecs::Write;
namespace scene = engine::scene;

constexpr const char* models[] = {"humans", "reptilians", "robots", "geodes",   "mycelians", "selenites",
                                  "plants", "quantums",   "cybers", "isotopes", "cult",      "minotaurs"};

struct Figure {
    FighterId fighter = no_fighter;
    bool far_level_hidden = false;
};
struct Figures {};

void build(const View& view, const Scene& scene) {
    auto& library = view.write<engine::asset::Library>()->unmarked();
    for (const Fighter& fighter : scene.sim.fighters) {
        const std::string path =
            std::string("models/fighters/") + models[static_cast<std::size_t>(fighter.race)] + ".glb";
        view.spawn_child(scene.root, Transform{}, Figure{fighter.number}, scene::Visibility::hidden,
                         scene::ModelRoot{library.load<scene::Model>(path)});
    }
    view.put(scene.root, Figures{});
}

// The model looks along +z.
engine::Quat standing(Vec3 up, Vec3 facing) {
    const auto frame = qv_sim::geom::frame_basis(up, facing);
    return engine::rotation_of({-frame.side, up, frame.forward, {}});
}

std::string_view clip_for(const Scene& scene, const Fighter& fighter) {
    if (!fighter.is_alive()) return "Death";
    if (fighter.fall) return "Downed";
    if (!fighter.motion.grounded) return "Fall";
    const auto frame = qv_sim::geom::frame_basis(fighter.motion.up, fighter.motion.facing);
    const float ahead = dot(fighter.motion.velocity, frame.forward), right = dot(fighter.motion.velocity, frame.side);
    const float speed = length(fighter.motion.velocity);
    if (fighter.crouched) return speed > 0.3f ? "Crouch_Walk" : "Crouch_Idle";
    if (speed < 0.3f) return "Idle";
    if (std::abs(right) > std::abs(ahead)) return right > 0 ? "Strafe_R" : "Strafe_L";
    if (ahead < 0) return "Run_B";
    return speed > 0.75f * scene.sim.config->fighter.run_speed ? "Run_F" : "Walk_F";
}

void animate(scene::Animator& animator, const Scene& scene, const Fighter& fighter) {
    const auto& clips = animator.model.get()->data.clips;
    const auto clip = std::ranges::find(clips, clip_for(scene, fighter), &engine::asset::Clip::name);
    if (clip == clips.end()) return;
    // From the time of the match alone, so that the same moment always looks the same.
    const Tick since = fighter.is_alive() ? 0 : fighter.died_at.value_or(0);
    float time = (static_cast<float>(scene.frame.tick - std::min(since, scene.frame.tick)) - scene.frame.gap) / 60;
    time = fighter.is_alive() ? std::fmod(time, clip->duration) : std::min(time, clip->duration);
    animator.playing = {{.clip = static_cast<std::uint32_t>(clip - clips.begin()), .time = time, .speed = 0}};
}

bool is_own_eyes(const Scene& scene, FighterId fighter) {
    const float needed = scene.eye.mode == CameraMode::first ? 0 : 0.6f;
    return fighter == scene.viewed && scene.eye.mode <= CameraMode::first && scene.eye.outside <= 0.1f &&
           scene.eye.near > needed;
}

}  // namespace

void show_fighters(const View& view, const Scene& scene) {
    if (view.get<Figures>(scene.root) == nullptr) return build(view, scene);
    view.each<Write<Figure>, Write<Transform>, Write<scene::Visibility>>(
        [&](Entity entity, Write<Figure> figure, Write<Transform> place, Write<scene::Visibility> visibility) {
            const Fighter& fighter = scene.sim.fighters[figure->fighter];
            const Body& body = scene.frame.fighters[figure->fighter];
            const bool shown = (body.known || fighter.died_at) && scene.opacity[figure->fighter] > 0.3f &&
                               !is_own_eyes(scene, figure->fighter);
            visibility.set(shown ? scene::Visibility::inherited : scene::Visibility::hidden);
            const auto* nodes = view.get<scene::ModelNodes>(entity);
            if (!shown || nodes == nullptr) return;
            place.set({body.feet, standing(body.up, body.facing)});
            if (!figure->far_level_hidden) {
                figure.edit().far_level_hidden = true;
                for (Entity node : nodes->all)
                    if (auto level = brenic_api::split_lod_suffix(view.get<scene::Name>(node)->text); level == 1)
                        view.put(node, scene::Visibility::hidden);
            }
            if (auto animator = view.write<scene::Animator>(nodes->all.front()))
                animate(animator->edit(), scene, fighter);
        });
}

}  // namespace qv_show::plain
