#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/app/clock.hpp"
#include "engine/ecs/view.hpp"
#include "qv_base/count.hpp"

namespace engine::app {

// A frame is these phases, one after another on one thread. Within a phase, systems run in the order in which they were
// added.
enum class Phase : std::uint8_t {
    // once, before the first frame
    pre_startup,
    startup,
    post_startup,
    // every frame
    first,         // the clock
    input,         // input devices are read
    pre_update,    // systems that react to them
    fixed_loop,    // once, however many fixed updates are due
    fixed_update,  // as often as the clock's step fits into the elapsed time
    update,
    view_assets,  // entities are spawned for models that have loaded
    animation,
    after_animation,
    places,        // transforms propagate to the children
    after_places,  // last corrections, which write world places directly
    visibility,    // visibility and layers propagate to the children
    sound,
    last,
    render,
    overlay,  // 2D is drawn over the finished scene
    capture,  // the finished picture can be read back
    show,     // the finished picture goes to the window
};
inline constexpr std::size_t phase_count = qv_base::count_of<Phase>();

struct PhaseName {
    std::string_view schedule;  // several phases may make up one schedule of the printed order
    std::string_view name;
};
const PhaseName& name_of(Phase phase);

using System = std::function<void(const ecs::View&)>;

// The name of a function, without its namespaces.
template <auto function>
std::string function_name() {
    std::string_view text = __PRETTY_FUNCTION__;
    text = text.substr(text.find("function = ") + 11);
    text = text.substr(0, text.find_first_of(";]"));
    if (text.starts_with('&')) text.remove_prefix(1);
    return ecs::short_name(text);
}

// Asks the program to end after this frame. A resource; the first one counts.
struct Exit {
    int code = 0;
};
void ask_to_exit(const ecs::View& view, int code);

class App {
  public:
    App();

    ecs::World world;

    void add(Phase phase, std::string name, System system);
    template <auto function>
    void add(Phase phase) {
        add(phase, function_name<function>(), function);
    }

    // Runs one frame; the first one also runs the start-up phases.
    void frame();
    std::optional<int> exit_code() const;

    // Runs frames until the program is to exit, and returns its exit code.
    int run();
    std::function<int(App&)> runner;  // in place of the plain loop

    const std::vector<std::string>& systems(Phase phase) const;
    // Every phase with its systems, a line each.
    std::string order() const;

  private:
    struct Step {
        System system;
        ecs::Reader reader;
    };
    struct Steps {
        std::vector<Step> all;
        std::vector<std::string> names;
    };

    void run(Phase phase);

    std::array<Steps, phase_count> phases_;
    bool started_ = false;
    std::chrono::steady_clock::time_point last_frame_;
};

}  // namespace engine::app
