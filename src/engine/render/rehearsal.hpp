#pragma once

#include <chrono>
#include <set>
#include <vector>

#include "engine/render/mesh.hpp"
#include "engine/render/pipelines.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

// Draws every material once off screen: some drivers finish compiling a pipeline only when it draws with real pictures
// and lights.
class Rehearsal {
  public:
    Rehearsal(gpu::Device& device, const DefaultVertex& fallback);

    // Starts over if the cameras are now drawn with other looks than before.
    void expect(const std::vector<PassLook>& looks);
    // A small frame with things that have not been in one yet, lit by every kind of light that the frame has or
    // foresees. Without things in it, all have been drawn.
    Frame next(const Frame& frame, const std::vector<PassLook>& looks);
    // To be called when the last frame from `next` was drawn completely.
    void mark_done();

  private:
    struct Wearer {
        std::uint32_t material = 0;  // its number, as addresses are reused
        bool skinned = false;
        std::uint64_t layers = 0;

        friend auto operator<=>(const Wearer&, const Wearer&) = default;
    };

    gpu::Device& device_;
    Mesh still_, skinned_;
    Affine joint_{};
    gpu::Texture screen_, view_;
    std::vector<PassLook> looks_;
    std::set<Wearer> done_, on_stage_;
    std::size_t at_once_ = 8;
    std::chrono::steady_clock::time_point last_;
};

}  // namespace engine::render
