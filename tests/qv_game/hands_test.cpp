#include <SDL.h>
#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>
#include <set>

#include "brenic/program.hpp"
#include "engine/asset/library.hpp"
#include "engine/asset/png.hpp"
#include "engine/scene/drawing.hpp"
#include "engine/window/window.hpp"
#include "own_folder.hpp"
#include "qv_game/cli/parse.hpp"
#include "qv_game/frame.hpp"
#include "qv_game/touch/match_buttons.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

// Plays matches in the real client, from its menu to the next match, with the input of a pad or of fingers.
// HANDS_PICTURES=FOLDER also draws what the player sees on the way.
namespace qv_game {
namespace {

using engine::window::Input;
using engine::window::Pad;
using engine::window::PadButton;
using engine::window::Touch;
using enum Touch::Stage;
using qv_show::Page;

// A key that a text names but the player's device lacks; empty if there is none.
std::string foreign_key(std::string text, Hands own) {
    for (std::size_t at = text.find("\u00A0"); at != text.npos; at = text.find("\u00A0")) text.replace(at, 2, " ");
    const auto has = [&](std::string_view name, Hands hands) {
        return std::ranges::any_of(key_names(), [&](const KeyName& key) {
            return !name.empty() && name == key.names[static_cast<std::size_t>(hands)];
        });
    };
    constexpr std::string_view labels[] = {"Start", "Back", "Next", "Skip", "Play again",
                                           "×8",    "◀",    "▶",    "▲",    "▼"};  // of buttons as well
    for (const std::string_view between = " · "; !text.empty();) {
        const std::size_t end = std::min(text.find(between), text.size());
        const std::string hint = text.substr(0, end), name = hint.substr(0, hint.find(" — "));
        text.erase(0, end + between.size());
        const bool label = name == hint && std::ranges::count(labels, name) > 0;
        for (const Hands other : {Hands::keys, Hands::pad, Hands::fingers})
            if (has(name, other) && !has(name, own) && !label) return name;
        if (own != Hands::keys && (hint.contains("mouse") || hint.contains("lick"))) return hint;
        if (own != Hands::fingers && (hint.contains("Tap ") || hint.contains("tap "))) return hint;
    }
    return "";
}

class Player {
  public:
    explicit Player(engine::app::App& app) : app_(app) {}

    ClientState& state() { return app_.world.need<ClientState>(); }
    Input& input() { return app_.world.need<Input>(); }
    void focus(bool on) { app_.world.need<engine::window::Window>().focused = on; }

