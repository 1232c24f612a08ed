#include "engine/asset/glb.hpp"

#include <algorithm>
#include <cstring>
#include <fmt/format.h>

#include "qv_base/numbers.hpp"

namespace engine::asset {

namespace {

using Json = nlohmann::json;
using Error = std::unexpected<std::string>;

constexpr std::uint32_t json_chunk = 0x4E4F534A, bin_chunk = 0x004E4942;

template <class T>
T value_at(std::span<const std::uint8_t> bytes, std::size_t offset) {
    T value;
    std::memcpy(&value, bytes.data() + offset, sizeof(T));
    return value;
}

std::expected<Json, std::string> read_json(std::span<const std::uint8_t> text) {
    try {
        return Json::parse(text.begin(), text.end());
    } catch (const Json::exception& fault) {
        return Error("JSON: " + std::string(fault.what()));
    }
}

std::uint32_t components_of(std::string_view type) {
    constexpr std::pair<std::string_view, std::uint32_t> known[] = {
        {"SCALAR", 1}, {"VEC2", 2}, {"VEC3", 3}, {"VEC4", 4}, {"MAT4", 16}};
    for (auto [name, count] : known)
        if (name == type) return count;
    return 0;
}

enum class Component : std::uint32_t { u8 = 5121, u16 = 5123, u32 = 5125, f32 = 5126 };

std::uint32_t size_of(Component component) {
    return component == Component::u8 ? 1 : component == Component::u16 ? 2 : 4;
}

// Where the numbers of an accessor lie; all of them inside `bin`.
struct Numbers {
    Component component = Component::f32;
    bool normalized = false;
    std::size_t first = 0, stride = 0, count = 0;
};

std::expected<Numbers, std::string> find_numbers(const Glb& glb, std::uint64_t index, std::uint32_t wanted) {
    const Json& accessor = item(glb.json, "accessors", index);
    auto view_index = index_in(accessor, "bufferView");
    if (!view_index) return Error("no bufferView");
    const Json& view = item(glb.json, "bufferViews", view_index);

    std::string type = accessor.contains("type") && accessor["type"].is_string() ? accessor["type"].get<std::string>()
                                                                                 : std::string("none");
    std::uint32_t components = components_of(type);
    if (components == 0 || (components == 16 && wanted != 16))
        return Error(fmt::format("accessor {}: type {}", index, type));
    if (components != wanted)
        return Error(fmt::format("accessor {}: {} components, {} wanted", index, components, wanted));

    auto code = index_in(accessor, "componentType");
    if (code != 5121 && code != 5123 && code != 5125 && code != 5126)
        return Error(fmt::format("accessor {}: component {}", index, code ? std::to_string(*code) : "none"));

    Numbers out{.component = static_cast<Component>(*code)};
    out.normalized = accessor.value("normalized", Json()) == Json(true);
    auto count = index_in(accessor, "count");
    if (!count) return Error("no count");
    std::uint64_t element = std::uint64_t{size_of(out.component)} * wanted;
    std::uint64_t stride = index_in(view, "byteStride").value_or(element);
    auto length = index_in(view, "byteLength");
    if (!length) return Error("no byteLength");
    if (stride < element) return Error(fmt::format("accessor {}: its elements overlap", index));
    if (*count == 0) return out;

    // No sum can overflow here, and nothing is allocated before all of the data is known to exist.
    const Error past_end(fmt::format("accessor {} runs past its data", index));
    std::uint64_t view_start = index_in(view, "byteOffset").value_or(0);
    std::uint64_t start = index_in(accessor, "byteOffset").value_or(0);
    if (view_start > glb.bin.size()) return past_end;
    std::uint64_t available = std::min<std::uint64_t>(*length, glb.bin.size() - view_start);
    if (start > available || available - start < element) return past_end;
    if (*count - 1 > (available - start - element) / stride) return past_end;
    out.first = view_start + start;
    out.stride = stride;
    out.count = *count;
    return out;
}

float float_at(std::span<const std::uint8_t> bin, const Numbers& numbers, std::size_t offset) {
    if (numbers.component == Component::f32) return value_at<float>(bin, offset);
    if (numbers.component == Component::u8)
        return static_cast<float>(bin[offset]) / (numbers.normalized ? 255.0f : 1.0f);
    if (numbers.component == Component::u16)
        return static_cast<float>(value_at<std::uint16_t>(bin, offset)) / (numbers.normalized ? 65535.0f : 1.0f);
    return static_cast<float>(value_at<std::uint32_t>(bin, offset)) / (numbers.normalized ? 4294967296.0f : 1.0f);
}

std::uint32_t integer_at(std::span<const std::uint8_t> bin, const Numbers& numbers, std::size_t offset) {
    if (numbers.component == Component::f32) return qv_base::saturate<std::uint32_t>(value_at<float>(bin, offset));
    if (numbers.component == Component::u8) return bin[offset];
    if (numbers.component == Component::u16) return value_at<std::uint16_t>(bin, offset);
    return value_at<std::uint32_t>(bin, offset);
}

template <class T, class Read>
std::expected<std::vector<T>, std::string> read_all(const Glb& glb, std::uint64_t accessor, std::uint32_t components,
                                                    Read read) {
    auto numbers = find_numbers(glb, accessor, components);
    if (!numbers) return Error(numbers.error());
    std::vector<T> out;
    out.reserve(numbers->count * components);
    for (std::size_t e = 0; e < numbers->count; ++e)
        for (std::uint32_t c = 0; c < components; ++c)
            out.push_back(
                read(glb.bin, *numbers, numbers->first + e * numbers->stride + c * size_of(numbers->component)));
    return out;
}

std::expected<std::vector<Vec4>, std::string> read_colours(const Glb& glb, std::uint64_t accessor) {
    const Json& found = item(glb.json, "accessors", accessor);
    bool has_alpha = !found.contains("type") || found["type"] != "VEC3";
    auto floats = glb.floats(accessor, has_alpha ? 4 : 3);
    if (!floats) return Error(floats.error());
    if (has_alpha) return as_vec4(*floats);
    std::vector<Vec4> out;
    for (Vec3 rgb : as_vec3(*floats)) out.push_back(with_w(rgb, 1));
    return out;
}

std::expected<std::vector<std::uint32_t>, std::string> read_indices(const Glb& glb, const Json& primitive,
                                                                    std::size_t vertices) {
    if (auto accessor = index_in(primitive, "indices")) return glb.integers(*accessor, 1);
    std::vector<std::uint32_t> out(vertices);
    for (std::size_t i = 0; i < vertices; ++i) out[i] = static_cast<std::uint32_t>(i);
    return out;
}

}  // namespace

std::optional<std::uint64_t> index_in(const Json& object, const char* name) {
    if (!object.is_object()) return {};
    auto found = object.find(name);
    if (found == object.end() || !found->is_number_integer()) return {};
    if (!found->is_number_unsigned() && found->get<std::int64_t>() < 0) return {};
    return found->get<std::uint64_t>();
}

const Json& item(const Json& document, const char* list, std::optional<std::uint64_t> index) {
    static const Json missing;
    if (!index || !document.is_object()) return missing;
    auto found = document.find(list);
    if (found == document.end() || !found->is_array() || *index >= found->size()) return missing;
    return (*found)[*index];
}

std::vector<Vec2> as_vec2(std::span<const float> f) {
    std::vector<Vec2> out;
    out.reserve(f.size() / 2);
    for (std::size_t i = 0; i + 2 <= f.size(); i += 2) out.push_back({f[i], f[i + 1]});
    return out;
}

std::vector<Vec3> as_vec3(std::span<const float> f) {
    std::vector<Vec3> out;
    out.reserve(f.size() / 3);
    for (std::size_t i = 0; i + 3 <= f.size(); i += 3) out.push_back({f[i], f[i + 1], f[i + 2]});
    return out;
}

std::vector<Vec4> as_vec4(std::span<const float> f) {
    std::vector<Vec4> out;
    out.reserve(f.size() / 4);
    for (std::size_t i = 0; i + 4 <= f.size(); i += 4) out.push_back({f[i], f[i + 1], f[i + 2], f[i + 3]});
    return out;
}

std::expected<Glb, std::string> read_glb(std::span<const std::uint8_t> file) {
    constexpr std::size_t header = 12, chunk_header = 8;
    if (file.size() < 4) return Error("the file breaks off");
    if (std::memcmp(file.data(), "glTF", 4) != 0) return Error("not a .glb file");
    if (file.size() < 8) return Error("the file breaks off");
    if (value_at<std::uint32_t>(file, 4) != 2) return Error("not glTF 2");

    Glb out;
    bool has_json = false;
    for (std::size_t at = header; at + chunk_header <= file.size();) {
        auto length = value_at<std::uint32_t>(file, at);
        auto type = value_at<std::uint32_t>(file, at + 4);
        at += chunk_header;
        if (length > file.size() - at) return Error("a chunk runs past the end of the file");
        auto data = file.subspan(at, length);
        at += length;
        if (type == bin_chunk && out.bin.empty()) out.bin = data;
        if (type != json_chunk || has_json) continue;
        auto json = read_json(data);
        if (!json) return Error(json.error());
        out.json = std::move(*json);
        has_json = true;
    }
    if (!has_json) return Error("no JSON chunk");
    return out;
}

std::expected<std::vector<float>, std::string> Glb::floats(std::uint64_t accessor, std::uint32_t components) const {
    return read_all<float>(*this, accessor, components, float_at);
}

std::expected<std::vector<std::uint32_t>, std::string> Glb::integers(std::uint64_t accessor,
                                                                     std::uint32_t components) const {
    return read_all<std::uint32_t>(*this, accessor, components, integer_at);
}

std::expected<Mesh, std::string> Glb::triangles(const Json& primitive) const {
    if (index_in(primitive, "mode").value_or(4) != 4) return Error("a primitive is not made of triangles");
    static const Json no_attributes = Json::object();
    const Json& attributes = primitive.contains("attributes") ? primitive["attributes"] : no_attributes;
    auto position = index_in(attributes, "POSITION"), normal = index_in(attributes, "NORMAL"),
         colour = index_in(attributes, "COLOR_0");
    if (!position) return Error("no POSITION");
    if (!normal) return Error("no NORMAL");

    auto positions = floats(*position, 3);
    if (!positions) return Error(positions.error());
    auto normals = floats(*normal, 3);
    if (!normals) return Error(normals.error());
    if (normals->size() != positions->size()) return Error("normals and positions differ in number");
    Mesh mesh{.positions = as_vec3(*positions), .normals = as_vec3(*normals)};
    if (colour) {
        auto colours = read_colours(*this, *colour);
        if (!colours) return Error(colours.error());
        if (colours->size() != mesh.positions.size()) return Error("colours and positions differ in number");
        mesh.colours = std::move(*colours);
    }
    auto indices = read_indices(*this, primitive, mesh.positions.size());
    if (!indices) return Error(indices.error());
    auto exists = [&](std::uint32_t i) { return i < mesh.positions.size(); };
    if (indices->size() % 3 != 0 || !std::ranges::all_of(*indices, exists)) return Error("bad triangle indices");
    mesh.indices = std::move(*indices);
    mesh.bounds = bounds_of(mesh.positions);
    return mesh;
}

}  // namespace engine::asset
