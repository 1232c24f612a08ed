#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "engine/scene/animation.hpp"
#include "qv_base/count.hpp"
#include "qv_show/scene.hpp"
#include "qv_sim/config/kinds.hpp"

// How a fighter moves in the picture. All figures share one skeleton and these clips.
namespace qv_show::fighters {

enum class Clip : std::uint8_t {
    idle,
    walk,
    run,
    run_back,
    strafe_left,
    strafe_right,
    crouch,
    crouch_walk,
    fall,
    fire_pistol,
    fire_rifle,
    fire_shotgun,
    reload,
    melee,
    death,
    walk_back,
    crouch_strafe_left,
    crouch_strafe_right,
    aim_pistol,
    aim_rifle,
    hold_sword,
    downed,
    downed_crawl,
    strike_pistol,
    strike_rifle,
    wave,
    jump,
    land,
    hit,
};
inline constexpr std::size_t clip_count = qv_base::count_of<Clip>();
std::string_view name_of(Clip clip);  // in the model files

// Legs and hips follow one list of weights, everything above them the other.
enum class BodyHalf : std::uint32_t { legs = 1, trunk = 2, both = 3 };
std::vector<std::uint32_t> body_halves(const engine::asset::Model& model);  // by node

struct Weights {
    std::array<float, clip_count> legs{}, trunk{};
    float& leg(Clip clip) { return legs[static_cast<std::size_t>(clip)]; }
    float& arm(Clip clip) { return trunk[static_cast<std::size_t>(clip)]; }
};

// What a figure keeps from frame to frame to blend from one clip to the next.
struct Gait {
    Weights weights;
    float phase = 0;                                   // of its steps, 0 to 1
    Clip aside = Clip::idle;                           // to which side they went last
    float airborne_seconds = 0, grounded_seconds = 1;  // seconds since it left the ground, and since it came down
    float celebrating_seconds = 0;                     // seconds since this fighter won
    float down = 0;                                    // how far the hands are lowered while they change what they hold
    bool moved = false;
};

// Seconds since the last shot or swing with the weapon in hand.
float seconds_since_attack(const Scene& scene, const Fighter& fighter);

// The share of a reload that is done.
float reload_progress(const Scene& scene, const Fighter& fighter);

// Ticks since the last grenade left the hand; a thousand if that was long ago.
float ticks_since_throw(const Scene& scene, const Fighter& fighter);
inline constexpr float throw_ticks = 20;  // until the arm has finished the throw

// Has the fighter shown with both hands in front of the chest, as around a pistol.
void pose_with_cube(Fighter& fighter);

// The clip in which a weapon is held ready.
Clip aim_clip(qv_sim::config::Weapon weapon);

// A still pose of the arms: a clip, and the share of it at which it is paused.
struct Stance {
    Clip clip{};
    float share = 0;

    friend bool operator==(Stance, Stance) = default;
};
Stance stance_of(const Scene& scene, const Fighter& fighter);

// Fills `playing` with the clips of this moment.
void animate(Gait& gait, const Scene& scene, const Fighter& fighter, const engine::asset::Model& model,
             std::vector<engine::scene::Playing>& playing);

}  // namespace qv_show::fighters
