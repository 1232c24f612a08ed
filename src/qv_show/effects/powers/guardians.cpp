#include "qv_show/effects/powers/guardians.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "qv_show/smooth.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

constexpr Vec3 violet{0.75f, 0.3f, 1.7f}, cells_red{0.95f, 0.13f, 0.09f}, rims_red{4.4f, 0.75f, 0.45f};
constexpr float always_dark = 0.07f;  // of each shell

float time_of(const Scene& scene) { return std::max(scene.frame.now(), 0.0f); }

// Six balls of darkness, one inside the other. The more of them the eye is in, the less it sees.
void surround(const Scene& scene, const Body& body, float strength, Glows& glows) {
    const Vec3 centre = body.feet + body.up * 1.3f;
    const engine::Transform& eye = scene.eye.place;
    float clear = 1;
    for (const float radius : {3.52f, 2.99f, 2.47f, 1.97f, 1.5f, 1.11f}) {
        if (distance(eye.translation, centre) > radius)
            glows.gloom(centre, radius, darkness, strength);
        else
            clear *= 1 - strength;
    }
    if (clear < 1) glows.dust(eye.translation + engine::rotate(eye.rotation, {0, 0, -0.3f}), 1.2f, darkness, 1 - clear);
}

// Where its robe ends, dark haze creeps over the floor.
void creep(const Scene& scene, const Body& body, float strength, Glows& glows) {
    constexpr int clouds = 7;
    const Vec3 ahead = body.facing - body.up * dot(body.facing, body.up);
    const float seconds = time_of(scene) / 60;
    glows.dust(body.feet + body.up * 0.1f, 0.7f, darkness, 0.7f * strength);  // it stands in it
    for (int i = 0; i < clouds; ++i) {
        const float number = static_cast<float>(i), around = 2 * engine::pi * number / clouds + 0.25f * seconds;
        const float away = 0.65f + 0.15f * std::sin(0.9f * seconds + 2.1f * number);
        const Vec3 out = ahead * std::cos(around) + cross(body.up, ahead) * std::sin(around);
        glows.dust(body.feet + out * away + body.up * 0.2f, 0.55f, darkness, 0.5f * strength);
    }
}

// A tube that stops shots, from the floor to over its head.
void raise_shield(const Scene& scene, const Guardian& guardian, const Body& body, Glows& glows) {
    const auto& config = scene.sim.config->guardian;
    const auto& times = scene.sim.config->fighter.shield;
    const auto whole = static_cast<float>(guardian.shield.phase == ShieldPhase::closing ? times.close_time.count
                                                                                        : times.open_time.count);
    const float left = whole > 0 ? std::clamp(static_cast<float>(guardian.shield.left) / whole, 0.0f, 1.0f) : 0;
    const float open = guardian.shield.phase == ShieldPhase::open      ? 1
                       : guardian.shield.phase == ShieldPhase::opening ? 1 - left
                                                                       : left;
    const float since = guardian.stopped_at ? time_of(scene) - static_cast<float>(*guardian.stopped_at) : 1e3f;
    const float hit = std::clamp(1 - since / 14, 0.0f, 1.0f);
    glows.column(body.feet, body.up, config.tube_radius, config.capsule_height * std::max(smooth(open), 0.02f),
                 cells_red * (0.35f + 1.6f * hit), rims_red * (0.5f + hit));
}

}  // namespace

void gather(const Scene& scene, Vec3 centre, std::uint32_t seed, float charge, Glows& glows) {
    charge = std::clamp(charge, 0.0f, 1.0f);
    const float grown = smooth(charge), seconds = time_of(scene) / 60;
    const float size = (0.23f * grown + 0.05f) * (1 + 0.06f * std::sin((14 * charge + 9) * seconds));
    const float tremble = 0.85f + 0.15f * std::sin(static_cast<float>(seed) + 37 * seconds);
    glows.haze(centre, 0.9f * grown + 0.5f, violet * (0.35f * grown));
    glows.haze(centre, 2.2f * size, violet * (0.3f * grown + 0.2f));
    glows.dust(centre, 2.2f * size, darkness, 1);
    glows.dust(centre, 1.6f * size, darkness, 1);
    glows.hoop(centre, engine::normalized(scene.eye.place.translation - centre), 0.75f * size,
               violet * (3 * (0.55f * grown + 0.45f) * tremble));

    // Streaks run in from all sides, each time from elsewhere.
    const auto share = [](std::uint32_t v) {
        std::uint32_t mixed = v ^ 2246822507u;
        mixed = (mixed ^ mixed >> 15) * 739982445u;
        return static_cast<float>((mixed >> 12 ^ mixed) & 65535u) / 65535;
    };
    std::uint32_t phase_key = seed * 2654435769u, way_key = seed * 1401181199u;
    for (int i = 0; i < 14; ++i) {
        const float phase = share(phase_key) + 3.75f * seconds, t = phase - std::floor(phase);
        const std::uint32_t key = way_key - static_cast<std::uint32_t>(phase) * 2119232183u;
        const float around = 2 * engine::pi * share(key), down = std::acos(1 - 2 * share(key + 2654435769u));
        const Vec3 way{std::sin(down) * std::cos(around), std::cos(down), std::sin(down) * std::sin(around)};
        const float away = 0.75f * std::pow(1 - t, 1.6f) * (0.5f * grown + 0.5f) + 0.5f * size;
        glows.spike(centre + way * away, centre + way * (away + 0.18f * t + 0.05f), 0.0175f,
                    violet * (2 * std::min(4 * t, 1.0f) * (0.7f * grown + 0.3f)));
        way_key -= 161265237u;
        phase_key += 1401181199u;
    }
}

