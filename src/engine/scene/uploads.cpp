#include "engine/scene/uploads.hpp"

#include "qv_base/invariant.hpp"

namespace engine::scene {

template <class Copy, class T, class Update>
const Copy* Uploads::copy(const Handle<T>& handle, Update update) const {
    if (!handle || handle.get() == nullptr) return nullptr;
    asset::Asset<T>& asset = handle.asset();
    if (asset.on_card.seen_in != frame_) {
        asset.on_card.seen_in = frame_;
        update(asset);
    }
    return static_cast<const Copy*>(asset.on_card.copy.get());
}

const render::Mesh* Uploads::mesh(const Handle<asset::Mesh>& handle) const {
    return copy<render::Mesh>(handle, [&](asset::Asset<asset::Mesh>& asset) {
        if (asset.on_card.made_from == asset.version) return;
        asset::Mesh& mesh = asset.value;
        qv_base::invariant(!(asset.on_card.copy && mesh.only_for_drawing && mesh.positions.empty()),
                           "a mesh that keeps no corners here is changed as a whole");
        asset.on_card.copy = mesh.positions.empty() ? nullptr : renderer_.make_mesh(mesh);
        asset.on_card.made_from = asset.version;
        if (mesh.only_for_drawing) mesh = {.bounds = mesh.bounds, .only_for_drawing = true};
    });
}

const render::Material* Uploads::material(const Handle<Material>& handle) const {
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

const render::Picture* Uploads::picture(const Handle<asset::Image>& handle) const {
    return copy<render::Picture>(handle, [&](asset::Asset<asset::Image>& asset) {
        if (asset.on_card.made_from == asset.version) return;
        qv_base::invariant(!(asset.on_card.copy && asset.value.only_for_drawing && asset.value.pixels.empty()),
                           "a picture that keeps no pixels here is changed as a whole");
        asset.on_card.copy = std::make_shared<render::Picture>(renderer_.make_picture(asset.value));
        asset.on_card.made_from = asset.version;
        if (asset.value.only_for_drawing) asset.value.pixels = {};
    });
}

gpu::Texture Uploads::target(const Handle<asset::Image>& handle) const {
    const render::Picture* found = picture(handle);
    if (found == nullptr || (found->texture && found->texture->shape.target)) return found ? found->texture : nullptr;
    auto drawable = std::make_shared<render::Picture>(*found);
    drawable->texture = renderer_.make_view(handle.get()->width, handle.get()->height).texture;
    handle.asset().on_card.copy = drawable;
    // Materials that use it still hold the old texture: the new version renews them.
    handle.asset().on_card.made_from = ++handle.asset().version;
    return drawable->texture;
}

}  // namespace engine::scene
