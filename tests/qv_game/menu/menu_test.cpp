#include "qv_game/menu/menu.hpp"

#include <gtest/gtest.h>

#include "own_folder.hpp"
#include "qv_game/battle/matches.hpp"
#include "qv_game/cli/parse.hpp"
#include "qv_game/menu/asked_pages.hpp"
#include "qv_game/menu/lessons.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"

namespace qv_game {
namespace {

class Menus : public testing::Test {
  protected:
    Menus() {
        menu.choices.rules = std::make_shared<qv_match::RuleSet>(qv_match::RuleSet::shared());
        menu.pages.emplace_back(MainList{});
    }
    std::string press(std::initializer_list<Act> acts) {
        std::string sounds;
        for (const Act act : acts) sounds += hear(menu.take(Action{.act = act}));
        return sounds;
    }
    std::string type(std::string_view text) {
        std::string sounds;
        for (const char c : text)
            sounds += hear(menu.take(Action{.act = Act::type, .letter = static_cast<char32_t>(c)}));
        return sounds;
    }
    // m: move, s: select, d: digit, e: error, b: back
    std::string hear(Reply reply) {
        std::ranges::move(reply.requests, std::back_inserter(requests));
        return reply.sound.empty() ? "" : std::string(1, reply.sound[3]);
    }
    template <class Page>
    Page& front() {
        return std::get<Page>(menu.pages.back());
    }
    const qv_film::Scenario& started() {
        return std::get<qv_film::Scenario>(std::get<StartMatch>(requests.back()).match);
    }

