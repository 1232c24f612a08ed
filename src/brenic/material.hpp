#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "engine/scene/components.hpp"

namespace brenic {

using engine::Vec3;
using engine::Vec4;
using engine::scene::Handle;
using engine::scene::Material;

struct Colour {
    Vec4 value;
    bool linear = false;  // else sRGB
};
Vec4 linear(Colour colour);

// A plain surface in one colour.
struct Paint {
    Colour colour;
    float roughness = 0.5f, metallic = 0;
    float glow = 0;     // of its own colour
    float opacity = 1;  // below 1: transparent
};

// `brightness` scales the colour, not the glow.
Material make_material(const Paint& paint, float brightness = 1);
// Ignores the paint's opacity.
Material make_opaque_material(const Paint& paint);

// Pairs of materials, bright and dimmed, cached by their paint. A resource.
class MaterialCache {
  public:
    struct Pair {
        Handle<Material> bright, dimmed;
    };

    // The number stays valid as long as the cache.
    std::uint32_t number_of(const Paint& paint, float dimming = 0.25f);
    const Pair& operator[](std::uint32_t number) const { return pairs_[number]; }

  private:
    using Key = std::array<std::uint32_t, 9>;

    std::vector<Pair> pairs_;
    std::map<Key, std::uint32_t> numbers_;  // by the bits of the paint, so that even a NaN finds itself
};

// Tints the base colour; emission takes the hue of `colour` but keeps its strength.
Material tinted(Material material, Colour colour, float strength);

// A temporary change of a thing's appearance.
struct Look {
    struct Silhouette {
        Colour colour;
        bool through_walls = false;
    };

    float opacity = 1;
    float own_glow = 0;  // adds that much of the base colour
    Vec3 added_glow;
    std::optional<Silhouette> silhouette;  // flat, in one colour
};
Material with_look(const Material& material, const Look& look);

}  // namespace brenic
