#include "qv_show/fighters/guardians_and_turrets.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <map>
#include <utility>

#include "brenic_api/skeleton.hpp"
#include "engine/asset/library.hpp"
#include "engine/scene/animation.hpp"
#include "qv_base/log.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/fighters/body/clips.hpp"
#include "qv_show/fighters/body/figure.hpp"
#include "qv_show/fighters/body/item_models.hpp"
#include "qv_show/fighters/eyes/own_eyes.hpp"
#include "qv_show/happened.hpp"
#include "qv_show/haze.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::Transform;
using engine::Vec4;
using engine::ecs::Entity;
using engine::ecs::View;
namespace scene = engine::scene;

constexpr qv_base::Log log{"qv_show::fighters"};
constexpr float fall_ticks = 132, fades_from = 72;  // since the death of a guardian
constexpr float morph_seconds = 0.5f;               // seconds, from a fighter into a turret and back
constexpr std::string_view guardian_model = "models/guardian.glb";
constexpr Vec3 guardian_rim{1.1f, 0.45f, 2.5f};

enum class Kind : std::uint8_t { guardian, turret };
using Key = std::pair<Kind, std::uint32_t>;

struct One {
    Entity model, hand;
    Body body;  // as it was last
    std::string_view clip = "Idle", before = "Idle";
    float since = 0, before_since = 0;  // seconds, when the clips began
    float raised = 0;                   // how far its hand is up, from 0 to 1
    bool here = false, dressed = false;
    float turned = 0;  // how far a fighter has become a turret
    std::optional<Tick> died;
    std::vector<Entity> parts;
    Vec4 colour{1, 1, 1, 1};
};
enum class Checked : std::uint8_t { not_yet, usable, faulty };
struct Others {
    std::map<Key, One> all;
    Checked guardians = Checked::not_yet;  // their model
    std::optional<Turning> turning;        // in the last frame
};

void play(const Scene& scene, One& one, std::string_view clip) {
    if (one.clip == clip) return;
    one.before = std::exchange(one.clip, clip);
    one.before_since = std::exchange(one.since, scene.frame.seconds());
}

void put(const View& view, const Scene& scene, Others& others, Key key, CensusKind kind, const std::string& model,
         const Body& body, std::string_view clip) {
    One& one = others.all[key];
    one.here = true;
    one.body = body;
    play(scene, one, clip);
    if (one.model) return;
    auto& library = view.write<engine::asset::Library>()->unmarked();
    one.model = view.spawn_child(scene.root, Transform{body.feet, upright_rotation(body.up, body.facing)}, kind,
                                 scene::Visibility::inherited, scene::ModelRoot{library.load<scene::Model>(model)});
    if (key.first == Kind::turret) view.put(one.model, ItemModel{kits::Item::turret});
}

std::string_view clip_of(const Guardian& guardian) {
    if (guardian.swing_left > 0) return "Melee";
    return length(guardian.motion.velocity) > 0.3f ? "Walk_F" : "Idle";
}

// How far its hand is raised: up while the beam charges, and down again when most of the beam has faded.
float hand_raise(const Guardian& guardian, const qv_sim::config::GuardianConfig& config) {
    constexpr float up = 15, stays = 18, down = 27;  // ticks
    if (guardian.beam_charge > 0) return smooth(guardian.beam_charge / up);
    if (guardian.beam_rest == 0) return 0;
    const auto rest = static_cast<float>(config.beam_interval - config.beam_charge);
    return 1 - smooth((rest - guardian.beam_rest - stays) / down);
}

void put_all(const View& view, const Scene& scene, Others& others) {
    const Sim& sim = scene.sim;
    for (const Guardian& guardian : sim.guardians->all) {
        if (others.guardians == Checked::faulty) break;
        const auto body = std::ranges::find(scene.frame.guardians, guardian.number.value, &Body::number);
        if (body == scene.frame.guardians.end()) continue;
        const Key key{Kind::guardian, guardian.number.value};
        put(view, scene, others, key, CensusKind::guardian, std::string(guardian_model), *body, clip_of(guardian));
        // The hand also sinks slowly when the guardian is interrupted.
        float& raised = others.all[key].raised;
        raised = std::max(hand_raise(guardian, sim.config->guardian), scene.eased ? raised - 4 * scene.seconds : 0);
    }
    for (const Turret& turret : sim.laid->turrets) {
        const Key key{Kind::turret, turret.owner};
        put(view, scene, others, key, CensusKind::turret, "models/turret.glb", scene.frame.fighters[turret.owner], "");
        const Fighter& owner = sim.fighters[turret.owner];
        const auto whole = static_cast<float>(sim.config->races.race(owner.race).ultimate.time.count);
        const float left = static_cast<float>(owner.ultimate.until) / 60 - scene.frame.seconds();
        others.all[key].turned = std::clamp((whole / 60 - left) / morph_seconds, 0.0f, 1.0f);
    }
}

