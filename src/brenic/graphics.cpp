#include "brenic/graphics.hpp"

#include <fmt/format.h>

#include "engine/gpu/backends.hpp"
#include "qv_base/log.hpp"

namespace brenic {

namespace {

using engine::gpu::Backend;
using engine::window::Window;

constexpr qv_base::Log log{"brenic::graphics"};

// Opens everything but the renderer.
std::expected<OpenGraphics, std::string> open_with(Backend backend, const GraphicsOptions& wish) {
    OpenGraphics open;
    if (wish.window) {
        engine::window::WindowOptions window = *wish.window;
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
    return open;
}

// Whether this is the card that the player named or, if none was named, a real one. Without a window speed doesn't
// matter, so a software renderer will do.
bool is_acceptable(const engine::gpu::Card& card, const GraphicsOptions& wish) {
    if (!wish.window) return true;
    if (wish.adapter.empty()) return card.kind != engine::gpu::CardKind::processor;
    return engine::gpu::name_contains(card.name, wish.adapter);
}

}  // namespace

std::expected<OpenGraphics, std::string> open_graphics(const GraphicsOptions& wish) {
    std::optional<OpenGraphics> best;
    std::string reasons, reasons_before_best;
    for (Backend backend : wish.backends) {
        auto open = open_with(backend, wish);
        const std::string found = open ? fmt::format("only \"{}\"", open->graphics.device->card().name) : open.error();
        // A software renderer supports every backend, a real card perhaps only a later one.
        const bool acceptable = open && is_acceptable(open->graphics.device->card(), wish);
        if (open && (acceptable || !best)) {
            best = std::move(*open);
            reasons_before_best = reasons;
        }
        if (acceptable) break;
        reasons += fmt::format("{}{}: {}", reasons.empty() ? "" : "; ", engine::gpu::name_of(backend), found);
    }
    if (!best)
        return std::unexpected(reasons.empty() ? "none of the graphics backends asked for exists here" : reasons);
    if (!reasons_before_best.empty())
        log.warning("gfx: {} takes over: {}", engine::gpu::name_of(best->graphics.device->card().backend),
                    reasons_before_best);
    if (best->window) best->window->show();
    best->graphics.renderer = std::make_unique<engine::render::Renderer>(*best->graphics.device);
    best->graphics.renderer->set_blocking(wish.blocking);
    return std::move(*best);
}

void report(const engine::gpu::Card& card, std::string_view adapter, std::string_view prefix) {
    log.info("gfx: adapter=\"{}\" backend={} type={} driver=\"{}\" driver_info=\"{}\"", card.name,
             engine::gpu::name_of(card.backend), engine::gpu::name_of(card.kind), card.driver, card.driver_info);
    log.info("gfx: compute_shaders={} storage_textures_per_stage={} max_texture_2d={}", card.compute,
             card.storage_textures_per_stage, card.max_texture_2d);
    if (engine::gpu::name_contains(card.name, adapter)) return;
    log.error(
        "gfx: --adapter {} was asked for, but the renderer runs on \"{}\". "
        "Either no video card of this backend has such a name, or {}_ADAPTER is set and takes precedence",
        adapter, card.name, prefix);
}

}  // namespace brenic
