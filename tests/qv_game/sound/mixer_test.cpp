#include "qv_game/sound/mixer.hpp"

#include <algorithm>
#include <gtest/gtest.h>

namespace qv_game::sound {
namespace {

Mixer make_mixer() {
    const std::vector<Variant> one{{"a", 60}}, three{{"a", 60}, {"b", 60}, {"c", 60}};
    Mixer mixer({{.id = "step", .variants = three, .range = 25, .spatial = true, .category = Category::Footstep},
                 {.id = "twist_lock", .variants = one, .category = Category::Event},
                 {.id = "ui_move", .variants = one, .category = Category::Interface}},
                {}, true);
    std::vector<Order> none;
    mixer.reset(7, none);
    return mixer;
}

template <class Kind>
std::vector<Kind> only(const std::vector<Order>& orders) {
    std::vector<Kind> found;
    for (const Order& order : orders)
        if (const auto* one = std::get_if<Kind>(&order)) found.push_back(*one);
    return found;
}

TEST(Mixer, GivesVoicesToWhatMattersMore) {
    Mixer mixer = make_mixer();
    std::vector<Order> orders;
    for (int i = 0; i < 28; ++i) mixer.apply(0, {{.sound = 0, .gain = 0.5f, .priority = 0.5f}}, orders);
    EXPECT_EQ(only<engine::sound::Play>(orders).size(), 28u);

    orders.clear();
    mixer.apply(0, {{.sound = 0, .gain = 0.4f, .priority = 0.4f}}, orders);
    EXPECT_TRUE(orders.empty());
    EXPECT_EQ(mixer.lines.back(), "audio      0 drop step gain=0.400 (voices full)");

    // Half a second later, half of each is over; the first of the equal ones is stopped before the new one begins.
    mixer.apply(30, {{.sound = 0, .gain = 0.4f, .priority = 0.4f}}, orders);
    ASSERT_EQ(orders.size(), 2u);
    EXPECT_EQ(std::get<engine::sound::Stop>(orders[0]).voice, 1u);
    EXPECT_EQ(std::get<engine::sound::Play>(orders[1]).voice, 29u);
    EXPECT_EQ(mixer.dropped, 1u);
    EXPECT_EQ(mixer.gave_way, 1u);
}

TEST(Mixer, RepeatsNoVariantAndRepeatsAfterReset) {
    Mixer mixer = make_mixer();
    const auto draw = [&] {
        std::vector<Order> orders;
        for (int i = 0; i < 40; ++i) {
            mixer.forget_ended(static_cast<Tick>(i) * 60);
            mixer.apply(static_cast<Tick>(i) * 60, {{.sound = 0, .gain = 1, .priority = 1}}, orders);
        }
        std::vector<std::uint16_t> variants;
        for (const auto& play : only<engine::sound::Play>(orders)) variants.push_back(play.variant);
        return variants;
    };
    const auto first = draw();
    EXPECT_EQ(std::ranges::adjacent_find(first), first.end());
    std::vector<Order> none;
    mixer.reset(7, none);
    EXPECT_EQ(draw(), first);
    EXPECT_EQ(mixer.next_voice, 81u);
}

TEST(Mixer, CutsTheLockShortAndLeavesTheInterfaceAlone) {
    Mixer mixer = make_mixer();
    std::vector<Order> orders;
    mixer.apply(0, {{.sound = 1, .gain = 1, .priority = 1}, {.sound = 2, .priority = 2}}, orders);
    orders.clear();
    mixer.apply(10, {{.sound = 1, .gain = 1, .priority = 1}}, orders);
    ASSERT_EQ(only<engine::sound::Fade>(orders).size(), 1u);
    EXPECT_FLOAT_EQ(only<engine::sound::Fade>(orders)[0].seconds, 0.08f);

    mixer.apply(30'000, {{.sound = 2, .priority = 2}}, orders);
    orders.clear();
    mixer.reset(8, orders);
    EXPECT_EQ(orders.size(), 1u);
    ASSERT_EQ(mixer.voices.size(), 2u);
    EXPECT_EQ(mixer.voices[1].sound, 2);
    mixer.forget_ended(60);  // of the new match
    EXPECT_TRUE(mixer.voices.empty());
}

TEST(Mixer, TellsWhereSoundsComeFrom) {
    Mixer mixer = make_mixer();
    std::vector<Order> orders;
    const engine::Vec3 place{1, -0.5f, 4};
    mixer.apply(9, {{.sound = 0, .gain = 0.25f, .priority = 3, .towards = place, .way = "wall", .distance = 4.2f}},
                orders);
    mixer.apply(9, {{.sound = 1, .gain = 1, .priority = 2, .towards = place, .own = true}}, orders);
    mixer.apply(9, {{.sound = 2, .gain = 1, .priority = 1}}, orders);
    ASSERT_EQ(mixer.lines.size(), 3u);
    EXPECT_TRUE(mixer.lines[0].ends_with("once gain=0.250 at=(r +1.0 u -0.5 f +4.0) d=4.2 wall voice=1"));
    EXPECT_EQ(mixer.lines[1], "audio      9 play twist_lock#1 once gain=1.000 own voice=2");
    EXPECT_EQ(mixer.lines[2], "audio      9 play ui_move#1 once gain=1.000 stereo voice=3");
}

}  // namespace
}  // namespace qv_game::sound
