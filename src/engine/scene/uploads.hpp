#pragma once

#include <cstdint>

#include "engine/render/renderer.hpp"
#include "engine/scene/components.hpp"

namespace engine::scene {

// The card's copies of assets, updated when an asset changes. Each is checked once a frame, however many things use it.
// Assets that are still loading, or empty, give nullptr.
class Uploads {
  public:
    Uploads(render::Renderer& renderer, std::uint64_t frame) : renderer_(renderer), frame_(frame) {}

    const render::Mesh* mesh(const Handle<asset::Mesh>& handle) const;
    const render::Material* material(const Handle<Material>& handle) const;
    const render::Picture* picture(const Handle<asset::Image>& handle) const;
    // The texture of a picture that a camera draws into.
    gpu::Texture target(const Handle<asset::Image>& handle) const;

  private:
    template <class Copy, class T, class Update>
    const Copy* copy(const Handle<T>& handle, Update update) const;

    render::Renderer& renderer_;
    std::uint64_t frame_;
};

}  // namespace engine::scene
