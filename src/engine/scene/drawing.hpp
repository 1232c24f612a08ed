#pragma once

#include <cstdint>
#include <vector>

#include "engine/app/app.hpp"
#include "engine/gpu/gpu.hpp"
#include "engine/render/renderer.hpp"
#include "engine/scene/components.hpp"

namespace engine::scene {

// What the world is drawn with and onto. A resource; the device and the renderer must outlive the world.
struct Canvas {
    gpu::Device* device = nullptr;
    render::Renderer* renderer = nullptr;
    gpu::Texture screen;
    std::uint32_t width = 1280, height = 720;
    bool wanted = true;  // false: the frame is prepared but not drawn, as nobody will see it
    bool drawn = false;  // the screen holds this frame; not while the window is minimised

    // Of the window: frames that it showed, and how often it had no image to draw into before the first.
    std::uint64_t shown = 0, missed_before_first = 0;
};

// The world as one frame. Lists keep their storage from frame to frame.
struct Snapshot {
    render::Frame frame;
    std::vector<Affine> joints;
    std::uint64_t number = 0;
};

// Kinds of light that the scene may have later. A resource.
struct Foreseen : render::Foreseen {};

// Also uploads what is new or changed. Leaves out what is still loading.
void take_snapshot(const ecs::View& view, render::Renderer& renderer, Snapshot& snapshot);

// While it exists, the pipelines for everything that can be drawn, hidden or not, are prepared, some in each frame;
// then it is removed. Insert it when a scene is complete, and show the scene when it is gone: then no frame waits for
// anything that is seen for the first time. A resource.
struct Rehearsing {};

// With a window, the canvas follows its size.
void add_drawing(app::App& app, Canvas canvas);

}  // namespace engine::scene
