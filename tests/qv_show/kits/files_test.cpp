#include "qv_base/files.hpp"

#include <algorithm>
#include <filesystem>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

#include "engine/asset/library.hpp"
#include "qv_show/kits/fit.hpp"
#include "qv_show/kits/kit.hpp"

// Every kit in the assets folder keeps the contract.
namespace qv_show::kits {
namespace {

const std::filesystem::path folder = "assets/models/kits";

struct FitRules {
    float inside = 0, volume = 0, silhouette = 0;
    int grid = 0;
    std::array<float, 2> deco_size{}, deco_floor{};
};

FitRules fit_rules() {
    auto fit = nlohmann::json::parse(qv_base::read_file(folder / "contract.json").value())["fit"];
    return {fit["inside_tolerance"], fit["min_volume"], fit["min_silhouette"], fit["grid"],
            fit["deco_size"],        fit["deco_floor"]};
}

engine::asset::Bounds bounds_of(const Part& part) {
    engine::asset::Bounds all;
    for (const Primitive& primitive : part.primitives) {
        all.include(primitive.mesh.bounds.low);
        all.include(primitive.mesh.bounds.high);
    }
    return all;
}

void check_fit(const Part& body, Form form) {
    static const FitRules rules = fit_rules();
    if (form != Form::deco) {
        Fit fit = fit_of(body, form, rules.grid);
        EXPECT_TRUE(fit.outside <= rules.inside && fit.volume >= rules.volume &&
                    std::ranges::min(fit.silhouette) >= rules.silhouette)
            << fmt::format("its body leaves the form by {:.3f}, fills {:.2f} of it and {:.2f} of its outlines",
                           fit.outside, fit.volume, fmt::join(fit.silhouette, ", "));
        return;
    }
    auto bounds = bounds_of(body);
    engine::Vec3 size = bounds.half_size() * 2;
    float largest = std::max({size.x, size.y, size.z});
    EXPECT_TRUE(largest >= rules.deco_size[0] && largest <= rules.deco_size[1]) << "it is " << largest << " m in size";
    EXPECT_TRUE(bounds.low.y >= rules.deco_floor[0] && bounds.low.y <= rules.deco_floor[1])
        << "it stands at " << bounds.low.y;
}

void check_model(const Model& model, const Kind& kind, const Contract& contract) {
    std::size_t triangles = 0;
    for (const Part& part : model.parts) {
        for (const Primitive& primitive : part.primitives) triangles += primitive.mesh.indices.size() / 3;
        if (part.role == Role::body) check_fit(part, model.form);
        if (part.role == Role::base) {
            EXPECT_LE(bounds_of(part).high.y, 1.0f) << part.name << " is too high";
        }
    }
    for (Role role : kind.roles)
        EXPECT_NE(std::ranges::count(model.parts, role, &Part::role), 0) << "it has no " << name_of(role);
    EXPECT_LE(triangles, model.form == Form::deco ? contract.deco_max_triangles : contract.prop_max_triangles);
}

TEST(KitFiles, KeepTheContract) {
    const Contract contract = read_contract().value();
    std::uintmax_t bytes = 0;
    for (std::uint8_t biome = 0; biome < biome_count; ++biome) {
        auto path = folder / (std::string(biome_word(biome)) + ".glb");
        SCOPED_TRACE(path.filename());
        auto file = qv_base::read_file(path);
        ASSERT_TRUE(file);
        bytes += file->size();
        auto kit = read_kit(engine::asset::bytes_of(*file));
        ASSERT_TRUE(kit) << kit.error();
        EXPECT_EQ(kit->name, biome_word(biome));
        EXPECT_EQ(kit->warnings, std::vector<std::string>());
        // Brighter light turns white in the picture.
        ASSERT_TRUE(kit->glow);
        float glow = 0.35f * std::max({kit->glow->x, kit->glow->y, kit->glow->z});
        EXPECT_TRUE(glow >= 1 && glow <= 1.6f) << glow;
        for (const Kind& kind : contract.kinds) {
            if (kind.home != biome && kind.home != every_kit) continue;
            for (std::uint32_t variant = 0; variant < kind.variants; ++variant) {
                SCOPED_TRACE(testing::Message() << kind.name << "." << name_of(kind.form) << "." << variant);
                auto model = std::ranges::find_if(kit->models, [&](const Model& one) {
                    return one.kind == kind.name && one.form == kind.form && one.variant == variant;
                });
                if (model == kit->models.end())
                    ADD_FAILURE() << "it is missing";
                else
                    check_model(*model, kind, contract);
            }
        }
    }
    EXPECT_LE(bytes, 30'000'000u);
}

}  // namespace
}  // namespace qv_show::kits
