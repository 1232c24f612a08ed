#include <algorithm>
#include <cmath>

#include "qv_game/sound/triggers.hpp"
#include "qv_show/biomes.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/geom/footprint.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

// Sounds that no event reports: steps, countdowns and loops.
namespace qv_game::sound {

namespace {

using qv_sim::config::Weapon, qv_sim::config::ZoneKind;

constexpr float tick_seconds = 1.0f / 60;
constexpr Tick second = 60;
constexpr float slowest_step = 0.6f;  // metres a second; slower feet shuffle
constexpr float run_speed = 6;
constexpr Tick short_hop = 8;  // ticks in the air: a shorter jump lands silently

constexpr Tick forge_pause = 120;
constexpr Tick counted_seconds = 3, counted_to_sudden_death = 10;
constexpr Tick slow_beep = 30, fast_beep = 12, last_beep = 20;  // ticks

constexpr float veil_reach = 10, guardian_reach = 25, lava_reach = 6;  // metres

// 1 at the thing, 0 where it is no longer heard.
float nearness(float distance, float reach) { return std::clamp(1 - distance / reach, 0.0f, 1.0f); }

float lava_distance(const Sim& sim, Room room, Vec3 point) {
    const Vec3 at = qv_sim::arena::room_coords(site(sim), room, point);
    float nearest = lava_reach;
    for (const auto& zone : sim.arena->layouts[room].zones)
        if (zone.kind == ZoneKind::Lava) nearest = std::min(nearest, gap(zone.shape, Vec2{at.x, at.y}));
    return std::hypot(nearest, std::max(at.z, 0.0f));
}

float guardian_distance(const Sim& sim, Vec3 point) {
    float nearest = guardian_reach;
    for (const Guardian& guardian : sim.guardians->all)
        nearest = std::min(nearest, distance(guardian.motion.position, point));
    return nearest;
}

// How many layers away the turning one is: 0 for the listener's own.
int layers_away(const qv_show::TapeFrame& frame, Vec3 point) {
    const auto own = qv_sim::geom::layer_at(frame.shape, point[frame.turning->move.axis]);
    return std::abs(int{own} - int{frame.turning->move.layer});
}

float veil_distance(const qv_show::TapeFrame& frame, Vec3 point) {
    const auto& move = frame.turning->move;
    float nearest = veil_reach;
    for (const int cut : {int{move.layer}, int{move.layer} + 1})
        if (cut > 0 && cut < frame.shape.size)
            nearest = std::min(nearest, std::abs(point[move.axis] - qv_sim::geom::cut(frame.shape, cut)));
    return nearest;
}

}  // namespace

void Triggers::watch(const Moment& moment, const Fighter& fighter) {
    Known& known = known_[fighter.number];
    const bool dazed = fighter.daze.until > moment.sim.tick;
    if (dazed && !known.dazed) add("spores_trip", fighter.number);
    known.dazed = dazed;
    if (fighter.forging) {  // it rings at every new bath, not at every step in and out
        if (!known.forged_at || moment.sim.tick > *known.forged_at + forge_pause) add("forge_ring", fighter.number);
        known.forged_at = moment.sim.tick;
    }

    if (fighter.concealed != known.concealed && fighter.is_alive()) {
        if (fighter.concealed) known.in_water = fighter.zone == ZoneKind::Water;
        if (known.in_water)
            add(fighter.concealed ? "water_dive" : "water_surface", fighter.number);
        else
            add(fighter.concealed ? "grass_hide" : "grass_reveal", fighter.number);
    }
    known.concealed = fighter.concealed;

    const bool in_eclipse = std::ranges::any_of(
        moment.sim.laid->eclipses, [&](const Eclipse& eclipse) { return eclipse.owner == fighter.number; });
    if (in_eclipse != known.in_eclipse) add(in_eclipse ? "voice_keepers" : "voice_keepers_end");
    known.in_eclipse = in_eclipse;

    if (!fighter.is_standing() || fighter.unseen) {
        known.in_air = 0;
        return;
    }
    watch_feet(moment, fighter, known);
    watch_hands(moment, fighter, known);
}

void Triggers::watch_feet(const Moment& moment, const Fighter& fighter, Known& known) {
    const auto& motion = fighter.motion;
    if (!motion.grounded) {
        if (motion.grounded_before && dot(motion.velocity, motion.up) > 1) add("jump", fighter.number);
        ++known.in_air;
        return;
    }
    if (std::exchange(known.in_air, 0) > short_hop) add("land", fighter.number);
    const float speed = length(motion.velocity);
    if (fighter.crouched || speed < slowest_step) return;
    known.stride += speed * tick_seconds / (1.1f + 0.14f * speed);
    if (known.stride < 1) return;
    known.stride -= std::floor(known.stride);
    add(step_at(moment.sim, fighter.room, motion.position), fighter.number,
        0.5f + 0.5f * std::min(speed / run_speed, 1.0f));
}

// The click when the trigger of an empty gun is pulled.
void Triggers::watch_hands(const Moment& moment, const Fighter& fighter, Known& known) {
    const auto* gun = fighter.gun(fighter.in_hand);
    const bool pulls = fighter.number < moment.sim.commands.size() && moment.sim.commands[fighter.number].fire;
    const bool empty = gun != nullptr && *gun && (*gun)->loaded == 0 && (*gun)->reserve == 0 &&
                       fighter.hand.state == HandState::weapon_up && fighter.switch_left == 0;
    if (pulls && empty && !known.pulled_empty) add("dry_fire", fighter.number);
    known.pulled_empty = pulls && empty;
}

// Live grenades beep slowly, then faster. The last beep is a sound of its own.
void Triggers::watch_grenades(const Moment& moment) {
    const Tick now = moment.sim.tick;
    const auto beep = [&](Tick blast_at, Vec3 place) {
        if (blast_at <= now) return;
        const Tick left = blast_at - now;
        if (left == last_beep) add("grenade_beep_last", place);
        if (left > last_beep && left % (left > second ? slow_beep : fast_beep) == 0) add("grenade_beep", place);
    };
    for (const auto* grenades : {&moment.sim.flying, &moment.sim.lying})
        for (const Grenade& grenade : *grenades) beep(grenade.blast_at, grenade.position);
    for (const Fighter& fighter : moment.sim.fighters)
        if (fighter.hand.is_live() && fighter.hand.blast_at && !fighter.unseen)
            beep(*fighter.hand.blast_at, fighter.motion.position + fighter.motion.up);
}

void Triggers::watch_time(const Moment& moment) {
    const Sim& sim = moment.sim;
    const auto seconds_to = [&](Tick at) -> Tick {  // 0 between full seconds, and once it has passed
        return at != qv_base::never && at > sim.tick && (at - sim.tick) % second == 0 ? (at - sim.tick) / second : 0;
    };
    const auto count = [&](Tick at, float gain) {
        const Tick left = seconds_to(at);
        if (left > 0 && left <= counted_seconds) add(left == 1 ? "countdown_last" : "countdown_tick", gain);
    };
    count(sim.mode->plan.scramble_end, 1);
    if (const Twist* twist = sim.calendar->warned_at(sim.tick)) {
        const Vec3 feet = sim.fighters[moment.viewed].motion.position;
        const bool under_feet = qv_sim::geom::layer_at(sim.arena->shape, feet[twist->move.axis]) == twist->move.layer;
        if (under_feet && phase_ != MatchPhase::scramble) count(twist->seal, 0.7f);
    }
    const Tick left = seconds_to(sim.mode->plan.sudden_at);
    if (left > 0 && left <= counted_to_sudden_death) add("sudden_death_tick");
}

void Triggers::loop(std::string_view sound, float level, Tick ramp) { heard_.loops.push_back({sound, level, ramp}); }

void Triggers::find_loops(const Moment& moment) {
    const Sim& sim = moment.sim;
    const Fighter& viewed = sim.fighters[moment.viewed];
    const Vec3 ear = moment.ears.place;
    loop(sim.lit.has(viewed.room) ? qv_show::look_of(qv_sim::game::biome_of(sim, viewed.room)).ambience
                                  : "amb_dark_room",
         1, 60);
    if (moment.frame.turning) {
        loop("twist_rotate", layers_away(moment.frame, ear) <= 1 ? 1.0f : 0.4f, 20);
        loop("veil_hum", nearness(veil_distance(moment.frame, ear), veil_reach), 15);
    }
    const Vec3 feet = viewed.motion.position;
    if (const float near = nearness(guardian_distance(sim, feet), guardian_reach); near > 0)
        loop("guardian_hum", near, 15);
    if (const float near = nearness(lava_distance(sim, viewed.room, feet), lava_reach); near > 0)
        loop("lava_sizzle", near, 15);
    if (viewed.is_standing() && viewed.in_hand == Weapon::Sword) loop("sword_hum", 0.5f, 10);
}

}  // namespace qv_game::sound
