#pragma once

#include <cstdint>
#include <vector>

#include "engine/gpu/gpu.hpp"
#include "engine/render/drawing.hpp"
#include "engine/render/shadows.hpp"

namespace engine::render {

// What stands still in the light of one spot throws shadows that need not be drawn anew in every frame.
struct StillShadow {
    // A thing that may stand still, and for how many frames it has.
    struct Stander {
        std::uint64_t mark = 0;  // of its mesh and place
        std::uint32_t frames = 0;
    };

    std::size_t camera = 0;
    Mat4 clip_from_world;
    gpu::Texture map{};
    std::vector<std::uint64_t> drawn{};  // marks, in order
    std::vector<Stander> standers{};     // by their marks
    std::uint64_t last_frame = 0;

    // Puts those that have stood long enough in front and gives their number. Unless their marks are what `drawn`
    // holds, the map is outdated.
    std::size_t part(std::vector<Item>& casters, std::vector<std::uint64_t>& standing);
};

class StillShadows {
  public:
    void start_frame();
    // A spot that has moved is another one.
    StillShadow& of(std::size_t camera, const ShadowView& from);
    std::size_t bytes() const;

  private:
    std::vector<StillShadow> kept_;
    std::uint64_t frame_ = 0;
};

}  // namespace engine::render
