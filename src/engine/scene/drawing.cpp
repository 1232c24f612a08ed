#include "engine/scene/drawing.hpp"

#include <algorithm>

#include "engine/window/window.hpp"

namespace engine::scene {

namespace {

using ecs::Maybe;
using ecs::View;

// Gives the card's copies of this frame, each looked at once however many things wear it.
class Uploads {
  public:
    Uploads(render::Renderer& renderer, std::uint64_t frame) : renderer_(renderer), frame_(frame) {}

    const render::Mesh* mesh(const Handle<asset::Mesh>& handle) const {
        return copy<render::Mesh>(handle, [&](asset::Asset<asset::Mesh>& asset) {
            if (asset.on_card.made_from == asset.version) return;
            asset::Mesh& mesh = asset.value;
            asset.on_card.copy = mesh.positions.empty() ? nullptr : renderer_.make_mesh(mesh);
            asset.on_card.made_from = asset.version;
            if (mesh.only_for_drawing) mesh = {.bounds = mesh.bounds, .only_for_drawing = true};
        });
    }

    const render::Material* material(const Handle<Material>& handle) const {
        return copy<render::Material>(handle, [&](asset::Asset<Material>& asset) {
            Material& m = asset.value;
            // Each picture of a material with its place in the surface.
            const std::pair<const Handle<asset::Image>*, render::Picture*> pictures[] = {
                {&m.base_image, &m.base_picture},
                {&m.emission_image, &m.emission_picture},
                {&m.metallic_roughness_image, &m.metallic_roughness_picture},
                {&m.normal_image, &m.normal_picture},
                {&m.occlusion_image, &m.occlusion_picture},
                {&m.custom_image, &m.custom_picture},
            };
            std::uint64_t made_from = asset.version;
            for (auto [image, place] : pictures) {
                if (!*image) continue;
                if (image->asset().state == asset::LoadState::loading) return;
                made_from += image->asset().version;
            }
            if (asset.on_card.made_from == made_from) return;
            for (auto [image, place] : pictures)
                if (const render::Picture* found = *image ? picture(*image) : nullptr) *place = *found;
            if (asset.on_card.copy)
                renderer_.change(std::static_pointer_cast<const render::Material>(asset.on_card.copy), m);
            else
                asset.on_card.copy = renderer_.make_material(m);
            asset.on_card.made_from = made_from;
        });
    }

    const render::Picture* picture(const Handle<asset::Image>& handle) const {
        return copy<render::Picture>(handle, [&](asset::Asset<asset::Image>& asset) {
            if (asset.on_card.made_from == asset.version) return;
            asset.on_card.copy = std::make_shared<render::Picture>(renderer_.make_picture(asset.value));
            asset.on_card.made_from = asset.version;
            if (asset.value.only_for_drawing) asset.value.pixels = {};
        });
    }

    // A picture that a camera fills.
    gpu::Texture target(const Handle<asset::Image>& handle) const {
        const render::Picture* found = picture(handle);
        if (found == nullptr || (found->texture && found->texture->shape.target))
            return found ? found->texture : nullptr;
        auto drawable = std::make_shared<render::Picture>(*found);
        drawable->texture = renderer_.make_view(handle.get()->width, handle.get()->height).texture;
        handle.asset().on_card.copy = drawable;
        // Materials that show it hold the old texture.
        handle.asset().on_card.made_from = ++handle.asset().version;
        return drawable->texture;
    }

  private:
    template <class Drawn, class T, class Update>
    const Drawn* copy(const Handle<T>& handle, Update update) const {
        if (!handle || handle.get() == nullptr) return nullptr;
        asset::Asset<T>& asset = handle.asset();
        if (asset.on_card.seen_in != frame_) {
            asset.on_card.seen_in = frame_;
            update(asset);
        }
        return static_cast<const Drawn*>(asset.on_card.copy.get());
    }

    render::Renderer& renderer_;
    std::uint64_t frame_;
};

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
                              .layers = shown.layers,
                              .range = drawn.range,
                              .casts_shadow = drawn.casts_shadow,
                              .receives_shadow = drawn.receives_shadow,
                              .never_culled = drawn.never_culled,
                              .occluder = drawn.occluder});
        });
    // The list of joints has stopped moving.
    for (std::size_t i = 0; i < moved.size(); ++i) {
        std::size_t end = i + 1 < moved.size() ? moved[i + 1].first_joint : snapshot.joints.size();
        things[moved[i].thing].joints =
            std::span(snapshot.joints).subspan(moved[i].first_joint, end - moved[i].first_joint);
    }
}

void take_lights(const View& view, render::Frame& frame) {
    view.each<Lamp, Place, Shown>([&](const Lamp& lamp, const Place& place, const Shown& shown) {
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
        }
        if (camera.into) lens.target = uploads.target(camera.into);
        // What it shall draw into is not there yet.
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

void draw_world(const View& view) {
    Canvas& canvas = view.write<Canvas>()->unmarked();
    canvas.drawn = !is_minimised(view);
    if (!canvas.drawn) return;
    follow_window(view, canvas);
    Snapshot& snapshot = view.write<Snapshot>()->unmarked();
    take_snapshot(view, *canvas.renderer, snapshot);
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
    snapshot.joints.clear();

    Uploads uploads(renderer, ++snapshot.number);
    take_cameras(view, uploads, frame);
    take_things(view, uploads, snapshot);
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
