// Every screen in both languages, without a window: bench_qv_game_screens FOLDER [WIDTH HEIGHT]
#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fmt/format.h>

#include "engine/asset/png.hpp"
#include "engine/ui/sheet.hpp"
#include "qv_base/files.hpp"
#include "qv_game/menu/menu.hpp"
#include "qv_game/words.hpp"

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

struct Screen {
    const char* name;
    std::vector<Menu::AnyPage> pages;
};

}  // namespace

int main(int count, char** arguments) {
    if (count < 2) return std::fputs("bench_qv_game_screens FOLDER [WIDTH HEIGHT]\n", stderr), 2;
    const std::filesystem::path folder = arguments[1];
    std::filesystem::create_directories(folder);
    const float width = count > 3 ? std::strtof(arguments[2], nullptr) : 1280;
    const float height = count > 3 ? std::strtof(arguments[3], nullptr) : 720;

    engine::ui::Sheet sheet;
    Menu menu;
    menu.choices.rules = std::make_shared<qv_match::RuleSet>(qv_match::RuleSet::shared());
    menu.choices.picture = picture;
    menu.choices.card = "llvmpipe (LLVM 15.0.6, 256 bits) · Vulkan";
    const Screen screens[] = {{"main", {MainList{}}},
                              {"main_name", {MainList{-1}}},
                              {"play", {PlaySetup{}}},
                              {"heroes", {HeroSelect{.race = 1}}},
                              {"looks", {HeroSelect{.race = 4, .slot = 0}}},
                              {"chapters", {Chapters{}}},
                              {"settings", {MainList{}, SettingsPage{}}},
                              {"settings_game", {SettingsPage{.tab = 1, .row = SettingsRow::sensitivity}}},
                              {"pause", {Pause{}}},
                              {"exit", {MainList{}, ExitQuestion{}}}};
    for (const Language language : {Language::english, Language::russian}) {
        speak(language);
        for (const Screen& screen : screens) {
            menu.pages = screen.pages;
            menu.draw({width, height});
            using Clock = std::chrono::steady_clock;
            const auto begin = Clock::now();
            for (int i = 0; i < 200; ++i) menu.draw({width, height});
            const double each = std::chrono::duration<double, std::micro>(Clock::now() - begin).count() / 200;
            const auto file = fmt::format("{}_{}.png", screen.name, language == Language::russian ? "ru" : "en");
            sheet.save(folder / file, *menu.tree);
            fmt::print("{}: {:.0f} µs\n", file, each);
        }
    }
}
