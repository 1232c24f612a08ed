#include "engine/ui/overlay.hpp"

#include <memory>

#include "engine/scene/drawing.hpp"
#include "engine/ui/painter.hpp"

namespace engine::ui {

namespace {

struct Brush {
    std::unique_ptr<Painter> painter;
};

void draw_overlay(const ecs::View& view) {
    const auto* canvas = view.get<scene::Canvas>();
    const auto* overlay = view.get<Overlay>();
    if (!canvas->drawn || overlay->trees.empty()) return;
    auto& painter = view.write<Brush>()->unmarked().painter;
    if (!painter) painter = std::make_unique<Painter>(*canvas->device);
    painter->draw(overlay->trees, {*canvas->renderer, view.get<scene::Snapshot>()->number}, canvas->screen);
}

}  // namespace

void add_overlay(app::App& app) {
    app.world.insert(Overlay{});
    app.world.insert(Brush{});
    app.add<draw_overlay>(app::Phase::overlay);
}

}  // namespace engine::ui