// A guardian that died before the first frame, as in a picture taken at a later tick, lies where the tape has it.
void put_fallen(const View& view, const Scene& scene, Others& others) {
    for (const TimedEvent& happened : scene.events) {
        const auto* died = std::get_if<GuardianDied>(&happened.event);
        if (died == nullptr || static_cast<float>(scene.frame.tick - happened.tick) > fall_ticks) continue;
        const Key key{Kind::guardian, died->guardian.value};
        const auto body = std::ranges::find(scene.frame.guardians, died->guardian.value, &Body::number);
        if (others.all.contains(key) || body == scene.frame.guardians.end()) continue;
        put(view, scene, others, key, CensusKind::guardian, std::string(guardian_model), *body, "Death");
        One& one = others.all[key];
        one.died = happened.tick;
        one.since = static_cast<float>(happened.tick) / 60;
        one.here = false;
    }
}

void dress(const View& view, const scene::ModelNodes& nodes, Kind kind, One& one) {
    for (Entity node : nodes.all) {
        const std::string& name = view.get<scene::Name>(node)->text;
        if (name == "socket_hand_r" || name == "muzzle_0") one.hand = node;
        const auto level = brenic_api::split_lod_suffix(name);
        if (level && *level != 0) view.put(node, scene::Visibility::hidden);
        for (Entity part : view.world().children(node))
            if (const auto* drawn = view.get<scene::Drawn>(part)) {
                if (kind == Kind::guardian) add_rim_light(drawn->material, guardian_rim);
                one.parts.push_back(part);
            }
    }
    one.dressed = true;
}

void pose(const View& view, const Scene& scene, Entity first, const One& one) {
    constexpr float blend_seconds = 0.22f;  // seconds, from one clip to the next
    auto animator = view.write<scene::Animator>(first);
    if (!animator || one.clip.empty()) return;
    const auto& clips = (*animator)->model.get()->data.clips;
    auto& playing = animator->edit().playing;
    playing.clear();
    if ((*animator)->groups.empty()) animator->edit().groups = body_halves((*animator)->model.get()->data);
    const auto add = [&](std::string_view name, float since, float weight, BodyHalf half) {
        const auto clip = std::ranges::find(clips, name, &engine::asset::Clip::name);
        if (clip == clips.end() || weight <= 0) return;
        const float passed = std::max(scene.frame.seconds() - since, 0.0f);
        const bool once = name == "Death" || name == "Melee";
        const float time = once ? std::min(passed, clip->duration) : std::fmod(passed, std::max(clip->duration, 0.01f));
        playing.push_back({.clip = static_cast<std::uint32_t>(clip - clips.begin()),
                           .time = time,
                           .weight = weight,
                           .speed = 0,
                           .groups = static_cast<std::uint32_t>(half)});
    };
    const float share = scene.eased ? std::clamp((scene.frame.seconds() - one.since) / blend_seconds, 0.0f, 1.0f) : 1;
    const float aims = one.died ? 0 : one.raised;
    add("Aim_Rifle", 0, aims, BodyHalf::trunk);
    for (const auto& [half, weight] : {std::pair{BodyHalf::legs, 1.0f}, {BodyHalf::trunk, 1 - aims}}) {
        add(one.clip, one.since, share * weight, half);
        add(one.before, one.before_since, (1 - share) * weight, half);
    }
}

void show(const View& view, const Scene& scene, Kind kind, One& one) {
    const auto* nodes = view.get<scene::ModelNodes>(one.model);
    if (auto place = view.write<Transform>(one.model))
        place->set({one.body.feet, upright_rotation(one.body.up, one.body.facing)});
    if (nodes == nullptr) return;
    if (!one.dressed) dress(view, *nodes, kind, one);
    pose(view, scene, nodes->all.front(), one);
    const float passed = one.died ? scene.frame.seconds() * 60 - static_cast<float>(*one.died) : 0;
    float left = std::clamp((fall_ticks - passed) / (fall_ticks - fades_from), 0.0f, 1.0f);
    if (kind == Kind::turret) {
        if (!one.here) one.turned = std::max(one.turned - (scene.eased ? scene.seconds / morph_seconds : 1), 0.0f);
        left = smooth(2 * one.turned);  // it appears before its fighter fades, and stays until he is back
    }
    const Vec4 colour{1, 1, 1, left * haze_visibility(haze_of(scene.quality, scene.eye), scene.eye, one.body.feet)};
    if (colour == one.colour) return;
    one.colour = colour;
    for (Entity part : one.parts)
        if (auto drawn = view.write<scene::Drawn>(part)) drawn->edit().colour = colour;
}

