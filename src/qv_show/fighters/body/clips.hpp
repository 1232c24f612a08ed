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

// Legs and hips follow one list of weights, all above them the other.
enum class Half : std::uint32_t { legs = 1, trunk = 2, both = 3 };
std::vector<std::uint32_t> halves_of(const engine::asset::Model& model);  // by node

struct Weights {
    std::array<float, clip_count> legs{}, trunk{};
    float& leg(Clip clip) { return legs[static_cast<std::size_t>(clip)]; }
    float& arm(Clip clip) { return trunk[static_cast<std::size_t>(clip)]; }
};

// What a figure keeps from frame to frame, so that it goes over from one clip to the next.
struct Gait {
    Weights weights;
    float phase = 0;              // of its steps, 0 to 1
    Clip aside = Clip::idle;      // to which side they went last
    float aloft = 0, landed = 1;  // seconds since it left the ground, and since it came down
    float celebrated = 0;         // seconds, by who has won
    float down = 0;               // how far the hands are down, while they change what they hold
    bool moved = false;
};

// Since the last shot or swing with what it holds, in seconds.
float since_attack(const Scene& scene, const Fighter& fighter);

// The share of a reload that is done.
float reloaded(const Scene& scene, const Fighter& fighter);

// In ticks, since its last grenade left the hand; a thousand if that was long ago.
float since_throw(const Scene& scene, const Fighter& fighter);
inline constexpr float throw_ticks = 20;  // until the arm is through with it

// Both hands before the chest, as round a pistol.
void hold_up(Fighter& fighter);

// What is in the hands, ready to be used.
Clip aim_of(qv_sim::config::Weapon weapon);

// How arms hold still what is in them: a clip, and the share of it at which it stands.
struct Stance {
    Clip clip{};
    float share = 0;

    friend bool operator==(Stance, Stance) = default;
};
Stance stance_of(const Scene& scene, const Fighter& fighter);

// The clips of this moment. The lists keep their storage.
void animate(Gait& gait, const Scene& scene, const Fighter& fighter, const engine::asset::Model& model,
             std::vector<engine::scene::Playing>& playing);

}  // namespace qv_show::fighters
