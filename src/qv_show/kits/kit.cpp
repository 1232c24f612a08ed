#include "qv_show/kits/kit.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <limits>

#include "engine/asset/glb.hpp"

namespace qv_show::kits {

namespace {

using Json = nlohmann::json;
using engine::Vec3;
using engine::asset::Glb;
using engine::asset::index_in;
using engine::asset::item;

// Thrown to reject one model.
struct Refusal {
    std::string text;
};

template <class... T>
[[noreturn]] void refuse(fmt::format_string<T...> text, T&&... values) {
    throw Refusal{fmt::format(text, std::forward<T>(values)...)};
}

// A missing member is returned as null.
const Json& member(const Json& object, const char* name) {
    static const Json none;
    if (!object.is_object()) return none;
    auto found = object.find(name);
    return found == object.end() ? none : *found;
}

const Json& list(const Json& object, const char* name) {
    static const Json none = Json::array();
    const Json& found = member(object, name);
    return found.is_array() ? found : none;
}

std::optional<std::string> text(const Json& object, const char* name) {
    const Json& found = member(object, name);
    return found.is_string() ? std::optional(found.get<std::string>()) : std::nullopt;
}

std::optional<Surface> surface_of(std::string_view material) {
    constexpr std::array<std::string_view, 4> names{"kit_body", "kit_foliage", "kit_metal", "kit_glow"};
    auto found = std::ranges::find(names, material);
    if (found == names.end()) return {};
    return static_cast<Surface>(found - names.begin());
}

Vec3 emission_of(const Json& material) {
    const Json& strength =
        member(member(member(material, "extensions"), "KHR_materials_emissive_strength"), "emissiveStrength");
    const Json& factor = list(material, "emissiveFactor");
    auto channel = [&](std::size_t i) {
        return i < factor.size() && factor[i].is_number() ? factor[i].get<float>() : 0.0f;
    };
    return Vec3{channel(0), channel(1), channel(2)} * (strength.is_number() ? strength.get<float>() : 1.0f);
}

std::string written(Vec3 v) { return fmt::format("[{}, {}, {}]", v.x, v.y, v.z); }

// Brightens colours that are nearly black, which would look like holes in dark rooms.
void lighten(std::vector<engine::Vec4>& colours) {
    constexpr float dark = 0.06f;
    constexpr Vec3 eye{0.2126f, 0.7152f, 0.0722f};
    for (engine::Vec4& colour : colours) {
        const float seen = std::clamp(dot(engine::xyz(colour), eye), 0.001f, dark);
        colour = engine::with_w(engine::xyz(colour) * std::sqrt(dark / seen), colour.w);
    }
}

struct Reading {
    const Glb& glb;
    Kit kit;
    std::vector<std::optional<Surface>> surfaces;  // of each material

    void read_materials() {
        for (const Json& material : list(glb.json, "materials")) {
            std::string name = text(material, "name").value_or("?");
            surfaces.push_back(surface_of(name));
            if (!surfaces.back()) kit.warnings.push_back(fmt::format("material {} is not one of the contract", name));
            if (surfaces.back() == Surface::glow) kit.glow = emission_of(material);
        }
    }

    Model read_model(const Json& node) const {
        const Json& extras = member(node, "extras");
        auto kind = text(extras, "kind");
        if (!kind) refuse("no kind in the extras");
        auto form = form_of(text(extras, "form").value_or(""));
        if (!form) refuse("no known form in the extras");
        auto variant = index_in(extras, "variant");
        if (!variant || *variant > std::numeric_limits<std::uint32_t>::max()) refuse("no variant in the extras");
        std::string name = fmt::format("{}.{}.{}", *kind, name_of(*form), *variant);
        if (text(node, "name") != name) refuse("the name differs from its extras {}", name);
        if (!member(node, "mesh").is_null()) refuse("a model node carries a mesh");

        Model model{.kind = *kind, .variant = static_cast<std::uint32_t>(*variant), .form = *form};
        for (const Json& child : list(node, "children")) {
            if (!child.is_number_unsigned()) refuse("a bad child");
            model.parts.push_back(read_part(item(glb.json, "nodes", child.get<std::uint64_t>()), model, name));
        }
        auto bodies = std::ranges::count(model.parts, Role::body, &Part::role);
        if (bodies != 1) refuse("{} body parts, a model has one", bodies);
        return model;
    }

