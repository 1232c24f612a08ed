#include "qv_net/command_code.hpp"

#include <bit>
#include <gtest/gtest.h>
#include <limits>

#include "qv_base/hash.hpp"
#include "qv_sim/state/wire.hpp"

namespace qv_net {
namespace {

using qv_sim::sim::Vec3;

Bytes code(const Command& previous, const Command& command) {
    Bytes bytes;
    write_command(bytes, previous, command);
    return bytes;
}

std::string_view fault(const Bytes& bytes) {
    qv_base::ByteReader reader(bytes);
    Command command;
    return read_command(reader, command);
}

TEST(CommandCode, TakesFewBytes) {
    const Vec3 ahead = qv_sim::state::unpack_direction({4000, -7000});
    const struct {
        const char* what;
        Command previous, command;
        Bytes bytes;
    } cases[] = {
        {"nothing changed", {.wish = {1, 0}}, {.wish = {1, 0}}, {0}},
        {"two keys", {}, {.wish = {0.5f, 0.5f}}, {0x10, 0x55}},
        {"a stick", {}, {.wish = {0, 38 / 127.0f}}, {0x10, 0xDE, 38}},
        {"one more bit of the look",
         {.look = {0, 0, 0.3f}},
         {.look = {0, 0, std::nextafter(0.3f, 1.0f)}},
         {0x20, 0x10, 1, 0}},
        {"a small turn", {.look = ahead}, {.look = qv_sim::state::unpack_direction({4002, -7000})}, {0x20, 0x81, 2}},
        {"no look", {.look = ahead}, {}, {0x20, 0x40}},
        {"keys of the second byte", {}, {.use_ability = true, .strike = true, .wave = true}, {0x80, 0x49}},
        {"a twist", {}, {.twist = qv_cube::Move{1, 2, 3}}, {0x80, 0x20, 0x1B}},
    };
    for (const auto& c : cases) EXPECT_EQ(code(c.previous, c.command), c.bytes) << c.what;
}

// Whatever a client sends arrives bit for bit: what the player sees at once and what the server plays must not differ.
TEST(CommandCode, EveryBitArrives) {
    std::uint64_t seed = 1;
    const auto draw = [&] { return qv_base::mix64(seed += qv_base::splitmix_step); };
    const auto number = [&]() -> float {
        switch (draw() % 5) {
            case 0: return 0;
            case 1: return -0.0f;
            case 2: return static_cast<float>(static_cast<int>(draw() % 255) - 127) / 127;
            case 3: return 0.35355338f;
            default: return std::bit_cast<float>(static_cast<std::uint32_t>(draw()));
        }
    };
    Command sent, received;
    for (int i = 0; i < 20'000; ++i) {
        const auto previous = sent;
        const auto chance = [&] { return draw() % 3 == 0; };
        if (chance()) sent.wish = {number(), number()};
        if (chance()) sent.look = {number(), number(), number()};
        if (chance())
            sent.look = qv_sim::state::unpack_direction(
                {static_cast<std::int16_t>(draw() % 65535 - 32767), static_cast<std::int16_t>(draw() % 65535 - 32767)});
        for (auto key : {&Command::jump, &Command::fire, &Command::reload, &Command::crouch, &Command::use_ability,
                         &Command::ultimate, &Command::grenade, &Command::strike, &Command::wave})
            sent.*key = chance();
        sent.weapon = chance() ? static_cast<std::uint8_t>(draw()) : 0;
        sent.ability.reset();
        sent.twist.reset();
        if (chance()) sent.ability = static_cast<qv_sim::config::Ability>(draw() % 7);
        if (chance())
            sent.twist = qv_cube::Move{static_cast<std::uint8_t>(draw() % 2), static_cast<std::uint8_t>(draw() % 3),
                                       static_cast<std::uint8_t>(draw() % 10)};

        const auto bytes = code(previous, sent);
        qv_base::ByteReader reader(bytes);
        ASSERT_EQ(read_command(reader, received), "") << i;
        ASSERT_TRUE(reader.rest().empty());
        // Compares bytes, as a NaN is not equal to itself.
        ASSERT_EQ(code({}, received), code({}, sent)) << i;
    }
}

TEST(CommandCode, EachCommandHasOneForm) {
    const struct {
        Bytes bytes;
        std::string_view fault;
    } cases[] = {
        {{}, "short"},
        {{0x80, 0}, "more keys"},
        {{0x80, 0x80}, "more keys"},
        {{0x80, 0x04, 7}, "ability"},
        {{0x80, 0x20, 80}, "move"},
        {{0x40, 0}, "weapon slot flag with slot 0"},
        {{0x10, 0xEE}, "wish flag without a change"},
        {{0x10, 0xE9}, "wish code"},
        {{0x10, 0xED, 127}, "wish grid step"},
        {{0x10, 0xEF, 0, 0, 0, 0x3F}, "raw wish value has a code"},
        {{0x20, 0}, "look flag without a change"},
        {{0x20, 0x41}, "look header"},
        {{0x20, 0x90}, "grid look header"},
        {{0x20, 0x83}, "grid look code"},
        {{0x20, 0x01, 0, 0}, "zero look delta"},
        {{0x20, 0x02, 1, 0, 0}, "look delta fits 16 bits"},
        {{0x20, 0x82, 1, 0}, "grid delta fits 8 bits"},
        {{0x20, 0x01, 1}, "short"},
    };
    for (const auto& c : cases) EXPECT_EQ(fault(c.bytes), c.fault);
}

TEST(CommandCode, InvalidValuesAreDropped) {
    constexpr float nan = std::numeric_limits<float>::quiet_NaN();
    const struct {
        Command sent, taken;
    } cases[] = {
        {{.wish = {1.5f, 0.5f}}, {.wish = {0, 0.5f}}},
        {{.wish = {nan, 1}}, {.wish = {0, 1}}},
        {{.look = {3, 0, 0}}, {}},
        {{.look = {0, nan, 0}}, {}},
        {{.look = {0.05f, 0.05f, 0}}, {}},
        {{.look = {0.11f, 0, 0}}, {.look = {0.11f, 0, 0}}},
        {{.weapon = 7}, {}},
        {{.ability = qv_sim::config::Ability::WorldTwist}, {.ability = qv_sim::config::Ability::WorldTwist}},
    };
    for (const auto& c : cases) EXPECT_EQ(sanitized(c.sent), c.taken);
    EXPECT_EQ(snap_to_grid({0.3f, nan}), (qv_sim::sim::Vec2{38 / 127.0f, 0}));
    EXPECT_EQ(snap_to_grid({0.70710677f, -7}), (qv_sim::sim::Vec2{0.70710677f, -1}));
}

}  // namespace
}  // namespace qv_net
