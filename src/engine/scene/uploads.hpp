#pragma once

#include <cstdint>

#include "engine/render/renderer.hpp"
#include "engine/scene/components.hpp"

namespace engine::scene {

// The card's copies of assets, renewed when the asset has changed. Each is looked at once a frame, however many things
// wear it. What is still loading, or empty, gives nullptr.
class Uploads {
  public:
    Uploads(render::Renderer& renderer, std::uint64_t frame) : renderer_(renderer), frame_(frame) {}

    const render::Mesh* mesh(const Handle<asset::Mesh>& handle) const;
    const render::Material* material(const Handle<Material>& handle) const;
    const render::Picture* picture(const Handle<asset::Image>& handle) const;
    // A picture that a camera fills.
    gpu::Texture target(const Handle<asset::Image>& handle) const;

  private:
    template <class Copy, class T, class Update>
    const Copy* copy(const Handle<T>& handle, Update update) const;

    render::Renderer& renderer_;
    std::uint64_t frame_;
};

}  // namespace engine::scene
