#include "qv_sim/config/layouts.hpp"

#include "qv_base/ron/read.hpp"
#include "qv_sim/config/edited.hpp"
#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {
namespace {

// The error about the only variant of a biome if it has these pieces.
std::string layout_error(std::string_view pieces, Biome biome = Biome::Forest) {
    auto document = fmt::format("(variants: [(name: \"Try\", pieces: [{}])])", pieces);
    auto templates = qv_base::ron::read<BiomeTemplates>(document);
    if (!templates) return templates.error().message;
    Rules rules;
    return check(*templates, biome, 1, 20, rules) ? "" : rules.broken->field + ": " + rules.broken->message;
}

constexpr std::string_view wall = "item: (prop: Wall, shape: Box(length: (2, 2), width: (1, 1), height: (2, 2)))";

struct Case {
    std::string_view piece;
    std::string_view told;  // after the path to the piece
};

TEST(Layouts, EveryPieceKeepsItsBounds) {
    constexpr std::string_view at = "variants[0] \"Try\" / pieces[0] ";
    for (const auto& [piece, told] : {
             Case{"Scatter({}, count: (1, 2), area: Room, gap: 1.8)", ""},
             {"Scatter({}, count: (3, 2), area: Room, gap: 1.8)",
              "Scatter / count: must be (from, to) with from <= to <= 100, got (3, 2)"},
             {"Scatter({}, count: (1, 2), area: Room, gap: 20.5)",
              "Scatter / gap: must lie in [0, 20] metres, got 20.5"},
             {"Scatter({}, count: (1, 2), area: Room, gap: 1, chance: NaN)",
              "Scatter / chance: must lie in [0, 1], got NaN"},
             {"Scatter({}, count: (1, 2), area: Rect(min: (3, 3), max: (3, 10)), gap: 1)",
              "Scatter / area: min (3.0, 3.0) must be below max (3.0, 10.0) in both coordinates"},
             {"Scatter({}, count: (1, 2), area: Disc(center: (20.5, 0), radius: 1), gap: 1)",
              "Scatter / area.center: must lie on the flat floor [0, 20]², got (20.5, 0)"},
             {"Scatter({}, count: (1, 2), area: Disc(center: (20, 0), radius: 0), gap: 1)",
              "Scatter / area.radius: must lie in (0, 20] metres, got 0"},
             {"Row({}, from: (5, 5), to: (5.5, 5))", ""},
             {"Row({}, from: (5, 5), to: (5.25, 5))", "Row / to: the row is 0.25 m long, at least 0.5 m is needed"},
             {"Row({}, from: (5, 5), to: (9, 5), openings: (0, 1))",
              "Row / opening: must be (from, to) with from <= to inside (0, 20], got (0, 0)"},
             {"Ring({}, center: (9, 9), radius: (2, 3), count: (1, 2), arc: (10, 371))",
              "Ring / arc: must be (from, to) degrees with from < to <= from + 360, got (10.0, 371.0)"},
             {"Ring({}, center: (9, 9), radius: (2, 3), count: (1, 2), spin: 361)",
              "Ring / spin: must lie in [0, 360] degrees, got 361"},
             {"Block({}, at: (20.01, 0))", "Block / at: must lie on the flat floor [0, 20]², got (20.01, 0)"},
             {"Block(item: (prop: Wall, shape: Box(length: (2, 2), width: (1, 21), height: (2, 2))), at: (9, 9))",
              "Block / item.shape.width: must be (from, to) with from <= to inside (0, 20], got (1, 21)"},
             {"Block(item: (prop: Rock, shape: Ball(radius: (1, 1), lift: -0.6)), at: (9, 9))",
              "Block / item.shape.lift: must lie in [-0.5, 1], got -0.6"},
             {"Patch(zone: Grass, shape: Rect(size_u: (1, 40), size_v: (1, 41)), count: (1, 1), area: Room)",
              "Patch / shape.size_v: must be (from, to) with from <= to inside (0, 40], got (1, 41)"},
             {"Deco(prop: Fern, count: (1, 1), area: Room, size: (0, 1))",
              "Deco / size: must be (from, to) with from <= to inside (0, 10], got (0, 1)"},
             {"Field(zone: Grass)", ""},
             {"Field(zone: Grass, share: (0.3, 0.6))", "Field / share: (0.3, 0.6) must lie inside limits (0.3, 0.55)"},
             {"Field(zone: Grass, width: (1.8, 2))",
              "Field / width: lanes narrower than 2 m may not let the grid through, got (1.8, 2.0)"},
             {"Field(zone: Grass, nodes: (0, 3))",
              "Field / nodes: must be (from, to) with 1 <= from <= to <= 12, got (0, 3)"},
             {"Field(zone: Grass, loops: (0, 7))",
              "Field / loops: must be (from, to) with from <= to <= 6, got (0, 7)"},
             {"Field(zone: Grass, bend: 0.6)", "Field / bend: must lie in [0, 0.5], got 0.6"},
             {"Field(zone: Grass, tries: 0)", "Field / tries: must lie in [1, 4000], got 0"},
         }) {
        std::string text(piece);
        if (auto place = text.find("{}"); place != text.npos) text.replace(place, 2, wall);
        EXPECT_EQ(layout_error(text), told.empty() ? "" : std::string(at) + told.data()) << piece;
    }
}

TEST(Layouts, ABiomeTakesOnlyItsOwnZones) {
    constexpr std::string_view grass = "Field(zone: Grass)";
    EXPECT_EQ(layout_error(grass, Biome::Forge),
              "variants[0] \"Try\" / pieces[0] Field / zone: Grass in a Forge room; its zone kind is Lava");
    EXPECT_EQ(layout_error(grass, Biome::Regolith),
              "variants[0] \"Try\" / pieces[0] Field / zone: Grass in a Regolith room, which has no zones");
}

TEST(Layouts, OneFieldAndOnePlaceOfEachKind) {
    constexpr std::string_view places = "Place(marker: Weapon, area: Room), Place(marker: Medkit, area: Room)";
    EXPECT_EQ(layout_error(places), "");
    EXPECT_EQ(layout_error(fmt::format("{}, Place(marker: Medkit, area: Room)", places)),
              "variants[0] \"Try\" / pieces[2] Place: a second Place of Medkit in one variant");
    EXPECT_EQ(layout_error("Field(zone: Grass), Field(zone: Grass)"),
              "variants[0] \"Try\" / pieces[1] Field: a second Field in one variant (the first is pieces[0])");
    EXPECT_EQ(layout_error("Field(zone: Grass), Field(zone: Water)"),
              "variants[0] \"Try\" / pieces[1] Field / zone: Water in a Forest room; its zone kind is Grass");
}

TEST(Layouts, VariantsAreCountedAndNamed) {
    expect_errors(
        "layouts/forest.ron",
        {{"name: \"Ruins\"", "name: \"\u3000 \"", "`variants[2] \"\u3000 \"`: the variant has no name"},
         {"name: \"Ruins\"", "name: \"Glade\"", "`variants[2] \"Glade\"`: the same name as variants[0]"},
         {"name: \"Ruins\"", "name: \"Ruins\", drift: 6", "`variants[2] \"Ruins\" / drift`: must lie in [0, 5], got 6"},
         {"name: \"Ruins\"", "name: \"Mesas\"", ""}});
    EXPECT_EQ(error_after_edit("biomes.ron", "layout_variants: 4", "layout_variants: 5"),
              "layouts/forest.ron: `variants`: holds 4 variants, layout_variants in biomes.ron asks for 5");
}

TEST(Layouts, WhatIsLeftOutHasItsDefault) {
    auto read = [](std::string_view piece) { return std::get<Field>(*qv_base::ron::read<Piece>(piece)); };
    EXPECT_EQ(
        read("Field(zone: Lava)"),
        read("Field(zone: Lava, share: (0.40, 0.45), limits: (0.30, 0.55), radius: (1.0, 2.5), width: (2.0, 2.5), "
             "nodes: (3, 5), area: Room, bend: 0.3, loops: (0, 0), tries: 400)"));
    auto item = qv_base::ron::read<ItemTemplate>("Item(prop: Rock, shape: Ball(radius: (1, 2)))");
    ASSERT_TRUE(item);
    EXPECT_EQ(std::get<ItemBall>(item->shape).lift, 0.5f);
    EXPECT_EQ(item->along, Along::Auto);
}

}  // namespace
}  // namespace qv_sim::config
