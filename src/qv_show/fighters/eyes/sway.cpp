#include "qv_show/fighters/eyes/sway.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "qv_base/table.hpp"
#include "qv_show/fighters/body/clips.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::pi;

constexpr float stiffness = 170, damping = 15;  // of the spring that a weapon hangs on: it overshoots a little
constexpr float steps_per_second = 1.7f;

// A weapon's recoil, on top of that of the arms: metres back, radians up, seconds until it rests.
struct Kick {
    float back, up, seconds;
};
constexpr qv_base::Table<qv_sim::config::Weapon, Kick> kicks{{
    {0, 0, 1},
    {0.05f, 0.13f, 0.32f},
    {0.035f, 0.03f, 0.18f},
    {0.05f, 0.17f, 0.5f},
    {0.05f, 0.11f, 0.45f},
    {0.06f, 0.13f, 0.6f},
}};

void add_steps(const Scene& scene, const Fighter& fighter, SwayOffset& swayed) {
    const float seconds = scene.frame.seconds();
    const float pace = fighter.motion.grounded ? std::min(length(fighter.motion.velocity) / 6, 1.0f) : 0;
    const float angle = 2 * pi * steps_per_second * seconds;
    swayed.at += Vec3{0.022f * std::sin(angle), -0.02f * std::abs(std::cos(angle)), 0} * pace;
    swayed.turn += Vec3{0, 0, -0.035f * std::sin(angle)} * pace;
    // Breathing, while he stands still.
    swayed.at.y += 0.004f * std::sin(0.25f * 2 * pi * seconds) * (1 - pace);
}

void add_kick(const Scene& scene, const Fighter& fighter, SwayOffset& swayed) {
    const Kick& kick = kicks[fighter.in_hand];
    const float since = seconds_since_attack(scene, fighter) / kick.seconds;
    if (since < 0 || since >= 1) return;
    const float share = std::min(since / 0.1f, 1.0f) * (1 - since) * (1 - since);
    swayed.at += Vec3{0, 0.15f * kick.back, kick.back} * share;
    swayed.turn.x += kick.up * share;
}

// A slow weapon is cocked by hand after each shot: it is tilted, pulled back, and comes up when it can fire again.
void add_cocking(const Scene& scene, const Fighter& fighter, SwayOffset& swayed) {
    constexpr float slow = 0.8f;  // seconds from shot to shot
    if (fighter.in_hand == qv_sim::config::Weapon::Sword || fighter.reload_left > 0) return;
    const float whole =
        static_cast<float>(scene.sim.config->weapons.firearms.at(fighter.in_hand).shot_interval.count) / 60;
    const float since = seconds_since_attack(scene, fighter);
    if (whole < slow || since < 0 || since >= whole) return;
    const float busy = smooth((since - 0.22f) / 0.15f) * smooth((whole - since) / 0.12f);
    const float pulled = std::sin(pi * std::clamp((since / whole - 0.45f) / 0.25f, 0.0f, 1.0f));
    swayed.at += Vec3{0.01f, -0.03f, 0.02f} * busy + Vec3{0, 0, 0.045f} * pulled;
    swayed.turn += Vec3{0.07f, 0.03f, -0.2f} * busy + Vec3{0.05f, 0, 0} * pulled;
}

// A keyframe of a movement in first person.
struct Step {
    float time;
    Vec3 at, turn;
};

void add_keyframes(std::span<const Step> steps, float time, float gentle_from, SwayOffset& swayed) {
    if (time < 0 || time >= steps.back().time) return;
    const auto next = std::ranges::upper_bound(steps, time, {}, &Step::time), last = next - 1;
    const float way = (time - last->time) / (next->time - last->time);
    const float share = last->time < gentle_from ? way : smooth(way);
    swayed.at += last->at + (next->at - last->at) * share;
    swayed.turn += last->turn + (next->turn - last->turn) * share;
}

// A blade cuts quickly from the upper right to the lower left, and returns slowly. Times are in ticks.
constexpr std::array<Step, 6> cut{{
    {0, {0.1f, 0.1f, 0}, {0.1f, -0.5f, 0}},
    {3, {-0.02f, 0.08f, -0.1f}, {-0.55f, 0.15f, 0}},
    {6, {-0.22f, 0, -0.1f}, {-0.88f, 0.8f, 0}},
    {9, {-0.3f, -0.03f, -0.1f}, {-0.95f, 1, 0}},
    {17, {-0.31f, -0.05f, -0.08f}, {-0.9f, 1.02f, 0}},
    {32, {}, {}},
}};

void add_cut(const Scene& scene, const Fighter& fighter, SwayOffset& swayed) {
    if (fighter.in_hand == qv_sim::config::Weapon::Sword)
        add_keyframes(cut, seconds_since_attack(scene, fighter) * 60, 9, swayed);
}

// A pistol strikes down with its grip; a long weapon swings its butt around from the right. Both hit at time 1.
constexpr std::array<Step, 6> with_grip{{
    {0, {}, {}},
    {0.6f, {0.06f, 0.14f, 0.08f}, {0.95f, -0.2f, -0.25f}},
    {1, {-0.12f, 0.02f, -0.26f}, {0.45f, 0.5f, 0.5f}},
    {1.25f, {-0.18f, -0.06f, -0.22f}, {0.2f, 0.65f, 0.6f}},
    {1.7f, {-0.16f, -0.08f, -0.14f}, {0.1f, 0.55f, 0.5f}},
    {3, {}, {}},
}};
constexpr std::array<Step, 6> with_butt{{
    {0, {}, {}},
    {0.65f, {0.06f, 0.02f, 0.14f}, {0.3f, 0.75f, 0.3f}},
    {1, {-0.1f, 0.04f, -0.27f}, {0.3f, 2.1f, 0.2f}},
    {1.12f, {-0.15f, 0.03f, -0.28f}, {0.3f, 2.25f, 0.2f}},
    {1.35f, {-0.14f, -0.04f, -0.2f}, {0.3f, 1.9f, 0.3f}},
    {2.1f, {}, {}},
}};

