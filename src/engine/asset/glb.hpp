#pragma once

#include <cstdint>
#include <expected>
#include <nlohmann/json.hpp>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/asset/mesh.hpp"

// Binary glTF 2.0: the container and its accessors. Only triangles, and only the buffer in the file itself, are
// supported. Errors are short texts; the caller adds the file's name.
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

// A member of `object` that is an integer and not negative; none if it is missing or anything else.
std::optional<std::uint64_t> index_in(const nlohmann::json& object, const char* name);
// `list[index]` of the document; null when it is missing.
const nlohmann::json& item(const nlohmann::json& document, const char* list, std::optional<std::uint64_t> index);

// Packed floats as vectors.
std::vector<Vec2> as_vec2(std::span<const float> floats);
std::vector<Vec3> as_vec3(std::span<const float> floats);
std::vector<Vec4> as_vec4(std::span<const float> floats);

}  // namespace engine::asset
