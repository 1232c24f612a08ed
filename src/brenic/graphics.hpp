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

// The card and what draws with it; ends after everything that was made with it, and before the window.
struct Graphics {
    std::shared_ptr<SDL_Window> window;
    std::unique_ptr<engine::gpu::Device> device;
    std::unique_ptr<engine::render::Renderer> renderer;
};

struct GraphicsWish {
    std::span<const engine::gpu::Backend> backends;  // tried in this order
    std::string adapter;                             // part of the card's name
    std::optional<engine::window::Wish> window;
    bool vsync = true;
    std::filesystem::path kept;  // where finished pipelines stay for the next start; empty: nowhere
    bool patient = true;         // every frame is complete, however long it takes
    bool checks = false;         // the driver's own, which are slow and tell their findings in the log
};
struct OpenGraphics {
    Graphics graphics;
    std::optional<engine::window::Window> window;
};
// The error says for every backend why it did not start.
std::expected<OpenGraphics, std::string> open_graphics(const GraphicsWish& wish);

// Logs what the program really runs on, and whether that is the `adapter` of the command line.
void report(const engine::gpu::Card& card, std::string_view adapter, std::string_view prefix);

// The most frames a second that the window shows; 0: as many as the screen takes. A resource.
struct FrameCap {
    double frames_a_second = 0;
};

}  // namespace brenic
