#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/math.hpp"
#include "qv_base/hash.hpp"
#include "qv_show/share.hpp"

// The large things in the sky of a match. Directions are those of the world, sizes are angles in radians.
namespace qv_show::sky {

using engine::Vec3;

// The stream of random numbers that one thing in a sky is made from.
class RandomStream {
  public:
    RandomStream(std::uint64_t seed, std::uint64_t thing) : state_(seed + thing * 4096 * qv_base::splitmix_step) {}

    std::uint64_t whole() { return qv_base::mix64(state_ += qv_base::splitmix_step); }
    float share() { return random_share(state_ += qv_base::splitmix_step); }  // 0 to 1
    float between(float low, float high) { return low + (high - low) * share(); }
    Vec3 direction();

  private:
    std::uint64_t state_;
};

struct Nebula {
    Vec3 towards;
    float width = 0;
    Vec3 colour;
};

// Two beams of hot gas along the axis of a galaxy. Lengths count in radii of the galaxy.
struct Jet {
    float length = 0, width = 0;
    std::array<float, 4> knots{};  // bright places, as shares of the length
};

struct Galaxy {
    Vec3 towards;
    float radius = 0;
    Vec3 axis;  // of its disc
    float brightness = 1, bulge = 0, warmth = 0;
    std::uint32_t arms = 2;
    float pitch = 0, phase = 0;  // of the arms
    std::uint32_t seed = 0;
    std::optional<Jet> jet;

    float extent() const;  // how far its light reaches, jets included, in radii
};

// A black hole with its disc of glowing gas.
struct BlackHole {
    Vec3 towards;
    float radius = 0;  // of the disc
    float shadow = 0;  // of the black ball in it, as a share of that
    float pitch = 0;   // between the axis of the disc and the line of sight
    float tilt = 0;    // of the disc in the sky
    float spin = 1;    // 1 or -1
    float phase = 0;   // of a whole turn
};

struct Comet {
    Vec3 towards;      // when the match begins
    Vec3 axis;         // that it moves around
    float radius = 0;  // of head and tail
    float lean = 0;    // of the tail against its path

    static constexpr float speed = engine::radians(0.07f);  // a second
};

struct Pattern {
    std::uint64_t star_seed = 0;
    std::uint32_t noise_seed = 0;
    Vec3 pole;  // the band of the home galaxy runs around the sky at right angles to it
    BlackHole hole;
    std::vector<Galaxy> galaxies;  // the largest first
    std::vector<Nebula> nebulae;
    Comet comet;
};

Pattern pattern_of(std::uint64_t seed);
std::string text_of(const Pattern& pattern);  // for the log

// Two directions at right angles to `towards` and to each other: right and up for an eye that looks there, with +y up.
struct Tangents {
    Vec3 right, up;
};
Tangents tangents_of(Vec3 towards);

}  // namespace qv_show::sky