void add_guardian_effects(const Scene& scene, const fighters::HandPoints* hands, Glows& glows) {
    if (hands != nullptr)
        for (const auto& [number, died, body] : hands->fallen) {  // their darkness leaves them
            constexpr float leaves = 90;                          // ticks
            const float left = std::clamp(1 - (time_of(scene) - static_cast<float>(died)) / leaves, 0.0f, 1.0f);
            if (left <= 0) continue;
            if (scene.guardian_dark != GuardianDark::none) surround(scene, body, always_dark * left, glows);
            creep(scene, body, left, glows);
        }
    const auto& config = scene.sim.config->guardian;
    for (const Guardian& guardian : scene.sim.guardians->all) {
        const auto body = std::ranges::find(scene.frame.guardians, guardian.number.value, &Body::number);
        if (body == scene.frame.guardians.end()) continue;
        const float rises = guardian.state == GuardianState::rises
                                ? static_cast<float>(guardian.sense_in) / qv_sim::game::rise_time
                                : 0;
        if (scene.guardian_dark != GuardianDark::none)
            surround(scene, *body, always_dark + (1 - always_dark) * smooth(1.2f * rises), glows);
        creep(scene, *body, 1, glows);
        if (guardian.shield.phase != ShieldPhase::closed) raise_shield(scene, guardian, *body, glows);
        if (guardian.beam_charge == 0 || hands == nullptr) continue;
        const auto hand = std::ranges::find(hands->guardians, guardian.number, &std::pair<GuardianId, Vec3>::first);
        if (hand != hands->guardians.end())
            gather(scene, hand->second, guardian.number.value,
                   static_cast<float>(guardian.beam_charge) / static_cast<float>(config.beam_charge.count), glows);
    }
}

void black_beam(const Moment& moment, const fighters::HandPoints* hands, const GuardianBeam& beam) {
    constexpr float ticks = 42, reach = 3.43f;
    const float left = moment.left(ticks);
    if (left <= 0) return;
    Vec3 from = moment.at(beam.from);
    if (hands != nullptr)
        for (const auto& [guardian, hand] : hands->guardians)
            if (guardian == beam.guardian && distance(hand, from) < reach) from = hand;
    const Vec3 to = moment.at(beam.to);
    // Additive light would shine in front of the black core, so the glow around it covers what lies behind instead. The
    // nearest layer is drawn last.
    const Vec3 nearer = engine::normalized(moment.scene.eye.place.translation - (from + to) * 0.5f) * 0.02f;
    const float thick = 0.4f + 0.6f * left, seen = std::min(2 * left, 1.0f);
    constexpr std::array<std::pair<float, float>, 4> glow{
        {{0.17f, 0.12f}, {0.145f, 0.18f}, {0.12f, 0.3f}, {0.1f, 0.5f}}};
    float layer = 0;
    for (const auto& [radius, opacity] : glow) {
        moment.glows.shadow(from + nearer * layer, to + nearer * layer, radius * thick, opacity * seen, violet);
        ++layer;
    }
    moment.glows.shadow(from + nearer * layer, to + nearer * layer, 0.075f * thick, seen);
    if (const float burst = moment.left(16); burst > 0) {
        moment.glows.haze(to, 1.3f * (1.2f - burst), violet * (2 * burst), moment.floor(beam.to, beam.struck));
        moment.glows.dust(to, 0.7f, darkness, burst);
    }
    sparks(moment, beam.to, {.count = 18, .speed = 5, .ticks = 30, .colour = violet * 3, .thick = 0.018f});
}

}  // namespace qv_show::effects
