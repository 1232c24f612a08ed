#include "qv_game/menu/asked_pages.hpp"

#include <algorithm>

namespace qv_game {

namespace {

using cli::MenuFocus;

// Preselects the match that the command line describes, for this run only. The menu offers no mannequins, nor Cubes
// that only other game modes have.
void preselect_match(Choices& choices, const cli::Launch& launch) {
    const qv_film::Scenario& asked = launch.play()->scenario;
    const auto mode = std::ranges::find(choices.modes, asked.mode);
    if (mode != choices.modes.end()) choices.mode = static_cast<std::uint8_t>(mode - choices.modes.begin());
    if (asked.size <= 4) choices.cube = static_cast<std::uint8_t>(asked.size - 2);
    choices.duo = asked.team_size == 2;
    if (asked.bots >= qv_film::Pilot::Easy)
        choices.bots = static_cast<std::uint8_t>(static_cast<int>(asked.bots) - static_cast<int>(qv_film::Pilot::Easy));
    if (launch.args.seed) choices.seed = std::to_string(*launch.args.seed);
    choices.hero = launch.args.race ? asked.race : choices.settings.hero;
}

// Focuses a section of the main list, or opens the page behind it.
void focus(Menu& menu, MenuFocus wanted) {
    using enum MenuFocus;
    auto& list = std::get<MainList>(menu.pages.front());
    const auto open = [&](qv_show::PlayRow row) { menu.pages.emplace_back(PlaySetup{row}); };
    switch (wanted) {
        case name: list.focus = MainList::name; return;
        case play: list.focus = MainList::play; return;
        case network: list.focus = MainList::network; return;
        case campaign: list.focus = MainList::campaign; return;
        case tutorial: list.focus = MainList::tutorial; return;
        case training: list.focus = MainList::training; return;
        case settings: list.focus = MainList::settings; return;
        case quit: list.focus = MainList::quit; return;
        case chapters: menu.pages.emplace_back(Chapters{}); return;
        case cube3: menu.choices.cube = 1; return open(qv_show::PlayRow::cube);
        case cube4: menu.choices.cube = 2; return open(qv_show::PlayRow::cube);
        case cube: return open(qv_show::PlayRow::cube);
        case mode: return open(qv_show::PlayRow::mode);
        case teams: return open(qv_show::PlayRow::teams);
        case bots: return open(qv_show::PlayRow::bots);
        case seed: return open(qv_show::PlayRow::seed);
        case start: return open(qv_show::PlayRow::start);
        case back: return open(qv_show::PlayRow::back);
    }
}

void choose_hero(Menu& menu, cli::MenuFighter wanted, bool looks) {
    HeroSelect page = hero_select(menu.choices, menu.choices.modes[menu.choices.mode]);
    if (wanted != cli::MenuFighter::none) page.race = static_cast<std::size_t>(wanted) - 1;
    menu.pages.emplace_back(PlaySetup{});
    menu.pages.emplace_back(page);
    if (looks) menu.take(Action{.act = Act::look});
}

}  // namespace

void open_requested_pages(Menu& menu, const cli::Launch& launch) {
    const cli::Args& args = launch.args;
    auto& pages = menu.pages;
    preselect_match(menu.choices, launch);
    if (launch.play()->menu) pages.emplace_back(MainList{});
    if (!args.chapters_done.empty()) menu.choices.settings.tutorial = TutorialProgress{.done = args.chapters_done};
    if (menu.main() && args.menu_focus) focus(menu, *args.menu_focus);
    if (menu.main() && args.menu_fighters) choose_hero(menu, *args.menu_fighters, args.menu_look);
    if (args.pause) pages.emplace_back(Pause{});
    if (args.ability_cards) pages.emplace_back(Cards{});
    if (args.turn_dialog) pages.emplace_back(Turns{});
    if (args.settings) {
        const bool game = rule_of(*args.settings).tab == SettingsTab::game;
        pages.emplace_back(SettingsPage{.tab = game ? std::size_t{1} : 0, .row = *args.settings});
    }
    if (args.arrange) pages.emplace_back(Arrange{});
    if (args.menu_exit) pages.emplace_back(ExitQuestion{});
}

}  // namespace qv_game
