#include "brenic/program.hpp"

#include <chrono>
#include <cstdlib>
#include <fmt/format.h>
#include <system_error>
#include <unistd.h>

#include "brenic/graphics.hpp"
#include "brenic/headless.hpp"
#include "brenic/present_watch.hpp"
#include "brenic/run_files.hpp"
#include "brenic/signals.hpp"
#include "engine/asset/library.hpp"
#include "engine/memory.hpp"
#include "engine/pacing.hpp"
#include "engine/scene/animation.hpp"
#include "engine/scene/drawing.hpp"
#include "engine/scene/model.hpp"
#include "engine/scene/tree.hpp"
#include "qv_base/log.hpp"
#include "qv_base/program.hpp"
#include "qv_base/text.hpp"

namespace brenic {

namespace {

using engine::app::App;
using qv_base::program_path;

constexpr qv_base::Log log{"brenic::program"};
constexpr int no_renderer = 2, not_saved = 1, broken = 1;
// Environment variables that tell a restarted program why it was restarted.
constexpr std::string_view other_backend = "GFX_RESTART", lost_card = "CARD_LOST";

std::optional<std::string> variable(const ProgramSpec& spec, std::string_view name) {
    const char* value = std::getenv(fmt::format("{}_{}", spec.prefix, name).c_str());
    return value != nullptr ? std::optional<std::string>(value) : std::nullopt;
}

std::string package_text() {
    const std::string name{qv_base::trimmed(qv_base::package_name().value_or(""))};
    return name.empty() ? "portable" : "package " + name;
}

std::string build_text() {
#ifdef NDEBUG
    constexpr std::string_view profile = "release";
#else
    constexpr std::string_view profile = "dev";
#endif
    return fmt::format("{} x86_64-linux, {}", profile, package_text());
}

void say_named(const ProgramSpec& spec, std::string_view text) {
    run_files::say(fmt::format("{}: {}", spec.name, text));
}

// Players who started the game from the desktop have no terminal to read the reason in.
void show_reason(const ProgramSpec& spec, const std::string& text) {
    if (!spec.shot && ::isatty(STDOUT_FILENO) == 0) engine::window::show_message(spec.title, text);
}
int fail(const ProgramSpec& spec, const std::string& text, int code) {
    say_named(spec, text);
    show_reason(spec, text);
    return code;
}

// What is known before anything is opened.
struct Start {
    std::expected<std::filesystem::path, std::string> log_file;
    std::optional<std::filesystem::path> remembered;
    backend::Choice choice;
    bool started_again = false;
    bool lost_card = false;  // in the previous run, which was the same process before exec
    // Not steady_clock, which stops while the machine sleeps.
    std::chrono::system_clock::time_point began = std::chrono::system_clock::now();

