#include "qv_show/kits/contract.hpp"

#include <gtest/gtest.h>

namespace qv_show::kits {
namespace {

TEST(Contract, TheProgramEmbedsIt) {
    auto contract = read_contract();
    ASSERT_TRUE(contract) << contract.error();
    EXPECT_EQ(contract->version, 1u);
    EXPECT_FALSE(contract->kinds.empty());
    EXPECT_EQ(contract->prop_max_triangles, 1500u);
    EXPECT_EQ(contract->deco_max_triangles, 200u);
}

TEST(Contract, ErrorsAreNamed) {
    auto with = [](std::string kind) {
        return R"({"kinds": [)" + kind +
               R"(], "version": 1, "budgets": {"prop_max_triangles": 9, "deco_max_triangles": 9}})";
    };
    auto fault = [](const std::string& text) {
        auto contract = read_contract(text);
        return contract ? "none" : contract.error();
    };
    EXPECT_EQ(fault("{}"), "no list «kinds»");
    EXPECT_EQ(fault(with("{}")), "a kind without a name");
    EXPECT_EQ(fault(with(R"({"kind": "Rock", "form": "cube"})")), "Rock: no known form");
    for (const char* variants : {"0", "-1", "1.5", "4294967296"})
        EXPECT_EQ(fault(with(R"({"kind": "Rock", "form": "ball", "variants": )" + std::string(variants) + "}")),
                  "Rock.ball: no variants");
    EXPECT_EQ(fault(with(R"({"kind": "Rock", "form": "ball", "variants": 1})")), "Rock: no home");
    EXPECT_EQ(fault(with(R"({"kind": "Rock", "form": "ball", "variants": 1, "home": "Forest"})")),
              "Rock: unknown home Forest");
    EXPECT_EQ(fault(R"({"kinds": []})"), "no version");
    EXPECT_EQ(fault(R"({"kinds": [], "version": 1})"), "no budget prop_max_triangles");

    auto good = read_contract(with(
        R"({"kind": "Rock", "form": "post", "variants": 2, "home": "lagoon", "roles": ["body", "glow", 3, "crown"],
            "gives_way": ["crown"]})"));
    ASSERT_TRUE(good);
    EXPECT_EQ(good->kinds.front().roles, (std::vector{Role::body, Role::crown}));
    EXPECT_EQ(good->kinds.front().gives_way, std::vector{Role::crown});
    EXPECT_EQ(good->kinds.front().home, 1);
}

}  // namespace
}  // namespace qv_show::kits