    Menu menu;
    std::vector<Request> requests;
};

TEST_F(Menus, StartAMatchByKeysAlone) {
    EXPECT_EQ(press({Act::enter, Act::down, Act::down, Act::left, Act::right, Act::right}), "smmess");
    EXPECT_EQ(menu.choices.cube, 2);
    // A deathmatch skips the row of the teams.
    EXPECT_EQ(press({Act::down, Act::right, Act::down}), "msm");
    EXPECT_EQ(front<PlaySetup>().row, qv_show::PlayRow::bots);
    EXPECT_EQ(press({Act::right, Act::down}), "sm");
    EXPECT_EQ(type("12345678901x"), "ddddddddddee");
    EXPECT_EQ(press({Act::erase, Act::enter, Act::down, Act::left, Act::enter}), "bsmms");
    EXPECT_EQ(started().seed, 123456789u);
    EXPECT_EQ(started().mode, GameMode::Deathmatch);
    EXPECT_EQ(started().size, 4);
    EXPECT_EQ(started().bots, qv_film::Pilot::Hard);
    EXPECT_EQ(started().race, Race::Selenites);
    // While the match is being made, the page says so and ignores all input.
    EXPECT_EQ(view(front<HeroSelect>(), menu.choices).fight, "Loading…");
    EXPECT_EQ(press({Act::enter, Act::back}), "");
}

TEST_F(Menus, BeginWithWhatTheCommandLineAsksFor) {
    const auto asked = [&](std::vector<const char*> arguments) {
        Menu asked_menu;
        asked_menu.choices.rules = menu.choices.rules;
        asked_menu.choices.settings.hero = Race::Geodes;
        open_requested_pages(asked_menu, *cli::check_launch(*cli::parse(arguments)));
        EXPECT_TRUE(asked_menu.main());
        EXPECT_EQ(asked_menu.choices.settings.hero, Race::Geodes) << "only for this run";
        return asked_menu.choices.scenario(asked_menu.choices.modes[asked_menu.choices.mode]);
    };
    EXPECT_EQ(asked({}).race, Race::Geodes);
    EXPECT_EQ(asked({"--race", "cult"}).race, Race::Cult);
    EXPECT_EQ(asked({"--seed", "77"}).seed, 77u);
    EXPECT_EQ(asked({"--cube", "4"}).size, 4);
    EXPECT_EQ(asked({"--mode", "dm"}).mode, GameMode::Deathmatch);
    EXPECT_EQ(asked({"--teams", "2"}).team_size, 2);
    EXPECT_EQ(asked({"--pilots", "hard"}).bots, qv_film::Pilot::Hard);
}

TEST_F(Menus, TakeANameLetterByLetter) {
    EXPECT_EQ(press({Act::up}), "m");
    EXPECT_EQ(type(" Ann  Lee!"), "eddddeddde");
    EXPECT_EQ(press({Act::erase, Act::down}), "bm");
    EXPECT_EQ(menu.choices.settings.name, "Ann Le");
    EXPECT_EQ(type("x"), "");
}

TEST_F(Menus, TypeIntoOneFieldWhereverTheMouseIs) {
    const auto mouse = [&](Act act, qv_show::Page page, std::uint16_t row) {
        hear(menu.take(Action{.act = act, .at = {.page = page, .row = row}}));
    };
    mouse(Act::click, qv_show::Page::main_list, 0);
    mouse(Act::point, qv_show::Page::main_list, 3);
    EXPECT_EQ(type("Ann"), "ddd");
    EXPECT_EQ(front<MainList>().focus, 2);
    EXPECT_EQ(press({Act::enter}), "m") << "it ends the name";
    EXPECT_EQ(front<MainList>().focus, MainList::play);
    EXPECT_EQ(type("a"), "");
    EXPECT_EQ(menu.choices.settings.name, "Ann");
    press({Act::enter, Act::up});
    EXPECT_EQ(type("7"), "d");
    mouse(Act::point, qv_show::Page::play_setup, static_cast<std::uint16_t>(qv_show::PlayRow::back));
    EXPECT_EQ(press({Act::enter}), "s");
    EXPECT_TRUE(std::holds_alternative<HeroSelect>(menu.pages.back()))
        << "Enter ends the seed, though the mouse is elsewhere";
}

TEST_F(Menus, LeadBackToABattle) {
    const Action click{.act = Act::click, .at = {.page = qv_show::Page::offer}};
    EXPECT_EQ(hear(menu.take(click)), "");
    menu.choices.net.offer.emplace();
    EXPECT_EQ(hear(menu.take(click)), "s");
    EXPECT_TRUE(std::holds_alternative<ReturnToBattle>(std::get<NetAction>(requests.back())));
    EXPECT_EQ(menu.choices.net.screen, NetGame::Screen::connecting);
}

TEST_F(Menus, GoBackTheWayTheyCame) {
    EXPECT_EQ(press({Act::back}), "s");
    EXPECT_EQ(front<ExitQuestion>().item, 1);
    EXPECT_EQ(press({Act::enter, Act::back, Act::left, Act::enter}), "bsmb");
    EXPECT_TRUE(std::holds_alternative<Quit>(requests.back()));
    EXPECT_EQ(menu.pages.size(), 1u);
    // The row that leaves doesn't ask, unless friends play on in the player's game.
    EXPECT_EQ(press({Act::up, Act::up, Act::enter}), "mmb");
    EXPECT_EQ(requests.size(), 2u);
    menu.choices.net.serves_friends = true;
    EXPECT_EQ(press({Act::enter, Act::enter}), "sb");
    EXPECT_EQ(requests.size(), 2u);
    // Going back from the heroes leads to the row that starts the match.
    EXPECT_EQ(press({Act::down, Act::down, Act::enter, Act::up, Act::enter, Act::back}), "mmsmsb");
    EXPECT_EQ(front<PlaySetup>().row, qv_show::PlayRow::start);
}

TEST_F(Menus, ChangeSettingsAtOnce) {
    const OwnFolder own;
    menu.choices.folder = own.path;
    menu.pages = {Pause{1}};
    EXPECT_EQ(press({Act::enter, Act::down, Act::right, Act::look, Act::right}), "smsss");
    EXPECT_EQ(menu.choices.settings.now().window, 1);
    EXPECT_EQ(menu.choices.settings.now().camera, 1);
    const auto click = [&](SettingsRow row, std::uint16_t index, float share = 0) {
        return hear(menu.take(Action{.act = Act::click,
                                     .at = {qv_show::Page::settings, static_cast<std::uint16_t>(row), index},
                                     .share = share}));
    };
    click(SettingsRow::sensitivity, qv_show::settings_slider, 1);
    EXPECT_FLOAT_EQ(look_speed(menu.choices.settings.now()), 2);
    click(SettingsRow::language, 2);
    EXPECT_EQ(words("pause.resume"), "Продолжить");
    click(SettingsRow::language, 1);
    click(SettingsRow::reset, 0);
    EXPECT_EQ(menu.choices.settings.now().camera, 0);
    EXPECT_EQ(menu.choices.settings.now().window, 1);  // of the other page
    EXPECT_EQ(press({Act::back, Act::back}), "bb");
    EXPECT_FALSE(menu.open());
    menu.choices.machine.reset();  // waits for the file
    EXPECT_EQ(load_settings(own.path).levels, menu.choices.settings.levels) << "the next start finds them";
}

// What lies behind a dialog gets no clicks; nothing sticks out of the window.
TEST_F(Menus, HearOnlyThePageInFront) {
    menu.draw({1280, 720});
    const auto play = *menu.tree->where(qv_show::id_of(qv_show::Page::main_list, 1));
    Controls controls;
    controls.pointer = Vec2{play.left + 5, play.top + 5};
    const auto click = [&] {
        controls.all.set(Controls::index(Control::click), true);
        return hear(menu.take(controls));
    };
    menu.pages.emplace_back(ExitQuestion{});
    menu.draw({1280, 720});
    EXPECT_EQ(click(), "");
    menu.pages.pop_back();
    menu.draw({1280, 720});
    controls.all.set(Controls::index(Control::fire), true);
    EXPECT_EQ(hear(menu.take(controls)), "") << "a pad's trigger points at nothing";
    EXPECT_EQ(click(), "s");
    EXPECT_EQ(menu.pages.size(), 2u);
}

TEST(UpdateBox, ShowsEveryStage) {
    using qv_update::Failure, qv_update::PackageKind, qv_update::Stage;
    const auto line = [](Stage stage, PackageKind kind = PackageKind::debian, Failure failure = Failure::network) {
        qv_update::Status status{stage, failure, {.version = "0.9.0", .size = 26'401'620}, 9'900'607};
        const auto made = update_line(status, kind);
        return made ? made->shown.message + " | " + made->shown.button : "";
    };
    for (const Stage quiet : {Stage::idle, Stage::checking, Stage::up_to_date, Stage::check_failed})
        EXPECT_EQ(line(quiet), "");
    EXPECT_EQ(line(Stage::available), "Version 0.9.0 is out. | Update to 0.9.0");
    EXPECT_EQ(line(Stage::downloading), "Downloading 0.9.0: 37% (9.9 of 26.4 MB) | Cancel");
    EXPECT_EQ(line(Stage::installing, PackageKind::windows), "Starting the installer of 0.9.0… | ");
    EXPECT_EQ(line(Stage::failed, PackageKind::fedora, Failure::install_failed),
              "dnf could not install the update. | Try again");
    EXPECT_EQ(line(Stage::failed, PackageKind::android, Failure::permission),
              "Allow installs from this game on the settings page, then press Update again. | Update again");
    // An unknown size counts as one byte.
    const auto unknown = update_line({Stage::downloading, {}, {.version = "1"}, 70}, PackageKind::debian);
    EXPECT_EQ(unknown->shown.progress, 1.0f);
}

TEST_F(Menus, TheUpdateButtonAnswersInFrontAlone) {
    menu.update = UpdateLine{{.message = "", .button = "Cancel"}, UpdatePress::cancel};
    const Action click{.act = Act::click, .at = {.page = qv_show::Page::update}};
    EXPECT_EQ(hear(menu.take(click)), "s");
    EXPECT_EQ(std::get<UpdatePress>(requests.back()), UpdatePress::cancel);
    EXPECT_EQ(press({Act::right, Act::enter, Act::left}), "msm") << "keys go there and back";
    press({Act::right});
    menu.update->shown.button = "";
    EXPECT_EQ(press({Act::enter, Act::right}), "m") << "it is gone";
    EXPECT_EQ(front<MainList>().focus, MainList::play);
    menu.update->shown.button = "Restart";
    press({Act::back});
    EXPECT_EQ(hear(menu.take(click)), "");
    EXPECT_EQ(requests.size(), 2u);
}

TEST_F(Menus, AskBeforeARestartEndsAMatchOfFriends) {
    menu.update = UpdateLine{{.message = "", .button = "Restart"}, UpdatePress::restart};
    menu.choices.net.serves_friends = true;
    EXPECT_EQ(press({Act::right, Act::enter, Act::enter}), "msb");
    EXPECT_TRUE(requests.empty()) << "the player stays";
    EXPECT_EQ(press({Act::enter, Act::left, Act::enter}), "smb");
    EXPECT_EQ(std::get<UpdatePress>(requests.back()), UpdatePress::restart);
    EXPECT_EQ(requests.size(), 1u);
}

TEST_F(Menus, LeadThroughTheChaptersThatAreLeft) {
    const auto& chapters = menu.choices.rules->config->modes.tutorial.course->chapters;
    ASSERT_GE(chapters.size(), 2u);
    EXPECT_EQ(next_chapter(menu.choices), 0);
    auto& progress = menu.choices.settings.tutorial.emplace();
    for (const auto& chapter : chapters) progress.done.push_back(chapter.id);
    progress.last = TutorialStop{chapters.back().id, 0};
    EXPECT_FALSE(next_chapter(menu.choices));
    progress.done.erase(progress.done.begin());
    EXPECT_EQ(next_chapter(menu.choices), 0);
}

TEST_F(Menus, OfferNoTurnWhereTheCubeRests) {
    menu.pages = {Cards{.focus = 6, .cube_is_fixed = true}};
    EXPECT_TRUE(view(front<Cards>(), menu.choices).cards[6].useless);
    EXPECT_EQ(press({Act::enter}), "e");
    EXPECT_EQ(type("7"), "e");
    EXPECT_EQ(press({Act::left, Act::enter}), "ms");
    EXPECT_FALSE(menu.open());
}

TEST(Leaving, TakesThePagesOfTheMatchAlong) {
    engine::ecs::World world;
    engine::ecs::Reader reader;
    ClientState state;
    state.battle = std::make_unique<Battle>();
    state.menu.pages = {Cards{}};
    for (const Act act : {Act::back, Act::up, Act::enter}) state.requests = state.menu.take(Action{act}).requests;
    carry_out(state, engine::ecs::View(world, reader));
    EXPECT_FALSE(state.battle);
    EXPECT_FALSE(state.menu.open());
}

TEST(Starting, CanBeTriedAgainWhereAMatchCannotBeMade) {
    engine::ecs::World world;
    engine::ecs::Reader reader;
    ClientState state;
    state.battle = std::make_unique<Battle>();
    state.menu.pages = {MainList{}, HeroSelect{.begins = true}};
    state.menu.waits = true;
    state.coming = qv_netplay::InlineWorkers().make(
        []() -> std::expected<std::unique_ptr<Battle>, std::string> { return std::unexpected("no such match"); });
    carry_out(state, engine::ecs::View(world, reader));
    EXPECT_FALSE(state.menu.waits);
    EXPECT_FALSE(std::get<HeroSelect>(state.menu.pages.back()).begins);
}

TEST(Lessons, AreKeptOnceEach) {
    std::optional<TutorialProgress> progress;
    qv_sim::config::Chapter chapter;
    chapter.id = "O1";
    qv_sim::mode::Lessons lessons{.step = 2};
    EXPECT_TRUE(note(progress, chapter, lessons));
    EXPECT_FALSE(note(progress, chapter, lessons));
    EXPECT_EQ(*progress, (TutorialProgress{{}, TutorialStop{"O1", 2}}));
    lessons.chapter_done = true;
    EXPECT_TRUE(note(progress, chapter, lessons));
    lessons.step = 0;
    EXPECT_TRUE(note(progress, chapter, lessons));
    EXPECT_EQ(progress->done, std::vector<std::string>{"O1"});
}

TEST(Choices, LeaveTheLastOnesInTheirFiles) {
    const OwnFolder own;
    {
        Choices choices;
        choices.folder = own.path;
        for (const Race race : {Race::Robots, Race::Cult, Race::Geodes, Race::Humans, Race::Selenites}) {
            choices.settings.hero = race;
            choices.settings.name = qv_base::name_of(race);
            choices.keep();
            choices.keep_name();
        }
    }
    EXPECT_EQ(load_settings(own.path).hero, Race::Selenites);
    EXPECT_EQ(load_settings(own.path).name, "Selenites");
}

}  // namespace
}  // namespace qv_game
