#include "qv_ai/bot/kill_time.hpp"

#include <cmath>
#include <gtest/gtest.h>

#include "qv_ai/bot/play.hpp"

namespace qv_ai::bot {

TEST(KillTime, FollowsFromTheNumbersOfWeaponAndMarksman) {
    Play play(1);
    const auto here = here_at(play.seen[0], *play.sim.arena, *play.sim.config, profile::embedded().base.hard);
    const auto& levels = profile::embedded().base;
    const auto time = [&](const Marksman& shooter, Weapon weapon, float distance, float health = 100) {
        return kill_time(here, shooter, {weapon, distance, health});
    };
    const Marksman perfect{.aim_error = 0};
    EXPECT_NEAR(time(perfect, Weapon::Pistol, 10), 5, 0.01f);
    EXPECT_NEAR(time(perfect, Weapon::Pistol, 10, 40), 2, 0.01f);
    EXPECT_NEAR(time(perfect, Weapon::Pistol, 50), 10, 0.8f);  // half the damage, and the cone grows
    EXPECT_NEAR(time(marksman(levels.easy), Weapon::Pistol, 10), 28, 1);
    EXPECT_NEAR(time(marksman(levels.normal), Weapon::Pistol, 10), 13, 1);
    EXPECT_NEAR(time(marksman(levels.hard), Weapon::Pistol, 10), 5, 0.5f);
    EXPECT_LT(time(perfect, Weapon::Railgun, 80), 10);
    EXPECT_TRUE(std::isinf(time(perfect, Weapon::Railgun, 81)));
    EXPECT_FLOAT_EQ(time(perfect, Weapon::Sword, 2), 4);
    EXPECT_TRUE(std::isinf(time(perfect, Weapon::Sword, 3)));
}

TEST(KillTime, TheDistanceChoosesTheWeaponAmongThoseWithRounds) {
    using enum Weapon;
    Play play(1);
    const auto here = here_at(play.seen[0], *play.sim.arena, *play.sim.config, profile::embedded().base.hard);
    const struct {
        std::vector<Weapon> loaded;
        float distance;
        Weapon chosen;
    } cases[] = {
        {{Pistol, AutoRifle, Shotgun, Rifle, Railgun}, 25, AutoRifle},
        {{Pistol, AutoRifle, Shotgun, Rifle, Railgun}, 26, Railgun},
        {{Pistol, AutoRifle, Shotgun, Rifle, Railgun}, 46, Rifle},
        {{Pistol, Shotgun, Railgun}, 8, Shotgun},
        {{Pistol, Shotgun, Railgun}, 46, Railgun},
        {{Pistol, Rifle}, 21, Pistol},
        {{Pistol, Rifle}, 22, Rifle},
        {{Rifle, Shotgun}, 15, Rifle},
        {{Railgun}, 3, Railgun},
        {{}, 3, Sword},
    };
    for (const auto& [loaded, distance, chosen] : cases) {
        play.seen[0].self.guns = {};
        for (const Weapon weapon : loaded) play.seen[0].self.guns[static_cast<std::size_t>(weapon) - 1] = {1, 0};
        EXPECT_EQ(weapon_for(here, distance), chosen) << distance;
    }
}

}  // namespace qv_ai::bot