void add_strike(const Scene& scene, const Fighter& fighter, SwayOffset& swayed) {
    if (fighter.strike_left == 0) return;
    const bool pistol = fighter.in_hand == qv_sim::config::Weapon::Pistol;
    const auto& strikes = scene.sim.config->weapons.strike;
    const auto& strike = pistol ? strikes.one_handed : strikes.two_handed;
    const float since = static_cast<float>(strike.interval.count) - static_cast<float>(fighter.strike_left);
    add_keyframes(pistol ? with_grip : with_butt, (since - scene.frame.gap) / static_cast<float>(strike.windup.count),
                  0, swayed);
}

// The weapon is raised and tilted, so that the change of magazines is visible.
void add_reload(const Scene& scene, const Fighter& fighter, SwayOffset& swayed) {
    if (fighter.reload_left == 0 || fighter.in_hand == qv_sim::config::Weapon::Sword) return;
    const float done = reload_progress(scene, fighter);
    const float up = smooth(done / 0.14f) * smooth((1 - done) / 0.14f);
    swayed.at += Vec3{0.02f, 0.1f, -0.1f} * up;
    swayed.turn += Vec3{-0.12f, 0.1f, -0.4f} * up;
    // While the hand fetches the next one, the weapon turns over and back.
    const float turned = smooth((done - 0.25f) / 0.25f) * smooth((0.75f - done) / 0.25f);
    swayed.at += Vec3{-0.02f, 0.03f, 0.02f} * turned;
    swayed.turn += Vec3{0.14f, 0.08f, -0.25f} * turned;
    const auto whole = static_cast<float>(scene.sim.config->weapons.firearms.at(fighter.in_hand).reload_time.count);
    for (const auto& [share, force] : {std::pair(0.2f, -0.6f), std::pair(0.77f, 1.0f)}) {
        const float since = (done - share) * whole / 9;
        if (since <= 0 || since >= 1) continue;
        const float jolt = force * std::min(4 * since, 1.0f) * (1 - since) * (1 - since);
        swayed.at.y += 0.05f * jolt;
        swayed.turn += Vec3{0.08f, 0, 0.06f} * jolt;
    }
}

// A hit throws the weapon off target for a moment.
void add_hit(const Scene& scene, const Fighter& fighter, SwayOffset& swayed) {
    constexpr float ticks = 16;
    if (!fighter.hurt_at) return;
    const float since = scene.frame.now() - static_cast<float>(*fighter.hurt_at);
    if (since < 0 || since >= ticks) return;
    const float left = 1 - since / ticks, share = std::min((since + 1) / 2, 1.0f) * left * left;
    swayed.at += Vec3{0.02f, -0.035f, 0.03f} * share;
    swayed.turn += Vec3{-0.05f, -0.06f, -0.1f} * share;
}

void add_turns(Sway& sway, const Scene& scene, const Fighter& fighter, SwayOffset& swayed) {
    const engine::Quat view = scene.eye.place.rotation;
    const engine::Quat turned = sway.view ? engine::inverse(*sway.view) * view : engine::Quat{};
    sway.view = view;
    if (!scene.eased || scene.seconds <= 0) {
        sway.aside = sway.up = sway.fall = {};
        return;
    }
    const float sign = turned.w < 0 ? -1.0f : 1.0f;
    const auto lag = [&](float part) { return std::clamp(-2 * sign * part / scene.seconds * 0.028f, -0.11f, 0.11f); };
    const float speed = dot(fighter.motion.velocity, fighter.motion.up);
    sway.aside.step(lag(turned.y), scene.seconds);
    sway.up.step(lag(turned.x), scene.seconds);
    sway.fall.step(fighter.motion.grounded ? 0 : std::clamp(-0.012f * speed, -0.05f, 0.08f), scene.seconds);
    swayed.at += Vec3{-0.25f * sway.aside.at, 0.2f * sway.up.at + sway.fall.at, 0};
    swayed.turn += Vec3{sway.up.at + 0.6f * sway.fall.at, sway.aside.at, 0.5f * sway.aside.at};
}

}  // namespace

void Spring::step(float goal, float seconds) {
    seconds = std::min(seconds, 1 / 30.0f);
    speed += ((goal - at) * stiffness - speed * damping) * seconds;
    at += speed * seconds;
}

SwayOffset sway(Sway& sway, const Scene& scene, const Fighter& fighter, float down) {
    SwayOffset swayed;
    add_steps(scene, fighter, swayed);
    add_kick(scene, fighter, swayed);
    add_cocking(scene, fighter, swayed);
    add_cut(scene, fighter, swayed);
    add_strike(scene, fighter, swayed);
    add_reload(scene, fighter, swayed);
    add_hit(scene, fighter, swayed);
    add_turns(sway, scene, fighter, swayed);
    const float way = down * down;  // squared, so that it is in view for most of the time
    swayed.at += Vec3{0.05f, -0.38f, 0.05f} * way;
    swayed.turn.x -= 0.7f * way;
    return swayed;
}

}  // namespace qv_show::fighters
