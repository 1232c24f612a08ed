#include "engine/scene/drawing.hpp"

#include <algorithm>

#include "engine/scene/uploads.hpp"
#include "engine/window/window.hpp"

namespace engine::scene {

namespace {

using ecs::Maybe;
using ecs::View;

void take_things(const View& view, const Uploads& uploads, Snapshot& snapshot) {
    struct Moved {
        std::size_t thing, first_joint;
    };
    std::vector<Moved> moved;
    std::vector<render::Thing>& things = snapshot.frame.things;
    view.each<Drawn, Place, Shown, Maybe<Skinned>>(
        [&](const Drawn& drawn, const Place& place, const Shown& shown, const Skinned* skinned) {
            if (!shown.visible) return;
            const render::Mesh* mesh = uploads.mesh(drawn.mesh);
            const render::Material* material = uploads.material(drawn.material);
            if (mesh == nullptr || material == nullptr) return;
            if (skinned != nullptr) {
                moved.push_back({things.size(), snapshot.joints.size()});
                for (std::size_t j = 0; j < skinned->joints.size(); ++j) {
                    const Place* joint = view.get<Place>(skinned->joints[j]);
                    snapshot.joints.push_back((joint != nullptr ? *joint : place).world * skinned->inverse_bind[j]);
                }
            }
            things.push_back({.mesh = mesh,
                              .material = material,
                              .place = place.world,
                              .colour = drawn.colour,
                              .layers = shown.layers,
                              .range = drawn.range,
                              .gives_way = drawn.gives_way ? &*drawn.gives_way : nullptr,
                              .casts_shadow = drawn.casts_shadow,
                              .receives_shadow = drawn.receives_shadow,
                              .never_culled = drawn.never_culled});
        });
    // The list of joints no longer reallocates, so it is safe to point into it.
    for (std::size_t i = 0; i < moved.size(); ++i) {
        std::size_t end = i + 1 < moved.size() ? moved[i + 1].first_joint : snapshot.joints.size();
        things[moved[i].thing].joints =
            std::span(snapshot.joints).subspan(moved[i].first_joint, end - moved[i].first_joint);
    }
}

void take_lights(const View& view, render::Frame& frame) {
    view.each<Lamp, Place, Shown>([&](const Lamp& lamp, const Place& place, const Shown& shown) {
        frame.foreseen.spots |= lamp.light.spot;
        frame.foreseen.spot_shadows |= lamp.light.spot && lamp.light.shadow_size > 0;
        if (!shown.visible) return;
        render::Lamp light = lamp.light;
        light.position = place.world.translation;
        light.direction = normalized(-place.world.z);
        light.layers = shown.layers;
        frame.lamps.push_back(light);
    });
    view.each<Sun, Place, Shown>([&](const Sun& sun, const Place& place, const Shown& shown) {
        if (!shown.visible) return;
        frame.sun = sun.light;
        frame.sun->towards = normalized(place.world.z);
    });
}

void take_cameras(const View& view, const Uploads& uploads, render::Frame& frame) {
    std::vector<std::pair<int, render::Camera>> cameras;
    view.each<Camera, Place>([&](const Camera& camera, const Place& place) {
        if (!camera.active) return;
        render::Camera lens = camera.lens;
        lens.place = place.world;
        if (const render::Picture* sky = uploads.picture(camera.sky)) {
            if (!lens.sky) lens.sky.emplace();
            lens.sky->cube = sky->texture;
        } else if (camera.sky) {
            lens.sky.reset();  // still loading
        }
        if (camera.into) lens.target = uploads.target(camera.into);
        // Its target is still loading.
        if (camera.into && !lens.target) return;
        cameras.emplace_back(camera.order, std::move(lens));
    });
    std::ranges::stable_sort(cameras, {}, [](const auto& camera) { return camera.first; });
    for (auto& [order, lens] : cameras) frame.cameras.push_back(std::move(lens));
}

void follow_window(const View& view, Canvas& canvas) {
    const window::Window* window = view.get<window::Window>();
    if (window != nullptr && !window->minimised) {
        canvas.width = window->width;
        canvas.height = window->height;
    }
    if (!canvas.screen || canvas.screen->shape.width != canvas.width || canvas.screen->shape.height != canvas.height)
        canvas.screen = canvas.renderer->make_screen(canvas.width, canvas.height);
}

bool is_minimised(const View& view) {
    const window::Window* window = view.get<window::Window>();
    return window != nullptr && window->minimised;
}

// Rehearses everything that may become visible, in the light of the snapshot.
bool rehearse(const View& view, render::Renderer& renderer, const Snapshot& snapshot) {
    const Uploads uploads(renderer, snapshot.number);
    render::Frame all = snapshot.frame;
    all.things.clear();
    const Affine joint;
    bool loading = false;
    view.each<Drawn, Maybe<Shown>, Maybe<Skinned>>([&](const Drawn& drawn, const Shown* shown, const Skinned* skinned) {
        const render::Mesh* mesh = uploads.mesh(drawn.mesh);
        const render::Material* material = uploads.material(drawn.material);
        loading |= drawn.material && material == nullptr;
        if (mesh == nullptr || material == nullptr) return;
        all.things.push_back({.mesh = mesh,
                              .material = material,
                              .joints = skinned ? std::span(&joint, 1) : std::span<const Affine>{},
                              .layers = shown ? shown->layers : render::default_layers,
                              .gives_way = drawn.gives_way ? &*drawn.gives_way : nullptr,
                              .casts_shadow = drawn.casts_shadow});
    });
    return renderer.rehearse(all) && !loading;
}

void draw_world(const View& view) {
    Canvas& canvas = view.write<Canvas>()->unmarked();
    canvas.drawn = !is_minimised(view);
    if (!canvas.drawn) return;
    follow_window(view, canvas);
    Snapshot& snapshot = view.write<Snapshot>()->unmarked();
    take_snapshot(view, *canvas.renderer, snapshot);
    if (view.get<Rehearsing>() != nullptr && rehearse(view, *canvas.renderer, snapshot)) {
        view.remove<Rehearsing>();
        canvas.device->save_pipelines();
    }
    canvas.drawn = canvas.wanted;
    if (!canvas.drawn) return;
    canvas.renderer->draw(snapshot.frame, canvas.screen);
}

void show_frame(const View& view) {
    Canvas& canvas = view.write<Canvas>()->unmarked();
    if (!canvas.drawn) return;
    bool shown = canvas.device->submit(canvas.screen);
    if (shown)
        ++canvas.shown;
    else if (canvas.shown == 0)
        ++canvas.missed_before_first;
}

}  // namespace

void take_snapshot(const View& view, render::Renderer& renderer, Snapshot& snapshot) {
    render::Frame& frame = snapshot.frame;
    frame.cameras.clear();
    frame.things.clear();
    frame.lamps.clear();
    frame.lines.clear();
    frame.sun.reset();
    frame.foreseen = {};
    snapshot.joints.clear();

    Uploads uploads(renderer, ++snapshot.number);
    take_cameras(view, uploads, frame);
    take_things(view, uploads, snapshot);
    if (const Foreseen* foreseen = view.get<Foreseen>()) frame.foreseen = *foreseen;
    take_lights(view, frame);
    if (const Surroundings* surroundings = view.get<Surroundings>()) frame.ambient = surroundings->light;
    if (auto lines = view.write<Lines>()) frame.lines.swap(lines->unmarked().all);
    frame.seconds = std::chrono::duration<float>(view.get<app::Clock>()->elapsed).count();
}

void add_drawing(app::App& app, Canvas canvas) {
    app.world.insert(std::move(canvas));
    app.world.insert(Snapshot{});
    app.add<draw_world>(app::Phase::render);
    app.add<show_frame>(app::Phase::show);
}

}  // namespace engine::scene
