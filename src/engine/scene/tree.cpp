#include "engine/scene/tree.hpp"

namespace engine::scene {

namespace {

using ecs::Changed;
using ecs::ChildOf;
using ecs::Entity;
using ecs::View;
using ecs::World;

// Calls `spread` for every changed entity without a changed ancestor, which would reach it anyway.
template <class... Watched, class Spread>
void for_changed_roots(const View& view, Spread spread) {
    std::vector<Entity> changed;
    (view.each<Changed<Watched>>([&](Entity entity) { changed.push_back(entity); }), ...);
    auto is_changed = [&](Entity entity) { return (view.changed<Watched>(entity) || ...); };
    for (Entity entity : changed) {
        Entity above = view.world().parent(entity);
        while (above && !is_changed(above)) above = view.world().parent(above);
        if (!above) spread(entity);
    }
}

void carry_place(const View& view, Entity entity, Affine parent) {
    if (const Transform* transform = view.get<Transform>(entity)) {
        parent = parent * transform->affine();
        if (auto place = view.write<Place>(entity)) place->set({parent});
    }
    for (Entity child : view.world().children(entity)) carry_place(view, child, parent);
}

void carry_transforms(const View& view) {
    for_changed_roots<Transform, ChildOf>(
        view, [&](Entity entity) { carry_place(view, entity, place_of(view.world(), view.world().parent(entity))); });
}

Shown with_own_rules(const View& view, Entity entity, Shown above) {
    const Visibility* own = view.get<Visibility>(entity);
    if (own != nullptr && *own != Visibility::inherited) above.visible = *own == Visibility::visible;
    if (const Layers* layers = view.get<Layers>(entity)) above.layers = layers->mask;
    return above;
}

Shown shown_of(const View& view, Entity entity) {
    if (!entity) return {};
    if (const Shown* shown = view.get<Shown>(entity)) return *shown;
    return with_own_rules(view, entity, shown_of(view, view.world().parent(entity)));
}

void carry_shown(const View& view, Entity entity, Shown above) {
    above = with_own_rules(view, entity, above);
    if (auto shown = view.write<Shown>(entity)) shown->set(above);
    for (Entity child : view.world().children(entity)) carry_shown(view, child, above);
}

void carry_visibility(const View& view) {
    for_changed_roots<Shown, Visibility, Layers, ChildOf>(
        view, [&](Entity entity) { carry_shown(view, entity, shown_of(view, view.world().parent(entity))); });
}

}  // namespace

Affine place_of(const World& world, Entity entity) {
    for (; entity; entity = world.parent(entity))
        if (const Place* place = world.get<Place>(entity)) return place->world;
    return {};
}

void add_tree(app::App& app) {
    World& world = app.world;
    world.on_add<Transform>([](World& w, Entity e) {
        w.put(e, Place{});
        w.put(e, Shown{});
    });
    // Removing a component marks nothing as changed, so its entity is marked instead.
    auto touch = [](World& w, Entity e) {
        w.edit<Transform>(e);
        w.edit<Shown>(e);
    };
    world.on_remove<ChildOf>(touch);
    world.on_remove<Layers>(touch);
    world.on_remove<Visibility>(touch);
    app.add<carry_transforms>(app::Phase::places);
    app.add<carry_visibility>(app::Phase::visibility);
}

}  // namespace engine::scene
