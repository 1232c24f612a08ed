#include "engine/scene/model.hpp"

#include <utility>

#include "engine/scene/animation.hpp"

namespace engine::scene {

namespace {

using ecs::Entity;

render::AlphaMode alpha_mode_of(asset::AlphaMode mode) {
    return mode == asset::AlphaMode::mask    ? render::AlphaMode::mask
           : mode == asset::AlphaMode::blend ? render::AlphaMode::blend
                                             : render::AlphaMode::opaque;
}

Material make_material(const asset::ModelMaterial& from, const std::vector<Handle<asset::Image>>& images) {
    Material out;
    out.base_colour = from.base_colour;
    out.emission = from.emission;
    out.roughness = from.roughness;
    out.metallic = from.metallic;
    out.alpha_mode = alpha_mode_of(from.alpha_mode);
    out.alpha_cutoff = from.alpha_cutoff;
    out.double_sided = from.double_sided;
    if (from.double_sided) out.cull = gpu::Cull::none;
    auto image = [&](std::optional<std::uint32_t> number) { return number ? images[*number] : Handle<asset::Image>(); };
    out.base_image = image(from.base_colour_image);
    out.emission_image = image(from.emission_image);
    out.metallic_roughness_image = image(from.metallic_roughness_image);
    out.normal_image = image(from.normal_image);
    out.occlusion_image = image(from.occlusion_image);
    return out;
}

// Normals and factors are plain numbers, not sRGB colours.
void mark_plain_images(asset::Model& model) {
    for (const asset::ModelMaterial& material : model.materials)
        for (auto image : {material.metallic_roughness_image, material.normal_image, material.occlusion_image})
            if (image) model.images[*image].format = asset::PixelFormat::rgba8;
}

void grow(const ecs::View& view, Entity root, const ModelRoot& grown) {
    const Model& model = *grown.model.get();
    std::vector<Entity> nodes;
    for (const asset::ModelNode& node : model.data.nodes) {
        Entity parent = node.parent ? nodes[*node.parent] : root;
        nodes.push_back(view.spawn_child(parent, Name{node.name}, node.transform));
    }
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        const asset::ModelNode& node = model.data.nodes[i];
        for (std::uint32_t number : node.primitives) {
            auto material = model.data.primitives[number].material;
            Drawn drawn{.mesh = model.meshes[number],
                        .material = material ? model.materials[*material] : model.plain,
                        .range = grown.range};
            Entity part = view.spawn_child(nodes[i], Transform{}, std::move(drawn));
            if (!node.skin) continue;
            const asset::Skin& skin = model.data.skins[*node.skin];
            Skinned skinned{.inverse_bind = skin.inverse_bind};
            for (std::uint32_t joint : skin.joints) skinned.joints.push_back(nodes[joint]);
            view.put(part, std::move(skinned));
        }
    }
    if (!model.data.clips.empty() && !nodes.empty())
        view.put(nodes.front(), Animator{.model = grown.model, .nodes = nodes});
    view.put(root, ModelNodes{std::move(nodes)});
}

void grow_models(const ecs::View& view) {
    view.each<ModelRoot, ecs::Without<ModelNodes>>([&](Entity entity, const ModelRoot& root) {
        if (root.model.get() != nullptr) grow(view, entity, root);
    });
}

}  // namespace

Model make_model(asset::Model data) {
    mark_plain_images(data);
    std::vector<Handle<asset::Image>> images;
    for (asset::Image& image : data.images) {
        image.sampling.repeat = true;
        image.only_for_drawing = true;
        images.emplace_back(std::move(image));
    }
    data.images.clear();
    Model out;
    for (const asset::ModelMaterial& material : data.materials)
        out.materials.emplace_back(make_material(material, images));
    for (asset::ModelPrimitive& primitive : data.primitives) out.meshes.emplace_back(std::exchange(primitive.mesh, {}));
    out.plain = Handle(Material{});
    out.data = std::move(data);
    return out;
}

void add_models(app::App& app) { app.add<grow_models>(app::Phase::view_assets); }

}  // namespace engine::scene
