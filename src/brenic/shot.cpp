#include "brenic/shot.hpp"

#include <algorithm>
#include <bitset>
#include <cerrno>
#include <cstring>
#include <expected>
#include <fmt/format.h>
#include <system_error>
#include <thread>
#include <unistd.h>

#include "brenic/frame_times.hpp"
#include "brenic/run_files.hpp"
#include "engine/asset/library.hpp"
#include "engine/asset/png.hpp"
#include "engine/scene/drawing.hpp"
#include "engine/window/window.hpp"
#include "qv_base/files.hpp"
#include "qv_base/log.hpp"
#include "qv_base/text.hpp"

namespace brenic::shot {

namespace {

using engine::app::Phase;
using engine::ecs::View;
using engine::scene::Canvas;
using Stage = State::Phase;

constexpr qv_base::Log log{"brenic::shot"};
constexpr std::uint32_t most_updates_without_frame = 600;

void drive(const View& view) {
    State& state = view.write<State>()->edit();
    const bool unfinished = view.get<SceneNotReady>() != nullptr, seen = view.get<engine::window::Window>() != nullptr;
    view.write<Canvas>()->unmarked().wanted = seen || !unfinished;
    if (state.phase == Stage::done) return;
    if (state.phase == Stage::waiting) {
        const auto* library = view.get<engine::asset::Library>();
        if (unfinished || (library != nullptr && library->loading() > 0)) return;
        if (state.countdown > 0) {
            --state.countdown;
            return;
        }
        state.phase = Stage::capturing;
    }
    if (state.requested < state.paths.size()) {
        if (unfinished) return;
        ++state.requested;
        state.countdown = 0;
        return;
    }
    if (state.countdown++ < most_updates_without_frame) return;
    log.error("shot: no frame came back from the renderer in {} updates", most_updates_without_frame);
    state.phase = Stage::done;
    engine::app::ask_to_exit(view, 1);
}

std::vector<std::uint8_t> without_alpha(const std::vector<std::byte>& rgba) {
    std::vector<std::uint8_t> rgb;
    rgb.reserve(rgba.size() / 4 * 3);
    for (std::size_t i = 0; i + 4 <= rgba.size(); i += 4)
        for (std::size_t c = 0; c < 3; ++c) rgb.push_back(std::to_integer<std::uint8_t>(rgba[i + c]));
    return rgb;
}

std::expected<void, std::string> write_picture(const std::filesystem::path& path, std::uint32_t width,
                                               std::uint32_t height, std::span<const std::uint8_t> rgb) {
    std::error_code fault;
    std::filesystem::path folder = path.parent_path();
    if (!folder.empty()) std::filesystem::create_directories(folder, fault);
    if (fault) return std::unexpected(fmt::format("cannot create {}: {}", folder.string(), fault.message()));
    auto refuse = [&](std::string_view why) {
        return std::unexpected(fmt::format("cannot write {}: {}", path.string(), why));
    };
    if (qv_base::lowered(path.extension().string()) != ".png") return refuse("pictures are saved as .png");
    auto png = engine::asset::write_png(width, height, rgb);
    if (!png) return refuse(png.error());
    fault = qv_base::replace_file(path, {reinterpret_cast<const char*>(png->data()), png->size()});
    if (fault) return refuse(fault.message());
    return {};
}

void finish(const View& view, State& state) {
    state.phase = Stage::done;
    log.info("shot: frame_time {}", view.get<FrameTimes>()->report());
    log.info("shot entities={}", view.world().size());
    engine::app::ask_to_exit(view, 0);
}

// Saves the requested picture, now that the frame is drawn.
void save(const View& view) {
    State& state = view.write<State>()->edit();
    const Canvas& canvas = *view.get<Canvas>();
    if (state.phase == Stage::done || state.saved == state.requested || !canvas.drawn) return;

    const std::filesystem::path& path = state.paths[state.saved];
    std::uint32_t width = canvas.screen->shape.width, height = canvas.screen->shape.height;
    std::vector<std::uint8_t> rgb = without_alpha(canvas.device->read(canvas.screen));
    if (auto written = write_picture(path, width, height, rgb); !written) {
        state.phase = Stage::done;
        log.error("shot: frame not saved: {}", written.error());
        engine::app::ask_to_exit(view, 1);
        return;
    }
    Statistics seen = measure(rgb);
    log.info("shot: saved {} size={}x{} mean_luma={:.4f} lit={:.4f} colors={}", path.string(), width, height,
             seen.mean_luma, seen.lit, seen.colours);
    if (seen.colours < 2) log.warning("shot: the frame is blank: every pixel has the same colour");
    if (++state.saved == state.paths.size()) finish(view, state);
}

}  // namespace

std::vector<std::filesystem::path> paths(const std::filesystem::path& first, std::uint32_t count) {
    std::vector<std::filesystem::path> all;
    for (std::uint32_t i = 0; i < count; ++i) {
        std::string name = fmt::format("{}+{}{}", first.stem().string(), i, first.extension().string());
        all.push_back(i == 0 ? first : first.parent_path() / name);
    }
    return all;
}

Statistics measure(std::span<const std::uint8_t> rgb) {
    std::size_t pixels = rgb.size() / 3, lit = 0;
    double sum = 0;
    std::bitset<4096> colours;
    for (std::size_t i = 0; i < pixels; ++i) {
        const std::uint8_t* p = &rgb[i * 3];
        float luma = ((0.2126f * static_cast<float>(p[0]) + 0.7152f * static_cast<float>(p[1])) +
                      0.0722f * static_cast<float>(p[2])) /
                     255;
        sum += static_cast<double>(luma);
        if (luma > 0.06f) ++lit;
        colours.set(static_cast<std::size_t>(p[0] >> 4) << 8 | static_cast<std::size_t>(p[1] >> 4) << 4 |
                    static_cast<std::size_t>(p[2] >> 4));
    }
    auto all = static_cast<double>(std::max<std::size_t>(pixels, 1));
    return {static_cast<float>(sum / all), static_cast<float>(static_cast<double>(lit) / all),
            static_cast<std::uint32_t>(colours.count())};
}

void add_shot(engine::app::App& app, const Options& options) {
    State state{.paths = options.files.empty() ? paths(options.path, options.count) : options.files,
                .countdown = options.frames};
    for (const std::filesystem::path& path : state.paths) {
        // Unlike std::filesystem::remove, this leaves an empty folder of that name alone.
        if (::unlink(path.c_str()) != 0 && errno != ENOENT)
            log.warning("shot: cannot remove the old {}: {}", path.string(), std::strerror(errno));
    }
    app.world.insert(std::move(state));
    app.add<drive>(Phase::update);
    app.add<save>(Phase::capture);
    add_frame_times(app, !options.window);
}

bool all_saved(const engine::ecs::World& world) {
    const State* state = world.get<State>();
    return state != nullptr && state->saved == state->paths.size();
}

void start_watchdog(std::chrono::seconds limit, std::string program) {
    auto watch = [limit, program] {
        std::this_thread::sleep_for(limit);
        run_files::say(fmt::format("{}: no frame saved in {} s (--timeout), giving up", program, limit.count()));
        ::_exit(124);
    };
    try {
        std::thread(watch).detach();
    } catch (const std::system_error& fault) {
        run_files::say(fmt::format("{}: cannot start the shot watchdog: {}", program, fault.what()));
    }
}

}  // namespace brenic::shot
