#pragma once

#include <cstdint>
#include <expected>
#include <nlohmann/json.hpp>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/asset/mesh.hpp"

// Binary glTF 2.0: the container, and the few things in it that are not plain to walk. Triangles, and one buffer that
// lies in the file itself. Each refusal is a short text; the caller names the file.
namespace engine::asset {

struct Glb {
    nlohmann::json json;
    std::span<const std::uint8_t> bin;  // in the file's bytes

    std::expected<std::vector<float>, std::string> floats(std::uint64_t accessor, std::uint32_t components) const;
    std::expected<std::vector<std::uint32_t>, std::string> integers(std::uint64_t accessor,
                                                                    std::uint32_t components) const;
    // Positions, normals, indices, and colours if it has them.
    std::expected<Mesh, std::string> triangles(const nlohmann::json& primitive) const;
};

std::expected<Glb, std::string> read_glb(std::span<const std::uint8_t> file);

// A number of `object` that can count or point at something; none when it is missing or anything else.
std::optional<std::uint64_t> index_in(const nlohmann::json& object, const char* name);
// `list[index]` of the document; null when it is missing.
const nlohmann::json& item(const nlohmann::json& document, const char* list, std::optional<std::uint64_t> index);

// Packed floats as vectors.
std::vector<Vec2> as_vec2(std::span<const float> floats);
std::vector<Vec3> as_vec3(std::span<const float> floats);
std::vector<Vec4> as_vec4(std::span<const float> floats);

}  // namespace engine::asset
