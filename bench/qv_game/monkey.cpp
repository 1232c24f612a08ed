// Plays the client at random, without a window, and tells where it ends up that no player should:
//
//     bench_qv_game_monkey [SEED] [FRAMES] [OPTIONS OF THE GAME, as --lang ru]
//
// With keys, a pad or fingers it chooses what stands on the pages, fights, dies, wins, hosts games and leaves them. Now
// and then it wants back to the main list. Every new place is a line, with the frame and what was done last; whoever
// changes the pages finds faults there that nobody has thought of. It hosts real games, so give it a network of its
// own:
//
//     unshare -rn sh -c 'ip link set lo up; build/dev/bench_qv_game_monkey 7' 2>log
#include <SDL.h>
#include <cstdlib>
#include <random>
#include <thread>

#include "brenic/program.hpp"
#include "engine/window/window.hpp"
#include "own_folder.hpp"
#include "playing.hpp"
#include "qv_game/cli/parse.hpp"
#include "qv_game/net/session_step.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

namespace {

using namespace qv_game;
using engine::ui::Id, engine::ui::Tree;
using engine::window::Input, engine::window::Key, engine::window::PadButton, engine::window::Touch;
using qv_show::Page;

template <class... Kinds>
bool is(const Menu::AnyPage& page) {
    return (std::holds_alternative<Kinds>(page) || ...);
}

std::string place_of(const ClientState& state) {
    constexpr const char* pages[] = {"main",  "play",  "heroes", "chapters", "network", "settings",
                                     "pause", "exit?", "cards",  "turns",    "arrange"};
    static_assert(std::size(pages) == std::variant_size_v<Menu::AnyPage>);
    std::string text;
    for (const auto& page : state.menu.pages) text += fmt::format("{} ", pages[page.index()]);
    if (state.menu.open() && is<NetworkPage>(state.menu.pages.back()))
        text += fmt::format("{} ", static_cast<int>(state.menu.choices.net.screen));
    if (state.coming.valid()) text += "coming ";
    if (!state.battle || state.battle->backdrop) return text + (state.battle ? "cube" : "nothing");
    const Battle& battle = *state.battle;
    const bool net = std::holds_alternative<NetMatch>(battle.match);
    text += net ? "net" : qv_base::name_of(battle.scenario.mode);
    if (const Sim* sim = battle.sim())
        text += sim->results ? " over" : sim->fighters[battle.player].in_play ? "" : " dead";
    return text;
}

// What may be so for a moment, but not for long.
std::string_view nonsense(const ClientState& state) {
    const Menu& menu = state.menu;
    const Battle* match = state.battle && !state.battle->backdrop ? state.battle.get() : nullptr;
    const bool net = match && std::holds_alternative<NetMatch>(match->match);
    const bool over = match && match->sim() && match->sim()->results;
    const bool rests = !state.coming.valid() && state.requests.empty();
    const bool main = menu.open() && !is<Pause, Cards, Turns>(menu.pages.front());
    if (rests && !menu.later.empty()) return "nobody does what the menu has asked for";
    if (rests && menu.waits) return "the menu waits for nothing";
    if (rests && !match && !menu.open()) return "neither a page nor a match";
    if (!match && menu.open() && !main) return "a page of the fight without one";
    if (rests && match && main) return "the menu over a match";
    if (over && menu.open() && is<Cards, Turns>(menu.pages.back())) return "a page of the fight after its end";
    if (net != (menu.choices.net.screen == NetGame::Screen::battle) && !over) return "the network is elsewhere";
    if (std::holds_alternative<Phone>(state.device) != menu.choices.fingers) return "pages for other hands";
    return "";
}

class Monkey {
  public:
    Monkey(engine::app::App& app, std::uint64_t seed) : app_(app), draws_(seed) {}

    void play(long frames) {
        for (frame_ = 1; frame_ <= frames; ++frame_) {
            const auto& session = state().session;
            if (state().coming.valid() && now_and_then(30)) state().coming.wait();  // much may be done meanwhile
            if (session.has_link() || session.serves_friends())                     // servers keep real time
                std::this_thread::sleep_for(std::chrono::milliseconds(8));
            else
                app_.world.need<engine::app::Clock>().next_delta = (any(3) + 1) * one_tick;
            act();
            app_.frame();  // also after it was asked to quit
            input().next_frame();
            watch();
        }
    }
    int faults = 0;

  private:
    ClientState& state() { return app_.world.need<ClientState>(); }
    Input& input() { return app_.world.need<Input>(); }
    std::size_t any(std::size_t count) { return draws_() % count; }
    bool now_and_then(std::size_t frames) { return any(frames) == 0; }

