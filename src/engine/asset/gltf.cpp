#include "engine/asset/gltf.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <limits>

#include "engine/asset/glb.hpp"
#include "engine/asset/png.hpp"

namespace engine::asset {

namespace {

using Json = nlohmann::json;
using Index = std::optional<std::uint32_t>;

// Thrown anywhere below `read_model`, which returns the text as its error.
struct Refusal {
    std::string text;
};

template <class T>
T checked(std::expected<T, std::string> result) {
    if (!result) throw Refusal{std::move(result.error())};
    return std::move(*result);
}

void demand(bool holds, std::string_view text) {
    if (!holds) throw Refusal{std::string(text)};
}

const Json& list_in(const Json& object, const char* name) {
    static const Json none = Json::array();
    if (!object.is_object()) return none;
    auto found = object.find(name);
    return found != object.end() && found->is_array() ? *found : none;
}

const Json& object_in(const Json& object, const char* name) {
    static const Json none = Json::object();
    if (!object.is_object()) return none;
    auto found = object.find(name);
    return found != object.end() && found->is_object() ? *found : none;
}

std::string text_in(const Json& object, const char* name) {
    auto found = object.find(name);
    return found != object.end() && found->is_string() ? found->get<std::string>() : std::string();
}

float number_in(const Json& object, const char* name, float otherwise) {
    auto found = object.find(name);
    return found != object.end() && found->is_number() ? found->get<float>() : otherwise;
}

// Reads as many numbers as `out` has; if the list has another length, `out` stays as it is.
void numbers_in(const Json& object, const char* name, std::span<float> out) {
    const Json& list = list_in(object, name);
    if (list.size() != out.size()) return;
    for (std::size_t i = 0; i < out.size(); ++i)
        if (list[i].is_number()) out[i] = list[i].get<float>();
}

Index checked_index(std::optional<std::uint64_t> index, std::size_t count, std::string_view what) {
    if (!index) return {};
    if (*index >= count) throw Refusal{fmt::format("there is no {} {}", what, *index)};
    return static_cast<std::uint32_t>(*index);
}

Image read_image(const Glb& glb, const Json& image) {
    const Json& view = item(glb.json, "bufferViews", index_in(image, "bufferView"));
    auto length = index_in(view, "byteLength");
    std::uint64_t start = index_in(view, "byteOffset").value_or(0);
    demand(length && start <= glb.bin.size() && *length <= glb.bin.size() - start,
           "a picture does not lie in the file");
    return checked(read_png(glb.bin.subspan(start, *length)));
}

// glTF points at a texture, which points at an image.
Index image_of(const Glb& glb, const Json& owner, const char* name, std::size_t images) {
    const Json& texture = item(glb.json, "textures", index_in(object_in(owner, name), "index"));
    return checked_index(index_in(texture, "source"), images, "picture");
}

ModelMaterial read_material(const Glb& glb, const Json& json, std::size_t images) {
    const Json& surface = object_in(json, "pbrMetallicRoughness");
    ModelMaterial out{.name = text_in(json, "name")};
    std::array<float, 4> colour{1, 1, 1, 1};
    numbers_in(surface, "baseColorFactor", colour);
    out.base_colour = {colour[0], colour[1], colour[2], colour[3]};
    std::array<float, 3> emission{};
    numbers_in(json, "emissiveFactor", emission);
    float strength =
        number_in(object_in(object_in(json, "extensions"), "KHR_materials_emissive_strength"), "emissiveStrength", 1);
    out.emission = Vec3{emission[0], emission[1], emission[2]} * strength;
    out.metallic = number_in(surface, "metallicFactor", 1);
    out.roughness = number_in(surface, "roughnessFactor", 1);
    std::string mode = text_in(json, "alphaMode");
    out.alpha_mode = mode == "MASK" ? AlphaMode::mask : mode == "BLEND" ? AlphaMode::blend : AlphaMode::opaque;
    out.alpha_cutoff = number_in(json, "alphaCutoff", 0.5f);
    out.double_sided = json.value("doubleSided", Json()) == Json(true);
    out.base_colour_image = image_of(glb, surface, "baseColorTexture", images);
    out.metallic_roughness_image = image_of(glb, surface, "metallicRoughnessTexture", images);
    out.normal_image = image_of(glb, json, "normalTexture", images);
    out.emission_image = image_of(glb, json, "emissiveTexture", images);
    out.occlusion_image = image_of(glb, json, "occlusionTexture", images);
    return out;
}

std::vector<std::array<std::uint16_t, 4>> read_joints(const Glb& glb, std::uint64_t accessor) {
    auto numbers = checked(glb.integers(accessor, 4));
    std::vector<std::array<std::uint16_t, 4>> out(numbers.size() / 4);
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        demand(numbers[i] <= std::numeric_limits<std::uint16_t>::max(), "a joint number is too large");
        out[i / 4][i % 4] = static_cast<std::uint16_t>(numbers[i]);
    }
    return out;
}

ModelPrimitive read_primitive(const Glb& glb, const Json& json, std::size_t materials) {
    ModelPrimitive out{checked(glb.triangles(json)), checked_index(index_in(json, "material"), materials, "material")};
    Mesh& mesh = out.mesh;
    const Json& attributes = object_in(json, "attributes");
    auto read = [&](const char* name, std::uint32_t components, auto& list, auto convert) {
        if (auto accessor = index_in(attributes, name)) list = convert(checked(glb.floats(*accessor, components)));
        demand(list.empty() || list.size() == mesh.positions.size(), fmt::format("{} does not fit the vertices", name));
    };
    read("TEXCOORD_0", 2, mesh.uv0, as_vec2);
    read("TEXCOORD_1", 2, mesh.uv1, as_vec2);
    read("TANGENT", 4, mesh.tangents, as_vec4);
    read("WEIGHTS_0", 4, mesh.weights, as_vec4);
    if (auto accessor = index_in(attributes, "JOINTS_0")) mesh.joints = read_joints(glb, *accessor);
    demand(mesh.joints.size() == mesh.weights.size(), "joints and weights differ in number");
    return out;
}

Transform read_transform(const Json& node) {
    std::array<float, 16> m{};
    numbers_in(node, "matrix", m);
    if (m[15] != 0) {
        Affine a{{m[0], m[1], m[2]}, {m[4], m[5], m[6]}, {m[8], m[9], m[10]}, {m[12], m[13], m[14]}};
        return {a.translation, rotation_of(a), {length(a.x), length(a.y), length(a.z)}};
    }
    std::array<float, 3> t{}, s{1, 1, 1};
    std::array<float, 4> r{0, 0, 0, 1};
    numbers_in(node, "translation", t);
    numbers_in(node, "rotation", r);
    numbers_in(node, "scale", s);
    return {{t[0], t[1], t[2]}, normalized(Quat{r[0], r[1], r[2], r[3]}), {s[0], s[1], s[2]}};
}

struct Reading {
    const Glb& glb;
    Model model;
    std::vector<std::vector<std::uint32_t>> primitives_of_mesh;
    std::vector<Index> node_numbers;  // from the file's numbers to ours

