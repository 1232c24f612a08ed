#pragma once

#include <filesystem>
#include <span>
#include <string>

#include "engine/app/app.hpp"

// The world at the end of a run as text, for comparing two builds line by line. Nothing in it depends on addresses.
namespace brenic::dumps {

// Every schedule with its systems in order, and the phases that they belong to.
std::string schedule_text(const engine::app::App& app);

// Every entity in order of creation, with its set of components. `frame_ticks`: the world's tick before each frame.
std::string entity_text(const engine::ecs::World& world, std::span<const engine::ecs::Tick> frame_ticks);

// Logs "NAME: written to PATH" or the error; false on failure.
bool write(std::string_view name, const std::filesystem::path& path, std::string_view text);

}  // namespace brenic::dumps
