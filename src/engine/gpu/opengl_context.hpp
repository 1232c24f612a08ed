#pragma once

#include <expected>
#include <memory>
#include <optional>
#include <string>

#include "engine/gpu/gpu.hpp"

namespace engine::gpu {

// An OpenGL context, with a window or without.
class OpenglContext {
  public:
    virtual ~OpenglContext() = default;
    virtual void show() {}
    virtual void set_vsync(bool) {}
    // None: there is no window. An empty area: it is minimised.
    virtual std::optional<Area> window() const { return std::nullopt; }
};

std::expected<std::unique_ptr<OpenglContext>, std::string> open_context(const DeviceOptions& wish);

}  // namespace engine::gpu
