#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/asset/handle.hpp"
#include "engine/asset/image.hpp"
#include "engine/asset/mesh.hpp"
#include "engine/ecs/entity.hpp"
#include "engine/render/scene.hpp"

// The components of visible entities. A Transform is relative to the parent; Place and Shown are derived from the tree
// and added automatically.
namespace engine::scene {

using asset::Handle;

struct Name {
    std::string text;
};

// The world transform. Systems after Phase::places may overwrite it for the rest of the frame.
struct Place {
    Affine world;

    friend bool operator==(const Place&, const Place&) = default;
};

enum class Visibility : std::uint8_t { inherited, hidden, visible };

// Which cameras see the entity and its descendants, except those with layers of their own.
struct Layers {
    std::uint64_t mask = render::default_layers;
};

struct Shown {
    bool visible = true;
    std::uint64_t layers = render::default_layers;

    friend bool operator==(const Shown&, const Shown&) = default;
};

// A surface whose pictures may still be loading.
struct Material : render::Surface {
    Handle<asset::Image> base_image, emission_image, metallic_roughness_image, normal_image, occlusion_image,
        custom_image;
};

struct Drawn {
    Handle<asset::Mesh> mesh;
    Handle<Material> material;
    // Multiplies all light from the material; linear, and may exceed 1. Alpha: the opacity, of solid ones, too.
    Vec4 colour{1, 1, 1, 1};
    render::VisibleRange range;
    std::optional<Affine> gives_way;  // as render::Thing says
    bool casts_shadow = true, receives_shadow = true;
    bool never_culled = false;
};

// The joints that move a mesh, in the order of its joint numbers.
struct Skinned {
    std::vector<ecs::Entity> joints;
    std::vector<Affine> inverse_bind;
};

// Shines from its place; a spot shines along -z.
struct Lamp {
    render::Lamp light;
};

// Shines along -z of its place.
struct Sun {
    render::Sun light;
};

struct Camera {
    render::Camera lens;
    Handle<asset::Image> sky;   // six faces
    Handle<asset::Image> into;  // a picture to draw into, in its size; none: the screen
    int order = 0;              // lower ones draw first
    bool active = true;
};

// Resources.
struct Surroundings {
    render::Ambient light;
};
struct Lines {
    std::vector<render::Line> all;  // of this frame
};

}  // namespace engine::scene