    void frames(int count) {
        for (int i = 0; i < count; ++i) {
            app_.world.need<engine::app::Clock>().next_delta = std::chrono::milliseconds(50);
            app_.frame();
            input().next_frame();
            read(*state().hud);
            if (state().menu.open()) read(*state().menu.tree);
        }
    }
    void read(const engine::ui::Tree& page) {
        for (const engine::ui::Piece& piece : page.pieces())
            if (const std::string key = foreign_key(std::string(piece.words), current_hands());
                !key.empty() && told_.insert(key).second)
                ADD_FAILURE() << "a key that this device lacks: " << piece.words;
    }
    bool reads(std::string_view text) {
        return std::ranges::any_of(state().hud->pieces(), [&](const auto& piece) { return piece.words == text; });
    }
    // Background work takes as long as the machine needs.
    void until(std::string_view what, const std::function<bool()>& there) {
        const auto start = std::chrono::steady_clock::now();
        while (!there()) {
            if (std::chrono::steady_clock::now() - start > std::chrono::minutes(2))
                throw std::runtime_error(fmt::format("never came: {}", what));
            frames(1);
            if (state().coming.valid()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    void look(const std::string& name) {
        static const char* folder = std::getenv("HANDS_PICTURES");
        if (folder == nullptr) return;
        const auto& canvas = app_.world.need<engine::scene::Canvas>();
        looks = true;
        frames(3);
        looks = false;
        std::vector<std::uint8_t> rgb;
        for (std::size_t i = 0; const std::byte value : canvas.device->read(canvas.screen))
            if (i++ % 4 != 3) rgb.push_back(static_cast<std::uint8_t>(value));
        const auto png = engine::asset::write_png(canvas.width, canvas.height, rgb).value();
        std::ofstream(fmt::format("{}/{}.png", folder, name), std::ios::binary)
            .write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size()));
    }
    static inline bool looks = false;

    // ---- a pad
    Pad& pad() { return input().pads.front(); }
    void hold(PadButton button, bool down = true) { pad().buttons.set(static_cast<std::size_t>(button), down); }
    void press(PadButton button) {
        hold(button);
        frames(2);
        hold(button, false);
        frames(1);
    }

    // ---- fingers
    void touch(std::uint64_t finger, Touch::Stage stage, Vec2 at) { input().touches.push_back({finger, stage, at}); }
    void tap(Vec2 at) {
        touch(++last_finger_, began, at);
        frames(1);
        touch(last_finger_, ended, at);
        frames(1);
    }
    void tap(const engine::ui::Tree& tree, Page page, std::size_t row, std::size_t index = 0) {
        frames(7);  // to see the page first
        const auto place = tree.where(qv_show::id_of(page, row, index));
        if (!place) throw std::runtime_error(fmt::format("nothing to tap: {} {}", static_cast<int>(page), row));
        tap({place->left + place->width / 2, place->top + place->height / 2});
    }
    Vec2 middle_of(TouchButton button) {
        const auto& canvas = app_.world.need<engine::scene::Canvas>();
        const TouchScreen screen = touch_screen(state(), std::get<Phone>(state().device),
                                                {static_cast<float>(canvas.width), static_cast<float>(canvas.height)});
        const Rect place = place_of(screen.area, screen.arrangement, button);
        return Vec2{place.left + place.width / 2, place.top + place.height / 2} * screen.area.scale;
    }

    // ---- the match
    Sim& sim() { return state().battle->host()->sim; }
    Fighter& own() { return sim().fighters[state().battle->player]; }
    bool fights() { return state().battle && !state().battle->backdrop; }
    template <class PageType>
    bool sees() {
        return state().menu.open() && std::holds_alternative<PageType>(state().menu.pages.back());
    }
    // The first arrow in the dialog of World Twist that turns something now.
    std::size_t arrow() {
        const auto& arrows = std::get<Turns>(state().menu.pages.back()).arrows;
        const auto found = std::ranges::find(arrows, true, &Turns::Arrow::allowed);
        if (found == arrows.end()) throw std::runtime_error("no turn is allowed");
        return static_cast<std::size_t>(found - arrows.begin());
    }
    bool turns_the_cube() { return sim().calendar->turn && sim().calendar->turn->fighter == own().number; }
    // How far the fighter gets in half a second.
    float way() {
        const Vec3 from = own().motion.position;
        frames(10);
        return length(own().motion.position - from);
    }
    void win() {
        for (const Fighter& other : sim().fighters)
            if (other.number != own().number && other.in_play)
                sim().damage.push_back({.target = other.number, .amount = 10'000'000});
        until("the end", [&] { return bool(sim().results); });
    }

  private:
    engine::app::App& app_;
    std::uint64_t last_finger_ = 100;
    std::set<std::string> told_;
};

struct WholeMatch : testing::Test {
    OwnFolder folder;

