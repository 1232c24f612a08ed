#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace engine::gpu {

// One embedded shader, in the format of each backend.
struct ShaderText {
    std::span<const std::uint32_t> spirv;
    std::string_view glsl;
};

struct NamedShader {
    std::string_view name;
    const ShaderText* text;
};

std::span<const NamedShader> all_shaders();
const ShaderText& find_shader(std::string_view name);

}  // namespace engine::gpu