    Index our_node(std::optional<std::uint64_t> number) const {
        Index found = checked_index(number, node_numbers.size(), "node");
        return found ? node_numbers[*found] : Index();
    }

    void read_meshes() {
        for (const Json& mesh : list_in(glb.json, "meshes")) {
            std::vector<std::uint32_t>& numbers = primitives_of_mesh.emplace_back();
            for (const Json& primitive : list_in(mesh, "primitives")) {
                numbers.push_back(static_cast<std::uint32_t>(model.primitives.size()));
                model.primitives.push_back(read_primitive(glb, primitive, model.materials.size()));
            }
        }
    }

    // Breadth first, so that parents come first and a cycle is found before it is followed.
    void read_nodes() {
        struct Open {
            std::uint64_t number;
            Index parent;
        };
        const Json& nodes = list_in(glb.json, "nodes");
        node_numbers.resize(nodes.size());
        std::vector<Open> open;
        auto open_all = [&](const Json& numbers, Index parent) {
            for (const Json& number : numbers) {
                demand(number.is_number_unsigned(), "a node's number is not a number");
                open.push_back({number.get<std::uint64_t>(), parent});
            }
        };
        open_all(list_in(item(glb.json, "scenes", index_in(glb.json, "scene").value_or(0)), "nodes"), {});
        for (std::size_t next = 0; next < open.size(); ++next) {
            auto [number, parent] = open[next];
            Index in_file = checked_index(number, nodes.size(), "node");
            demand(!node_numbers[*in_file], "a node has two parents");
            const Json& json = nodes[*in_file];
            auto ours = static_cast<std::uint32_t>(model.nodes.size());
            node_numbers[*in_file] = ours;
            ModelNode node{.name = text_in(json, "name"), .transform = read_transform(json), .parent = parent};
            if (Index mesh = checked_index(index_in(json, "mesh"), primitives_of_mesh.size(), "mesh"))
                node.primitives = primitives_of_mesh[*mesh];
            node.skin = checked_index(index_in(json, "skin"), list_in(glb.json, "skins").size(), "skin");
            (parent ? model.nodes[*parent].children : model.roots).push_back(ours);
            model.nodes.push_back(std::move(node));
            open_all(list_in(json, "children"), ours);
        }
    }

