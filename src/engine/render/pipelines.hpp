#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "engine/gpu/gpu.hpp"
#include "engine/render/material.hpp"

namespace engine::render {

// What a pass asks of all its pipelines. It depends on the camera and on the light that the frame has or foresees, not
// on what happens to be in sight: every change needs new pipelines.
enum class Purpose : std::uint8_t {
    scene,
    ahead,   // depth only, before the scene
    shadow,  // depth only, seen from a light
};
struct PassLook {
    Purpose purpose = Purpose::scene;
    std::uint8_t samples = 1;
    std::uint8_t sun_cascades = 0;
    std::uint8_t spots = 0;  // 1: some lamps are spots, 2: some of them cast shadows
    bool joined_lamps = false;
    bool surroundings = false;
    bool fog = false;
    bool ambient_occlusion = false;  // or contact shadows: one texture holds both
    bool mirrors = false;
    bool keeps_alpha = false;  // which doubles the picture's bytes
    std::uint8_t counts = 0;   // each pixel adds up its lamps instead of light; 1: those listed, 2: those lighting it

    gpu::Format format() const { return keeps_alpha ? gpu::Format::rgba16f : gpu::Format::rg11b10f; }

    friend bool operator==(const PassLook&, const PassLook&) = default;
};
// A solid thing that is transparent for the moment is drawn twice: depth, then colour.
enum class Fading : std::uint8_t { none, depth, colour };
// What a single draw adds to the look of its pass.
struct DrawLook {
    bool skinned = false;
    Fading fading = Fading::none;

    friend bool operator==(const DrawLook&, const DrawLook&) = default;
};

// The pipelines of the scene. Each is created when it is first asked for, and kept.
class Pipelines {
  public:
    explicit Pipelines(gpu::Device& device) : device_(device) {}

    // Whether `find` waits until the pipeline is ready.
    bool blocking = true;
    // Set when a pipeline was asked for that isn't ready yet.
    bool missing = false;

    // nullptr while it is being compiled.
    const gpu::Pipeline* find(const Material& material, const PassLook& pass, DrawLook draw);

  private:
    struct Choice;

    std::uint8_t number_of(const std::string& stage);
    Choice choose(const Material& material, const PassLook& pass, DrawLook draw);
    gpu::PipelineRules rules_of(const Choice& choice) const;

    gpu::Device& device_;
    std::vector<std::string> stages_{""};
    std::unordered_map<std::uint64_t, gpu::Pipeline> made_;
};

}  // namespace engine::render
