#pragma once

#include <cstdint>
#include <expected>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/gpu/gpu.hpp"
#include "engine/render/renderer.hpp"
#include "engine/window/window.hpp"

namespace brenic {

// The card and what draws with it. Destroyed after everything that was made with it, and before the window.
struct Graphics {
    std::shared_ptr<SDL_Window> window;
    std::unique_ptr<engine::gpu::Device> device;
    std::unique_ptr<engine::render::Renderer> renderer;
};

struct GraphicsOptions {
    std::span<const engine::gpu::Backend> backends;  // tried in this order
    std::string adapter;                             // part of the card's name
    std::optional<engine::window::WindowOptions> window;
    bool vsync = true;
    std::filesystem::path kept;  // where compiled pipelines are cached for the next start; empty: nowhere
    bool blocking = true;        // every frame is complete, however long it takes
    bool checks = false;         // the driver's own, which are slow and report to the log
};
struct OpenGraphics {
    Graphics graphics;
    std::optional<engine::window::Window> window;
};
// The error says for every backend why it did not start.
std::expected<OpenGraphics, std::string> open_graphics(const GraphicsOptions& wish);

// Logs which card the program runs on, and an error if it isn't the `adapter` of the command line.
void report(const engine::gpu::Card& card, std::string_view adapter, std::string_view prefix);

// The window's frame rate limit; 0: as many as the screen takes. A resource.
struct FrameCap {
    double frames_per_second = 0;
};

}  // namespace brenic
