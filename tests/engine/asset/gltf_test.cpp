#include "engine/asset/gltf.hpp"

#include <gtest/gtest.h>

#include "engine/asset/glb.hpp"
#include "engine/asset/png.hpp"

namespace engine::asset {
namespace {

using Bytes = std::vector<std::uint8_t>;

void append(Bytes& out, const void* data, std::size_t size) {
    const auto* bytes = static_cast<const std::uint8_t*>(data);
    out.insert(out.end(), bytes, bytes + size);
}
void append(Bytes& out, std::uint32_t number) { append(out, &number, 4); }

void chunk(Bytes& out, const char (&type)[5], const Bytes& data) {
    append(out, static_cast<std::uint32_t>(data.size()));
    append(out, type, 4);
    out.insert(out.end(), data.begin(), data.end());
}

Bytes text(std::string_view t) { return {t.begin(), t.end()}; }

Bytes glb(std::string_view json, const Bytes& bin = {}) {
    Bytes out = text("glTF");
    append(out, 2);
    append(out, 0);
    if (!bin.empty()) chunk(out, "BIN\0", bin);
    chunk(out, "JSON", text(json));
    return out;
}

std::string refusal(const Bytes& file) {
    auto read = read_glb(file);
    return read ? "" : read.error();
}

TEST(Glb, RefusesWhatIsNotAContainer) {
    Bytes short_chunk = text("glTF");
    for (std::uint32_t n : {2U, 0U, 9U, 0x4E4F534AU}) append(short_chunk, n);
    Bytes only_header = text("glTF");
    for (std::uint32_t n : {2U, 0U, 0U}) append(only_header, n);
    Bytes old = text("glTF");
    append(old, 1);
    EXPECT_EQ(refusal(text("glT")), "the file breaks off");
    EXPECT_EQ(refusal(text("glTFxx")), "the file breaks off");
    EXPECT_EQ(refusal(text("abcdef")), "not a .glb file");
    EXPECT_EQ(refusal(old), "not glTF 2");
    EXPECT_EQ(refusal(only_header), "no JSON chunk");
    EXPECT_EQ(refusal(short_chunk), "a chunk runs past the end of the file");
    EXPECT_EQ(refusal(glb("{} x")).substr(0, 6), "JSON: ");
    EXPECT_EQ(refusal(glb("{}  \n")), "");
}

// Three corners with normals, colours as bytes, indices as shorts: 36 + 36 + 12 + 6 bytes.
Bytes triangle_data() {
    Bytes bin;
    for (float f : {0.F, 0.F, 0.F, 1.F, 0.F, 0.F, 0.F, 2.F, 0.F}) append(bin, &f, 4);
    for (float f : {0.F, 0.F, 1.F, 0.F, 0.F, 1.F, 0.F, 0.F, 1.F}) append(bin, &f, 4);
    for (int i : {255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 0}) bin.push_back(static_cast<std::uint8_t>(i));
    for (std::uint16_t i : {std::uint16_t{0}, std::uint16_t{1}, std::uint16_t{2}}) append(bin, &i, 2);
    return bin;
}

std::string triangle_json(std::string_view extra_in_first_accessor = "",
                          std::string_view first_view = R"("byteLength":36)") {
    return R"({"bufferViews":[{)" + std::string(first_view) +
           R"(},{"byteOffset":36,"byteLength":36},{"byteOffset":72,"byteLength":12},{"byteOffset":84,"byteLength":6}],
        "accessors":[{"bufferView":0,"componentType":5126,"count":3,"type":"VEC3")" +
           std::string(extra_in_first_accessor) + R"(},
            {"bufferView":1,"componentType":5126,"count":3,"type":"VEC3"},
            {"bufferView":2,"componentType":5121,"count":3,"type":"VEC4","normalized":true},
            {"bufferView":3,"componentType":5123,"count":3,"type":"SCALAR"}]})";
}