    // After a driver reset, or a wake-up that lost its memory, a new device works again. If the card is lost again at
    // once, retrying won't help.
    bool can_restart() const {
        return !lost_card || std::chrono::system_clock::now() - began > std::chrono::minutes(1);
    }
};

Start begin(const ProgramSpec& spec) {
    signals::listen();
    Start start{.log_file = run_files::open(spec.settings_name, spec.prefix)};
    if (auto folder = run_files::settings_folder(spec.settings_name)) start.remembered = *folder / "graphics-backend";
    start.started_again = variable(spec, other_backend).has_value();
    start.lost_card = variable(spec, lost_card).has_value();
    for (const std::string_view told : {other_backend, lost_card})  // not for programs that this one starts
        ::unsetenv(fmt::format("{}_{}", spec.prefix, told).c_str());
    auto asked = variable(spec, "BACKEND");
    start.choice = backend::choose(spec.backend, start.remembered, start.started_again, asked);

    auto path = program_path();
    run_files::say(fmt::format("{} {} ({}), program {}, backend {}", spec.name, spec.version, build_text(),
                               path ? path->string() : fmt::format("unknown ({})", path.error()),
                               backend::text_of(start.choice, spec.prefix, asked)));
    say_named(spec, start.log_file ? fmt::format("log: {}", start.log_file->string())
                                   : fmt::format("log: no file ({})", start.log_file.error()));
    for (const std::string& text : spec.start_texts) run_files::say(text);
    const std::string levels = variable(spec, "LOG").value_or("");
    if (const auto unknown = qv_base::set_log_levels(levels))
        log.warning("{}_LOG: \"{}\" names no level", spec.prefix, *unknown);
    return start;
}

GraphicsOptions graphics_options(const ProgramSpec& spec, std::span<const engine::gpu::Backend> backends) {
    GraphicsOptions wish{
        .backends = backends, .adapter = variable(spec, "ADAPTER").value_or(spec.adapter), .vsync = !spec.shot};
    wish.checks = variable(spec, "GPU_CHECKS").has_value();
    wish.blocking = spec.shot.has_value();
    if (!spec.shot) wish.kept = run_files::cache_folder(spec.settings_name).value_or("");
    if (!spec.shot || spec.shot->window)
        wish.window = engine::window::WindowOptions{.title = fmt::format("{} {}", spec.title, spec.version),
                                                    .application = spec.window_name,
                                                    .width = spec.width,
                                                    .height = spec.height};
    return wish;
}

// Mesa's shader cache is a memory-mapped file: writing to it on a full disk kills the program.
void guard_against_full_disk(const ProgramSpec& spec) {
    constexpr std::uintmax_t enough = 16 << 20;
    std::error_code fault;  // on an error, space() reports the largest number
    auto folder = run_files::cache_folder(spec.settings_name).value_or("").parent_path();
    while (folder.has_relative_path() && !std::filesystem::exists(folder, fault)) folder = folder.parent_path();
    if (std::filesystem::space(folder, fault).available >= enough) return;
    log.warning("gfx: the disk of {} is full: shaders are made anew in every run", folder.string());
    ::setenv("MESA_SHADER_CACHE_DISABLE", "true", 0);
}

int run_in_window(App& app) {
    engine::Pacing pacing;
    while (!app.exit_code() && !signals::asked_to_end()) {
        app.frame();
        pacing.wait(app.world.get<FrameCap>()->frames_per_second);
    }
    return app.exit_code().value_or(0);
}

void add_engine(App& app, const ProgramSpec& spec, OpenGraphics& open, const Start& start) {
    engine::asset::add_library(app, assets_folder(spec));
    engine::scene::add_tree(app);
    engine::scene::add_models(app);
    engine::scene::add_animation(app);
    engine::scene::add_drawing(app, {.device = open.graphics.device.get(),
                                     .renderer = open.graphics.renderer.get(),
                                     .width = spec.width,
                                     .height = spec.height});
    if (open.window) {
        engine::window::add_window(app, std::move(*open.window));
        add_present_watch(app, start.remembered, start.choice.source == backend::Source::after_other);
        app.world.insert(FrameCap{});
        app.runner = run_in_window;
    } else {
        app.world.need<engine::asset::Library>().blocking = true;
        Dumps dumps{spec.shot->dump_schedule, spec.shot->dump_assets, spec.shot->dump_entities};
        app.runner = [dumps](App& a) { return run_headless(a, dumps); };
    }
}

// Returns only if the program can't be started again.
void start_again(const ProgramSpec& spec, const Start& start, std::string_view why,
                 std::vector<std::string> arguments) {
    auto path = program_path();
    if (!path) return;
    std::vector<char*> raw;
    for (std::string& argument : arguments) raw.push_back(argument.data());
    raw.push_back(nullptr);
    ::setenv(fmt::format("{}_{}", spec.prefix, why).c_str(), "1", 1);
    if (start.log_file) ::setenv(fmt::format("{}_LOG_APPEND", spec.prefix).c_str(), start.log_file->c_str(), 1);
    ::execv(path->c_str(), raw.data());
}

// The window never got an image: the other backend may do better.
void try_other_backend(const ProgramSpec& spec, const Start& start, engine::gpu::Backend failed) {
    if (start.started_again || spec.backend != backend::Option::none || spec.shot) return;
    std::vector<std::string> arguments = spec.arguments;
    arguments.push_back("--backend");
    arguments.push_back(failed == engine::gpu::Backend::vulkan ? "gl" : "vulkan");
    start_again(spec, start, other_backend, std::move(arguments));
}

struct Outcome {
    int code = 0;
    bool window_stayed_empty = false;
};

// The app is destroyed before the graphics, which made what it holds.
Outcome run_app(const ProgramSpec& spec, const Start& start, OpenGraphics open,
                const std::function<void(App&)>& build) {
    App app;
    add_engine(app, spec, open, start);
    build(app);
    if (spec.shot) shot::add_shot(app, *spec.shot);
    Outcome outcome{.code = app.run()};
    if (const PresentWatch* watch = app.world.get<PresentWatch>()) outcome.window_stayed_empty = watch->gave_up;
    if (outcome.code == 0 && spec.shot && !shot::all_saved(app.world)) {
        say_named(spec, "the client stopped before the frame was saved");
        outcome.code = not_saved;
    }
    return outcome;
}

}  // namespace

std::filesystem::path assets_folder(const ProgramSpec& spec) {
    if (auto root = variable(spec, "ASSET_ROOT")) return std::filesystem::path(*root) / "assets";
    if (spec.assets) return *spec.assets;
    auto program = program_path();
    return program ? program->parent_path() / "assets" : "assets";
}

int run_program(const ProgramSpec& spec, const std::function<void(App&)>& build) {
    engine::keep_memory();
    Start start = begin(spec);
    auto backends = backend::plan(start.choice, spec.name, spec.prefix, variable(spec, "BACKEND"));
    if (!backends) {
        say_named(spec, backends.error());
        return no_renderer;
    }
    std::filesystem::path assets = assets_folder(spec);
    if (std::error_code fault; !std::filesystem::is_directory(assets, fault)) {
        return fail(spec,
                    fmt::format("The folder with the game's files is missing: {}. Install the game anew, or leave its "
                                "program beside that folder.",
                                assets.string()),
                    broken);
    }
    if (spec.shot) shot::start_watchdog(spec.shot->timeout, spec.name);
    for (const std::string& note : start.choice.notes) log.info("gfx: {}", note);
    try {
        guard_against_full_disk(spec);
        const GraphicsOptions wish = graphics_options(spec, *backends);
        auto open = open_graphics(wish);
        if (!open) {
            log.error("gfx: no renderer: {}", open.error());
            return fail(spec,
                        fmt::format("Nothing here can show the game ({}). It needs a desktop to open its window on, "
                                    "and a driver for Vulkan 1.3 or OpenGL 4.3: Debian has them in "
                                    "mesa-vulkan-drivers and libgl1-mesa-dri.",
                                    open.error()),
                        no_renderer);
        }
        report(open->graphics.device->card(), spec.adapter, spec.prefix);
        engine::gpu::Backend backend = open->graphics.device->card().backend;
        Outcome outcome = run_app(spec, start, std::move(*open), build);
        if (outcome.window_stayed_empty) {
            try_other_backend(spec, start, backend);
            const std::string text = spec.no_frame_text();
            run_files::say(text);
            show_reason(spec, text);
        }
        return outcome.code;
    } catch (const engine::gpu::DeviceLost& lost) {
        log.error("gfx: {}", lost.what());
        if (start.can_restart() && !spec.shot) start_again(spec, start, lost_card, spec.arguments);
        return fail(spec, lost.what(), no_renderer);
    } catch (const std::exception& fault) {
        run_files::say(fmt::format("panic: {}", fault.what()));
        show_reason(spec, fault.what());
        return broken;
    }
}

}  // namespace brenic
