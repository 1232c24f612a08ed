#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/asset/mesh.hpp"
#include "engine/math.hpp"
#include "qv_show/kits/contract.hpp"

// A prop kit: the models that dress the things in the rooms of one biome.
namespace qv_show::kits {

enum class Surface : std::uint8_t { body, foliage, metal, glow };

struct Primitive {
    engine::asset::Mesh mesh;
    Surface surface = Surface::body;
};

struct Part {
    std::string name;
    std::vector<Primitive> primitives;
    engine::Vec3 anchor;
    bool canopy = false;  // hidden in the overview from above
    Role role = Role::body;
};

struct Model {
    std::string kind;
    std::vector<Part> parts;
    std::uint32_t variant = 0;
    Form form = Form::box;
};

struct Kit {
    std::string name;  // of its biome, as the file says
    std::vector<Model> models;
    std::vector<std::string> warnings;  // one for each model that breaks the contract and is left out
    std::optional<engine::Vec3> glow;
};

// An error is about the whole file.
std::expected<Kit, std::string> read_kit(std::span<const std::uint8_t> file);

// The place and scale of a part when its model is stretched to the size of a thing.
engine::Transform placed(const Part& part, engine::Vec3 stretch);

}  // namespace qv_show::kits
