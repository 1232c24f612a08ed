#include "qv_show/rooms/lamps/dimming.hpp"

#include <algorithm>
#include <cmath>

#include "qv_base/log.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::rooms {

namespace {

constexpr qv_base::Log log{"qv_show::rooms"};

constexpr Tick fading = 90;  // from light to dark, and back

// From 1 to 0 in eight steps: each holds for a while, then slides to the next.
float level_after(Tick age) {
    if (age >= fading) return 0;
    const float steps = 8 * static_cast<float>(age) / fading, whole = std::floor(steps);
    return 1 - (whole + std::max(2 * (steps - whole) - 1, 0.0f)) / 8;
}

// Just before the lights go out they flicker, twice a second: much faster flicker can harm people. At the very end they
// are at full brightness, since the fade starts there.
std::optional<float> flickering(const Scene& scene, Room room) {
    for (const Blackout& blackout : scene.sim.calendar->blackouts)
        if (blackout.rooms.has(room) && blackout.flicker <= scene.sim.tick)
            return (blackout.at - scene.sim.tick) / 15 % 2 == 1 ? 0.35f : 1;
    return {};
}

// Whether a fighter's eclipse covers the room.
bool is_eclipsed(const Scene& scene, Room room) {
    return std::ranges::any_of(scene.sim.laid->eclipses, [&](const Eclipse& eclipse) {
        return eclipse.rooms.has(room) && eclipse.end > scene.sim.tick;
    });
}

// When the lights went out, if that was a planned blackout.
std::optional<Tick> planned_darkness(const Sim& sim, Room room) {
    std::optional<Tick> since;
    for (const Blackout& blackout : sim.mode->plan.blackouts)
        if (blackout.rooms.has(room) && blackout.at <= sim.tick) since = std::max(since.value_or(0), blackout.at);
    return since;
}

}  // namespace

float level_of(const Scene& scene, Dimming& dimming, Room room) {
    std::optional<Tick>& since = dimming.dark_since[room];
    const Tick now = scene.sim.tick;
    const float last = dimming.level[room];
    // A room that has just come into view doesn't fade: it is already dark or lit.
    const bool seen = last >= 0 && scene.eased;
    if (scene.sim.lit.has(room) && !is_eclipsed(scene, room)) {
        since.reset();
        if (const auto level = flickering(scene, room)) return *level;
        return seen ? std::min(last + scene.seconds * 60 / fading, 1.0f) : 1;
    }
    if (!since) {
        since = planned_darkness(scene.sim, room);
        // A light that hasn't fully come back yet fades from where it is.
        if (!since) since = seen ? now - std::min(now, static_cast<Tick>((1 - last) * fading)) : 0;
        ++dimming.went_dark;
        log.debug("dark things: room {} dark since tick {}", room, *since);
    }
    return *since == 0 ? 0 : level_after(now - *since);  // what was dark from the start does not fade
}

float lamp_near_guardian(float metres, float strength) {
    constexpr float whole = 10.5f, none = 22, taken = 0.7f;
    return 1 - taken * (1 - smooth(whole, none, metres)) * strength;
}

std::vector<Darkness> darkness_of(const Scene& scene) {
    std::vector<Darkness> all;
    if (scene.guardian_dark != GuardianDark::whole) return all;
    const auto& all_guardians = scene.sim.guardians->all;
    for (const Body& body : scene.frame.guardians) {
        float strength = 1;
        if (body.died) {  // the lamps recover while it sinks down
            const float now = scene.frame.now();
            strength -= (now - static_cast<float>(*body.died)) / fading;
        } else if (const auto guardian = std::ranges::find(all_guardians, GuardianId(body.number), &Guardian::number);
                   guardian != all_guardians.end() && guardian->state == GuardianState::rises) {
            strength -= static_cast<float>(guardian->sense_in) / qv_sim::game::rise_time;
        }
        if (strength > 0) all.push_back({body.feet, std::min(strength, 1.0f)});
    }
    return all;
}

float remaining_lamp_light(std::span<const Darkness> darkness, Vec3 lamp) {
    float left = 1;
    for (const Darkness& dark : darkness) left *= lamp_near_guardian(distance(dark.at, lamp), dark.strength);
    constexpr float steps = 64;  // finer ones are invisible
    return std::round(left * steps) / steps;
}

}  // namespace qv_show::rooms
