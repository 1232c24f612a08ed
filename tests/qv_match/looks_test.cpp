#include "qv_match/looks.hpp"

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace qv_match {

using enum Race;

namespace {

std::string variant(std::string_view name, std::string_view node) {
    return fmt::format("(name: \"{}\", node: \"{}\", title: (en: \"\", ru: \"\"))", name, node);
}

std::string slot(std::string_view name, std::string_view usual, std::string_view variants) {
    return fmt::format("(name: \"{}\", title: (en: \"\", ru: \"\"), usual: \"{}\", variants: [{}])", name, usual,
                       variants);
}

std::string fault_of(std::string_view slots, std::string_view more = "") {
    const auto read = LookCatalog::read(fmt::format("(races: [(race: Plants, slots: [{}]){}])", slots, more));
    return read ? "" : read.error();
}

}  // namespace

TEST(Looks, AreChosenOneAfterAnotherAndTravelAsBytes) {
    ChosenLooks chosen;
    EXPECT_TRUE(looks().to_bytes(chosen).empty());
    looks().pick(chosen, Plants, 0, -1);
    EXPECT_EQ(chosen, (ChosenLooks{{Plants, {{"face", "succulent"}}}}));
    EXPECT_EQ(looks().to_bytes(chosen), (qv_base::Bytes{0, 1}));
    EXPECT_EQ(looks().from_bytes(qv_base::Bytes{0, 1, 7, 7}), chosen);
    EXPECT_EQ(looks().from_bytes(qv_base::Bytes{9, 9}), ChosenLooks{});

    const Look look = looks().look_of(chosen, Plants);
    EXPECT_EQ(looks().text_of(look, Plants), "face=succulent");
    EXPECT_EQ(looks().avatar_of(look, Plants), "menu/avatars/plants_face_succulent.png");
    EXPECT_EQ(looks().hidden_nodes(look, Plants),
              (std::vector<std::string>{"look_face_blossom_lod0", "look_face_blossom_lod1"}));

    looks().pick(chosen, Plants, 0, 1);
    EXPECT_TRUE(chosen.empty());
    EXPECT_EQ(looks().text_of({}, Plants), "");
    EXPECT_TRUE(looks().hidden_nodes({}, Humans).empty());
}

TEST(Looks, OfBotsAreDrawnAndThoseOfActorsNamed) {
    std::size_t tricornes = 0;
    for (qv_sim::sim::FighterId fighter = 0; fighter < 100; ++fighter)
        tricornes += looks().draw(Mycelians, 7, fighter).variants[0];
    EXPECT_NEAR(static_cast<double>(tricornes), 50, 20);

    Look look;
    EXPECT_TRUE(looks().put_on(look, Mycelians, "headwear", "tricorne"));
    EXPECT_EQ(look.variants[0], 1);
    EXPECT_EQ(looks().put_on(look, Robots, "hat", "red").error(), "no slot \"hat\" for Robots; slots: none");
    EXPECT_EQ(looks().put_on(look, Mycelians, "headwear", "crown").error(),
              "no variant \"crown\" of \"headwear\"; variants: beret, tricorne");
}

TEST(Looks, ACatalogueIsRefusedWithItsFirstFault) {
    const auto a = variant("a", "x"), b = variant("b", "y");
    EXPECT_EQ(fault_of(slot("hat", "a", a + "," + b)), "");
    EXPECT_EQ(fault_of(slot("hat", "c", a)), "Plants/hat: the default is not a variant");
    EXPECT_EQ(fault_of(slot("hat", "a", "")), "Plants/hat: 1 to 255 variants");
    EXPECT_EQ(fault_of(slot("hat", "a", a + "," + variant("b", "x"))), "Plants/hat/b: twice");
    EXPECT_EQ(fault_of(slot("hat", "a", a) + "," + slot("hat", "a", a)), "Plants/hat: twice");
    EXPECT_EQ(fault_of("", ", (race: Plants, slots: [])"), "Plants: twice");
    std::string nine;
    for (int i = 0; i < 9; ++i) nine += slot(std::to_string(i), "a", a) + ",";
    EXPECT_EQ(fault_of(nine), "9 slots, at most 8 go over the network");
}

}  // namespace qv_match
