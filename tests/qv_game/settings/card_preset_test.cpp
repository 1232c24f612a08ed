#include <gtest/gtest.h>

#include "qv_game/settings/settings.hpp"

namespace qv_game {
namespace {

using engine::gpu::CardKind;

TEST(CardPreset, FollowsTheKindAndTheMemory) {
    struct Case {
        const char* name;
        CardKind kind;
        std::uint64_t megabytes;
        Preset preset;
    };
    for (const Case& c : {
             Case{"software", CardKind::processor, 32768, Preset::low},
             Case{"Intel(R) HD Graphics 630 (KBL GT2)", CardKind::integrated, 16384, Preset::low},
             Case{"Intel(R) Xe Graphics (TGL GT2)", CardKind::integrated, 16384, Preset::medium},
             Case{"Intel(R) Iris(R) Xe Graphics (ADL GT2)", CardKind::integrated, 16384, Preset::medium},
             Case{"Intel(R) Arc(tm) Graphics (MTL)", CardKind::integrated, 16384, Preset::medium},
             Case{"AMD Radeon Vega 8 Graphics (RADV RAVEN)", CardKind::integrated, 16384, Preset::low},
             Case{"AMD Radeon Graphics (RADV RENOIR)", CardKind::integrated, 16384, Preset::medium},
             Case{"2 GB", CardKind::discrete, 2048, Preset::medium},
             Case{"3 GB", CardKind::discrete, 3072, Preset::high},
             Case{"4 GB", CardKind::discrete, 4096, Preset::high},
             Case{"6 GB, of which 256 MB are apart", CardKind::discrete, 5888, Preset::ultra},
             Case{"unknown memory", CardKind::discrete, 0, Preset::medium},
             Case{"in a virtual machine", CardKind::virtual_card, 8192, Preset::medium},
             Case{"unknown kind", CardKind::other, 8192, Preset::medium},
         })
        EXPECT_EQ(card_preset({.name = c.name, .kind = c.kind, .memory = c.megabytes << 20}).preset, c.preset)
            << c.name;
}

TEST(CardPreset, ADriverThatKeepsTheLowestClockBeginsOnLow) {
    EXPECT_EQ(card_preset({.name = "NV134", .kind = CardKind::other}).preset, Preset::low);
    EXPECT_EQ(card_preset({.name = "NVS 510/PCIe/SSE2", .kind = CardKind::other}).preset, Preset::medium);
}

}  // namespace
}  // namespace qv_game
