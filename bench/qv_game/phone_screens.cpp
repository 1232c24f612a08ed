// Every screen of a phone with its longest texts in both languages, without a window:
//
//     bench_qv_game_phone_screens FOLDER [WIDTH HEIGHT SCALE]
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fmt/format.h>
#include <map>

#include "engine/asset/png.hpp"
#include "engine/ui/sheet.hpp"
#include "qv_base/files.hpp"
#include "qv_game/every_screen.hpp"
#include "qv_game/input/device.hpp"
#include "qv_show/phone/hud.hpp"

namespace {

using namespace qv_game;
using engine::asset::Image;

engine::asset::Handle<Image> picture(const std::string& path) {
    static std::map<std::string, engine::asset::Handle<Image>> kept;
    auto& found = kept[path];
    if (found) return found;
    if (const auto file = qv_base::read_file("assets/" + path))
        if (auto image = engine::asset::read_png({reinterpret_cast<const std::uint8_t*>(file->data()), file->size()}))
            found = engine::asset::Handle<Image>(std::move(*image));
    return found;
}

struct Sheets {
    std::filesystem::path folder;
    engine::ui::Sheet sheet{};

    void save(const std::string& name, const engine::ui::Tree& tree, const auto& draw) {
        constexpr int frames = 100;
        draw();
        using Clock = std::chrono::steady_clock;
        const auto begin = Clock::now();
        for (int i = 0; i < frames; ++i) draw();
        const double time = std::chrono::duration<double, std::micro>(Clock::now() - begin).count() / frames;
        const auto file = fmt::format("{}_{}.png", name, spoken() == Language::russian ? "ru" : "en");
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

    for (const Language language : {Language::english, Language::russian}) {
        speak(language);
        const auto save_menu = [&](const MenuScreen& screen, bool types) {
            Menu menu;
            menu.choices.rules = rules;
            menu.choices.picture = picture;
            use_fingers(menu, true);
            menu.pages = screen.pages;
            screen.prepare(menu.choices);
            PhonePages pages = phone;
            if (types) type_first(pages, menu);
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
