#pragma once

#include <cstdint>
#include <vector>

#include "engine/gpu/gpu.hpp"
#include "engine/render/drawing.hpp"
#include "engine/render/shadows.hpp"

namespace engine::render {

// The cached shadow map of things that stand still in the light of one spot.
struct StillShadow {
    // A thing that may stand still, and for how many frames it has.
    struct Stander {
        std::uint64_t mark = 0;  // a hash of its mesh and place
        std::uint32_t frames = 0;
    };

    std::size_t camera = 0;
    Mat4 clip_from_world;
    gpu::Texture map{};
    std::vector<std::uint64_t> drawn{};  // sorted marks
    std::vector<Stander> standers{};     // sorted by their marks
    std::uint64_t last_frame = 0;

    // Moves those that have stood still long enough to the front and returns their number. If their marks differ from
    // `drawn`, the map is outdated.
    std::size_t part(std::vector<Item>& casters, std::vector<std::uint64_t>& standing);
};

class StillShadows {
  public:
    void start_frame();
    // A spot that has moved counts as a new one.
    StillShadow& of(std::size_t camera, const ShadowView& from);
    std::size_t bytes() const;

  private:
    std::vector<StillShadow> kept_;
    std::uint64_t frame_ = 0;
};

}  // namespace engine::render
