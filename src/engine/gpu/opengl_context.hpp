#pragma once

#include <expected>
#include <memory>
#include <optional>
#include <string>

#include "engine/gpu/gpu.hpp"

namespace engine::gpu {

// The place that OpenGL draws from: a window's surface, or none at all.
class OpenglContext {
  public:
    virtual ~OpenglContext() = default;
    virtual void show() {}
    virtual void set_vsync(bool) {}
    // None: there is no window. An empty area: it is minimised.
    virtual std::optional<Area> window() const { return std::nullopt; }
};

std::expected<std::unique_ptr<OpenglContext>, std::string> open_context(const Wish& wish);

}  // namespace engine::gpu