    Part read_part(const Json& node, const Model& model, const std::string& model_name) const {
        Part part{.name = text(node, "name").value_or("?")};
        const Json& extras = member(node, "extras");
        auto role = role_of(text(extras, "role").value_or(""));
        if (!role) refuse("part {} has no known role", part.name);
        part.role = *role;
        if (!allows(model.form, *role))
            refuse("part {}: a {} has no {}", part.name, name_of(model.form), name_of(*role));
        std::string expected = fmt::format("{}.{}", model_name, name_of(*role));
        if (part.name != expected && !part.name.starts_with(expected + "."))
            refuse("part {} should be named {}[.n]", part.name, expected);
        for (const char* transform : {"rotation", "scale", "matrix"})
            if (!member(node, transform).is_null()) refuse("part {} has more than a translation", part.name);
        part.anchor = anchor_of(node);
        if (*role != Role::detail) check_anchor(part);
        part.canopy = member(extras, "canopy") == Json(true);
        read_primitives(node, part);
        return part;
    }

    static Vec3 anchor_of(const Json& node) {
        const Json& translation = member(node, "translation");
        if (translation.is_null()) return {};
        bool three =
            translation.is_array() && translation.size() >= 3 &&
            std::all_of(translation.begin(), translation.begin() + 3, [](const Json& n) { return n.is_number(); });
        if (!three) refuse("bad anchor");
        return {translation[0].get<float>(), translation[1].get<float>(), translation[2].get<float>()};
    }

    static void check_anchor(const Part& part) {
        Vec3 expected{0, part.role == Role::crown ? 1.0f : 0.0f, 0};
        if (!(length(part.anchor - expected) <= 0.0001f))
            refuse("part {}: a {} is anchored at {}, not {}", part.name, name_of(part.role), written(expected),
                   written(part.anchor));
    }

    void read_primitives(const Json& node, Part& part) const {
        auto mesh = index_in(node, "mesh");
        if (!mesh) refuse("part {} has no mesh", part.name);
        for (const Json& primitive : list(item(glb.json, "meshes", mesh), "primitives")) {
            auto triangles = glb.triangles(primitive);
            if (!triangles) refuse("part {}: {}", part.name, triangles.error());
            auto material = index_in(primitive, "material");
            if (!material || *material >= surfaces.size() || !surfaces[*material])
                refuse("part {}: a primitive has no material of the contract", part.name);
            lighten(triangles->colours);
            part.primitives.push_back({std::move(*triangles), *surfaces[*material]});
        }
        if (part.primitives.empty()) refuse("part {} has no primitive", part.name);
    }
};

}  // namespace

std::expected<Kit, std::string> read_kit(std::span<const std::uint8_t> file) {
    auto glb = engine::asset::read_glb(file);
    if (!glb) return std::unexpected(glb.error());
    Reading reading{.glb = *glb};
    reading.kit.name = text(member(member(glb->json, "asset"), "extras"), "kit").value_or("");
    reading.read_materials();
    const Json& scene = item(glb->json, "scenes", index_in(glb->json, "scene").value_or(0));
    for (const Json& number : list(scene, "nodes")) {
        if (!number.is_number_unsigned()) return std::unexpected("a bad scene node");
        const Json& node = item(glb->json, "nodes", number.get<std::uint64_t>());
        try {
            reading.kit.models.push_back(reading.read_model(node));
        } catch (const Refusal& refusal) {
            reading.kit.warnings.push_back(fmt::format("{}: {}", text(node, "name").value_or("?"), refusal.text));
        }
    }
    return std::move(reading.kit);
}

engine::Transform placed(const Part& part, Vec3 stretch) {
    float kept = std::min(stretch.x, stretch.z);
    engine::Transform out{{part.anchor.x * stretch.x, part.anchor.y * stretch.y, part.anchor.z * stretch.z}};
    switch (part.role) {
        case Role::body:
        case Role::overlay: out.scale = stretch; break;
        case Role::crown:
        case Role::base: out.scale = {stretch.x, kept, stretch.z}; break;
        case Role::detail: out.scale = {kept, kept, kept}; break;
    }
    return out;
}

}  // namespace qv_show::kits
