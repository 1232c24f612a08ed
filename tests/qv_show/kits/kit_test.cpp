#include "qv_show/kits/kit.hpp"

#include <cstring>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

namespace qv_show::kits {
namespace {

using Json = nlohmann::json;

std::vector<std::uint8_t> file_of(const Json& json) {
    std::string text = json.dump();
    std::vector<std::uint8_t> out(12 + 8 + text.size() + 8 + 36);
    auto put = [&](std::size_t at, std::uint32_t number) { std::memcpy(out.data() + at, &number, 4); };
    std::memcpy(out.data(), "glTF", 4);
    put(4, 2);
    put(12, static_cast<std::uint32_t>(text.size()));
    std::memcpy(out.data() + 16, "JSON", 4);
    std::memcpy(out.data() + 20, text.data(), text.size());
    put(20 + text.size(), 36);
    std::memcpy(out.data() + 24 + text.size(), "BIN\0", 4);
    return out;
}

// A pillar with a capital and a band that glows.
Json pillar() {
    return Json::parse(R"({
        "asset": {"extras": {"kit": "forest"}},
        "scenes": [{"nodes": [0]}],
        "nodes": [
            {"name": "Pillar.post.0", "children": [1, 2, 3], "extras": {"kind": "Pillar", "form": "post", "variant": 0}},
            {"name": "Pillar.post.0.body", "mesh": 0, "extras": {"role": "body"}},
            {"name": "Pillar.post.0.crown", "mesh": 0, "extras": {"role": "crown", "canopy": true},
             "translation": [0, 1.00005, 0]},
            {"name": "Pillar.post.0.overlay.x", "mesh": 1, "extras": {"role": "overlay"}, "scale": null}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0, "NORMAL": 0}, "material": 0}]},
                   {"primitives": [{"attributes": {"POSITION": 0, "NORMAL": 0}, "material": 1}]}],
        "materials": [{"name": "kit_body"},
                      {"name": "kit_glow", "emissiveFactor": [1, 0.5, "x"],
                       "extensions": {"KHR_materials_emissive_strength": {"emissiveStrength": 4}}}],
        "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"}],
        "bufferViews": [{"byteLength": 36}]})");
}

TEST(Kit, IsReadWithItsParts) {
    auto kit = read_kit(file_of(pillar()));
    ASSERT_TRUE(kit) << kit.error();
    EXPECT_EQ(kit->name, "forest");
    EXPECT_EQ(kit->warnings, std::vector<std::string>());
    EXPECT_EQ(kit->glow, (engine::Vec3{4, 2, 0}));
    ASSERT_EQ(kit->models.size(), 1u);
    const Model& model = kit->models.front();
    ASSERT_EQ(model.parts.size(), 3u);
    EXPECT_TRUE(model.parts[1].canopy);
    EXPECT_EQ(model.parts[2].primitives.front().surface, Surface::glow);

    // A post of 2 m across and 5 m: its capital stays as high as it is wide.
    engine::Transform crown = placed(model.parts[1], {2, 5, 2});
    EXPECT_FLOAT_EQ(crown.translation.y, 5.00025f);
    EXPECT_EQ(crown.scale, (engine::Vec3{2, 2, 2}));
    EXPECT_EQ(placed(model.parts[0], {2, 5, 2}).scale, (engine::Vec3{2, 5, 2}));
}

TEST(Kit, LeavesOutAModelThatBreaksTheContract) {
    const struct {
        const char* place;
        const char* value;
        const char* warning;
    } table[] = {
        {"/nodes/0/extras/kind", "1", "no kind in the extras"},
        {"/nodes/0/extras/form", R"("cube")", "no known form in the extras"},
        {"/nodes/0/extras/variant", "0.0", "no variant in the extras"},
        {"/nodes/0/extras/variant", "2", "the name differs from its extras Pillar.post.2"},
        {"/nodes/0/mesh", "0", "a model node carries a mesh"},
        {"/nodes/0/children/0", "-1", "a bad child"},
        {"/nodes/0/children/0", "9", "part ? has no known role"},
        {"/nodes/0/children", "[]", "0 body parts, a model has one"},
        {"/nodes/0/children", "[1, 1]", "2 body parts, a model has one"},
        {"/nodes/3/name", R"("Pillar.post.0.overlayx")",
         "part Pillar.post.0.overlayx should be named Pillar.post.0.overlay[.n]"},
        {"/nodes/1/rotation", "[0, 0, 0, 1]", "part Pillar.post.0.body has more than a translation"},
        {"/nodes/2/translation", "[0, 1]", "bad anchor"},
        {"/nodes/2/translation", "[0, 0.99, 0]",
         "part Pillar.post.0.crown: a crown is anchored at [0, 1, 0], not [0, 0.99, 0]"},
        {"/nodes/1/mesh", "null", "part Pillar.post.0.body has no mesh"},
        {"/nodes/1/mesh", "7", "part Pillar.post.0.body has no primitive"},
        {"/meshes/0/primitives/0/material", "null",
         "part Pillar.post.0.body: a primitive has no material of the contract"},
        {"/meshes/0/primitives/0/attributes/NORMAL", "null", "part Pillar.post.0.body: no NORMAL"},
    };
    for (const auto& row : table) {
        SCOPED_TRACE(row.warning);
        Json json = pillar();
        json[Json::json_pointer(row.place)] = Json::parse(row.value);
        auto kit = read_kit(file_of(json));
        ASSERT_TRUE(kit) << kit.error();
        EXPECT_TRUE(kit->models.empty());
        EXPECT_EQ(kit->warnings, std::vector{"Pillar.post.0: " + std::string(row.warning)});
    }

    Json ball = pillar();
    ball["nodes"][0]["extras"]["form"] = "ball";
    ball["nodes"][0]["name"] = "Pillar.ball.0";
    ball["nodes"][1]["name"] = "Pillar.ball.0.body";
    EXPECT_EQ(read_kit(file_of(ball))->warnings.front(),
              "Pillar.ball.0: part Pillar.post.0.crown: a ball has no crown");
}

TEST(Kit, OnlyABadSceneEndsTheWholeFile) {
    for (const char* number : {"-1", "2.0", "null"}) {
        Json json = pillar();
        json["scenes"][0]["nodes"][0] = Json::parse(number);
        EXPECT_EQ(read_kit(file_of(json)).error(), "a bad scene node");
    }
    Json past_end = pillar();
    past_end["scenes"][0]["nodes"][0] = 99;
    EXPECT_EQ(read_kit(file_of(past_end))->warnings, std::vector<std::string>{"?: no kind in the extras"});

    auto empty = read_kit(file_of(Json::object()));
    ASSERT_TRUE(empty);
    EXPECT_TRUE(empty->models.empty() && empty->warnings.empty() && !empty->glow);

    Json strange = pillar();
    strange["materials"].push_back({{"name", "steel"}});
    EXPECT_EQ(read_kit(file_of(strange))->warnings,
              std::vector<std::string>{"material steel is not one of the contract"});
}

}  // namespace
}  // namespace qv_show::kits
