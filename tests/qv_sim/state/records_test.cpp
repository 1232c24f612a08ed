#include <gtest/gtest.h>

#include "qv_sim/game/laid.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/small_match.hpp"
#include "qv_sim/state/guardian_record.hpp"
#include "qv_sim/state/own_fighter.hpp"
#include "qv_sim/state/seen_fighter.hpp"
#include "qv_sim/state/wire.hpp"

namespace qv_sim::state {
namespace {

using sim::small_match;

TEST(Records, DirectionsArePacked) {
    const struct {
        Vec3 direction;
        PackedDirection packed;
    } cases[] = {
        {{0, 0, 1}, {0, 0}},
        {{0, 0, -1}, {32767, 32767}},
        {{1, 0, 0}, {32767, 0}},
    };
    for (const auto& [direction, packed] : cases) {
        EXPECT_EQ(pack_direction(direction), packed);
        EXPECT_LT(distance(unpack_direction(packed), direction), 1e-4f);
    }
    EXPECT_EQ(pack_direction({}), PackedDirection{});
    EXPECT_EQ(pack_direction({NAN, 0, 1}), PackedDirection{});
}

TEST(Records, ShowWhatAFighterDoes) {
    auto sim = small_match(3);
    auto& fighter = sim.fighters[1];
    fighter.motion.velocity = {1.234f, -0.125f, 400};
    fighter.crouched = true;
    fighter.health = 5'000;
    fighter.in_hand = config::Weapon::Pistol;
    fighter.shield = {ShieldPhase::opening, 9};
    fighter.hand.state = HandState::swinging;
    fighter.hand.swing = 4;
    fighter.ability = config::Ability::WorldTwist;
    fighter.ultimate.until = 99;
    fighter.fall.emplace();
    game::apply_effect(sim, 1, 1, EffectKind::rooted, 0, 10);

    const auto record = write_seen(seen_fighter(sim, 1));
    EXPECT_EQ(record[20], 0b0100'1111);  // on the ground, in play, crouched, fallen, hurt
    EXPECT_EQ(record[22], 128);
    EXPECT_EQ(record[27], 7 | 1 << 5 | 1 << 6);

    auto copy = small_match(3);
    const auto seen = read_seen(copy, record);
    ASSERT_TRUE(seen);
    place_fighter(copy, 1, *seen);
    const auto& shown = copy.fighters[1];
    EXPECT_EQ(shown.motion.velocity, (Vec3{1.23f, -0.13f, 327.67f}));
    EXPECT_EQ(shown.room, fighter.room);
    EXPECT_NEAR(shown.health, 5'000, 20);
    EXPECT_EQ(shown.shield, fighter.shield);
    EXPECT_TRUE(game::has_effect(copy, 1, EffectKind::rooted));
    EXPECT_EQ(write_seen(seen_fighter(copy, 1)), record);
}

TEST(Records, FightersOutOfPlayDie) {
    const auto sim = small_match(2);
    auto copy = sim;
    auto seen = seen_fighter(sim, 1);
    seen.in_play = false;
    seen.health_share = 0;
    place_fighter(copy, 1, seen);
    EXPECT_FALSE(copy.fighters[1].in_play);
    EXPECT_EQ(copy.fighters[1].deaths, 1);
    EXPECT_TRUE(copy.events.empty());
}

TEST(Records, NonsenseIsRefused) {
    const auto sim = small_match(2);
    const auto record = write_seen(seen_fighter(sim, 1));
    const struct {
        std::size_t byte;
        std::uint8_t value;
    } cases[] = {{21, 6}, {22, 1}, {23, 4}, {25, 6}, {25, 32}, {27, 8}, {27, 128}};
    for (const auto& [byte, value] : cases) {
        auto bad = record;
        bad[byte] = value;
        EXPECT_FALSE(read_seen(sim, bad)) << "byte " << byte;
    }
    EXPECT_TRUE(read_seen(sim, record));
    EXPECT_FALSE(read_seen(sim, std::span(record).first(28)));
}

// A fighter with something in every field that travels.
Sim busy_match() {
    auto sim = small_match(3);
    sim.tick = 100;
    auto& it = sim.fighters[1];
    it.winded = it.exposed = true;
    it.health = 4'321;
    it.hurt_at = 90;
    it.hot_until = 140;
    it.cooling[static_cast<std::size_t>(it.in_hand)] = 7;
    it.switch_left = 3;
    it.bloom = 12;
    it.kills = 300;
    it.damage_dealt = -1;
    it.daze = {130, 95, 5, 12.5f, 2};
    it.hand = {HandState::held, 1, 2, true, true, 150, true};
    it.ability = config::Ability::Scan;
    it.held.found = {0, 2};
    it.held.end = it.held.ready = 200;
    it.ultimate = {1'234, 160};
    it.fall = Fall{80, 500, 4, {by_weapon(2, config::Weapon::Rifle), true}, 0};
    sim.laid->marks.push_back({{2}, {1}, 300, 1, MarkKind::health});
    sim.biomes->sensed.push_back({1, 0});
    game::apply_effect(sim, 0, 1, EffectKind::speed, 0.5f, 20);
    game::apply_effect(sim, 0, 1, EffectKind::harm, 0, qv_base::never);
    game::apply_effect(sim, 0, 1, EffectKind::unhealable, 0, 30);
    return sim;
}

TEST(Records, APlayerKnowsItsOwnFighter) {
    const auto sim = busy_match();
    const auto record = write_own(own_fighter(sim, 1));
    EXPECT_EQ(record.size(), 381u);

    auto copy = small_match(3);
    copy.tick = sim.tick;
    const auto own = read_own(copy, 1, record);
    ASSERT_TRUE(own);
    put_own(copy, *own);
    EXPECT_EQ(write_own(own_fighter(copy, 1)), record);
    EXPECT_EQ(game::factors_of(copy, 1), game::factors_of(sim, 1));

    for (std::size_t size = 0; size < record.size(); ++size)
        EXPECT_FALSE(read_own(copy, 1, std::span(record).first(size))) << size;
    const struct {
        std::size_t byte;
        std::uint8_t value;
        const char* why;
    } cases[] = {{49, 0xFF, "bits without a meaning"},
                 {54, 5, "a death that is not there"},
                 {58, 6, "no such weapon"},
                 {133, 9, "no such ground"},
                 {162, 24, "no such room"},
                 {173, 32, "no such hand"},
                 {186, 0x80, "no such fighter"}};
    for (const auto& [byte, value, why] : cases) {
        auto bad = record;
        bad[byte] = value;
        EXPECT_FALSE(read_own(copy, 1, bad)) << why;
    }
}

TEST(Records, PartnersKnowOfAFall) {
    const auto sim = busy_match();
    const auto& fighter = sim.fighters[1];
    const auto record = write_partner({fighter.health, fighter.fall});
    EXPECT_EQ(record.size(), 1u + 4 + 18);
    const auto read = read_partner(sim, record);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->fall, fighter.fall);
    EXPECT_EQ(write_partner({100, {}}), (std::vector<std::uint8_t>{0, 100, 0, 0, 0}));
}

TEST(Records, EverybodyKnowsAGuardian) {
    auto sim = small_match(1);
    Guardian guardian{.number = 300};
    guardian.motion = sim.fighters[0].motion;
    guardian.health = 10'000;
    guardian.shield = {ShieldPhase::open, 0};
    guardian.beam_charge = 12;
    guardian.aim = {0, 0, -1};
    const auto record = write_guardian(guardian);
    const auto read = read_guardian(record);
    ASSERT_TRUE(read);
    EXPECT_EQ(write_guardian(*read), record);
    put_guardian(sim, *read);
    put_guardian(sim, *read);
    ASSERT_EQ(sim.guardians->all.size(), 1u);
    EXPECT_EQ(sim.guardians->all[0].room, sim.fighters[0].room);
    EXPECT_EQ(sim.guardians->all[0].state, GuardianState::hunts);

    sim.guardians->all[0].motion.velocity = {0, 6, 0};
    const float before = sim.guardians->all[0].motion.position.y;
    extrapolate_guardians(sim);
    EXPECT_NEAR(sim.guardians->all[0].motion.position.y, before + 0.1f, 1e-5f);

    auto bad = record;
    bad[27] = 0x80;  // below no health
    EXPECT_FALSE(read_guardian(bad));
    EXPECT_FALSE(read_guardian(std::span(record).first(43)));
}

}  // namespace
}  // namespace qv_sim::state
