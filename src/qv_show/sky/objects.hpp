#pragma once

#include <optional>

#include "engine/asset/image.hpp"
#include "qv_show/sky/pattern.hpp"

namespace qv_show::sky {

// The light of a galaxy, to be added to what lies behind it.
class GalaxyLight {
  public:
    explicit GalaxyLight(const Galaxy& galaxy);
    Vec3 towards(Vec3 direction) const;

  private:
    Vec3 disc_light(Vec3 aside, float seen_radius) const;
    Vec3 jet_light(Vec3 aside) const;

    Galaxy galaxy_;
    float open_;         // cosine between axis and line of sight
    float edge_;         // cosine of its angular radius, jets included
    Vec3 along_, over_;  // in the plane of the disc
};

// The light of the gas around a black hole, and how much light from behind gets past: rays are traced along their
// curved paths.
class BlackHoleLight {
  public:
    explicit BlackHoleLight(const BlackHole& hole);

    struct Seen {
        Vec3 light;
        float clear = 1;  // the share that arrives from behind
    };
    std::optional<Seen> towards(Vec3 direction, float texel) const;

  private:
    struct Ray;
    Ray ray_at(float x, float y) const;
    bool follow(Ray& ray) const;
    Seen gas_at(Vec3 place, Vec3 ray) const;

    BlackHole hole_;
    Vec3 right_, up_, axis_;
    float edge_;
};

// Head and tail, the head in the middle of the left side; light on black.
engine::asset::Image comet_picture();

}  // namespace qv_show::sky
