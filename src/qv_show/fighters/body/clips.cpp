#include "qv_show/fighters/body/clips.hpp"

#include <algorithm>
#include <cmath>
#include <optional>

#include "qv_base/table.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using qv_sim::config::Weapon;

constexpr float settle = 0.06f;              // time constant, in seconds, for blending between clips …
constexpr float wave_blend_seconds = 0.15f;  // … and for blending to a wave
constexpr float recoil_seconds = 0.28f;      // seconds that the arms show a shot …
constexpr float swing = 0.38f;               // … and the swing of a blade

constexpr qv_base::Table<Clip, std::string_view> names{
    {"Idle",        "Walk_F",       "Run_F",           "Run_B",           "Strafe_L",     "Strafe_R",  "Crouch_Idle",
     "Crouch_Walk", "Fall",         "Fire_Pistol",     "Fire_Rifle",      "Fire_Shotgun", "Reload",    "Melee",
     "Death",       "Walk_B",       "Crouch_Strafe_L", "Crouch_Strafe_R", "Aim_Pistol",   "Aim_Rifle", "Hold_Sword",
     "Downed",      "Downed_Crawl", "Strike_Pistol",   "Strike_Rifle",    "Wave",         "Jump",      "Land",
     "Hit"}};

// The speed that a clip is made for: at others it plays faster or slower, so that feet never slide.
float pace_of(Clip clip) {
    switch (clip) {
        case Clip::walk:
        case Clip::crouch_walk:
        case Clip::crouch_strafe_left:
        case Clip::crouch_strafe_right: return 3;
        case Clip::run:
        case Clip::strafe_left:
        case Clip::strafe_right: return 6;
        case Clip::run_back: return 4.8f;
        case Clip::walk_back: return 2.4f;
        case Clip::downed_crawl: return 1.5f;
        default: return 0;
    }
}

// The share of a sidestep during which a foot is planted. To the other side, it is played backwards from there.
float planted_share(Clip clip) {
    switch (clip) {
        case Clip::strafe_left:
        case Clip::strafe_right: return 0.24f;
        case Clip::crouch_strafe_left:
        case Clip::crouch_strafe_right: return 0.45f;
        default: return 0;
    }
}

// Whether a clip ends in the still pose of the arms: it stays at its end while it fades out.
bool ends(Clip clip) {
    constexpr Clip those[] = {Clip::fire_pistol,   Clip::fire_rifle,   Clip::fire_shotgun, Clip::reload, Clip::melee,
                              Clip::strike_pistol, Clip::strike_rifle, Clip::wave,         Clip::land};
    return std::ranges::find(those, clip) != std::end(those);
}

struct Move {
    float ahead = 0, right = 0, speed = 0;
};
Move move_of(const Fighter& fighter) {
    const auto frame = qv_sim::geom::frame_basis(fighter.motion.up, fighter.motion.facing);
    const Vec3 way = fighter.motion.velocity;
    return {dot(way, frame.forward), dot(way, frame.side), length(way)};
}

void choose_steps(const Fighter& fighter, const Move& move, float run_speed, Weights& to) {
    const bool crouched = fighter.crouched;
    if (move.speed < 0.3f) {
        to.leg(crouched ? Clip::crouch : Clip::idle) = 1;
        return;
    }
    const float ahead = move.ahead / move.speed, right = move.right / move.speed;
    // Diagonally, both clips are blended.
    const float straight = ahead * ahead, aside = 1 - straight;
    const bool runs = move.speed > 0.75f * run_speed * (ahead < 0 ? 0.8f : 1.0f);
    if (crouched) {
        to.leg(Clip::crouch_walk) = straight;
        to.leg(right > 0 ? Clip::crouch_strafe_right : Clip::crouch_strafe_left) = aside;
        return;
    }
    to.leg(ahead < 0 ? (runs ? Clip::run_back : Clip::walk_back) : (runs ? Clip::run : Clip::walk)) = straight;
    to.leg(right > 0 ? Clip::strafe_right : Clip::strafe_left) = aside;
}

