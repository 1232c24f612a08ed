#pragma once

#include <functional>
#include <string>
#include <vector>

#include "qv_game/hud/hints.hpp"
#include "qv_game/input/touch_layout.hpp"
#include "qv_game/menu/menu.hpp"
#include "qv_game/words.hpp"
#include "qv_netplay/room_options.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/hud/hud.hpp"
#include "qv_show/phone/hud.hpp"

// Every screen with the longest texts that it may hold, in the current language.
namespace qv_game {

inline const std::string longest_name(16, 'W');

struct MenuScreen {
    std::string name;
    std::vector<Menu::AnyPage> pages;
    std::function<void(Choices&)> prepare = [](Choices&) {};
};

inline qv_net::RoomState full_room(bool own) {
    qv_net::RoomState room{.room = 123'456, .owner = static_cast<qv_net::SeatNumber>(!own), .own = 0, .seats = 8};
    for (qv_net::SeatNumber seat = 0; seat < 8; ++seat) {
        room.members.push_back({seat, static_cast<std::uint8_t>(seat + 1), longest_name});
        room.members.back().name.back() = static_cast<char>('0' + static_cast<int>(seat));
    }
    room.options = qv_netplay::RoomOptions{.seed = 4'294'967'295, .cube = 4, .mode = 0, .teams = 2}.to_bytes();
    return room;
}

inline Turns longest_turns(std::size_t size) {
    const qv_show::TurnsView::Room room{qv_show::biome_colour(qv_sim::config::Biome::Forest)};
    qv_show::TurnsView shown{.title = say("turn.title"),
                             .header = say("turn.solve", 24, "10:00", words("turn.after.resolve")),
                             .line = say("turn.line", say("turn.layer.far") + " " + say("turn.ccw"),
                                         words("turn.does.resolve"), 24, 25, "10:10", "10:00", words("turn.longer")),
                             .hint = say("turn.hint"),
                             .layers{size, say("turn.cap.far")},
                             .size = static_cast<int>(size),
                             .cells{size * size, room},
                             .arrows{6 * size, {.note = say("turn.no.no_ability")}},
                             .focus = 1};
    shown.neighbours.fill({size, room});
    return {.shown = std::move(shown)};
}

inline std::vector<MenuScreen> every_menu_screen() {
    using Screen = NetGame::Screen;
    const auto long_name = [](Choices& choices) { choices.settings.name = longest_name; };
    const auto online = [](
                            Screen screen, std::function<void(NetGame&)> more = [](NetGame&) {}) {
        return [screen, more](Choices& choices) {
            choices.net = {};
            choices.net.own_network_override = true;
            choices.net.screen = screen;
            choices.net.server = "255.255.255.255:65535";
            more(choices.net);
        };
    };
    std::vector<MenuScreen> screens{
        {"main", {MainList{}}},
        {"main_name", {MainList{-1}}, long_name},
        {"main_offer",
         {MainList{}},
         [](Choices& choices) {
             choices.net.offer =
                 Ticket{.seat = {.server = *qv_net::read_address("255.255.255.255:65535"), .room = 999'999}};
         }},
        {"chapters", {Chapters{}}},
        {"settings", {MainList{}, SettingsPage{}}},
        {"settings_game", {MainList{}, SettingsPage{.tab = 1, .row = SettingsRow::sensitivity}}},
        {"pause", {Pause{}}},
        {"exit", {MainList{}, ExitQuestion{}}},
        {"exit_restart",
         {MainList{}, ExitQuestion{.restarts = true}},
         [](Choices& choices) { choices.net.serves_friends = true; }},
        {"cards", {Cards{}}},
        {"turns_2", {longest_turns(2)}},
        {"turns_4", {longest_turns(4)}},
        {"net_lobby",
         {NetworkPage{qv_show::NetRow::name}},
         online(Screen::lobby,
                [](NetGame& net) {
                    net.offer =
                        Ticket{.seat = {.server = *qv_net::read_address("255.255.255.255:65535"), .room = 999'999}};
                    net.message = words("net.locked.version");
                    for (int i = 0; i < 7; ++i)
                        net.found.push_back({*qv_net::read_address("255.255.255.255:65535"), {.open_rooms = 12}});
                })},
        {"net_lobby_alone", {NetworkPage{}}, online(Screen::lobby)},
        {"net_lobby_internet",
         {NetworkPage{}},
         online(Screen::lobby,
                [](NetGame& net) {
                    net.own_network_override = false;
                    net.online_host = "play-1.quarvel.example";
                })},
        {"net_rooms",
         {NetworkPage{qv_show::NetRow::room}},
         online(Screen::rooms,
                [](NetGame& net) {
                    net.rooms.emplace();
                    net.rooms->more = true;
                    for (qv_net::RoomCode room = 100'000; room < 100'008; ++room)
                        net.rooms->rooms.push_back({room, 3, 24, 32 | 3 << 6, longest_name});
                })},
        {"net_connecting",
         {NetworkPage{}},
         online(Screen::connecting, [](NetGame& net) { net.aim = NetGame::Aim::create; })},
        {"net_room_own",
         {NetworkPage{qv_show::NetRow::start}},
         online(Screen::room,
                [](NetGame& net) {
                    net.room = full_room(true);
                    net.hosted = 65535;
                    net.nearby = "192.0.2.2:65535";
                    net.message = say("net.host_left.other", 24, 24);
                })},
        {"net_room",
         {NetworkPage{qv_show::NetRow::race}},
         online(Screen::room, [](NetGame& net) { net.room = full_room(false); })},
        {"net_starting", {NetworkPage{}}, online(Screen::starting)},
        {"net_error",
         {NetworkPage{}},
         online(Screen::error,
                [](NetGame& net) {
                    const std::string number = "4294967295";
                    net.error = {std::string(words("net.err.settings")),
                                 say("net.ident", words("net.yours"), 65535, number, number),
                                 say("net.ident", words("net.theirs"), 65535, number, number),
                                 std::string(words("net.err.settings.hint"))};
                })},
    };
    for (std::size_t i = 0; i < Choices().modes.size(); ++i) {
        const auto choose = [i](Choices& choices) { choices.mode = static_cast<std::uint8_t>(i); };
        screens.push_back({"play_" + std::to_string(i), {PlaySetup{}}, choose});
    }
    for (const std::size_t count : {3, 4, 7})
        screens.push_back({"play_of_" + std::to_string(count), {PlaySetup{}}, [count](Choices& choices) {
                               choices.modes.resize(count, GameMode::Deathmatch);
                           }});
    for (std::size_t race = 0; race < qv_sim::config::race_count; ++race)
        screens.push_back({"hero_" + std::to_string(race), {HeroSelect{.race = race}}});
    screens.push_back({"looks", {HeroSelect{.race = 4, .slot = 0}}});
    return screens;
}

struct HudScreen {
    std::string name;
    qv_show::HudView view;
};

inline std::string longest_of(std::initializer_list<std::string> texts) {
    return std::ranges::max(texts, {}, [](const std::string& text) { return engine::text::sans().width(text, 1); });
}

inline std::vector<HudScreen> every_hud_screen(
    const std::function<engine::asset::Handle<engine::asset::Image>(const std::string&)>& picture) {
    using namespace qv_show;
    const auto text = [](std::string_view key) { return std::string(words(key)); };
    const Vec4 red{0.62f, 0.18f, 0.12f, 1}, green{0.16f, 0.5f, 0.26f, 1};

    HudView fight;
    fight.bars = {{{"100", 1, parts::health_colour(1)},
                   {text("hud.winded"), 0.4f, {0.25f, 0.55f, 0.9f, 1}},
                   {"", 0.7f, parts::violet}}};
    fight.statuses = {
        {longest_of({text("status.hidden_no_attacks"), text("status.spores"), text("status.skin_ready")}), 1, green},
        {longest_of({say("status.heated_left", 10), say("status.skin", 10), say("status.phase", 10)}), 0.5f, red},
        {longest_of({text("status.cover_spent"), text("status.held"), text("status.rooted"), text("status.phase_one")}),
         1, red}};
    fight.standing = filled(translate("Kills {} / 10 · Leader {}"), std::vector<std::string>{"10", "10"});
    fight.home = text("hud.home");
    fight.seed = say("hud.seed", "4294967295");
    for (const std::string_view action : {"Weapon", "Reload", "Run", "Ability", "Ultimate", "Grenade", "Scope",
                                          "Strike", "Crouch", "Overview", "View", "Wave"})
        fight.hint += key_hint(action) + " · ";
    fight.hint += text("hud.keys.robot");
    fight.banner = HudLine{filled(translate("Middle layer is turning — {} left"), std::vector<std::string>{"0:25"}),
                           parts::gold, parts::gold, longest_of({text("hud.turns_too"), text("hud.dark_too")})};
    fight.alert = HudLine{longest_of({translate("SUDDEN DEATH — health drains, no healing"),
                                      translate("A guardian of the universe came out nearby")}),
                          parts::red, parts::red};
    fight.dark = DarkView{text("hud.dark"), text("hud.dark_hint")};
    fight.notices = {{"+ 100 " + text("battle.rounds") + " · " + text("weapon.word.rifle")},
                     {text("battle.notice.grenade")},
                     {say("battle.notice.medkit", 100), 0.5f}};
    fight.weapons = WeaponsView{.name = text("weapon.rifle"),
                                .rounds = "100 / 1000",
                                .status = text("battle.reloading"),
                                .progress = 0.6f,
                                .grenades = 3,
                                .grenade_key = std::string(key_for("Grenade")),
                                .charged = true};
    constexpr std::string_view slots[] = {"sword", "pistol", "assault_rifle", "shotgun", "sniper_rifle", "railgun"};
    for (std::size_t i = 0; i < 6; ++i)
        fight.weapons->slots[i] = {picture("menu/killfeed/large/" + std::string(slots[i]) + ".png"), i != 3, i == 4};
    fight.ability = AbilityView{
        std::string(key_for("Ability")), {say("abil.denied", translate("Quantum Eraser")), 0.3f, parts::blue}, true};
    fight.ultimate = UltimateView{std::string(key_for("Ultimate")),
                                  say("abil.charging", translate("Neural breach"), 99), parts::violet};
    for (int i = 0; i < 5; ++i)
        fight.feed.push_back({.killer = longest_name,
                              .victim = longest_name,
                              .words = text("battle.not_raised"),
                              .killer_colour = parts::blue,
                              .victim_colour = parts::red,
                              .icon = picture("menu/killfeed/ult_cybers.png"),
                              .headshot = picture("menu/killfeed/headshot.png"),
                              .headshot_colour = parts::red,
                              .edge = i == 2 ? parts::gold : Vec4{},
                              .own = i == 2});
    MapView map{.size = 4,
                .phase = filled(translate("Solving · rooms going dark · {}"), std::vector<std::string>{"10:00"}),
                .own = Vec2{1.6f, 2.4f},
                .heading = 0.7f,
                .mates = {{{3.2f, 0.7f}, green}}};
    for (int i = 0; i < 16; ++i) {
        const auto biome = static_cast<qv_sim::config::Biome>(i % 12);
        map.cells.push_back({biome_colour(biome), std::string(named("biome.letters", qv_show::look_of(biome).letters)),
                             i == 9, i % 3 == 0, i % 2 == 0});
    }
    for (auto& side : map.neighbours) side.assign(4, {biome_colour(qv_sim::config::Biome::Lagoon), true});
    fight.map = map;
    fight.crosshair = CrosshairView{.gap = 9, .ready = 0.6f};
    fight.hit = HitView{{1, 0.3f, 0.25f, 1}, true};
    fight.advice = text("hud.throw");
    fight.kill = fight.feed[2];
    fight.kill->words = text("battle.headshot");
    fight.mate_marks = {{{0.17f, 0.5f}, parts::blue, say("unit.m", 140), 1.5f}};
    fight.hurt = {{0.4f, 1}, {2.8f, 0.6f}};
    fight.flashes[3] = fight.flashes[4] = 0.6f;
    fight.frame_rate = "Vulkan · 1000 fps · 1.0 ms";
    fight.mates = {{longest_name, text("duo.partner"), "100 · " + text("duo.down"), parts::blue, parts::red, 0.6f}};

    HudView down = fight;
    down.weapons.reset();
    down.ability.reset();
    down.ultimate.reset();
    down.dark.reset();
    down.advice.clear();
    down.crosshair.reset();
    down.hint = longest_of({text("duo.down_hint"), text("duo.crawl_hint")});
    down.down =
        DownView{text("duo.title"), "0:30", longest_of({text("duo.wait"), text("duo.crawl"), text("duo.raised")})};
    down.raise = 0.4f;

    HudView dead = down;
    dead.down.reset();
    dead.raise.reset();
    dead.kill.reset();
    dead.hint = text("watch.hint") + " · " + text("watch.again");
    dead.death = DeathView{say("death.by", longest_name, words("weapon.word.rifle")), say("death.place", 24, 24),
                           text("watch.again")};
    dead.respawn = filled(translate("Respawn in {}"), std::vector<std::string>{"10"});
    dead.watching = say("watch.label", longest_name);
    dead.faster = "×8";

    HudView lesson;
    lesson.bars = fight.bars;
    lesson.map = map;
    lesson.hint = fight.hint;
    lesson.weapons = fight.weapons;
    lesson.ability = fight.ability;
    lesson.notices = fight.notices;
    lesson.lesson =
        LessonView{.line = {translate("Crouch: {key:Crouch}. Crouching is quiet and low."), parts::gold, parts::gold},
                   .next = key_hint("Next", text("lesson.next")),
                   .hint = key_hint("Skip", text("lesson.skip")),
                   .fresh = 0.5f};

    BoardView board{.title = translate("Battle Royale"),
                    .columns = {"#", text("col.fighter"), text("col.kills"), text("col.status"), text("col.deaths")}};
    for (int i = 1; i <= 24; ++i)
        board.rows.push_back({{std::to_string(i), say("battle.you_dot", longest_name), "24", text("board.dead"), "24"},
                              i == 5 ? parts::gold : parts::ink,
                              i == 5 ? Vec4{1, 0.8f, 0.2f, 0.22f} : Vec4{}});
    HudView table = fight;  // seen from outside the Cube
    table.board = board;
    table.mate_marks.clear();
    table.crosshair.reset();

    HudView end;
    end.result = ResultView{
        .title = {text("end.team_won"), parts::gold},
        .subtitle = filled(translate("Time is up · {} leads with 24 kills"), std::vector<std::string>{longest_name}),
        .headshots = say("battle.headshot_kills", 24),
        .seed_entry = say("hud.seed_entry", "4294967295"),
        .tag = say("hud.match_tag", "4294967295", longest_name, text("race.Cyber") + " 2"),
        .choices = {key_hint("Next", say("end.next_seed", "4294967295")), key_hint("Next", text("end.seed")),
                    key_hint("Leave", text("end.menu"))},
        .board = board};
    end.result->death = dead.death->why;
    end.result->place = say("death.place", 24, 24);
    end.result->board.columns = {text("col.place"), text("col.fighter"), text("col.kills"), text("col.deaths"),
                                 text("col.damage")};
    HudView won = end;
    won.result->table = 0;
    return {{"hud", fight},         {"hud_won", won},     {"hud_down", down}, {"hud_dead", dead},
            {"hud_lesson", lesson}, {"hud_board", table}, {"hud_result", end}};
}

// The same on a phone, played with fingers: its texts, and all buttons that can be there.
inline qv_show::phone::ButtonsView put_on_phone(qv_show::HudView& hud, const TouchArea& area, float scale) {
    using enum TouchButton;
    const auto text = [](std::string_view key) { return std::string(words(key)); };
    const auto grown = [by = 1 / qv_show::phone::hud_unit](const Rect& rect) {
        return Rect{rect.left * by, rect.top * by, rect.width * by, rect.height * by};
    };
    qv_show::phone::ButtonsView buttons{.safe = grown(area.safe),
                                        .unit = qv_show::phone::hud_unit * area.scale / scale,
                                        .grenade = text("phone.grenade")};
    const bool watches = !hud.watching.empty(), stands = hud.weapons.has_value();
    for (std::size_t i = 0; i < touch_button_count; ++i) {
        const auto button = static_cast<TouchButton>(i);
        if (hud.board && (button == joystick || button == left_fire || button == weapons)) continue;
        const bool moves = button == joystick || button == TouchButton::view;
        if (button == map ? hud.map.has_value() : moves ? hud.bars && !watches : stands)
            buttons.places[i] = grown(place_of(area, default_arrangement(area), button));
    }
    if (!hud.result && !hud.board) buttons.pause = 0;
    for (qv_show::MateMark& mark : hud.mate_marks) mark = {{0.4f, 0.5f}, mark.colour};
    hud.hint = watches ? text("phone.watch") : hud.down ? longest_of({text("phone.down"), text("phone.crawl")}) : "";
    if (hud.result) {
        hud.result->choices.clear();
        buttons.keys = {{text("phone.net_end"), 0}, {text("phone.menu"), 1}};
    }
    if (watches) buttons.keys = {{text("again.label"), 0}, {"×8", 1}};
    if (!hud.lesson) return buttons;
    buttons.keys = {{text("lesson.next"), 0}, {text("lesson.skip"), 1}};
    hud.lesson->hint.clear();
    hud.lesson->line.text = translate("Run to the next cover: {key:Move}, {key:Run}.");
    return buttons;
}

}  // namespace qv_game
