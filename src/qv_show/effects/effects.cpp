#include "qv_show/effects/effects.hpp"

#include <algorithm>

#include "qv_show/effects/cube/grinding.hpp"
#include "qv_show/effects/events.hpp"
#include "qv_show/effects/flashes/harm.hpp"
#include "qv_show/effects/flashes/moment.hpp"
#include "qv_show/effects/flashes/shots.hpp"
#include "qv_show/effects/glows/lasting.hpp"
#include "qv_show/effects/grenades.hpp"
#include "qv_show/effects/places/cores.hpp"
#include "qv_show/effects/places/goal.hpp"
#include "qv_show/effects/places/growths.hpp"
#include "qv_show/effects/places/motes.hpp"
#include "qv_show/effects/places/quantum_field.hpp"
#include "qv_show/effects/places/scars.hpp"
#include "qv_show/effects/powers/bodies.hpp"
#include "qv_show/effects/powers/eraser.hpp"
#include "qv_show/effects/powers/guardians.hpp"
#include "qv_show/effects/powers/powers.hpp"
#include "qv_show/effects/powers/shields.hpp"
#include "qv_show/effects/powers/ultimates.hpp"
#include "qv_show/happened.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::ecs::View;

constexpr Tick longest = 60;  // ticks that an effect lives

struct Past : TimedEvent {
    std::optional<Vec3> muzzle;  // of a beam, relative to the eye when it was fired
};
struct Recent {
    std::vector<Past> all;
    Lasting lasting;
};

// Whether the map shows an event. Of what other fighters do, it shows only exploding grenades.
bool is_on_map(const Scene& scene, const Event& event) {
    return std::visit(
        [&]<class Kind>(const Kind& it) {
            if constexpr (std::same_as<Kind, GrenadeExploded>)
                return true;
            else if constexpr (requires { it.fighter; })
                return it.fighter == scene.player;
            else if constexpr (requires { it.owner; })
                return it.owner == scene.player;
            else
                return true;
        },
        event);
}

// A beam outlasts the moment in which its weapon points that way, so it keeps the muzzle's position at the shot.
void start_beams_at_muzzles(const Scene& scene, const Muzzles& muzzles, std::vector<Past>& recent) {
    for (Past& past : recent) {
        auto* beam = std::get_if<Beam>(&past.event);
        if (beam == nullptr || past.muzzle || beam->fighter >= muzzles.size() || !muzzles[beam->fighter]) continue;
        start_at_muzzle(scene, muzzles[beam->fighter]->at, *beam);
        past.muzzle = inverse(scene.eye.place.affine()).point(muzzles[beam->fighter]->at);
    }
}

// Adds what happened since the last frame, and removes what is no longer visible.
void remember(const Scene& scene, const Muzzles& muzzles, std::vector<Past>& recent) {
    for (const TimedEvent& happened : scene.events) {
        if (const auto* done = std::get_if<TwistDone>(&happened.event))
            for (Past& past : recent) carry(scene.frame.shape, done->move, past.event);
        if (happened.tick + longest > scene.frame.tick) recent.push_back({happened});
    }
    start_beams_at_muzzles(scene, muzzles, recent);
    std::erase_if(recent, [&](const TimedEvent& happened) { return happened.tick + longest <= scene.frame.tick; });
}

void show_recent(const Scene& scene, const std::vector<Past>& recent, const fighters::HandPoints* points,
                 Glows& glows) {
    std::size_t first_of_tick = 0;
    for (std::size_t i = 0; i < recent.size(); ++i) {
        if (recent[i].tick != recent[first_of_tick].tick) first_of_tick = i;
        if (shows_map(scene) && !is_on_map(scene, recent[i].event)) continue;
        const float age = scene.frame.now() - static_cast<float>(recent[i].tick);
        const Moment moment{scene, glows, recent[i].tick, i - first_of_tick, std::max(age, 0.0f)};
        show_event(moment, recent[i].event, points, recent[i].muzzle);
    }
}

}  // namespace

void show_effects(const View& view, const Scene& scene) {
    auto found = view.write<Recent>(scene.root);
    Recent first;
    auto& [recent, lasting] = found ? found->unmarked() : first;
    const auto* points = view.get<fighters::HandPoints>(scene.root);
    const Muzzles muzzles = muzzles_of(points);
    remember(scene, muzzles, recent);

    show_growths(view, scene);
    Glows& glows = glows_of(view);
    add_motes(view, scene, glows);
    add_grinding(scene, glows);
    add_powers(scene, glows, lasting);
    add_ultimates(scene, glows, lasting);
    add_eraser(scene, glows, lasting);
    add_goal(scene, glows);
    add_quantum_field(scene, glows);
    add_cores(scene, glows);
    add_body_effects(scene, points, glows, lasting);
    lasting.fade(scene, glows);
    add_throw_line(view, scene, glows);
    add_guardian_effects(scene, points, glows);
    add_scars(view, scene, glows);
    if (points != nullptr)
        for (const auto& [number, died, body] : points->fallen)
            show_guardian_death(
                {scene, glows, died, number.value, std::max(scene.frame.now() - static_cast<float>(died), 0.0f)}, body);
    show_recent(scene, recent, points, glows);
    show_bullets(scene, muzzles, glows);
    show_shields(scene, glows);
    show_grenades(view, scene, glows);
    if (!found) view.put(scene.root, std::move(first));
}

}  // namespace qv_show::effects