struct WeaponClips {
    Clip aim, fire, strike;
};
WeaponClips weapon_clips(Weapon weapon) {
    switch (weapon) {
        case Weapon::Sword: return {Clip::hold_sword, Clip::melee, Clip::melee};
        case Weapon::Pistol: return {Clip::aim_pistol, Clip::fire_pistol, Clip::strike_pistol};
        case Weapon::Shotgun: return {Clip::aim_rifle, Clip::fire_shotgun, Clip::strike_rifle};
        default: return {Clip::aim_rifle, Clip::fire_rifle, Clip::strike_rifle};
    }
}

struct TimedClip {
    Clip clip = Clip::idle;
    float time = -1;  // seconds into the clip, counted from `from`; below 0 it loops
    float from = 0;   // a share of the clip
};

// A grenade is thrown like the swing of a blade: back over the shoulder until this share of the clip, then forward.
constexpr float windup_end = 0.28f;
// A blade hits at the moment it is swung, so its clip begins here.
constexpr float swing_start = 0.44f;

// How much of that clip the arm has done with a live grenade.
float windup_progress(const Scene& scene, const Fighter& fighter) {
    const Tick whole = std::max(scene.sim.config->weapons.grenade.swing_time.count, 1u);
    const float way = (static_cast<float>(fighter.hand.swing) + 1 - scene.frame.gap) / static_cast<float>(whole);
    return windup_end * std::clamp(way, 0.01f, 1.0f);
}

std::optional<TimedClip> throwing(const Scene& scene, const Fighter& fighter) {
    const GrenadeHand& hand = fighter.hand;
    if (hand.is_live()) return TimedClip{Clip::melee, 0, windup_progress(scene, fighter)};
    if (const float since = ticks_since_throw(scene, fighter); since < throw_ticks)
        return TimedClip{Clip::melee, since / 60, windup_end};
    if (hand.state == HandState::ready) return TimedClip{Clip::aim_pistol};
    return {};
}

// Such a fighter kneels by the mate he is helping up, and doesn't point his weapon at him.
bool raises_mate(const Scene& scene, const Fighter& fighter) {
    return scene.sim.team_size > 1 && std::ranges::any_of(scene.sim.fighters, [&](const Fighter& other) {
               return other.fall && other.fall->raiser == fighter.number;
           });
}

// What arms and trunk do. Returns the clip that has its own time, not that of the steps.
TimedClip choose_arms(const Scene& scene, const Fighter& fighter, const Gait& gait, Weights& to) {
    const WeaponClips hold = weapon_clips(fighter.in_hand);
    const auto passed = [&](Tick whole, Tick left) {
        return std::max((static_cast<float>(whole) - static_cast<float>(left) - scene.frame.gap) / 60, 0.0f);
    };
    const auto& strike = qv_sim::game::strike_config(scene.sim, fighter.in_hand);
    TimedClip timed{hold.aim};
    if (gait.celebrating_seconds > 0)
        timed = {Clip::wave, std::fmod(gait.celebrating_seconds, 4.0f)};  // again and again
    else if (fighter.fall)
        timed = {Clip::downed};
    else if (const auto thrown = throwing(scene, fighter))
        timed = *thrown;
    else if (fighter.wave_left > 0)
        timed = {Clip::wave, passed(scene.sim.config->fighter.wave_time.count, fighter.wave_left)};
    else if (scene.bare.has(fighter.number))
        timed = {Clip::idle};
    else if (fighter.strike_left > 0)
        timed = {hold.strike, passed(strike.interval.count, fighter.strike_left)};
    else if (fighter.reload_left > 0 && fighter.in_hand != Weapon::Sword)
        timed = {Clip::reload, 0, reload_progress(scene, fighter)};
    else if (const float since = seconds_since_attack(scene, fighter);
             fighter.in_hand == Weapon::Sword && since < swing)
        timed = {hold.fire, std::max(since, 0.0f), swing_start};
    else if (fighter.in_hand != Weapon::Sword && since < recoil_seconds)
        timed = {hold.fire, std::max(since, 0.0f)};
    else if (raises_mate(scene, fighter))
        timed = {Clip::crouch};
    to.arm(timed.clip) = 1;
    if (const Clip aim = stance_of(scene, fighter).clip; timed.clip == aim) {
        to.arm(aim) -= gait.down;
        to.arm(Clip::idle) += gait.down;
    }
    return timed;
}

