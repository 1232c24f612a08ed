// How quickly the game responds, in a match of 24 hard bots without a window:
//
//     bench_qv_game_answer [FRAMES A SECOND]
//
// Prints how long it takes until a match is on the screen, from the start of the program and from Enter for the next
// match, after how many frames a key moves the fighter in the picture, and how long the main thread takes for a frame.
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <fmt/core.h>
#include <vector>

#include "brenic/program.hpp"
#include "engine/window/input.hpp"
#include "qv_base/build.hpp"
#include "qv_game/cli/parse.hpp"
#include "qv_game/frame.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

namespace {

using namespace qv_game;
using engine::app::Phase;
using engine::ecs::View;
using engine::window::Input;
using engine::window::Key;
using std::chrono::steady_clock;

constexpr int presses = 60, pause = 24;  // frames between a press and the next

double ms_since(steady_clock::time_point start) {
    return std::chrono::duration<double, std::milli>(steady_clock::now() - start).count();
}

struct Watch {
    std::chrono::nanoseconds frame;
    steady_clock::time_point asked = steady_clock::now(), began = asked;
    int frames = 0, pressed_at = -1, done = 0;
    Vec3 feet;
    std::vector<int> waited;
    std::vector<double> times;
    bool again = false;
    const Battle* battle = nullptr;
};

void act(Watch& watch, const View& view) {
    watch.began = steady_clock::now();
    view.write<engine::app::Clock>()->edit().next_delta = watch.frame;
    Input& input = view.write<Input>()->edit();
    input.next_frame();
    ++watch.frames;
    if (watch.battle == nullptr || watch.battle->sim()->tick < watch.battle->sim()->mode->plan.scramble_end + 60)
        return;
    const bool down = watch.frames % pause == 0;
    input.keys.set(static_cast<std::size_t>(watch.done % 2 == 0 ? Key::w : Key::s), down);
    if (!down) input.keys.release_all();
    if (down) {
        watch.pressed_at = watch.frames;
        watch.feet = watch.battle->shown.fighters[watch.battle->player].feet;
    }
}

void look(Watch& watch, const View& view) {
    watch.times.push_back(ms_since(watch.began));
    ClientState& state = view.world().need<ClientState>();
    if (state.battle.get() != watch.battle) {
        fmt::print("{} to a match: {:.0f} ms\n", watch.again ? "from Enter" : "from the start", ms_since(watch.asked));
        watch.battle = state.battle.get();
        watch.times.clear();
        if (watch.again) engine::app::ask_to_exit(view, 0);
    }
    if (watch.pressed_at < 0 || watch.again) return;
    if (state.battle->shown.fighters[state.battle->player].feet != watch.feet || watch.frames - watch.pressed_at > 30) {
        watch.waited.push_back(watch.frames - watch.pressed_at);
        watch.pressed_at = -1;
        if (++watch.done < presses) return;
        std::ranges::sort(watch.waited);
        std::ranges::sort(watch.times);
        const auto& times = watch.times;
        fmt::print("from a key to its picture: {} frames later in the median, {} in the worst of {}\n",
                   watch.waited[presses / 2], watch.waited.back(), presses);
        fmt::print(
            "the main thread, without drawing: {:.2f} ms in the median, {:.2f} in 99 of 100 frames, {:.2f} at most\n",
            times[times.size() / 2], times[times.size() * 99 / 100], times.back());
        watch.again = true;
        watch.asked = steady_clock::now();
        state.requests.push_back(StartMatch{state.battle->scenario});
    }
}

}  // namespace

int main(int count, char** arguments) {
    const double rate = count > 1 ? std::atof(arguments[1]) : 60;
    const char* typed[] = {"--no-menu", "--seed", "7", "--pilots", "hard"};
    auto launch = cli::check_launch(cli::parse(typed).value()).value();
    Watch watch{.frame = std::chrono::nanoseconds(static_cast<std::int64_t>(1e9 / rate))};
    brenic::ProgramSpec spec{.title = "Quarvel",
                             .version = std::string(qv_base::build::version),
                             .name = "answer",
                             .settings_name = "quarvel-bench",
                             .prefix = "QUARVEL",
                             .width = 64,
                             .height = 36,
                             .shot = brenic::shot::Options{.frames = 1'000'000, .count = 0}};
    brenic::run_program(spec, [&](engine::app::App& app) {
        app.world.insert(Input{});
        add_game(app, {.launch = launch});
        app.add(Phase::input, "act", [&](const View& view) { act(watch, view); });
        app.add(Phase::last, "look", [&](const View& view) { look(watch, view); });
    });
}
