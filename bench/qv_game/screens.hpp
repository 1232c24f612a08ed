#pragma once

#include <chrono>
#include <map>
#include <string>

#include "engine/asset/png.hpp"
#include "qv_base/files.hpp"
#include "qv_game/every_screen.hpp"

namespace qv_game {

// A picture of the menus, read once.
inline engine::asset::Handle<engine::asset::Image> picture(const std::string& path) {
    static std::map<std::string, engine::asset::Handle<engine::asset::Image>> kept;
    auto& found = kept[path];
    if (found) return found;
    if (const auto file = qv_base::read_file("assets/" + path))
        if (auto image = engine::asset::read_png({reinterpret_cast<const std::uint8_t*>(file->data()), file->size()}))
            found = engine::asset::Handle<engine::asset::Image>(std::move(*image));
    return found;
}

// How long one frame of a screen takes.
double microseconds(const auto& draw) {
    constexpr int frames = 200;
    draw();
    using Clock = std::chrono::steady_clock;
    const auto begin = Clock::now();
    for (int i = 0; i < frames; ++i) draw();
    return std::chrono::duration<double, std::micro>(Clock::now() - begin).count() / frames;
}

}  // namespace qv_game
