// Every screen in both languages, without a window: bench_qv_game_screens FOLDER [WIDTH HEIGHT [PHONE_SCALE]]
#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fmt/format.h>
#include <functional>

#include "engine/asset/png.hpp"
#include "engine/ui/sheet.hpp"
#include "qv_base/files.hpp"
#include "qv_game/input/device.hpp"
#include "qv_game/menu/menu.hpp"
#include "qv_game/words.hpp"

namespace {

using namespace qv_game;
using engine::asset::Image;
using Net = NetGame::Screen;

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
    std::function<void(Menu&)> prepare = [](Menu&) {};
};

qv_net::RoomState full_room(bool own) {
    qv_net::RoomState room{.room = 123456, .owner = own ? std::uint8_t{0} : std::uint8_t{1}, .seats = 8};
    for (std::uint8_t i = 0; i < 8; ++i)
        room.members.push_back({.seat = i, .race = i, .name = i % 3 == 0 ? "Wolfeschlegelsteinh" : "Ann"});
    return room;
}

// As many games and as long names as there may be.
void fill_lobby(NetGame& net) {
    net.screen = Net::lobby;
    net.found.clear();
    for (std::uint16_t i = 0; i < 4; ++i)
        net.found.push_back({.address = {.ip = {192, 168, 100, 123}, .port = static_cast<std::uint16_t>(46224 + i)},
                             .info = {.open_rooms = i}});
    net.address = "quarvel.some-long-server.example:46";
}

const Screen screens[] = {
    {"main", {MainList{}}},
    {"main_name", {MainList{-1}}},
    {"main_update",
     {MainList{}},
     [](Menu& menu) {
         const qv_update::Status status{qv_update::Stage::failed,
                                        qv_update::Failure::not_authorized,
                                        {.version = "0.10.12", .size = 26'401'620},
                                        9'900'607};
         menu.update = update_line(status, qv_update::PackageKind::debian);
     }},
    {"play", {PlaySetup{}}},
    {"heroes", {HeroSelect{.race = 1}}},
    {"looks", {HeroSelect{.race = 4, .slot = 0}}},
    {"chapters", {Chapters{}}},
    {"lobby", {NetworkPage{}}, [](Menu& menu) { fill_lobby(menu.choices.net); }},
    {"rooms",
     {NetworkPage{}},
     [](Menu& menu) {
         menu.choices.net.screen = Net::rooms;
         menu.choices.net.rooms = qv_net::RoomList{.more = true};
         for (std::uint32_t i = 0; i < 5; ++i)
             menu.choices.net.rooms->rooms.push_back(
                 {.room = 100'000 + i, .members = 3, .seats = 24, .name = "Wolfeschlegelsteinh"});
     }},
    {"room_own",
     {NetworkPage{}},
     [](Menu& menu) {
         menu.choices.net.screen = Net::room;
         menu.choices.net.room = full_room(true);
         menu.choices.net.hosted = 46224;
     }},
    {"room_other",
     {NetworkPage{}},
     [](Menu& menu) {
         menu.choices.net.screen = Net::room;
         menu.choices.net.room = full_room(false);
         menu.choices.net.server = "192.168.100.123:46224";
     }},
    {"net_error",
     {NetworkPage{}},
     [](Menu& menu) { hear(menu.choices, ServerRejects{.reject = {.reason = qv_net::RejectReason::settings}}); }},
    {"settings", {MainList{}, SettingsPage{}}},
    {"settings_game", {SettingsPage{.tab = 1, .row = SettingsRow::sensitivity}}},
    {"pause", {Pause{}}},
    {"exit", {MainList{}, ExitQuestion{}}},
    {"cards", {Cards{}}},
};
// Those that only a phone has.
const Screen phone_screens[] = {
    {"settings_phone", {SettingsPage{.tab = 2, .row = SettingsRow::camera}}},
    {"arrange", {Arrange{}}},
    {"arrange_own",
     {Arrange{.picked = TouchButton::ability}},
     [](Menu& menu) { menu.choices.settings.touch.chosen = 1; }},
};
const Screen typing[] = {{"type_name", {MainList{}}},
                         {"type_seed", {PlaySetup{}}},
                         {"type_address", {NetworkPage{}}, [](Menu& menu) { fill_lobby(menu.choices.net); }}};

}  // namespace

int main(int count, char** arguments) {
    if (count < 2) return std::fputs("bench_qv_game_screens FOLDER [WIDTH HEIGHT [PHONE_SCALE]]\n", stderr), 2;
    const std::filesystem::path folder = arguments[1];
    std::filesystem::create_directories(folder);
    const float width = count > 3 ? std::strtof(arguments[2], nullptr) : 1280;
    const float height = count > 3 ? std::strtof(arguments[3], nullptr) : 720;
    const float phone_scale = count > 4 ? std::strtof(arguments[4], nullptr) : 0;

    engine::ui::Sheet sheet;
    const auto rules = std::make_shared<qv_match::RuleSet>(qv_match::RuleSet::shared());
    const auto save = [&](const Screen& screen, bool types = false) {
        Menu menu;
        menu.choices.rules = rules;
        menu.choices.picture = picture;
        menu.choices.card = "llvmpipe (LLVM 15.0.6, 256 bits) · Vulkan";
        menu.pages = screen.pages;
        screen.prepare(menu);
        PhonePages phone{.scale = phone_scale, .margin = 24};
        if (types) type_first(phone, menu);
        const auto draw_menu = [&] {
            phone_scale > 0 ? draw(phone, menu, {width, height}) : menu.draw({width, height});
        };
        draw_menu();
        draw_menu();
        using Clock = std::chrono::steady_clock;
        const auto begin = Clock::now();
        for (int i = 0; i < 200; ++i) draw_menu();
        const double each = std::chrono::duration<double, std::micro>(Clock::now() - begin).count() / 200;
        const auto file = fmt::format("{}_{}.png", screen.name, spoken() == Language::russian ? "ru" : "en");
        sheet.save(folder / file, *menu.tree);
        fmt::print("{}: {:.0f} µs\n", file, each);
    };
    for (const Language language : {Language::english, Language::russian}) {
        speak(language);
        for (const Screen& screen : screens) save(screen);
        if (phone_scale <= 0) continue;
        for (const Screen& screen : phone_screens) save(screen);
        for (const Screen& screen : typing) save(screen, true);
    }
}