    void read_skin(const Json& json) {
        Skin skin;
        for (const Json& joint : list_in(json, "joints")) {
            demand(joint.is_number_unsigned(), "a joint's number is not a number");
            Index node = our_node(joint.get<std::uint64_t>());
            demand(node.has_value(), "a joint is no node of the scene");
            skin.joints.push_back(*node);
        }
        skin.inverse_bind.resize(skin.joints.size());
        if (auto accessor = index_in(json, "inverseBindMatrices")) {
            auto m = checked(glb.floats(*accessor, 16));
            demand(m.size() == skin.joints.size() * 16, "joints and their matrices differ in number");
            for (std::size_t j = 0; j < skin.joints.size(); ++j) {
                const float* c = &m[j * 16];
                skin.inverse_bind[j] = {
                    {c[0], c[1], c[2]}, {c[4], c[5], c[6]}, {c[8], c[9], c[10]}, {c[12], c[13], c[14]}};
            }
        }
        model.skins.push_back(std::move(skin));
    }

    // Every joint that a vertex of a skinned mesh names must exist.
    void check_joints() const {
        for (const ModelNode& node : model.nodes) {
            if (!node.skin) continue;
            std::size_t count = model.skins[*node.skin].joints.size();
            for (std::uint32_t primitive : node.primitives)
                for (const auto& joints : model.primitives[primitive].mesh.joints)
                    demand(std::ranges::all_of(joints, [&](std::uint16_t j) { return j < count; }),
                           "a vertex hangs on a joint that is not there");
        }
    }

    std::optional<Curve> read_curve(const Json& animation, const Json& channel) const {
        const Json& target = object_in(channel, "target");
        Index node = our_node(index_in(target, "node"));
        std::string path = text_in(target, "path");
        if (!node || (path != "translation" && path != "rotation" && path != "scale")) return {};
        Curve curve{.node = *node};
        curve.property = path == "translation" ? Curve::Property::translation
                         : path == "rotation"  ? Curve::Property::rotation
                                               : Curve::Property::scale;
        const Json& sampler = item(animation, "samplers", index_in(channel, "sampler"));
        std::string way = text_in(sampler.is_object() ? sampler : Json::object(), "interpolation");
        curve.interpolation = way == "STEP"          ? Interpolation::step
                              : way == "CUBICSPLINE" ? Interpolation::cubic
                                                     : Interpolation::linear;
        auto input = index_in(sampler, "input"), output = index_in(sampler, "output");
        demand(input && output, "an animation has no keys");
        curve.times = checked(glb.floats(*input, 1));
        demand(!curve.times.empty() && std::ranges::is_sorted(curve.times), "an animation's times are not in order");
        if (curve.property == Curve::Property::rotation) {
            curve.values = as_vec4(checked(glb.floats(*output, 4)));
        } else {
            for (Vec3 v : as_vec3(checked(glb.floats(*output, 3)))) curve.values.push_back(with_w(v, 0));
        }
        std::size_t values_for_a_time = curve.interpolation == Interpolation::cubic ? 3 : 1;
        demand(curve.values.size() == curve.times.size() * values_for_a_time, "an animation's keys differ in number");
        return curve;
    }

    void read_clip(const Json& json) {
        Clip clip{.name = text_in(json, "name")};
        for (const Json& channel : list_in(json, "channels"))
            if (auto curve = read_curve(json, channel)) {
                clip.duration = std::max(clip.duration, curve->times.back());
                clip.curves.push_back(std::move(*curve));
            }
        model.clips.push_back(std::move(clip));
    }
};

}  // namespace

std::expected<Model, std::string> read_model(std::span<const std::uint8_t> file) {
    auto glb = read_glb(file);
    if (!glb) return std::unexpected(glb.error());
    try {
        Reading reading{.glb = *glb};
        Model& model = reading.model;
        for (const Json& image : list_in(glb->json, "images")) model.images.push_back(read_image(*glb, image));
        for (const Json& material : list_in(glb->json, "materials"))
            model.materials.push_back(read_material(*glb, material, model.images.size()));
        reading.read_meshes();
        reading.read_nodes();
        for (const Json& skin : list_in(glb->json, "skins")) reading.read_skin(skin);
        reading.check_joints();
        for (const Json& animation : list_in(glb->json, "animations")) reading.read_clip(animation);
        return std::move(model);
    } catch (const Refusal& refusal) {
        return std::unexpected(refusal.text);
    } catch (const Json::exception& fault) {
        return std::unexpected("JSON: " + std::string(fault.what()));
    }
}

}  // namespace engine::asset
