#include "engine/render/pipelines.hpp"

#include <algorithm>

#include "engine/render/mesh.hpp"
#include "qv_base/invariant.hpp"

namespace engine::render {

namespace {

class Bits {
  public:
    template <class T>
    Bits& add(T value, unsigned width) {
        const auto bits = static_cast<std::uint64_t>(value);
        qv_base::invariant(bits >> width == 0, "a pipeline's choices fit their bits");
        bits_ = bits_ << width | bits;
        return *this;
    }
    std::uint64_t all() const { return bits_; }

  private:
    std::uint64_t bits_ = 0;
};

// Bits of the shaders' constant `pictures`.
std::uint8_t pictures_of(const Surface& s) {
    unsigned bits = 0, bit = 1;
    for (const Picture* picture : {&s.base_picture, &s.emission_picture, &s.metallic_roughness_picture,
                                   &s.normal_picture, &s.occlusion_picture}) {
        if (picture->texture) bits |= bit;
        bit <<= 1;
    }
    return static_cast<std::uint8_t>(bits);
}

}  // namespace

// The key of a pipeline: draws that agree in it share one. What makes no difference to a draw stays at its default so
// that, for example, nearly all depth-only draws share the same few.
struct Pipelines::Choice {
    std::uint8_t vertex = 0, fragment = 0;  // numbers of custom shader stages; 0: the standard ones
    bool skinned = false;
    bool shades = false;  // else it only writes depth
    bool casts = false;   // into a shadow map
    gpu::Format colour = gpu::Format::none;
    std::uint8_t samples = 1;
    gpu::Cull cull = gpu::Cull::back;
    AlphaMode alpha = AlphaMode::opaque;
    std::uint8_t pictures = 0;
    bool double_sided = false, fades = false, through_walls = false, in_sky = false, fog = false, lit = false;
    std::uint8_t sun_cascades = 0, spots = 0;
    bool joined_lamps = false, surroundings = false, ambient_occlusion = false, mirrors = false;
    std::uint8_t counts = 0;

    std::uint64_t key() const {
        return Bits()
            .add(vertex, 8)
            .add(fragment, 8)
            .add(skinned, 1)
            .add(shades, 1)
            .add(casts, 1)
            .add(colour, 3)
            .add(samples, 4)
            .add(cull, 2)
            .add(alpha, 2)
            .add(pictures, 5)
            .add(double_sided, 1)
            .add(fades, 1)
            .add(through_walls, 1)
            .add(in_sky, 1)
            .add(fog, 1)
            .add(lit, 1)
            .add(sun_cascades, 3)
            .add(spots, 2)
            .add(joined_lamps, 1)
            .add(surroundings, 1)
            .add(ambient_occlusion, 1)
            .add(mirrors, 1)
            .add(counts, 2)
            .all();
    }
};

std::uint8_t Pipelines::number_of(const std::string& stage) {
    auto found = std::ranges::find(stages_, stage);
    if (found == stages_.end()) found = stages_.insert(stages_.end(), stage);
    return static_cast<std::uint8_t>(found - stages_.begin());
}

Pipelines::Choice Pipelines::choose(const Material& material, const PassLook& pass, DrawLook draw) {
    const Surface& s = material.surface;
    Choice choice{.vertex = number_of(s.stages.vertex),
                  .skinned = draw.skinned,
                  .shades = pass.purpose == Purpose::scene && draw.fading != Fading::depth,
                  .casts = pass.purpose == Purpose::shadow,
                  .colour = pass.purpose == Purpose::scene ? pass.format() : gpu::Format::none,
                  .samples = pass.samples,
                  // Shadow casters show the light their backs, too, so that thin things have a shadow.
                  .cull = pass.purpose == Purpose::shadow ? gpu::Cull::none : s.cull};
    if (choice.shades || s.alpha_mode == AlphaMode::mask) {
        choice.alpha = s.alpha_mode;
        choice.pictures = pictures_of(s) & (choice.shades ? 31 : 1);
    }
    if (!choice.shades) return choice;
    choice.fragment = number_of(s.stages.fragment);
    choice.double_sided = s.double_sided;
    choice.fades = draw.fading == Fading::colour;
    choice.through_walls = material.blended() && s.through_walls;
    choice.in_sky = s.in_sky;
    choice.fog = pass.fog && s.fog;
    choice.lit = s.lit;
    choice.counts = pass.counts;
    if (!s.lit) return choice;
    choice.sun_cascades = pass.sun_cascades;
    choice.spots = pass.spots;
    choice.joined_lamps = pass.joined_lamps;
    choice.surroundings = pass.surroundings;
    choice.ambient_occlusion = pass.ambient_occlusion && !material.blended();
    choice.mirrors = pass.mirrors && !material.blended() && !choice.fades;
    return choice;
}

gpu::PipelineRules Pipelines::rules_of(const Choice& c) const {
    const auto stage = [&](std::uint8_t number) { return number == 0 ? "mesh" : stages_[number]; };
    const bool holes = !c.shades && c.alpha == AlphaMode::mask;
    const bool even =
        c.shades && !c.lit && c.fragment == 0 && c.pictures == 0 && c.alpha != AlphaMode::mask && !c.counts;
    gpu::PipelineRules rules{.vertex = stage(c.vertex) + ".vert",
                             .fragment = c.shades ? stage(c.fragment) + ".frag"
                                         : holes  ? "cover.frag"
                                                  : "",
                             .inputs = vertex_inputs(),
                             .constants = {{0, c.skinned},
                                           {1, c.pictures},
                                           {2, static_cast<int>(c.alpha)},
                                           {3, c.lit},
                                           {4, c.double_sided},
                                           {6, c.sun_cascades},
                                           {7, c.fog},
                                           {8, c.surroundings ? 1 + c.joined_lamps : 0},
                                           {9, c.spots},
                                           {10, c.ambient_occlusion},
                                           {11, !c.shades && !holes},
                                           {12, c.fragment != 0},
                                           {13, c.mirrors},
                                           {14, c.counts},
                                           {15, c.joined_lamps},
                                           {16, c.through_walls},
                                           {17, even}},
                             .cull = c.cull,
                             .depth = gpu::Depth::nearer_or_equal,
                             .writes_depth = c.in_sky || (c.alpha < AlphaMode::blend && !c.fades),
                             .writes_colour = c.shades,
                             // Or surfaces at a slant to the light would shadow themselves in stripes.
                             .depth_slope_bias = c.casts ? -1.5f : 0,
                             .colour = c.colour,
                             .depth_format = gpu::Format::depth32f,
                             .samples = c.samples};
    if (c.alpha == AlphaMode::blend || c.fades) rules.blend = gpu::Blend::alpha;
    if (c.alpha == AlphaMode::add || c.counts) rules.blend = gpu::Blend::add;
    return rules;
}

const gpu::Pipeline* Pipelines::find(const Material& material, const PassLook& pass, DrawLook draw) {
    const Choice choice = choose(material, pass, draw);
    gpu::Pipeline& pipeline = made_[choice.key()];
    if (!pipeline)
        pipeline = blocking ? device_.make_pipeline(rules_of(choice)) : device_.begin_pipeline(rules_of(choice));
    if (pipeline->ready()) return &pipeline;
    missing = true;
    return nullptr;
}

}  // namespace engine::render