TEST(Glb, ReadsTriangles) {
    Bytes file = glb(triangle_json(), triangle_data());
    Glb read = read_glb(file).value();
    auto mesh =
        read.triangles(nlohmann::json::parse(R"({"attributes":{"POSITION":0,"NORMAL":1,"COLOR_0":2},"indices":3})"));
    ASSERT_TRUE(mesh) << mesh.error();
    EXPECT_EQ(mesh->positions[2], (Vec3{0, 2, 0}));
    EXPECT_EQ(mesh->colours[2], (Vec4{0, 0, 1, 0}));
    EXPECT_EQ(mesh->indices, (std::vector<std::uint32_t>{0, 1, 2}));
    EXPECT_EQ(mesh->bounds.high, (Vec3{1, 2, 0}));

    struct Case {
        const char *primitive, *refusal;
    };
    for (Case c : {Case{R"({"mode":1})", "a primitive is not made of triangles"}, Case{R"({})", "no POSITION"},
                   Case{R"({"attributes":{"POSITION":0}})", "no NORMAL"},
                   Case{R"({"attributes":{"POSITION":9,"NORMAL":1}})", "no bufferView"},
                   Case{R"({"attributes":{"POSITION":2,"NORMAL":1}})", "accessor 2: 4 components, 3 wanted"}})
        EXPECT_EQ(read.triangles(nlohmann::json::parse(c.primitive)).error(), c.refusal);
}

// Counts, offsets and strides come from the file: none may reach beyond the data or make us allocate.
TEST(Glb, NeverTrustsACount) {
    struct Case {
        const char *accessor, *view, *refusal;
    };
    for (Case c :
         {Case{R"(,"count":4)", R"("byteLength":36)", "accessor 0 runs past its data"},
          Case{R"(,"count":18446744073709551615)", R"("byteLength":36)", "accessor 0 runs past its data"},
          Case{R"(,"count":4000000000)", R"("byteLength":36,"byteStride":0)", "accessor 0: its elements overlap"},
          Case{R"(,"byteOffset":18446744073709551612)", R"("byteLength":36)", "accessor 0 runs past its data"},
          Case{"", R"("byteLength":36,"byteOffset":18446744073709551600)", "accessor 0 runs past its data"},
          Case{R"(,"byteOffset":1)", R"("byteLength":36)", "accessor 0 runs past its data"},
          Case{R"(,"componentType":5120)", R"("byteLength":36)", "accessor 0: component 5120"}}) {
        Bytes file = glb(triangle_json(c.accessor, c.view), triangle_data());
        auto floats = read_glb(file).value().floats(0, 3);
        ASSERT_FALSE(floats);
        EXPECT_EQ(floats.error(), c.refusal);
    }
}

TEST(Model, NamesWhatIsWrongWithItsTree) {
    struct Case {
        const char *json, *refusal;
    };
    for (Case c : {Case{R"({"scenes":[{"nodes":[0]}],"nodes":[{"children":[0]}]})", "a node has two parents"},
                   Case{R"({"scenes":[{"nodes":[5]}],"nodes":[{}]})", "there is no node 5"},
                   Case{R"({"scenes":[{"nodes":[0]}],"nodes":[{"mesh":0}]})", "there is no mesh 0"},
                   Case{R"({"images":[{"uri":"a.png"}]})", "a picture does not lie in the file"}}) {
        auto model = read_model(glb(c.json));
        ASSERT_FALSE(model);
        EXPECT_EQ(model.error(), c.refusal);
    }
    auto model =
        read_model(glb(R"({"scenes":[{"nodes":[1]}],"nodes":[{"name":"leaf"},{"name":"root","children":[0]}]})"));
    ASSERT_TRUE(model);
    EXPECT_EQ(model->nodes[0].name, "root");
    EXPECT_EQ(model->nodes[1].parent, 0U);
}

TEST(Png, ComesBackAsItWas) {
    Bytes rgb{255, 0, 0, 0, 255, 0, 0, 0, 255, 1, 2, 3};
    Bytes file = write_png(2, 2, rgb).value();
    Image image = read_png(file).value();
    EXPECT_EQ(image.pixels, (Bytes{255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 1, 2, 3, 255}));
    file.resize(file.size() / 2);
    EXPECT_FALSE(read_png(file));
    EXPECT_FALSE(read_png(text("no picture")));
}

}  // namespace
}  // namespace engine::asset
