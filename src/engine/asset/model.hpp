#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/asset/image.hpp"
#include "engine/asset/mesh.hpp"
#include "engine/math.hpp"

// What a glTF file holds, resolved and checked: every index points at something.
namespace engine::asset {

enum class AlphaMode : std::uint8_t { opaque, mask, blend };

struct ModelMaterial {
    std::string name;
    Vec4 base_colour{1, 1, 1, 1};
    Vec3 emission;
    float metallic = 1, roughness = 1;
    AlphaMode alpha_mode = AlphaMode::opaque;
    float alpha_cutoff = 0.5f;
    bool double_sided = false;
    // Indices into Model::images.
    std::optional<std::uint32_t> base_colour_image, metallic_roughness_image, normal_image, emission_image,
        occlusion_image;
};

struct ModelPrimitive {
    Mesh mesh;
    std::optional<std::uint32_t> material;
};

struct ModelNode {
    std::string name;
    Transform transform;
    std::optional<std::uint32_t> parent;
    std::vector<std::uint32_t> children;
    // Indices into Model::primitives: one drawn thing each.
    std::vector<std::uint32_t> primitives;
    std::optional<std::uint32_t> skin;
};

struct Skin {
    // Indices of nodes. The vertices' joint numbers are indices into this list.
    std::vector<std::uint32_t> joints;
    std::vector<Affine> inverse_bind;
};

enum class Interpolation : std::uint8_t { linear, step, cubic };

// One animated property of one node: `values[i]` at `times[i]`; rotations as x, y, z, w. A cubic curve has three values
// for each time: the tangent in, the value, the tangent out.
struct Curve {
    enum class Property : std::uint8_t { translation, rotation, scale };

    std::uint32_t node = 0;
    Property property = Property::translation;
    Interpolation interpolation = Interpolation::linear;
    std::vector<float> times;
    std::vector<Vec4> values;
};

struct Clip {
    std::string name;
    float duration = 0;
    std::vector<Curve> curves;
};

struct Model {
    std::vector<ModelNode> nodes;  // parents come before their children
    std::vector<std::uint32_t> roots;
    std::vector<ModelPrimitive> primitives;
    std::vector<ModelMaterial> materials;
    std::vector<Image> images;
    std::vector<Skin> skins;
    std::vector<Clip> clips;
};

}  // namespace engine::asset
