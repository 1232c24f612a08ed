#pragma once

#include <array>
#include <map>
#include <memory>
#include <set>
#include <string_view>
#include <vector>

#include "engine/asset/library.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/kits/kit.hpp"
#include "qv_sim/arena/arena.hpp"

// The things of a room, dressed in the models of its biome's kit.
namespace qv_show::rooms {

using engine::Transform;
using engine::Vec3;
using engine::asset::Handle;
using qv_sim::config::Biome;

struct PropPart {
    Handle<engine::asset::Mesh> mesh;
    Handle<engine::scene::Material> material;
    Transform place;  // in the coordinates of the block
    engine::render::VisibleRange range;
    engine::Affine gives_way;  // see engine::render::Thing
    bool canopy = false;
    bool casts_shadow = true;
};

// How far the small parts of things are seen.
struct PropReach {
    float details = 0;  // metres; 0: not at all
};

class Wardrobe {
  public:
    // Starts loading the kits of the arena's biomes and the home kits of its things. `living`: crystals and mushrooms
    // have shaders of their own.
    Wardrobe(engine::asset::Library& library, const qv_sim::arena::Arena& arena, bool living);

    bool ready() const;
    struct Dressed {
        std::vector<PropPart> parts;
        std::size_t things = 0, triangles = 0;
        // What no model draws: pieces of the layout, and ornaments.
        std::vector<std::size_t> bare;
        std::vector<qv_sim::arena::Decoration> bare_ornaments;
    };
    Dressed dress(const qv_sim::arena::Arena& arena, qv_cube::Room room, PropReach reach);
    void set_seconds(float seconds);  // of the match

  private:
    struct Part {
        kits::Part shape;  // without its meshes
        engine::asset::Bounds bounds;
        bool gives_way = false;
        struct Primitive {
            Handle<engine::asset::Mesh> mesh;
            Handle<engine::asset::Mesh> faceted;  // for things that mirror shots, if there are any
            kits::Surface surface{};
        };
        std::vector<Primitive> primitives;
        std::size_t triangles = 0;
    };
    using Model = std::vector<Part>;
    struct Key {
        std::string kind;
        kits::Form form{};
        std::uint32_t variant = 0;

        friend auto operator<=>(const Key&, const Key&) = default;
    };
    struct BiomeKit {
        Handle<kits::Kit> kit;
        std::map<Key, Model> models;
        Handle<engine::scene::Material> glow;
        bool built = false;
    };

    std::vector<kits::Kind>::const_iterator kind_of(std::string_view name, kits::Form form) const;
    void warn_once(std::string line);
    void build_models(Biome biome);
    const Model* model(Biome biome, std::string_view kind, kits::Form form, std::uint64_t seed, Biome& from);
    const Handle<engine::scene::Material>& material(kits::Surface surface, Biome biome) const;

    bool living_ = false;
    std::set<std::string> warned_;
    kits::Contract contract_;
    std::array<BiomeKit, qv_sim::config::biome_count> kits_;
    std::set<std::string_view> mirrors_;  // kinds that reflect shots although they aren't crystals
    std::array<Handle<engine::scene::Material>, 3> materials_;  // body, foliage, metal
    Handle<engine::scene::Material> amber_, dull_;              // things that reflect shots; crystals that stop them
};

}  // namespace qv_show::rooms

namespace engine::asset {
template <>
struct AssetReader<qv_show::kits::Kit> {
    static auto read(std::span<const std::uint8_t> file) { return qv_show::kits::read_kit(file); }
};
}  // namespace engine::asset
