#pragma once

#include <cstdint>
#include <expected>
#include <filesystem>
#include <functional>
#include <span>
#include <stop_token>
#include <string>
#include <system_error>
#include <vector>

#include "qv_update/release.hpp"

namespace qv_update {

// What other systems do in place of a command; a launch there hands them over.
struct Hooks {
    // The Windows shell's open verb, with what ShellExecute answers.
    std::function<std::int64_t(const std::filesystem::path&, std::span<const std::string>)> open_installer;
    // Android's PackageInstaller: 0, the system asks; 1, installs are not allowed.
    std::function<std::expected<int, std::string>(const std::filesystem::path&)> install_apk;
};

enum class Outcome : std::uint8_t {
    installed,
    started,
    confirming,
    not_allowed,
    not_authorized,
    no_pkexec,
    damaged,
    failed,
};

inline constexpr int refused = 125;  // root's half believes neither signature nor version

struct Installation {
    Outcome outcome{};
    std::string text;  // why it failed
};

// How the log and a dry run tell what installs a package.
std::string installing_text(PackageKind kind, const Release& release, const std::string& package,
                            const std::filesystem::path& file);

// Comes back when it is done, or when it is asked to stop: then whoever is still asked for a password is asked no more,
// and an installation that was allowed finishes alone.
Installation install(PackageKind kind, const Release& release, const std::string& package,
                     const std::filesystem::path& file, const Hooks& hooks, const std::stop_token& stop);

// "apt-get", as failures name it.
std::string_view tool_name(PackageKind kind);

// Starts the new version as soon as this process has ended.
std::error_code relaunch();

}  // namespace qv_update