    void fault(std::string_view what) {
        ++faults;
        fmt::print("{}: FAULT: {}: {}\n", frame_, what, place_);
    }
    void watch() {
        if (const std::string now = place_of(state()); now != place_) {
            place_ = now;
            fmt::print("{}: {}  ({})\n", frame_, place_, done_);
            std::fflush(stdout);
        }
        const std::string_view odd = nonsense(state());
        odd_for_ = odd.empty() || odd != odd_ ? 0 : odd_for_ + 1;
        odd_ = odd;
        if (odd_for_ == 10) fault(odd);
        const bool home = state().menu.open() && is<MainList>(state().menu.pages.back());
        if (home) homeward_ = 0;
        if (homeward_ > 0 && ++homeward_ == 3000) fault("no way home");
    }

    void act() {
        if (now_and_then(400)) hands_ = static_cast<Hands>(any(3));
        // Rather at the worst moment: as a match comes, or begins.
        const bool changes = state().coming.valid() || (state().menu.open() && is<Cards>(state().menu.pages.front()));
        if (now_and_then(changes ? 10 : 400) && homeward_ == 0) homeward_ = 1;
        if (now_and_then(300)) app_.world.need<engine::window::Window>().focused = !now_and_then(4);
        if (now_and_then(250)) change_the_match();
        let_go();
        using enum NetGame::Screen;
        const auto screen = state().menu.choices.net.screen;
        if (!now_and_then(screen == connecting || screen == starting ? 60 : 3)) return;
        const bool open = state().menu.open();
        const Tree& tree = open ? *state().menu.tree : *state().hud;
        if (open && is<Pause>(state().menu.pages.back()) && !now_and_then(4))
            return choose(tree, qv_show::id_of(Page::pause, homeward_ > 0 ? 2 : 0));  // leave it or go on
        if (homeward_ > 0 && !now_and_then(4)) return go_back();
        if (open ? !now_and_then(3) : now_and_then(20)) return choose(tree, something(tree));
        if (hands_ == Hands::keys) use_keys();
        if (hands_ == Hands::pad) use_pad();
        if (hands_ == Hands::fingers) touch(Touch::Stage::began, {any(1280) * 1.0f, any(720) * 1.0f});
    }

    // An element that stands there, rather one that begins a match.
    Id something(const Tree& tree) {
        using qv_show::NetRow, qv_show::id_of;
        constexpr auto row = [](auto which) { return static_cast<std::size_t>(which); };
        constexpr Id begins[] = {id_of(Page::play_setup, row(qv_show::PlayRow::start)),
                                 id_of(Page::heroes, qv_show::hero_fight),
                                 id_of(Page::network, row(NetRow::host)),
                                 id_of(Page::network, row(NetRow::game)),
                                 id_of(Page::network, row(NetRow::room)),
                                 id_of(Page::network, row(NetRow::start))};
        for (int i = 0; i < 3; ++i)
            if (const Id id = begins[any(std::size(begins))]; tree.where(id)) return id;
        std::vector<Id> ids;
        for (const auto& piece : tree.pieces())
            if (piece.id != 0 && (ids.empty() || ids.back() != piece.id)) ids.push_back(piece.id);
        return ids.empty() ? 0 : ids[any(ids.size())];
    }
    void choose(const Tree& tree, Id id) {
        const auto place = tree.where(id);
        if (!place) return;
        const auto element = qv_show::element_of(id);
        done_ = fmt::format("chose {} {} {}", static_cast<int>(element.page), element.row, element.index);
        const Vec2 at{place->left + place->width * (any(9) + 0.5f) / 9, place->top + place->height / 2};
        if (hands_ == Hands::fingers) return touch(Touch::Stage::began, at);
        input().pointer = at;
        input().pointer_moved = true;
        input().buttons.set(0, true);
    }
    void go_back() {
        if (hands_ == Hands::keys) press(Key::escape);
        if (hands_ == Hands::pad) press(now_and_then(2) ? PadButton::b : PadButton::start);
        if (hands_ == Hands::fingers) {
            const Tree& tree = state().menu.open() ? *state().menu.tree : *state().hud;
            choose(tree, something(tree));
        }
    }

