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

// What entities wear to be seen. A Transform says where a thing stands relative to its parent; Place and Shown follow
// from the tree and come by themselves.
namespace engine::scene {

using asset::Handle;

struct Name {
    std::string text;
};

// In the world. Whoever writes it after the transforms have reached the children has the last word of the frame.
struct Place {
    Affine world;

    friend bool operator==(const Place&, const Place&) = default;
};

enum class Visibility : std::uint8_t { inherited, hidden, visible };

// Which cameras see the thing and all below it, as far as those have no layers of their own.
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
    // × all light that the material sends, linear and also brighter than white; alpha: the opacity, of solid ones too.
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

// Stands and shines where its place is; a spot shines along -z.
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
