// Every screen of a phone with its longest texts in both languages, without a window:
//
//     bench_qv_game_phone_screens FOLDER [WIDTH HEIGHT SCALE]
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fmt/format.h>

#include "engine/ui/sheet.hpp"
#include "qv_game/input/device.hpp"
#include "qv_show/phone/hud.hpp"
#include "screens.hpp"

namespace {

using namespace qv_game;

struct Sheets {
    std::filesystem::path folder;
    engine::ui::Sheet sheet{};

    void save(const std::string& name, const engine::ui::Tree& tree, const auto& draw) {
        const double time = microseconds(draw);
        const auto file = fmt::format("{}_{}.png", name, current_language() == Language::russian ? "ru" : "en");
        sheet.save(folder / file, tree);
        fmt::print("{}: {:.0f} µs\n", file, time);
    }
};

}  // namespace

int main(int count, char** arguments) {
    if (count < 2) return std::fputs("bench_qv_game_phone_screens FOLDER [WIDTH HEIGHT SCALE]\n", stderr), 2;
    Sheets sheets{arguments[1]};
    std::filesystem::create_directories(sheets.folder);
    const auto number = [&](int at, float usual) { return count > at ? std::strtof(arguments[at], nullptr) : usual; };
    const Vec2 pixels{number(2, 2400), number(3, 1080)};
    const PhonePages phone{.scale = number(4, 2.75f), .margin = 24};
    const auto rules = std::make_shared<qv_match::RuleSet>(qv_match::RuleSet::shared());
    const qv_show::HudImages images = qv_show::paint_hud_images();
    set_hands(Hands::fingers);

    for (const Language language : {Language::english, Language::russian}) {
        set_language(language);
        const auto save_menu = [&](const MenuScreen& screen, bool types) {
            Menu menu;
            menu.choices.rules = rules;
            menu.choices.picture = picture;
            use_phone_pages(menu, true);
            menu.pages = screen.pages;
            screen.prepare(menu.choices);
            PhonePages pages = phone;
            if (types) open_keyboard(pages, menu);
            sheets.save(types ? "type_" + screen.name : screen.name, *menu.tree, [&] { draw(pages, menu, pixels); });
        };
        std::vector<MenuScreen> screens = every_menu_screen();
        screens.push_back({"settings_screen", {SettingsPage{.tab = 1}}});
        screens.push_back({"settings_game", {SettingsPage{.tab = 2}}});
        screens.push_back({"arrange", {Arrange{.picked = TouchButton::ability}}, [](Choices& choices) {
                               choices.settings.touch.chosen = 1;
                           }});
        for (const MenuScreen& screen : screens) {
            save_menu(screen, false);
            if (screen.name == "main" || screen.name == "play" || screen.name == "net_lobby") save_menu(screen, true);
        }
        engine::ui::Tree hud;
        for (HudScreen& screen : every_hud_screen(picture)) {
            const auto buttons = put_on_phone(screen.view, touch_area(phone, pixels), phone.scale);
            sheets.save(screen.name, hud, [&] {
                hud.begin(pixels, phone.scale * buttons.unit);
                qv_show::phone::draw(hud, screen.view, buttons, images);
                hud.end();
            });
        }
    }
}
