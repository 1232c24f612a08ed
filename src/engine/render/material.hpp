#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/gpu/gpu.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

// What a pass asks of every pipeline in it.
enum class Purpose : std::uint8_t {
    scene,
    ahead,   // depth alone, before the scene
    shadow,  // depth alone, seen from a light
};
struct PassLook {
    Purpose purpose = Purpose::scene;
    std::uint8_t samples = 1;
    std::uint8_t sun_cascades = 0;
    std::uint8_t spots = 0;  // 1: some lamps are spots, 2: some of them cast shadows
    bool surroundings = false;
    bool fog = false;
    bool corner_shade = false;

    friend bool operator==(const PassLook&, const PassLook&) = default;
};
// A solid thing that one sees through for the moment is drawn twice.
enum class Fading : std::uint8_t { none, depth, colour };
// What one draw adds to it.
struct DrawLook {
    bool skinned = false;
    Fading fading = Fading::none;

    friend bool operator==(const DrawLook&, const DrawLook&) = default;
};

struct Material {
    Surface surface;
    std::uint64_t look = 0;  // the bits of the surface that choose its pipeline
    std::uint32_t number = 0;
    gpu::Buffer uniforms;
    gpu::Group group;

    bool blended() const { return surface.alpha_mode >= AlphaMode::blend; }
};

inline constexpr gpu::Format scene_format = gpu::Format::rgba16f;

// Makes each pipeline on first use and keeps it.
class Pipelines {
  public:
    explicit Pipelines(gpu::Device& device) : device_(device) {}

    std::uint64_t look_of(const Surface& surface);
    // Valid until the renderer ends.
    const gpu::Pipeline& find(const Material& material, const PassLook& pass, DrawLook draw);

  private:
    gpu::Pipeline make(const Material& material, const PassLook& pass, DrawLook draw) const;

    gpu::Device& device_;
    std::vector<Stages> stages_{Stages{}};
    std::unordered_map<std::uint64_t, gpu::Pipeline> made_;
};

void fill(gpu::Device& device, Pipelines& pipelines, Material& material, const Surface& surface);

}  // namespace engine::render