    void press(Key key) {
        done_ = fmt::format("key {}", static_cast<int>(key));
        input().keys.set(static_cast<std::size_t>(key), true);
    }
    void press(PadButton button) {
        done_ = fmt::format("pad {}", static_cast<int>(button));
        if (input().pads.empty()) input().pads.resize(1);
        input().pads.front().buttons.set(static_cast<std::size_t>(button), true);
    }
    void touch(Touch::Stage stage, Vec2 at) {
        if (stage == Touch::Stage::began) fingers_.push_back({++last_finger_, stage, at});
        input().touches.push_back({last_finger_, stage, at});
    }
    void use_keys() {
        constexpr const char* texts[] = {"7", "a", "Ж", "é", "中", "127.0.0.1", "{key:Jump}", "%s", " "};
        if (now_and_then(10)) input().text = texts[any(std::size(texts))];
        if (now_and_then(3)) input().motion = {any(400) - 200.0f, any(200) - 100.0f};
        if (now_and_then(4)) return input().buttons.set(any(engine::window::button_count), true);
        press(static_cast<Key>(now_and_then(8) ? 224 + any(8) : 4 + any(96)));
    }
    void use_pad() {
        if (now_and_then(100)) return input().pads.clear();
        press(static_cast<PadButton>(any(engine::window::pad_button_count)));
        input().pads.front().left = {any(3) - 1.0f, any(3) - 1.0f};
        input().pads.front().right = {any(3) - 1.0f, any(3) - 1.0f};
    }
    // Each thing that is held, after some frames.
    void let_go() {
        const auto loosen = [&](auto& switches) {
            for (std::size_t i = 0; i < switches.held.size(); ++i)
                if (switches.held[i] && now_and_then(5)) switches.set(i, false);
        };
        loosen(input().keys);
        loosen(input().buttons);
        for (auto& pad : input().pads) loosen(pad.buttons);
        std::erase_if(fingers_, [&](Touch& finger) {
            const bool goes = now_and_then(5);
            finger.stage = goes ? Touch::Stage::ended : Touch::Stage::moved;
            if (now_and_then(3)) finger.position = finger.position + Vec2{any(100) - 50.0f, any(100) - 50.0f};
            input().touches.push_back(finger);
            return goes;
        });
    }

    // What the rest of a match would bring in minutes: death, victory, defeat of all, a full bar, another ability.
    void change_the_match() {
        auto* host = state().battle && !state().battle->backdrop ? state().battle->host() : nullptr;
        if (host == nullptr) return;
        auto& own = host->sim.fighters[state().battle->player];
        const std::size_t what = any(5);
        for (const auto& fighter : host->sim.fighters)
            if (what == 2 || (what < 2 && (&fighter == &own) == (what == 0)))
                host->sim.damage.push_back({.target = fighter.number, .amount = 10'000'000});
        if (what > 2) own.ability = static_cast<qv_sim::config::Ability>(any(7));
        if (what > 2) own.ultimate.charge = 1'000'000'000;
        done_ = fmt::format("change {}", what);
    }

    engine::app::App& app_;
    std::mt19937_64 draws_;
    long frame_ = 0;
    Hands hands_ = Hands::keys;
    std::vector<Touch> fingers_;
    std::uint64_t last_finger_ = 0;
    std::string place_, done_;
    std::string_view odd_;
    int odd_for_ = 0, homeward_ = 0;  // frames
};

}  // namespace

int main(int count, char** arguments) {
    const std::uint64_t seed = count > 1 ? std::strtoull(arguments[1], nullptr, 10) : 1;
    const long frames = count > 2 ? std::atol(arguments[2]) : 20'000;
    const std::vector<const char*> options(arguments + std::min(count, 3), arguments + count);
    const cli::Launch launch = cli::check_launch(cli::parse(options).value()).value();
    const OwnFolder folder;
    setenv("XDG_CONFIG_HOME", folder.path.c_str(), 1);
    SDL_setenv("SDL_VIDEODRIVER", "dummy", 1);
    SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
    const brenic::ProgramSpec spec{.name = "monkey",
                                   .settings_name = "quarvel",
                                   .prefix = "QUARVEL",
                                   .width = launch.args.size.width,
                                   .height = launch.args.size.height,
                                   .shot = brenic::shot::Options{.count = 0}};
    return brenic::run_program(spec, [&](engine::app::App& app) {
        auto window = engine::window::Window::open({.title = "monkey", .application = "monkey"}).value();
        window.width = spec.width;
        window.height = spec.height;
        app.world.insert(std::move(window));
        app.world.insert(Input{});
        ClientState state{.launch = launch};
        state.session = Session(session_options(launch));
        add_game(app, std::move(state));
        // Few pictures are drawn, so that it is quick; with them goes what the card no longer needs.
        app.add(engine::app::Phase::last, "look_away", [](const engine::ecs::View& view) {
            view.write<engine::scene::Canvas>()->unmarked().wanted = view.get<engine::app::Clock>()->frame % 200 < 4;
        });
        app.runner = [&](engine::app::App& running) {
            Monkey monkey(running, seed);
            monkey.play(frames);
            fmt::print("{} faults\n", monkey.faults);
            return monkey.faults > 0 ? 1 : 0;
        };
    });
}
