#include "qv_netplay/news.hpp"

#include <gtest/gtest.h>

namespace qv_netplay {
namespace {

constexpr qv_sim::state::Limits limits{.fighters = 24, .size = 2};

TEST(News, ArrivesAsItWasSent) {
    sim::Item item{.number = 7, .kind = qv_sim::config::ItemKind::Medkit, .point = {1, 2, 3}};
    const AnyNews all[] = {
        EventNews{sim::Respawned{.fighter = 3}},
        BulletNews{9, 2, qv_sim::config::Weapon::Rifle, {1, 2, 3}, {{0, 0, 1}, {1, 0, 0}}},
        BulletEndNews{9, sim::BulletEnd{.fighter = 2, .point = {1, 2, 3}}},
        ItemNews{item},
        ItemGone{7},
        ResultNews{5, 900, 7, std::vector<sim::ResultRow>(6, {.fighter = 1, .place = 2, .fell = 400, .kills = 3})},
        SeatNews{3, true},
        GrenadeNews{{.number = 300, .owner = 4, .position = {1, 2, 3}, .velocity = {4, 5, 6}, .blast_at = 900}},
        WorldNews{3, {1, 2, 3}},
    };
    for (const auto& news : all) {
        const auto bytes = write_news({70'000, news});
        EXPECT_LE(bytes.size(), 127u);
        const auto read = read_news(bytes, limits);
        ASSERT_TRUE(read) << news.index();
        EXPECT_EQ(read->tick, 70'000u);
        EXPECT_EQ(write_news(*read), bytes);
        EXPECT_FALSE(read_news(std::span(bytes).first(2), limits));
    }
    EXPECT_EQ(std::get<ItemNews>(read_news(write_news({1, ItemNews{item}}), limits)->what).item, item);
}

TEST(News, InvalidNewsIsRefused) {
    const qv_base::Bytes cases[] = {
        {},
        {11, 0},        // no such kind
        {7, 0, 24, 1},  // no such seat
        {7, 0, 3, 2},
        {7, 0x80, 0, 3, 1},  // a tick in a long form
        {5, 0, 1, 0, 0},     // a byte too many
        {10, 0, 9},          // no such part
        {2, 0, 1, 2, 0},     // a sword fires no bullets
    };
    for (const auto& bytes : cases) EXPECT_FALSE(read_news(bytes, limits));
}

TEST(News, ZerosArePacked) {
    const qv_base::Bytes zeros(300);
    EXPECT_EQ(pack_zeros(zeros), (qv_base::Bytes{0, 255, 0, 45}));
    EXPECT_EQ(unpack_zeros(pack_zeros(zeros), 300), zeros);
    EXPECT_FALSE(unpack_zeros(pack_zeros(zeros), 299));
    EXPECT_FALSE(unpack_zeros(qv_base::Bytes{1, 0}, 9));
    EXPECT_FALSE(unpack_zeros(qv_base::Bytes{0, 0}, 9));
}

}  // namespace
}  // namespace qv_netplay
