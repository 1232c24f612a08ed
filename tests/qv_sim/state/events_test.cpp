#include "qv_sim/state/events.hpp"

#include <gtest/gtest.h>

#include "qv_base/digest.hpp"
#include "qv_sim/sim/event_fields.hpp"

namespace qv_sim::state {
namespace {

using Bytes = std::vector<std::uint8_t>;
constexpr Limits limits{.fighters = 24, .size = 2};

Bytes written(const Event& event) {
    Bytes bytes;
    write_event(event, bytes);
    return bytes;
}

TEST(Events, TravelAsTheyAreLaidOut) {
    const struct {
        Event event;
        Bytes bytes;
    } cases[] = {
        {SuddenDeath{}, {8}},
        {PhaseChanged{MatchPhase::fight}, {0, 5}},
        {Damaged{7, 5'000, by_weapon(3, config::Weapon::Rifle), true}, {9, 7, 0x88, 0x13, 0, 0, 3, 3, 4, 1}},
        {PlayerTwist{2, {1, 2, 1}, 260}, {79, 2, 0b1011, 4, 1, 0, 0}},
        {RoomsDark{3, {0, 5, 23}}, {7, 3, 3, 0, 5, 23}},
        {PickedUp{1, 300, ItemKind::Medkit, 0, false, true}, {22, 1, 44, 1, 0, 0, 6, 0, 0, 0, 0, 2}},
        {ItemReturned{4, 9, ItemKind::Medkit, 0}, {27, 4, 9, 0, 0, 0, 0, 0, 0, 0, 0}},
        {GuardianLoot{1, 9, ItemKind::Pistol, 12}, {45, 1, 0, 0, 0, 9, 0, 0, 0, 1, 12, 0, 0, 0}},
        {GuardianDied{2, by_thorns(258)}, {44, 2, 0, 0, 0, 5, 2, 1, 1}},
        {FallenDied{1, FallenEnd::finished, by_nobody(CauseKind::lava)}, {54, 1, 0, 2}},
        {FallenDied{1, FallenEnd::term, {}}, {54, 1, 1}},
        {LineWithdrawn{LineSlot::alert, {}}, {47, 7, 255}},
        {MatchEnded{}, {25, 255}},
        {MatchEnded{3}, {25, 3}},
    };
    for (const auto& [event, bytes] : cases) {
        EXPECT_EQ(written(event), bytes);
        const auto read = read_events(bytes, limits);
        ASSERT_TRUE(read) << int{bytes[0]};
        EXPECT_EQ(qv_base::first_difference(*read, std::vector{event}), "");
    }
}

// Every kind, with the defaults of its record.
TEST(Events, EveryKindComesBack) {
    Bytes all;
    std::vector<Event> events;
    for (std::size_t kind = 0; kind < std::variant_size_v<AnyEvent>; ++kind) {
        Event event;
        qv_base::type_of<AnyEvent>.variant->emplace(&event, kind);
        if (auto* it = std::get_if<ItemReturned>(&event)) it->kind = ItemKind::Grenade;
        if (auto* it = std::get_if<ItemLaid>(&event)) it->kind = ItemKind::Grenade;
        if (auto* it = std::get_if<GuardianLoot>(&event)) it->kind = ItemKind::Grenade;
        if (auto* it = std::get_if<FallenDied>(&event)) it->cause.emplace();
        if (auto* it = std::get_if<LineSaid>(&event)) {
            it->line.text_length = line_text_limit;
            it->line.number_count = line_number_limit;
            it->line.audience = {.kind = AudienceKind::set, .set = {1, 23}};
        }
        EXPECT_LE(written(event).size(), 127u);
        events.push_back(event);
        write_event(event, all);
    }
    const auto read = read_events(all, limits);
    ASSERT_TRUE(read);
    EXPECT_EQ(qv_base::first_difference(*read, events), "");
}

TEST(Events, NonsenseIsRefusedWhole) {
    const Bytes cases[] = {
        {8, 37},                                          // a tag without a kind
        {8, 10, 1},                                       // cut off
        {10, 24, 1},                                      // no such fighter
        {10, 1, 6},                                       // no such weapon
        {26, 1, 24},                                      // no such room
        {2, 0b10'0000},                                   // no such layer
        {16, 1, 0, 0, 128, 127, 0, 0, 0, 0, 0, 0, 0, 0},  // an infinite coordinate
    };
    for (const auto& bytes : cases) EXPECT_FALSE(read_events(bytes, limits)) << int{bytes[0]};
    EXPECT_TRUE(read_events({}, limits)->empty());

    const auto line = [](std::string_view text, std::uint8_t numbers, std::uint8_t who, Audience audience) {
        Line said{.number_count = numbers, .text_length = static_cast<std::uint8_t>(text.size()), .audience = audience};
        std::ranges::copy(text, said.characters.begin());
        said.numbers[0] = {LiveKind::name, who};
        return read_events(written(LineSaid{said}), limits).has_value();
    };
    EXPECT_TRUE(line("{} won", 1, 23, {}));
    EXPECT_FALSE(line("{} won", 1, 24, {})) << "no such fighter";
    EXPECT_FALSE(line("{} and {}", 1, 0, {})) << "more gaps than numbers";
    EXPECT_FALSE(line("\xFF", 0, 0, {})) << "no text";
    EXPECT_FALSE(line("now", 0, 0, {.kind = AudienceKind::set, .set = {24}})) << "nobody reads it";
    EXPECT_FALSE(read_events(written(BulletEnd{1, {}, {StruckKind::fighter, 24}}), limits));
}

}  // namespace
}  // namespace qv_sim::state
