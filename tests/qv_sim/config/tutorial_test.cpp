#include "qv_sim/config/tutorial.hpp"

#include "qv_base/ron/read.hpp"
#include "qv_sim/config/edited.hpp"

namespace qv_sim::config {
namespace {

// clang-format off
TEST(Tutorial, EveryRuleReportsItsError) {
    constexpr std::string_view crate = "shape: Box(u: 3.0, v: 0.6, height: 0.6)";
    constexpr std::string_view look = "done: Next";
    constexpr std::string_view first_goal = "[Goal(room: Player, at: (10.0, 9.0))]";
    expect_errors("tutorial.ron", {
        {"goal_radius: 1.2", "goal_radius: 0", "`goal_radius`: must be a finite number above zero, got 0 (ADR 0020)"},
        {"id: \"O1\"", "id: \"  \"", "`chapters[0].id`: an empty id"},
        {"id: \"O2\"", "id: \"O1\"", "`chapters[1].id`: `O1` is the id of an earlier chapter"},
        {"title: \"Cover\"", "title: \"\"", "`chapters[1].title`: an empty title"},
        {"mannequins: [Humans]", "mannequins: []", "`chapters[1].steps[0].start[0]`: mannequin 0, but the chapter has 0"},
        {"mannequins: [Humans]", "mannequins: [Humans], seeded: [Player, Seam(2)]", "`chapters[1].seeded`: Seam(2): a room has two of each"},
        {"at: (10.0, 16.9), facing", "at: (20.5, 3.0), facing", "`chapters[1].player.at`: (20.5, 3) is not on the floor, 0 to 20 m"},
        {crate, "shape: Box(u: 20.5, v: 0.6, height: 0.6)", "`chapters[0].pieces[0]`: the piece does not fit on the flat floor of its room"},
        {crate, "shape: Log(radius: 0.5, length: 0.0)", "`chapters[0].pieces[0]`: the piece has no size or no point"},
        {crate, "shape: Ball(radius: 1.0, colour: (1, \"red\"))", ""},
        {"text: \"Look around: {key:Look}.\"", "text: \" \"", "`chapters[0].steps[0].text`: an empty text"},
        {first_goal, "[TwistNow(11)]", ""},
        {first_goal, "[TwistNow(12)]", "`chapters[0].steps[1].start[0]`: 12 is no move of the Cube 2×2×2"},
        {first_goal, "[FillUlt, Darken(Ridge(7))]", "`chapters[0].steps[1].start[1]`: Ridge(7): a room has two of each"},
        {first_goal, "[Goal(room: Player, at: (-0.1, 3.0))]", "`chapters[0].steps[1].start[0]`: (-0.1, 3) is not on the floor, 0 to 20 m"},
        {look, "done: After(0)", "`chapters[0].steps[0].done`: must be longer than zero (ADR 0020)"},
        {look, "done: Killed(7)", "`chapters[0].steps[0].done`: no mannequin of the chapter comes in with the mark 7"},
        {"done: Hidden", "done: Killed(1)", ""},
    });
}
// clang-format on

TEST(Tutorial, ACourseNeedsChaptersAndChaptersNeedSteps) {
    auto document = [](std::string_view chapters) {
        return read([&](std::string_view file) { return file == "tutorial.ron" ? chapters : embedded_document(file); });
    };
    EXPECT_EQ(document("(goal_radius: 1, chapters: [])").error().message, "the course has no chapter");
    EXPECT_EQ(document(R"((goal_radius: 1, chapters: [
                       (id: "A", title: "A", player: (at: (1, 1), facing: (1, 1)), steps: [])]))")
                  .error()
                  .message,
              "a chapter without steps");
    std::string many;
    for (int i = 0; i < 24; ++i) many += "Humans, ";
    EXPECT_EQ(error_after_edit("tutorial.ron", "[Humans]", "[" + many + "]"),
              "tutorial.ron: `chapters[1].mannequins`: more than 23 mannequins");
}

TEST(Tutorial, AChapterIsFoundByItsId) {
    const auto& course = *shared()->modes.tutorial.course;
    EXPECT_EQ(course.place_of("O2", 1), (CoursePlace{1, 1}));
    EXPECT_EQ(course.place_of("O2", 2).error(), "в главе O2 шагов 2, считая с 0: шага 2 нет");
    EXPECT_EQ(course.place_of("O3", 0).error(), "нет главы O3; есть: O1, O2");
}

template <class T>
T read_as(std::string_view text) {
    auto value = qv_base::ron::read<T>(text);
    EXPECT_TRUE(value) << text << ": " << (value ? "" : value.error().message);
    return value.value_or(T{});
}

TEST(Tutorial, WhatAStepWaitsForMayBeLeftOpen) {
    EXPECT_EQ(read_as<Done>("Fired(None)"), Done(done::Fired{}));
    EXPECT_EQ(read_as<Done>("Fired(Some(Rifle))"), Done(done::Fired{Weapon::Rifle}));
    EXPECT_EQ(read_as<Done>("Hit(headshot: Some(true), extra: [1])"), Done(done::Hit{{}, true}));
    EXPECT_EQ(read_as<Done>("After(2.5)"), Done(done::After{Ticks{150}}));
    EXPECT_FALSE(qv_base::ron::read<Done>("Fired"));
    EXPECT_FALSE(qv_base::ron::read<Done>("Fired(Rifle)"));
    for (auto text : {"PickedUp(Some(Firearm(Rifle)))", "PickedUp(Firearm(Rifle))"})
        EXPECT_EQ(read_as<Done>(text), Done(done::PickedUp{Item{FirearmItem{Weapon::Rifle}}}));
    for (auto text : {"AbilityUsed(Some(Heal))", "AbilityUsed(Heal)"})
        EXPECT_EQ(read_as<Done>(text), Done(done::AbilityUsed{Ability::Heal}));
    EXPECT_EQ(read_as<Done>("PickedUp(None)"), Done(done::PickedUp{}));
}

TEST(Tutorial, ActionsAreReadInEveryForm) {
    EXPECT_EQ(read_as<Action>("Order(0, Shoot)"), Action(action::Order{0, Script::Shoot}));
    EXPECT_EQ(read_as<Action>("Goal(colour: Red, at: Vec2(1, 2), room: Seam(1))"),
              Action(action::Goal{SeamRoom{1}, {1, 2}}));
    EXPECT_EQ(kind_of(std::get<action::Item>(
                          read_as<Action>("Item(item: Firearm(Railgun), rounds: 4, room: Player, at: (5, 5))"))
                          .item),
              ItemKind::Railgun);
    for (auto text : {"Order(0)", "Withdraw(256)", "Goal(room: Player)", "Jump", "Darken(Corner)"})
        EXPECT_FALSE(qv_base::ron::read<Action>(text)) << text;
}

}  // namespace
}  // namespace qv_sim::config
