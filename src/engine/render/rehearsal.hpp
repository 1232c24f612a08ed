#pragma once

#include <chrono>
#include <set>
#include <vector>

#include "engine/render/mesh.hpp"
#include "engine/render/pipelines.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

// Shows every material once where nobody looks: some drivers finish their work on a pipeline only when it draws with
// real pictures and lights.
class Rehearsal {
  public:
    Rehearsal(gpu::Device& device, const DefaultVertex& fallback);

    // Begins anew when the cameras' pictures are drawn in other ways than those so far.
    void expect(const std::vector<PassLook>& looks);
    // A small frame with things that have not been in one, lit by every kind of light that the frame has or foresees.
    // No things: all have had their turn.
    Frame next(const Frame& frame, const std::vector<PassLook>& looks);
    // Of the last `next`: it was drawn whole.
    void passed();

  private:
    struct Wearer {
        std::uint32_t material = 0;  // its number: places in memory are taken again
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