    void SetUp() override {
        setenv("XDG_CONFIG_HOME", folder.path.c_str(), 1);
        SDL_setenv("SDL_VIDEODRIVER", "dummy", 1);
    }
    void TearDown() override { set_hands(Hands::keys); }
    void play(Device device, const std::function<void(Player&)>& script) {
        // Leaves out what takes long to make and isn't needed here: sounds, and light that is laid over rooms.
        constexpr const char* options[] = {"--seed", "7", "--size", "1280x590", "--mute", "--old-light"};
        const auto launch = cli::check_launch(cli::parse(options).value()).value();
        const brenic::ProgramSpec spec{.title = "Quarvel",
                                       .name = "hands",
                                       .settings_name = "quarvel",
                                       .prefix = "QUARVEL",
                                       .width = launch.args.size.width,
                                       .height = launch.args.size.height,
                                       .shot = brenic::shot::Options{.count = 0}};
        const int code = brenic::run_program(spec, [&](engine::app::App& app) {
            auto window = engine::window::Window::open({.title = "test", .application = "test"}).value();
            window.width = spec.width;
            window.height = spec.height;
            window.focused = true;
            app.world.insert(std::move(window));
            app.world.insert(Input{});
            app.world.need<engine::asset::Library>().blocking = false;
            add_game(app, {.launch = launch, .device = device});
            app.add(engine::app::Phase::last, "look_away", [](const engine::ecs::View& view) {
                view.write<engine::scene::Canvas>()->unmarked().wanted = Player::looks;
            });
            app.runner = [&](engine::app::App& running) {
                Player player(running);
                player.frames(2);
                script(player);
                return 0;
            };
        });
        EXPECT_EQ(code, 0);
    }
};

TEST_F(WholeMatch, ReplacesTheCubeBehindTheMenuAfterADay) {
    play(Computer{}, [](Player& player) {
        player.until("the Cube", [&] { return player.state().battle != nullptr; });
        player.sim().results = qv_sim::sim::Box(qv_sim::sim::Results{});  // after a day
        player.until("the next Cube", [&] { return player.state().battle && !player.sim().results; });
        EXPECT_TRUE(player.state().menu.main());
    });
}

TEST_F(WholeMatch, IsPlayedByAPadAlone) {
    play(Computer{}, [](Player& player) {
        using enum PadButton;
        player.input().pads.resize(2);  // one of them lies on the table
        player.frames(10);
        for (const char* page : {"pad_main", "pad_play", "pad_hero"}) {
            player.look(page);
            player.press(a);
        }
        player.until("a match", [&] { return player.fights(); });
        player.until("the cards", [&] { return player.sees<Cards>(); });
        player.press(right);
        player.look("pad_cards");
        player.press(a);
        EXPECT_EQ(player.own().ability, static_cast<qv_sim::config::Ability>(1));
        player.until("the fight", [&] { return player.sim().tick > player.sim().mode->plan.scramble_end; });

        player.look("pad_fight");
        player.pad().left = {0, -1};
        EXPECT_GT(player.way(), 0.5f);
        player.focus(false);
        player.frames(2);
        EXPECT_LT(player.way(), 0.2f);
        player.focus(true);
        EXPECT_GT(player.way(), 0.5f);
        player.input().pads.clear();
        player.frames(2);
        EXPECT_LT(player.way(), 0.2f) << "it was unplugged";
        EXPECT_EQ(current_hands(), Hands::keys);
        player.input().pads.resize(2);
        player.frames(1);
        EXPECT_EQ(current_hands(), Hands::pad);

        player.own().in_hand = qv_sim::config::Weapon::Pistol;
        *player.own().gun(qv_sim::config::Weapon::Pistol) = qv_sim::sim::Rounds{9, 0};
        const auto shots = player.own().shots;
        player.hold(right_trigger);
        player.frames(20);
        EXPECT_EQ(player.own().shots, shots + 1) << "a held trigger fires once";
        player.hold(right_trigger, false);

        player.frames(1);
        EXPECT_FALSE(player.reads(words("hud.no_rounds")));
        for (auto& gun : player.own().guns)
            if (gun) *gun = {};
        player.frames(1);
        EXPECT_TRUE(player.reads(words("hud.no_rounds")));
        player.own().ability = qv_sim::config::Ability::Ammo;
        player.frames(1);
        EXPECT_TRUE(player.reads(words("hud.no_rounds.ammo")));

        player.own().ability = qv_sim::config::Ability::WorldTwist;
        player.own().ultimate.charge = qv_sim::game::full_bar(player.sim());
        player.press(y);
        ASSERT_TRUE(player.sees<Turns>());
        for (const PadButton button : {right, up, down, left, right}) player.press(button);
        EXPECT_EQ(std::get<Turns>(player.state().menu.pages.back()).shown.focus, 0);
        EXPECT_EQ(player.own().in_hand, qv_sim::config::Weapon::Pistol);
        EXPECT_EQ(player.own().ultimate.until, 0u);
        player.pad().left = {0, -1};
        player.frames(3);
        EXPECT_EQ(std::get<Turns>(player.state().menu.pages.back()).shown.focus, 0);
        player.pad().left = {};
        player.look("pad_twist");
        for (std::size_t i = player.arrow(); i > 0; --i) player.press(right);
        player.press(a);
        EXPECT_FALSE(player.state().menu.open());
        EXPECT_TRUE(player.turns_the_cube());

        player.win();
        for (int hop = 0; hop < 5; ++hop) player.press(a);
        EXPECT_TRUE(player.sim().results) << "a winner who jumps for joy still sees the results";
        player.frames(80);
        player.look("pad_won");
        const auto& voices = player.state().audio.model->mixer();
        const auto silent = voices.dropped;
        for (int click = 0; click < 60; ++click) {
            player.state().interface_sounds.emplace_back("ui_select");
            player.frames(1);
        }
        EXPECT_EQ(voices.dropped, silent) << "a finished match takes the voices of the clicks";
        const Battle* won = player.state().battle.get();
        player.press(a);
        player.until("the next match", [&] { return player.state().battle.get() != won; });
        EXPECT_TRUE(player.fights());
    });
}

TEST_F(WholeMatch, IsPlayedByFingersAlone) {
    play(Phone{.pages = {.scale = 1.55f, .margin = 24}}, [](Player& player) {
        using enum TouchButton;
        const auto page = [&]() -> const engine::ui::Tree& { return *player.state().menu.tree; };
        const auto fingers = [&] { return std::holds_alternative<Phone>(player.state().device); };
        // The window loses the focus while a finger is on the page.
        player.touch(1, began, {5, 5});
        player.frames(1);
        player.focus(false);
        player.frames(1);
        player.focus(true);
        player.tap(page(), Page::main_list, 1);
        ASSERT_TRUE(player.sees<PlaySetup>());
        player.tap(page(), Page::play_setup, static_cast<std::size_t>(qv_show::PlayRow::start));
        ASSERT_TRUE(player.sees<HeroSelect>());
        player.tap(page(), Page::heroes, qv_show::hero_fight);
        player.until("a match", [&] { return player.fights(); });
        player.until("the cards", [&] { return player.sees<Cards>(); });
        // The cards close while a finger is on one.
        player.touch(2, began, {640, 300});
        player.until("the fight", [&] { return player.sim().tick > player.sim().mode->plan.scramble_end; });
        ASSERT_FALSE(player.state().menu.open());

        const Vec2 stick = player.middle_of(joystick), gun = player.middle_of(fire);
        const auto run_and_fire = [&] {
            player.own().in_hand = qv_sim::config::Weapon::AutoRifle;
            *player.own().gun(qv_sim::config::Weapon::AutoRifle) = qv_sim::sim::Rounds{30, 0};
            player.touch(3, began, stick);
            player.touch(3, moved, stick + Vec2{0, -300});
            player.touch(4, began, gun);
            const auto before = player.own().shots;
            EXPECT_GT(player.way(), 0.5f);
            EXPECT_GT(player.own().shots, before);
        };
        player.look("fingers_fight");
        run_and_fire();
        player.focus(false);
        player.frames(5);
        const auto shots = player.own().shots;
        EXPECT_LT(player.way(), 0.2f);
        player.focus(true);
        EXPECT_LT(player.way(), 0.2f) << "fingers may leave without an event";
        EXPECT_EQ(player.own().shots, shots);
        run_and_fire();
        player.input().pads.resize(1);
        player.frames(2);
        player.input().pads.clear();
        EXPECT_GT(player.way(), 0.5f) << "a pad that comes and goes changes nothing";
        EXPECT_TRUE(fingers());
        player.touch(3, ended, stick);
        player.touch(4, ended, gun);
        player.frames(2);

        for (int i = 0; i < 2; ++i) player.tap(player.middle_of(map));
        EXPECT_TRUE(player.state().controls.held(Control::overview));
        player.frames(20);
        player.look("fingers_overview");
        for (int i = 0; i < 2; ++i) player.tap(player.middle_of(map));

        player.own().ability = qv_sim::config::Ability::WorldTwist;
        for (int i = 0; i < 2; ++i) player.tap(player.middle_of(ability));
        ASSERT_TRUE(player.sees<Turns>()) << "a double tap turns nothing";
        player.frames(5);
        player.look("fingers_twist");
        player.tap({5, 300});
        EXPECT_FALSE(player.state().menu.open()) << "a tap beside it closes the dialog";
        player.tap(player.middle_of(ability));
        player.frames(5);
        player.tap(page(), Page::turns, player.arrow());
        EXPECT_FALSE(player.state().menu.open());
        EXPECT_TRUE(player.turns_the_cube());

        for (int i = 0; i < 2; ++i) player.tap(player.middle_of(map));
        player.win();
        player.frames(80);
        EXPECT_FALSE(player.state().controls.held(Control::overview)) << "the map stays open over the next match";
        player.look("fingers_won");
        const Battle* won = player.state().battle.get();
        player.tap(*player.state().hud, Page::control, Controls::index(Control::enter));
        player.until("the next match", [&] { return player.state().battle.get() != won; });
        EXPECT_TRUE(player.fights());
        EXPECT_TRUE(fingers());
        EXPECT_TRUE(player.state().hud->pieces().empty()) << "buttons that nobody sees";
    });
}

}  // namespace
}  // namespace qv_game
