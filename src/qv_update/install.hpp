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

// What replaces the install command on other systems; provided by the code that starts the game there.
struct Hooks {
    // The "open" verb of the Windows shell; returns the result of ShellExecute.
    std::function<std::int64_t(const std::filesystem::path&, std::span<const std::string>)> open_installer;
    // Android's PackageInstaller; returns 0 if the system asks the player, 1 if installs are not allowed.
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

inline constexpr int refused = 125;  // install-update exits with this if the signature is wrong

struct InstallResult {
    Outcome outcome{};
    std::string text;  // why it failed
};

// Describes for the log what installs a package.
std::string installing_text(PackageKind kind, const Release& release, const std::string& package,
                            const std::filesystem::path& file);

// Returns when it is done, or when it is asked to stop: then an open password prompt is closed, while an authorised
// installation finishes on its own.
InstallResult install(PackageKind kind, const Release& release, const std::string& package,
                      const std::filesystem::path& file, const Hooks& hooks, const std::stop_token& stop);

// "apt-get", as failures name it.
std::string_view tool_name(PackageKind kind);

// Starts the new version as soon as this process has ended.
std::error_code relaunch();

}  // namespace qv_update
