#include "engine/sound/voices.hpp"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

namespace engine::sound {

namespace {

Clip tone(float hertz, float seconds = 0.5f, float level = 0.5f) {
    Clip clip;
    for (int i = 0; i < static_cast<int>(seconds * rate); ++i)
        clip.samples.push_back(static_cast<std::int16_t>(
            32767 * level * std::sin(2 * std::numbers::pi_v<float> * hertz * static_cast<float>(i) / rate)));
    return clip;
}

struct Heard {
    float left = 0, right = 0, peak = 0;  // the mean strength of each side
};

Heard hear(Voices& voices, float seconds = 0.1f) {
    std::vector<float> stereo(2 * static_cast<std::size_t>(seconds * rate));
    voices.render(stereo);
    Heard heard;
    for (std::size_t i = 0; i < stereo.size(); i += 2) {
        heard.left += stereo[i] * stereo[i];
        heard.right += stereo[i + 1] * stereo[i + 1];
        heard.peak = std::max({heard.peak, std::abs(stereo[i]), std::abs(stereo[i + 1])});
    }
    const float count = static_cast<float>(stereo.size()) / 2;
    return {std::sqrt(heard.left / count), std::sqrt(heard.right / count), heard.peak};
}

Heard hear(std::vector<Clip> variants, std::vector<Order> orders) {
    Voices voices({std::move(variants)});
    voices.take(orders);
    return hear(voices);
}

}  // namespace

TEST(Voices, AreHeardFromWhereTheyAre) {
    const Heard ahead = hear({tone(1000)}, {Play{.towards = Vec3{0, 0, 1}}});
    const Heard right = hear({tone(1000)}, {Play{.towards = Vec3{9, 0, 1}}});
    const Heard nowhere = hear({tone(1000)}, {Play{.towards = Vec3{}}});
    EXPECT_NEAR(ahead.left, ahead.right, 1e-5f);
    EXPECT_GT(right.right, 1.8f * right.left);
    EXPECT_NEAR(nowhere.left, ahead.left, 1e-5f);
}

TEST(Voices, BehindAWallLoseTheirHighFrequencies) {
    const auto share = [](float hertz) {
        return hear({tone(hertz)}, {Play{.cutoff = 900.0f}}).left / hear({tone(hertz)}, {Play{}}).left;
    };
    EXPECT_GT(share(100), 0.9f);
    EXPECT_LT(share(6000), 0.05f);
    EXPECT_EQ(hear({tone(100)}, {Play{.cutoff = 0.0f}}).left, 0);
}

TEST(Voices, ObeyOrdersByTheirNumber) {
    const struct {
        std::string_view what;
        std::vector<Order> first, then;
        bool sounds;
    } cases[]{
        {"played", {Play{1}}, {}, true},
        {"stopped", {Play{1}}, {Stop{1}}, false},
        {"another is stopped", {Play{1}}, {Stop{2}}, true},
        {"stopped in the same breath", {Play{1}, Stop{1}}, {}, false},
        {"stopped, then played anew", {Play{1}}, {Stop{1}, Play{1}}, true},
        {"faded at once", {Play{1}}, {Fade{1, 0}}, false},
        {"a loop gets its gain", {Loop{1, 0, 0}}, {Gain{1, 1}}, true},
        {"a loop that has only begun keeps its own", {Loop{1, 0, 0}, Gain{1, 1}}, {}, false},
        {"no such sound", {Play{1, 5}, Loop{1, 5, 1}, Play{1, 0, 5}}, {}, false},
    };
    for (const auto& each : cases) {
        Voices voices({{tone(500)}});
        voices.take(each.first);
        hear(voices, 0.01f);
        voices.take(each.then);
        hear(voices, 0.02f);
        EXPECT_EQ(hear(voices).left > 0.01f, each.sounds) << each.what;
    }
}

TEST(Voices, EndByThemselvesUnlessTheyLoop) {
    Voices voices({{tone(500, 0.05f)}});
    voices.take(std::vector<Order>{Play{1}, Loop{2, 0, 1}});
    hear(voices);
    EXPECT_EQ(voices.sounding(), 1u);
    EXPECT_GT(hear(voices).left, 0.1f);
}

TEST(Voices, KeepOnlyLoopsWhileNobodyListens) {
    Voices voices({{tone(500)}});
    voices.take(std::vector<Order>{Play{1}, Loop{2, 0, 1}, Loop{3, 0, 1}});
    voices.take(std::vector<Order>{Fade{3, 1}});
    voices.drop_all_but_loops();
    EXPECT_EQ(voices.sounding(), 1u);
    EXPECT_GT(hear(voices).left, 0.1f);
}

TEST(Voices, OfAnUnreadableFileAreSilent) { EXPECT_EQ(hear({Clip{}}, {Play{1}, Loop{2, 0, 1}}).peak, 0); }

TEST(Voices, TogetherNeverClip) {
    std::vector<Order> orders(28, Play{.gain = 1});
    const Heard all = hear({tone(440, 0.5f, 1)}, orders);
    EXPECT_LE(all.peak, Limiter::top + 1e-5f);
    EXPECT_GT(all.left, 0.5f);
}

TEST(Clips, ThatAreNotSoundSaySo) {
    EXPECT_EQ(read_ogg({}).error(), "not an Ogg Vorbis file");
    const std::vector<std::uint8_t> noise(5000, 'O');
    EXPECT_EQ(read_ogg(noise).error(), "not an Ogg Vorbis file");
}

}  // namespace engine::sound
