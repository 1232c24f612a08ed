#include "qv_game/words.hpp"

#include <gtest/gtest.h>
#include <map>
#include <regex>
#include <set>

#include "qv_base/files.hpp"
#include "qv_base/ron/read.hpp"
#include "qv_base/text.hpp"
#include "qv_film/scenario.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/tutorial.hpp"
#include "qv_sim/game/ability_card.hpp"
#include "qv_sim/game/lines.hpp"

namespace qv_game {
namespace {

using Table = std::map<std::string, std::string>;

Table table(const std::string& language) {
    const auto text = qv_base::read_text_file("assets/lang/" + language + ".ron");
    auto read = qv_base::ron::read<Table>(text.value_or(""));
    EXPECT_TRUE(read) << to_string(read.error());
    return read.value_or(Table{});
}

TEST(Words, AreTheSameInBothLanguages) {
    const Table english = table("en"), russian = table("ru");
    const auto places = [](const std::string& text) { return qv_base::pieces_around_placeholders(text).size(); };
    for (const auto& [key, text] : english) {
        ASSERT_TRUE(russian.contains(key)) << key;
        EXPECT_EQ(places(text), places(russian.at(key))) << key;
        EXPECT_FALSE(text.empty() || russian.at(key).empty()) << key;
    }
    for (const auto& [key, text] : russian) {
        if (english.contains(key)) continue;
        EXPECT_TRUE(key.starts_with("sim:")) << key;
        EXPECT_EQ(places(key), places(text)) << key;
    }
}

// Players with a pad or a touch screen would read it, too.
TEST(Words, HoldNoKeyOfTheirOwn) {
    const std::regex mark("\\{key:([A-Za-z]*)\\}"), desk("(^| · )\\{key:Desk\\}((?! · ).)*");
    const std::regex key(
        "(^| )([A-Z]|[LR][BT]|Back|Start) — |Enter|Esc|Tab|Shift|Ctrl|Space|Пробел|WASD|F[0-9]|"
        "mouse|Mouse|click|Click|мыш|Мыш|щелч|щёлк|Щёлк|←|↑|↓|▲|▼|◀|▶|( |^)(Tap|tap|Косни|косни)");
    for (const std::string language : {"en", "ru"})
        for (const auto& [name, text] : table(language)) {
            for (std::sregex_iterator at(text.begin(), text.end(), mark), end; at != end; ++at)
                EXPECT_EQ(std::ranges::count(key_names(), (*at)[1].str(), &KeyName::action), 1) << text;
            if (name.starts_with("key.") || name.starts_with("phone.") || name.ends_with("phone_hint")) continue;
            const std::string rest = std::regex_replace(std::regex_replace(text, desk, ""), mark, "");
            EXPECT_FALSE(std::regex_search(rest, key)) << language << " " << name << ": " << text;
        }
}

TEST(Words, NameTheKeysThatThePlayerHas) {
    EXPECT_EQ(words("watch.hint"), "Mouse buttons, ←→ — another fighter · Tab — overview · F — faster");
    EXPECT_EQ(key_for("Reload"), "R");
    set_hands(Hands::pad);
    EXPECT_EQ(words("watch.hint"), "◀▶ — another fighter · Back — overview · X — faster");
    EXPECT_EQ(words("hud.fps"), "") << "a pad can't do it";
    EXPECT_EQ(words("menu.hint.name"), "▲▼ — item · Start — quit");
    EXPECT_EQ(translate("Crouch: {key:Crouch}. {key:Nothing} {key:"), "Crouch: B. {key:Nothing} {key:");
    set_language(Language::russian);
    set_hands(Hands::fingers);
    EXPECT_EQ(translate("Look around: {key:Look}."), "Осмотритесь: ведите пальцем по экрану.");
    set_language(Language::english);
    set_hands(Hands::keys);
}

TEST(Words, FillTheirPlacesInTurn) {
    set_language(Language::english);
    EXPECT_EQ(say("menu.cube.rooms", 24), "24 rooms");
    EXPECT_EQ(say("net.places", 3), "3 of  players");
    EXPECT_EQ(say("no.such {}", "{}"), "no.such {}");
    EXPECT_EQ(named("race", "Robot"), "Robot");
    set_language(Language::russian);
    EXPECT_EQ(say("menu.cube.rooms", 24), "комнат: 24");
    EXPECT_EQ(named("race", "Robot"), "Робот");
    EXPECT_EQ(named("race", "Nobody"), "Nobody");
    EXPECT_EQ(translate("Kills {} / 007 · Leader {}"), "Убито {} / 007 · Лидер {}");
    EXPECT_EQ(translate("Nothing of 1.5"), "Nothing of 1.5");
    set_language(Language::english);
}

// Whatever a match can say, a player reads in their own language.
class Said : public testing::Test {
  protected:
    void SetUp() override { set_language(Language::russian); }
    void TearDown() override {
        for (const std::string& text : texts)
            EXPECT_NE(translate(text), text) << "ru.ron needs \"sim:" << text << "\", with {n} for each number";
        set_language(Language::english);
    }
    std::set<std::string> texts;
};

TEST_F(Said, ByMatchesOfAllGameModes) {
    for (std::size_t number = 0; number < qv_sim::config::game_modes; ++number)
        for (const std::uint8_t team_size : {std::uint8_t{1}, std::uint8_t{2}}) {
            const auto mode = static_cast<qv_film::GameMode>(number);
            auto started = qv_film::start({.mode = mode, .team_size = team_size, .bots = qv_film::Pilot::Easy},
                                          qv_match::RuleSet::shared());
            if (!started) continue;
            texts.emplace(started->host.rules.config->modes.name(mode));
            for (int tick = 0; tick < 60 * 60 * 8 && !started->host.step(); ++tick)
                if (tick % 30 == 0)
                    for (const auto& line : started->host.sim.lines) texts.emplace(line.text());
        }
    EXPECT_GT(texts.size(), 20u);
}

TEST_F(Said, ByAbilitiesUltimatesAndTheCourse) {
    const auto& config = *qv_match::RuleSet::shared().config;
    for (std::size_t number = 0; number < qv_sim::config::ability_count; ++number) {
        const auto card = qv_sim::game::ability_card(config, static_cast<qv_sim::config::Ability>(number));
        texts.insert({std::string(card.title), card.text});
    }
    for (const auto& chapter : config.modes.tutorial.course->chapters) {
        texts.insert(chapter.title);
        for (const auto& step : chapter.steps) texts.insert(step.text);
    }
}

}  // namespace
}  // namespace qv_game