// What is wrong with a guardian's model; empty if nothing is.
std::string fault_of_guardian(const engine::asset::Asset<scene::Model>& asset) {
    if (asset.state == engine::asset::LoadState::failed) return asset.error;
    const engine::asset::Model& model = asset.value.data;
    for (const std::string_view name : {"guardian_lod0", "guardian_lod1"})
        if (std::ranges::find(model.nodes, name, &engine::asset::ModelNode::name) == model.nodes.end())
            return fmt::format("no mesh node {}", name);
    for (const std::string_view name : {"Idle", "Walk_F", "Melee", "Aim_Rifle", "Death"}) {
        const auto clip = std::ranges::find(model.clips, name, &engine::asset::Clip::name);
        if (clip == model.clips.end()) return fmt::format("no clip {}", name);
        if (clip->duration <= 0) return fmt::format("clip {} is empty", name);
    }
    return {};
}

// If their model is faulty, guardians aren't shown at all.
void check_guardians(const View& view, Others& others) {
    const auto first =
        std::ranges::find(others.all, Kind::guardian, [](const auto& entry) { return entry.first.first; });
    if (others.guardians != Checked::not_yet || first == others.all.end()) return;
    const auto* root = view.get<scene::ModelRoot>(first->second.model);  // missing in the first frame
    if (root == nullptr || root->model.asset().state == engine::asset::LoadState::loading) return;
    const std::string fault = fault_of_guardian(root->model.asset());
    others.guardians = fault.empty() ? Checked::usable : Checked::faulty;
    if (fault.empty()) return;
    log.warning("guardian: {}: {}; the guardians are not shown", guardian_model, fault);
    std::erase_if(others.all, [&](const auto& entry) {
        if (entry.first.first != Kind::guardian) return false;
        // An entity whose model failed to load stays, so that `--shot` can report what is missing.
        if (root->model.get() != nullptr) view.despawn(entry.second.model);
        return true;
    });
}

// A dead guardian falls before it is gone, a turret fades.
bool is_gone(const Scene& scene, Key key, One& one) {
    if (one.here) return false;
    if (key.first == Kind::turret) return one.turned <= 0;
    if (!one.died) {
        one.died = scene.frame.tick;
        play(scene, one, "Death");
    }
    return static_cast<float>(scene.frame.tick - *one.died) > fall_ticks;
}

}  // namespace

void show_guardians_and_turrets(const View& view, const Scene& scene) {
    auto found = view.write<Others>(scene.root);
    Others first;
    Others& others = found ? found->unmarked() : first;
    for (auto& [key, one] : others.all) one.here = false;
    put_all(view, scene, others);
    put_fallen(view, scene, others);
    check_guardians(view, others);
    for (auto entry = others.all.begin(); entry != others.all.end();) {
        if (is_gone(scene, entry->first, entry->second)) {
            view.despawn(entry->second.model);
            entry = others.all.erase(entry);
        } else {
            ++entry;
        }
    }
    auto points = view.write<HandPoints>(scene.root);
    if (points) {
        points->unmarked().guardians.clear();
        points->unmarked().fallen.clear();
    }
    const std::optional<Turning> before = std::exchange(others.turning, scene.frame.turning);
    for (auto& [key, one] : others.all) {
        if (one.died) turn_with_layer(scene.frame, before, one.body);
        show(view, scene, key.first, one);
        const bool hidden = key.first == Kind::turret && is_in_first_person(scene, FighterId(key.second));
        if (auto visibility = view.write<scene::Visibility>(one.model))
            visibility->set(hidden ? scene::Visibility::hidden : scene::Visibility::inherited);
        if (hidden || (key.first == Kind::turret && !one.here)) continue;
        if (points && one.died)
            points->unmarked().fallen.push_back(
                {GuardianId(static_cast<std::uint16_t>(key.second)), *one.died, one.body});
        const auto* hand = one.hand ? view.get<scene::Place>(one.hand) : nullptr;
        if (!points || hand == nullptr) continue;
        const Vec3 at = hand->world.translation;
        if (key.first == Kind::guardian)
            points->unmarked().guardians.emplace_back(GuardianId(static_cast<std::uint16_t>(key.second)), at);
        else if (key.second < points->unmarked().all.size())
            points->unmarked().all[key.second] =
                HandPoint{at, engine::normalized(hand->world.z), engine::normalized(hand->world.y)};
    }
    if (!found) view.put(scene.root, std::move(first));
}

float turret_blend(const View& view, const Scene& scene, FighterId fighter) {
    const auto* others = view.get<Others>(scene.root);
    if (others == nullptr) return 0;
    const auto turret = others->all.find({Kind::turret, fighter.value});
    const bool there = turret != others->all.end() && view.get<scene::ModelNodes>(turret->second.model) != nullptr;
    return there ? smooth(2 * turret->second.turned - 1) : 0;
}

}  // namespace qv_show::fighters
