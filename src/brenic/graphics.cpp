#include "brenic/graphics.hpp"

#include <fmt/format.h>
#include <thread>

#include "engine/gpu/backends.hpp"
#include "qv_base/log.hpp"

namespace brenic {

namespace {

using engine::gpu::Backend;
using engine::window::Window;

constexpr qv_base::Log log{"brenic::graphics"};

std::expected<OpenGraphics, std::string> open_with(Backend backend, const GraphicsWish& wish) {
    OpenGraphics open;
    if (wish.window) {
        engine::window::Wish window = *wish.window;
        window.flags = engine::gpu::window_flags(backend);
        auto opened = Window::open(window);
        if (!opened) return std::unexpected("no window: " + opened.error());
        open.window = std::move(*opened);
        open.graphics.window = open.window->shared();
    }
    auto device = engine::gpu::open({.backend = backend,
                                     .card = wish.adapter,
                                     .window = open.graphics.window.get(),
                                     .vsync = wish.vsync,
                                     .kept = wish.kept,
                                     .checks = wish.checks});
    if (!device) return std::unexpected(device.error());
    open.graphics.device = std::move(*device);
    open.graphics.renderer = std::make_unique<engine::render::Renderer>(*open.graphics.device);
    open.graphics.renderer->set_patient(wish.patient);
    return open;
}

}  // namespace

std::expected<OpenGraphics, std::string> open_graphics(const GraphicsWish& wish) {
    std::string reasons;
    for (Backend backend : wish.backends) {
        auto open = open_with(backend, wish);
        if (open && !reasons.empty()) log.warning("gfx: {} takes over: {}", engine::gpu::name_of(backend), reasons);
        if (open) return open;
        reasons += fmt::format("{}{}: {}", reasons.empty() ? "" : "; ", engine::gpu::name_of(backend), open.error());
    }
    return std::unexpected(reasons.empty() ? "none of the graphics backends asked for exists here" : reasons);
}

void report(const engine::gpu::Card& card, std::string_view adapter, std::string_view prefix) {
    log.info("gfx: adapter=\"{}\" backend={} type={} driver=\"{}\" driver_info=\"{}\"", card.name,
             engine::gpu::name_of(card.backend), engine::gpu::name_of(card.kind), card.driver, card.driver_info);
    log.info("gfx: compute_shaders={} storage_textures_per_stage={} max_texture_2d={}", card.compute,
             card.storage_textures_per_stage, card.max_texture_2d);
    if (engine::gpu::named_like(card.name, adapter)) return;
    log.error(
        "gfx: --adapter {} was asked for, but the renderer runs on \"{}\". "
        "Either no video card of this backend has such a name, or {}_ADAPTER is set and takes precedence",
        adapter, card.name, prefix);
}

void Pacing::wait(std::uint32_t frames_a_second) {
    using std::chrono::steady_clock;
    if (frames_a_second == 0) {
        next_.reset();
        return;
    }
    // Sleep may last a little too long; the rest of the wait is spent awake.
    constexpr std::chrono::microseconds awake{500};
    const std::chrono::nanoseconds period{1'000'000'000 / frames_a_second};
    if (!next_ || *next_ <= steady_clock::now()) {
        next_ = steady_clock::now() + period;
        return;
    }
    std::this_thread::sleep_until(*next_ - awake);
    while (steady_clock::now() < *next_) std::this_thread::yield();
    *next_ += period;
}

}  // namespace brenic
