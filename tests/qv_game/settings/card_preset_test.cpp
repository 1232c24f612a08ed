#include "qv_game/settings/card_preset.hpp"

#include <gtest/gtest.h>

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
             Case{"laptop", CardKind::integrated, 16384, Preset::low},
             Case{"2 GB", CardKind::discrete, 2048, Preset::medium},
             Case{"3 GB", CardKind::discrete, 3072, Preset::high},
             Case{"4 GB", CardKind::discrete, 4096, Preset::high},
             Case{"6 GB, of which 256 MB are apart", CardKind::discrete, 5888, Preset::ultra},
             Case{"unknown memory", CardKind::discrete, 0, Preset::medium},
             Case{"in a virtual machine", CardKind::virtual_card, 8192, Preset::medium},
             Case{"unknown kind", CardKind::other, 8192, Preset::medium},
         })
        EXPECT_EQ(card_preset({.kind = c.kind, .memory = c.megabytes << 20}).preset, c.preset) << c.name;
}

}  // namespace
}  // namespace qv_game
