#include "brenic/asset_dump.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <span>
#include <type_traits>
#include <vector>

#include "engine/asset/handle.hpp"
#include "engine/scene/model.hpp"
#include "qv_base/hash.hpp"
#include "qv_base/table.hpp"

namespace brenic::dumps {

namespace {

using engine::asset::AnyAsset;
using engine::asset::Handle;
using engine::asset::Image;
using engine::asset::Mesh;
using engine::scene::Material;

class Fingerprint {
  public:
    // Numbers and vectors of numbers: types without padding.
    template <class T>
    requires std::has_unique_object_representations_v<T> || std::is_floating_point_v<T> || requires(T v) { v.x; }
    Fingerprint& operator<<(const T& value) {
        hash_.bytes({reinterpret_cast<const std::uint8_t*>(&value), sizeof(T)});
        return *this;
    }
    template <class T>
    Fingerprint& operator<<(const std::vector<T>& list) {
        for (const T& item : list) *this << item;
        return *this;
    }
    template <class T, std::size_t count>
    Fingerprint& operator<<(const std::array<T, count>& list) {
        for (const T& item : list) *this << item;
        return *this;
    }
    Fingerprint& operator<<(const std::string& text) {
        for (char c : text) hash_.byte(static_cast<std::uint8_t>(c));
        hash_.byte(0xFF);
        return *this;
    }
    // By the image's path, never by its asset number.
    Fingerprint& operator<<(const Handle<Image>& image) {
        return *this << (!image ? "none" : image.asset().path.empty() ? "unnamed" : image.asset().path);
    }
    std::string text() const { return fmt::format("#{:016x}", hash_.value); }

  private:
    qv_base::Fnv1a hash_;
};

std::string describe(const Mesh& m) {
    if (m.positions.empty() && m.only_for_drawing) return "mesh TriangleList, data in the render world only";
    Fingerprint print;
    print << m.positions << m.normals << m.colours << m.uv0 << m.uv1 << m.tangents << m.joints << m.weights
          << m.indices;
    return fmt::format("mesh TriangleList vertices={} indices={} {}", m.positions.size(), m.indices.size(),
                       print.text());
}

std::string describe(const Image& image) {
    constexpr qv_base::Table<engine::asset::PixelFormat, std::string_view> formats{
        {"R8Unorm", "Rgba8Unorm", "Rgba8UnormSrgb"}};
    std::string shape =
        fmt::format("image {}x{}x{} {}", image.width, image.height, image.layers, formats[image.format]);
    if (image.pixels.empty()) return shape + ", data in the render world only";
    return fmt::format("{} {}", shape, (Fingerprint() << image.pixels).text());
}

std::string describe(const Material& m) {
    Fingerprint print;
    print << m.base_colour << m.emission << m.roughness << m.metallic << m.reflectance << m.alpha_mode << m.alpha_cutoff
          << m.lit << m.fog << m.double_sided << m.cull << m.through_walls << m.in_sky << m.sort_bias << m.uv_transform
          << m.stages.vertex << m.stages.fragment << m.custom << m.base_image << m.emission_image
          << m.metallic_roughness_image << m.normal_image << m.occlusion_image << m.custom_image;
    return print.text();
}

std::string describe(const engine::scene::Model&) { return "unnamed"; }

template <class T>
std::string section(std::string_view name) {
    std::vector<std::string> lines;  // sorted: workers finish in any order
    engine::asset::visit_assets([&](const AnyAsset& any) {
        if (const auto* asset = dynamic_cast<const engine::asset::Asset<T>*>(&any))
            lines.push_back((asset->path.empty() ? describe(asset->value) : asset->path) + "\n");
    });
    std::ranges::sort(lines);
    return fmt::format("# {}\n{}", name, fmt::join(lines, ""));
}

}  // namespace

std::string asset_text() {
    return section<Image>("engine::asset::Image") + section<Mesh>("engine::asset::Mesh") +
           section<Material>("engine::scene::Material") + section<engine::scene::Model>("engine::scene::Model");
}

}  // namespace brenic::dumps
