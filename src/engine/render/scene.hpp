#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/gpu/gpu.hpp"
#include "engine/math.hpp"

// What a frame shows, as plain records. Light is in photometric units: lumens for lamps, lux for the sun, cd/m² for
// skies and surroundings; a camera's exposure turns it into brightness. Colours are linear and may exceed 1.
namespace engine::render {

struct Mesh;      // made by Renderer::make_mesh
struct Material;  // made by Renderer::make_material

// A texture with its sampler; an empty one reads as white.
struct Picture {
    gpu::Texture texture{};
    gpu::Sampler sampler{};
};

enum class AlphaMode : std::uint8_t {
    opaque,
    mask,   // not drawn where alpha is below the cut-off
    blend,  // over what lies behind
    add,    // colour × alpha is added to what lies behind; it needs no order, so equal things are drawn as instances
};

// Custom shader stages for the standard material: names in assets/shaders, without their ending. Each reads `custom`
// and `custom_picture`.
struct Stages {
    std::string vertex{}, fragment{};

    friend bool operator==(const Stages&, const Stages&) = default;
};

struct Surface {
    Vec4 base_colour{1, 1, 1, 1};  // × the mesh's vertex colours × base_picture
    Vec3 emission{};               // shows as it is, whatever the exposure
    float roughness = 0.5f, metallic = 0, reflectance = 0.5f;
    AlphaMode alpha_mode = AlphaMode::opaque;
    float alpha_cutoff = 0.5f;
    bool lit = true, fog = true;
    bool double_sided = false;  // back faces get the flipped normal
    gpu::Cull cull = gpu::Cull::back;
    bool through_walls = false;  // transparent surfaces show through anything that is over 0.4 m from the eye
    bool in_sky = false;         // drawn before all other transparent things, and writes depth
    float sort_bias = 0;         // metres that a blended surface counts as nearer
    Picture base_picture{}, emission_picture{}, metallic_roughness_picture{}, normal_picture{}, occlusion_picture{};
    std::array<Vec4, 2> uv_transform{{{1, 0, 0, 0}, {0, 1, 0, 0}}};  // u' = dot(first, (u, v, 1)), v' = the second

    Stages stages{};
    std::array<Vec4, 8> custom{};
    Picture custom_picture{};
};

// Seen in full between `in_end` and `out_start` metres from the camera, fading at both ends.
struct VisibleRange {
    float in_start = 0, in_end = 0;
    float out_start = 1e30f, out_end = 1e30f;
    bool from_bounds = false;  // measured to the middle of the bounds instead of the origin
    bool hazy = false;         // also gone where the camera's haze hides things

    friend bool operator==(const VisibleRange&, const VisibleRange&) = default;
};

// Things, lamps and cameras see each other when their layers share a bit.
inline constexpr std::uint64_t default_layers = 1;

struct Thing {
    const Mesh* mesh = nullptr;
    const Material* material = nullptr;
    Affine place{};
    // Multiplies all light from the surface and may exceed 1; alpha: the opacity, of solid surfaces, too.
    Vec4 colour{1, 1, 1, 1};
    std::span<const Affine> joints{};  // of a skinned mesh: from bind pose to world, one for each joint
    std::uint64_t layers = default_layers;
    VisibleRange range{};
    // If set, the thing becomes transparent while it hides what the camera shows (Camera::shown). Places a box, -1 to 1
    // on each axis, in the coordinates of the mesh; all things that share a box fade together.
    const Affine* gives_way = nullptr;
    bool casts_shadow = true, receives_shadow = true;
    bool never_culled = false;
};

struct ShadowRules {
    std::uint32_t size = 1024;   // texels a side, of each cascade
    std::uint32_t cascades = 2;  // 1 to 4
    float first_reach = 8;       // metres that the first cascade covers
    float reach = 40;            // metres that the last one covers
    float depth_bias = 0.02f;    // metres towards the light
    float normal_bias = 1.8f;    // texels along the normal
};

struct Sun {
    Vec3 towards{0, 1, 0};  // from the ground to the sun
    Vec3 colour{1, 1, 1};
    float lux = 10000;
    std::optional<ShadowRules> shadows{};
};

struct Lamp {
    Vec3 position{};
    Vec3 colour{1, 1, 1};
    float lumens = 1000;
    float range = 20;  // no light beyond
    float radius = 0;  // of the glowing ball: softens highlights
    // A spot: shines along `direction`, in full inside the inner angle, not at all outside the outer one.
    bool spot = false;
    Vec3 direction{0, -1, 0};
    float inner_angle = 0, outer_angle = 0.785f;
    std::uint32_t shadow_size = 0;  // of a spot; 0: no shadows
    std::uint64_t layers = default_layers;
};

// Kinds of light that may appear while the scene plays. Their pipelines are compiled in advance, so that no frame waits
// when the first of them appears. What is in the frame already need not be named.
struct Foreseen {
    bool spots = false, spot_shadows = false;
    std::uint32_t sun_cascades = 0;
};

// Ambient light: second-order spherical harmonics of the surroundings, in cd/m².
struct Ambient {
    std::array<Vec3, 9> harmonics{};

