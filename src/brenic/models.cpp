#include "brenic/models.hpp"

#include <algorithm>

#include "brenic_api/skeleton.hpp"
#include "engine/scene/animation.hpp"

namespace brenic {

namespace {

using engine::ecs::Entity;
using engine::ecs::View;
using engine::scene::Drawn;

// All descendants of the root, breadth first.
std::vector<Entity> descendants(const View& view, Entity root) {
    std::vector<Entity> all;
    auto add_children = [&](Entity entity) {
        auto children = view.world().children(entity);
        all.insert(all.end(), children.begin(), children.end());
    };
    add_children(root);
    for (std::size_t i = 0; i < all.size(); ++i) add_children(all[i]);
    return all;
}

bool note(Entity entity, std::string_view name, std::span<const std::string_view> names, std::vector<Entity>& found) {
    auto at = std::ranges::find(names, name);
    if (at == names.end()) return false;
    found[static_cast<std::size_t>(at - names.begin())] = entity;
    return true;
}

void give_own_material(const View& view, PreparedModel& model, Entity entity, const std::optional<Tint>& tint) {
    auto drawn = view.write<Drawn>(entity);
    if (!drawn || (*drawn)->material.get() == nullptr) return;
    Handle<Material> loaded = (*drawn)->material;
    auto known = std::ranges::find(model.materials, loaded, &PreparedModel::OwnMaterial::loaded);
    auto number = static_cast<std::uint32_t>(known - model.materials.begin());
    if (known == model.materials.end()) {
        Material plain = *loaded.get();
        if (tint) plain = tinted(plain, tint->colour, tint->strength);
        model.materials.push_back({plain, Handle(plain), loaded});
    }
    drawn->edit().material = model.materials[number].applied;
    model.parts.push_back({entity, number});
}

}  // namespace

std::optional<PreparedModel> prepare(const View& view, Entity root, const std::optional<Tint>& tint,
                                     std::span<const std::string_view> bones,
                                     std::span<const std::string_view> sockets) {
    std::vector<Entity> all = descendants(view, root);
    auto animated =
        std::ranges::find_if(all, [&](Entity entity) { return view.get<engine::scene::Animator>(entity) != nullptr; });
    if (animated == all.end()) return {};

    PreparedModel model{.animated = *animated};
    model.bones.resize(bones.size());
    model.sockets.resize(sockets.size());
    for (Entity entity : all) {
        if (const auto* name = view.get<engine::scene::Name>(entity)) {
            note(entity, name->text, bones, model.bones);
            bool is_socket = note(entity, name->text, sockets, model.sockets);
            auto level = brenic_api::split_lod_suffix(name->text);
            if (!is_socket && level && *level < model.levels.size()) model.levels[*level].push_back(entity);
        }
        give_own_material(view, model, entity, tint);
    }
    return model;
}

void show(const PreparedModel& model, const Look& look) {
    for (const PreparedModel::OwnMaterial& material : model.materials)
        material.applied.edit() = with_look(material.plain, look);
}

}  // namespace brenic
