#include "engine/gpu/gpu.hpp"

#include <SDL.h>
#include <algorithm>
#include <atomic>

#include "engine/gpu/backends.hpp"
#include "engine/gpu/shaders.hpp"
#include "qv_base/invariant.hpp"
#include "qv_base/table.hpp"
#include "qv_base/text.hpp"

namespace engine::gpu {

std::string_view name_of(Backend backend) { return backend == Backend::vulkan ? "vulkan" : "gl"; }

std::string_view name_of(CardKind kind) {
    constexpr qv_base::Table<CardKind, std::string_view> names{{"other", "integrated", "discrete", "virtual", "cpu"}};
    return names[kind];
}

std::size_t bytes_per_pixel(Format format) {
    constexpr qv_base::Table<Format, std::size_t> sizes{{0, 1, 4, 4, 4, 8, 4}};
    return sizes[format];
}

std::size_t bytes_of(const TextureShape& shape) {
    std::size_t pixels = 0;
    for (std::uint32_t mip = 0; mip < shape.mips; ++mip)
        pixels += std::size_t{std::max(shape.width >> mip, 1u)} * std::max(shape.height >> mip, 1u);
    return pixels * (shape.cube ? 6 : 1) * bytes_per_pixel(shape.format);
}

void check_part(const TextureShape& shape, const Area& part, std::span<const std::byte> pixels) {
    qv_base::invariant(shape.mips == 1 && shape.samples == 1 && !shape.cube,
                       "only plain textures of one size are written in parts");
    qv_base::invariant(
        part.width > 0 && part.height > 0 && part.x + part.width <= shape.width && part.y + part.height <= shape.height,
        "a written part lies in its texture");
    qv_base::invariant(pixels.size() == std::size_t{part.width} * part.height * bytes_per_pixel(shape.format),
                       "a written part has all its pixels");
}

const ShaderText& find_shader(std::string_view name) {
    const auto shaders = all_shaders();
    const auto found = std::ranges::find(shaders, name, &NamedShader::name);
    qv_base::invariant(found != shaders.end(), "a pipeline's shaders are in the table of shaders");
    return *found->text;
}

namespace {
std::atomic<std::uint64_t> validation_errors = 0;
}
std::uint64_t validation_error_count() { return validation_errors; }
void count_validation_error() { ++validation_errors; }

bool name_contains(std::string_view name, std::string_view wished) {
    const auto same = [](char a, char b) { return qv_base::lower(a) == qv_base::lower(b); };
    return std::ranges::search(name, wished, same).begin() != name.end() || wished.empty();
}

CardKind kind_by_name(std::string_view name) {
    for (const char* software : {"llvmpipe", "softpipe", "swrast", "software"})
        if (name_contains(name, software)) return CardKind::processor;
    // Many names hold only the chip, or a number: "KABINI (kabini, LLVM 15.0.6)", "AMD Radeon 680M (rembrandt, …".
    for (const char* chip : {"PALM", "SUMO", "ARUBA", "KAVERI", "KABINI", "MULLINS", "CARRIZO", "STONEY", "RAVEN",
                             "RENOIR", "VANGOGH", "REMBRANDT", "GFX1036", "RAPHAEL", "GFX1103", "PHOENIX", "GFX115"})
        if (name_contains(name, chip)) return CardKind::integrated;
    // Mesa names the chip of every Radeon, so all but those above have their own memory: "AMD Radeon Graphics (gfx1100,
    // LLVM 15.0.6, DRM 3.49, …". Where no chip is named, "AMD Radeon R5 Graphics" shares the processor's.
    const bool radeon = name_contains(name, "Radeon") && name_contains(name, "Graphics") && !name_contains(name, "DRM");
    return radeon || name_contains(name, "Intel") ? CardKind::integrated : CardKind::other;
}

std::uint64_t window_flags(Backend backend) {
    return backend == Backend::vulkan ? SDL_WINDOW_VULKAN : SDL_WINDOW_OPENGL;
}

std::expected<std::unique_ptr<Device>, std::string> open(const DeviceOptions& wish) {
    if (wish.backend == Backend::opengl) return open_opengl(wish);
    auto vulkan = open_vulkan(wish);
    if (vulkan || wish.backend || wish.window) return vulkan;
    auto opengl = open_opengl(wish);
    if (opengl) return opengl;
    return std::unexpected(vulkan.error() + "\n" + opengl.error());
}

}  // namespace engine::gpu