    static Ambient even(Vec3 colour, float brightness);
    // A brighter sky, a horizon and the ground's reflection.
    static Ambient outdoors(Vec3 sky, Vec3 horizon, Vec3 ground, float brightness);
};

struct Sky {
    gpu::Texture cube{};
    float brightness = 1000;  // cd/m² of its white
    Quat rotation{};
};

struct Fog {
    Vec3 colour{};      // as shown, whatever the exposure
    float start = 0;    // metres
    float reach = 100;  // metres after the start at which 95 % is fog
};

enum class ToneCurve : std::uint8_t { none, reinhard, aces, agx, filmic };
struct Grading {
    float exposure = 0;  // stops
    float saturation = 1, contrast = 1, gamma = 1, gain = 1, lift = 0;
    float temperature = 0, tint = 0;
};
struct Bloom {
    float intensity = 0.22f;
    float low_boost = 0.6f, low_curvature = 0.9f;
    float high_pass = 1;
    float threshold = 1, softness = 0.4f;
    bool additive = true;
    std::uint32_t largest_side = 512;
};
// Ambient occlusion: corners, and the ground under things, get less ambient light.
struct AmbientOcclusion {
    float reach = 1.2f;  // metres
    float strength = 1;
};
// Small things and the feet of large ones shade the ground from the sun, where a shadow map is too coarse.
struct ContactShadows {
    float reach = 0.4f;  // metres towards the sun
};
// Screen-space reflections on polished things. The picture must have one sample a pixel and a background.
struct Mirrors {
    float reach = 20;  // metres that a ray is traced
};
// taa blends frames, so edges become smooth only after some of them.
enum class Smoothing : std::uint8_t { none, fxaa, smaa, msaa2, msaa4, taa };

// An opaque box for occlusion culling, `half` its size: things that are completely hidden behind it are not drawn.
struct Bulk {
    Affine place{};
    Vec3 half{};
};

// Fades out distant things, but only those whose range is `hazy`. In metres to a thing's nearest end.
struct Haze {
    float start = 28, end = 35;

    friend bool operator==(const Haze&, const Haze&) = default;
};

// Things that give way do so where they hide one of these points, or anything within `breadth` metres of it.
struct Shown {
    std::array<Vec3, 2> at{};
    float breadth = 1;
};

struct Camera {
    Affine place{};
    float vertical_angle = 0.785f;  // radians
    float near = 0.05f, far = 3000;
    std::uint64_t layers = default_layers;
    std::array<std::optional<Bulk>, 4> bulks{};
    gpu::Texture target{};  // none: the frame's picture
    std::optional<gpu::Area> area{};
    std::optional<Vec3> background = Vec3{};  // none: draws over what earlier cameras left
    std::optional<Sky> sky{};
    std::optional<Fog> fog{};
    std::optional<Haze> haze{};
    std::optional<Shown> shown{};
    float ev100 = 9.7f;
    ToneCurve tone = ToneCurve::agx;
    Grading grading{};
    std::optional<Bloom> bloom{};
    std::optional<AmbientOcclusion> ambient_occlusion{};
    std::optional<ContactShadows> contact_shadows{};
    std::optional<Mirrors> mirrors{};
    float scale = 1;             // of the resolution at which things are lit; the finished picture keeps its size
    bool depth_prepass = false;  // draws solid things into depth first, so that each pixel is lit only once
    Smoothing smoothing = Smoothing::msaa4;
    bool dither = true;
};

// A line drawn over everything else.
struct Line {
    Vec3 from{}, to{};
    Vec4 colour{1, 1, 1, 1};
    float width = 1.5f;  // pixels
    std::uint64_t layers = default_layers;
};

struct Frame {
    std::vector<Camera> cameras{};  // drawn in their order
    std::vector<Thing> things{};
    std::vector<Lamp> lamps{};
    std::optional<Sun> sun{};
    Foreseen foreseen{};
    Ambient ambient{};
    std::vector<Line> lines{};
    float seconds = 0;  // for animated shader stages
};

}  // namespace engine::render