// The dead fall at once, and as fast as a body does.
TimedClip choose_death(const Scene& scene, const Fighter& fighter, Weights& to) {
    constexpr float pace = 1.7f, given_way = 0.1f;
    const auto now = scene.frame.now();
    const float since = (now - static_cast<float>(fighter.died_at.value_or(scene.frame.tick))) / 60;
    to.leg(Clip::death) = to.arm(Clip::death) = 1;
    return {Clip::death, std::max(since, 0.0f) * pace, given_way};
}

// Legs push off for a jump and give way on landing; in between they hang.
TimedClip choose_legs(const Scene& scene, const Fighter& fighter, const Move& move, const Gait& gait, Weights& to) {
    constexpr float pushes = 0.24f, gives_way = 0.28f, pushed = 0.45f;  // seconds; the share of a jump on the ground
    TimedClip timed;
    if (fighter.fall) {
        to.leg(move.speed > 0.3f ? Clip::downed_crawl : Clip::downed) = 1;
    } else if (!fighter.motion.grounded) {
        if (gait.airborne_seconds < pushes && dot(fighter.motion.velocity, fighter.motion.up) > 0)
            timed = {Clip::jump, gait.airborne_seconds, pushed};
        to.leg(timed.clip == Clip::jump ? Clip::jump : Clip::fall) = 1;
    } else if (gait.grounded_seconds < gives_way && move.speed < 2) {
        timed = {Clip::land, gait.grounded_seconds};
        to.leg(Clip::land) = 1;
    } else if (move.speed < 0.3f && raises_mate(scene, fighter)) {
        to.leg(Clip::crouch) = 1;
    } else {
        choose_steps(fighter, move, scene.sim.config->fighter.run_speed, to);
    }
    return timed;
}

void ease(std::array<float, clip_count>& weights, const std::array<float, clip_count>& goals, float share) {
    for (std::size_t i = 0; i < clip_count; ++i) {
        weights[i] += (goals[i] - weights[i]) * share;
        if (weights[i] < 0.001f) weights[i] = 0;
    }
}

float time_of(Clip clip, float phase, float seconds, const TimedClip& timed, float duration) {
    if (clip == timed.clip && timed.time >= 0) return std::min(timed.from * duration + timed.time, duration);
    if (ends(clip)) return duration;
    if (pace_of(clip) > 0) return phase * duration;
    return duration > 0 ? std::fmod(seconds, duration) : 0;
}

}  // namespace

Clip aim_clip(Weapon weapon) { return weapon_clips(weapon).aim; }

float seconds_since_attack(const Scene& scene, const Fighter& fighter) {
    const auto& config = scene.sim.config->weapons;
    const Weapon weapon = fighter.in_hand;
    const Tick left = fighter.cooling[static_cast<std::size_t>(weapon)];
    if (left == 0) return 1e3f;
    const auto whole =
        weapon == Weapon::Sword ? config.sword.swing_interval.count : config.firearms.at(weapon).shot_interval.count;
    return (static_cast<float>(whole) - static_cast<float>(left) - scene.frame.gap) / 60;
}

float reload_progress(const Scene& scene, const Fighter& fighter) {
    const auto whole = static_cast<float>(scene.sim.config->weapons.firearms.at(fighter.in_hand).reload_time.count);
    return std::clamp(1 - (static_cast<float>(fighter.reload_left) + scene.frame.gap) / whole, 0.0f, 1.0f);
}

float ticks_since_throw(const Scene& scene, const Fighter& fighter) {
    if (fighter.throw_pause == 0) return 1e3f;
    const auto whole = static_cast<float>(scene.sim.config->weapons.grenade.throw_interval.count);
    return std::max(whole - static_cast<float>(fighter.throw_pause) - scene.frame.gap, 0.0f);
}

void pose_with_cube(Fighter& fighter) {
    fighter.in_hand = Weapon::Pistol;
    fighter.hand = {};
    fighter.cooling = {};
    fighter.reload_left = 0;
    fighter.strike_left = 0;
}

Stance stance_of(const Scene& scene, const Fighter& fighter) {
    if (fighter.hand.is_live()) return {Clip::melee, windup_progress(scene, fighter)};
    if (ticks_since_throw(scene, fighter) < throw_ticks) return {Clip::melee, windup_end};
    // During a reload, a pistol is held like all other guns.
    if (fighter.reload_left > 0 && fighter.in_hand == Weapon::Pistol) return {Clip::reload, 0.5f};
    return {fighter.hand.state == HandState::ready ? Clip::aim_pistol : weapon_clips(fighter.in_hand).aim};
}

