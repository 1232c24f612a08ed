#pragma once

#include <algorithm>

#include "qv_show/effects/glows/glows.hpp"
#include "qv_sim/sim/event.hpp"

namespace qv_show::effects {

inline constexpr Vec3 fire{6, 3.4f, 1.1f}, spark_orange{5, 2.6f, 0.7f}, beam_blue{1.2f, 3, 7},
    guardian_red{7, 0.9f, 0.5f};
inline constexpr Vec3 shield_blue{0.12f, 0.4f, 0.8f}, plasma{7, 1.2f, 2.6f};

// An event some ticks after it happened. Its effects depend only on these values, so they always look the same.
struct Moment {
    const Scene& scene;
    Glows& glows;
    Tick tick = 0;
    std::size_t number = 0;  // of the event in its tick
    float age = 0;           // ticks

    // Random, but always the same for a key. `random`: from 0 to 1.
    float random(std::size_t key) const;
    Vec3 direction(std::size_t key) const;
    Vec3 at(Vec3 point) const { return in_picture(scene.frame, point); }
    Vec3 up_at(Vec3 point) const;                        // in the match
    Vec3 floor(Vec3 point, const Struck& struck) const;  // up in the picture, or 0 if no floor was struck
    float left(float ticks) const { return std::clamp(1 - age / ticks, 0.0f, 1.0f); }
    bool is_first_person(FighterId fighter) const;
    // The fighter's body, even if he has just died. Null if he isn't visible from outside.
    const Body* seen(FighterId fighter) const;
    // A fighter's chest, or another height, as a point of the match: sparks fall to its floor.
    Vec3 on_body(FighterId fighter, float height = 1.25f) const;
};

// Moves the places of an event along with a layer that has turned.
void carry(const qv_sim::geom::Shape& shape, qv_cube::Move move, Event& event);

struct Sparks {
    std::size_t count = 0;
    float speed = 0, ticks = 0;
    Vec3 colour;
    float thick = 0.012f;
    Vec3 towards{};  // the direction that most of them take
};
// They fly off, slow down and sink to the floor.
void sparks(const Moment& moment, Vec3 point, const Sparks& sparks);

// A cloud that grows and thins out; its colour is that of the ground.
void cloud(const Moment& moment, Vec3 point, std::size_t count, float radius, float ticks);

}  // namespace qv_show::effects
