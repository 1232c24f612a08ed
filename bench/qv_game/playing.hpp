#pragma once

#include <algorithm>
#include <chrono>
#include <fmt/core.h>
#include <string>
#include <vector>

#include "engine/asset/library.hpp"
#include "engine/asset/png.hpp"
#include "engine/scene/drawing.hpp"
#include "qv_base/files.hpp"
#include "qv_game/frame.hpp"
#include "qv_sim/sim/sim.hpp"

// Shared by programs that play a match frame by frame, without a window.
namespace qv_game {

inline constexpr std::chrono::nanoseconds one_tick{16'666'667};

inline const Sim* match_of(engine::app::App& app) {
    const ClientState& state = app.world.need<ClientState>();
    return state.battle ? state.battle->sim() : nullptr;
}

inline void step(engine::app::App& app, std::chrono::nanoseconds time) {
    app.world.need<engine::app::Clock>().next_delta = time;
    app.frame();
}

// Runs frames until nothing has been loading for some of them.
inline void wait_for_all(engine::app::App& app, int more_frames, std::chrono::nanoseconds time) {
    const auto& library = app.world.need<engine::asset::Library>();
    for (int i = 0; i < more_frames; ++i) {
        if (library.loading() > 0) i = 0;
        step(app, time);
    }
    app.world.need<engine::scene::Canvas>().device->wait();
}

// Plays up to a tick with small pictures, then loads all that it shows in pictures of the given size.
inline void play_to(engine::app::App& app, Tick tick, std::uint32_t width, std::uint32_t height) {
    auto& canvas = app.world.need<engine::scene::Canvas>();
    canvas.width = 64;
    canvas.height = 36;
    while (!app.exit_code() && (match_of(app) == nullptr || match_of(app)->tick < tick))
        step(app, (match_of(app) != nullptr ? std::min(tick - match_of(app)->tick, 60U) : 60U) * one_tick);
    canvas.width = width;
    canvas.height = height;
    wait_for_all(app, 20, one_tick / 4);
}

inline void save_picture(const engine::scene::Canvas& canvas, const std::string& path) {
    const std::vector<std::byte> pixels = canvas.device->read(canvas.screen);
    std::vector<std::uint8_t> rgb;
    for (std::size_t i = 0; i < pixels.size(); ++i)
        if (i % 4 < 3) rgb.push_back(std::to_integer<std::uint8_t>(pixels[i]));
    if (const auto png = engine::asset::write_png(canvas.width, canvas.height, rgb))
        qv_base::replace_file(path, std::string_view(reinterpret_cast<const char*>(png->data()), png->size()));
}

}  // namespace qv_game
