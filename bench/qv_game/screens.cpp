// Every screen with its longest texts in both languages, without a window: bench_qv_game_screens FOLDER [WIDTH HEIGHT]
#include "screens.hpp"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fmt/format.h>

#include "engine/ui/sheet.hpp"

using namespace qv_game;

int main(int count, char** arguments) {
    if (count < 2) return std::fputs("bench_qv_game_screens FOLDER [WIDTH HEIGHT]\n", stderr), 2;
    const std::filesystem::path folder = arguments[1];
    std::filesystem::create_directories(folder);
    const Vec2 pixels{count > 3 ? std::strtof(arguments[2], nullptr) : 1280,
                      count > 3 ? std::strtof(arguments[3], nullptr) : 720};

    engine::ui::Sheet sheet;
    engine::ui::Tree hud;
    const qv_show::HudImages images = qv_show::paint_hud_images();
    for (const Language language : {Language::english, Language::russian}) {
        set_language(language);
        const auto save = [&](const std::string& name, const engine::ui::Tree& tree, double time) {
            const auto file = fmt::format("{}_{}.png", name, language == Language::russian ? "ru" : "en");
            sheet.save(folder / file, tree);
            fmt::print("{}: {:.0f} µs\n", file, time);
        };
        for (const MenuScreen& screen : every_menu_screen()) {
            Menu menu;
            menu.choices.rules = std::make_shared<qv_match::RuleSet>(qv_match::RuleSet::shared());
            menu.choices.picture = picture;
            menu.choices.card = "llvmpipe (LLVM 15.0.6, 256 bits) · Vulkan";
            menu.choices.idle_card = {engine::gpu::Maker::nvidia};
            menu.pages = screen.pages;
            screen.prepare(menu.choices);
            const double time = microseconds([&] { menu.draw(pixels); });
            save(screen.name, *menu.tree, time);
        }
        for (const HudScreen& screen : every_hud_screen(picture)) {
            const double time = microseconds([&] {
                hud.begin(pixels, hud_unit(pixels));
                qv_show::draw(hud, screen.view, images);
                hud.end();
            });
            save(screen.name, hud, time);
        }
    }
}