std::string_view name_of(Clip clip) { return names[clip]; }

std::vector<std::uint32_t> body_halves(const engine::asset::Model& model) {
    std::vector<std::uint32_t> halves;
    for (const engine::asset::ModelNode& node : model.nodes) {
        const bool trunk = node.name == "spine" || (node.parent && halves[*node.parent] == 2);
        halves.push_back(static_cast<std::uint32_t>(trunk ? BodyHalf::trunk : BodyHalf::legs));
    }
    return halves;
}

void animate(Gait& gait, const Scene& scene, const Fighter& fighter, const engine::asset::Model& model,
             std::vector<engine::scene::Playing>& playing) {
    const auto number_of = [&](Clip clip) {
        const auto found = std::ranges::find(model.clips, name_of(clip), &engine::asset::Clip::name);
        return static_cast<std::uint32_t>(found - model.clips.begin());
    };
    const float now = scene.frame.seconds();
    playing.clear();
    const auto& results = scene.sim.results;
    const Move move = results ? Move{} : move_of(fighter);  // once the match is over, all stand still
    gait.celebrating_seconds =
        results && results->winner == fighter.number ? gait.celebrating_seconds + scene.seconds : 0;
    Weights goals;
    gait.airborne_seconds = fighter.motion.grounded ? 0 : gait.airborne_seconds + scene.seconds;
    gait.grounded_seconds = fighter.motion.grounded ? gait.grounded_seconds + scene.seconds : 0;
    if (!scene.eased) gait.grounded_seconds = 1;
    const bool dies = !fighter.is_alive();
    const TimedClip stepping =
        dies ? choose_death(scene, fighter, goals) : choose_legs(scene, fighter, move, gait, goals);
    const TimedClip timed = dies ? stepping : choose_arms(scene, fighter, gait, goals);
    const auto share = [&](float seconds) {
        return scene.eased && gait.moved ? 1 - std::exp(-scene.seconds / seconds) : 1;
    };
    ease(gait.weights.legs, goals.legs, share(settle));
    ease(gait.weights.trunk, goals.trunk, share(timed.clip == Clip::wave ? wave_blend_seconds : settle));
    gait.moved = true;

    // The clip with the largest weight sets the pace of the steps.
    const auto leading = static_cast<Clip>(std::ranges::max_element(goals.legs) - goals.legs.begin());
    const auto turned = [&](Clip clip) {
        return clip != gait.aside && planted_share(clip) > 0 && planted_share(clip) == planted_share(gait.aside);
    };
    const auto back = [&](Clip clip) {
        const float phase = planted_share(clip) - gait.phase;
        return phase - std::floor(phase);
    };
    // When he turns back, he continues from where his feet are.
    if (turned(leading)) gait.phase = back(leading);
    if (pace_of(leading) > 0) gait.aside = leading;
    if (const std::uint32_t clip = number_of(leading); pace_of(leading) > 0 && clip < model.clips.size()) {
        const float steps = move.speed / pace_of(leading) / std::max(model.clips[clip].duration, 0.1f);  // a second
        gait.phase = scene.eased ? gait.phase + steps * scene.seconds : now * steps;
        gait.phase -= std::floor(gait.phase);
    }
    for (const auto& [weights, half] :
         {std::pair(&gait.weights.legs, BodyHalf::legs), std::pair(&gait.weights.trunk, BodyHalf::trunk)})
        for (std::size_t i = 0; i < clip_count; ++i) {
            if ((*weights)[i] == 0) continue;
            const std::uint32_t clip = number_of(static_cast<Clip>(i));
            if (clip >= model.clips.size()) continue;
            const TimedClip& known = half == BodyHalf::legs ? stepping : timed;
            const auto one = static_cast<Clip>(i);
            const float phase = turned(one) ? back(one) : gait.phase;
            playing.push_back({clip, time_of(one, phase, now, known, model.clips[clip].duration), (*weights)[i], 0,
                               false, static_cast<std::uint32_t>(half)});
        }
}

}  // namespace qv_show::fighters
