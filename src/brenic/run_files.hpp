#pragma once

#include <expected>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

// The log of a run: a file in the program's settings folder, locked while the program runs. Copies that run at the same
// time write logs of their own.
namespace brenic::run_files {

// $XDG_CONFIG_HOME/NAME or ~/.config/NAME; not made here.
std::optional<std::filesystem::path> settings_folder(std::string_view name);
// $XDG_CACHE_HOME/NAME or ~/.cache/NAME, for what can be made again.
std::optional<std::filesystem::path> cache_folder(std::string_view name);

// Opens the run's log, writes every log line to it from now on, and reports crashes in it: the next run keeps such a
// log as last-crash.log. PREFIX_LOG_APPEND names a log to append to instead of a new one. The error says why there is
// none.
std::expected<std::filesystem::path, std::string> open(std::string_view settings_name, std::string_view prefix);

// Adds to the run's log, if there is one.
void write(std::string_view text);

// Prints a line to stdout and to the log.
void say(std::string_view text);

}  // namespace brenic::run_files
