#include "qv_game/menu/asked_pages.hpp"

#include <algorithm>

namespace qv_game {

namespace {

using cli::MenuFocus;

// The section with the focus, or the page behind it.
void focus(Menu& menu, MenuFocus wanted) {
    using enum MenuFocus;
    auto& list = std::get<MainList>(menu.pages.front());
    const auto open = [&](qv_show::PlayRow row) { menu.pages.emplace_back(PlaySetup{row}); };
    switch (wanted) {
        case name: list.focus = -1; return;
        case play: list.focus = 0; return;
        case network: list.focus = 1; return;
        case campaign: list.focus = 2; return;
        case tutorial: list.focus = 3; return;
        case training: list.focus = 4; return;
        case settings: list.focus = 5; return;
        case quit: list.focus = 6; return;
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

void open_asked(Menu& menu, const cli::Args& args, bool begins_with_menu) {
    auto& pages = menu.pages;
    if (begins_with_menu || args.menu) pages.emplace_back(MainList{});
    if (!args.chapters_done.empty()) menu.choices.settings.tutorial = TutorialProgress{.done = args.chapters_done};
    if (menu.main() && args.menu_focus) focus(menu, *args.menu_focus);
    if (menu.main() && args.menu_fighters) choose_hero(menu, *args.menu_fighters, args.menu_look);
    if (args.pause) pages.emplace_back(Pause{});
    if (args.ability_cards) pages.emplace_back(Cards{});
    if (args.turn_dialog) pages.emplace_back(Turns{});
    if (args.settings) {
        const int language = *args.settings >= cli::SettingsFocus::reset;  // has no word of its own
        const auto row = static_cast<SettingsRow>(static_cast<int>(*args.settings) + language);
        pages.emplace_back(SettingsPage{.tab = row >= SettingsRow::camera ? std::size_t{1} : 0, .row = row});
    }
    if (args.arrange) pages.emplace_back(Arrange{});
    if (args.menu_exit) pages.emplace_back(ExitQuestion{});
}

}  // namespace qv_game
