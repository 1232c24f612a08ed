#include "qv_update/install.hpp"

#include <condition_variable>
#include <fcntl.h>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <mutex>
#include <optional>
#include <sys/wait.h>
#include <unistd.h>

#include "qv_base/children.hpp"
#include "qv_base/table.hpp"

namespace qv_update {

namespace {

constexpr std::string_view root_installer = "/usr/lib/quarvel/install-update";
const std::vector<std::string> installer_options{"/S", "/RUN"};

std::vector<std::string> command(const Release& release, const std::string& package) {
    return {"pkexec", std::string(root_installer), package, release.version, release.signature};
}

// Returns the status of the child when it has ended; none if we were asked to stop before that.
std::optional<int> wait_for(pid_t process, const std::stop_token& stop) {
    std::mutex mutex;
    std::condition_variable_any bell;
    std::unique_lock lock(mutex);
    int status = 0;
    while (waitpid(process, &status, WNOHANG) == 0) {
        bell.wait_for(lock, stop, std::chrono::milliseconds(100), [] { return false; });
        if (stop.stop_requested()) return std::nullopt;
    }
    return status;
}

InstallResult outcome_of(int status, std::string_view tool) {
    if (!WIFEXITED(status)) return {Outcome::failed, fmt::format("{} killed by a signal", tool)};
    const int code = WEXITSTATUS(status);
    if (code == 0) return {Outcome::installed, ""};
    if (code == 126 || code == 127) return {Outcome::not_authorized, ""};  // pkexec's own
    if (code == refused) return {Outcome::damaged, "the release signature does not match"};
    return {Outcome::failed, fmt::format("{} exit code {}", tool, code)};
}

// The package is passed as an open file, so that nothing changes if another file is given its name meanwhile.
InstallResult install_as_root(PackageKind kind, const Release& release, const std::string& package,
                              const std::filesystem::path& file, const std::stop_token& stop) {
    const int input = ::open(file.c_str(), O_RDONLY | O_CLOEXEC);
    if (input < 0)
        return {Outcome::failed, fmt::format("{}: {}", file.string(), std::system_category().message(errno))};
    const auto process = qv_base::start_child({.words = command(release, package), .input = input});
    ::close(input);
    if (!process) {
        // With an inaccessible folder on PATH, a missing program is reported as permission_denied.
        const bool missing =
            process.error() == std::errc::no_such_file_or_directory || process.error() == std::errc::permission_denied;
        return {missing ? Outcome::no_pkexec : Outcome::failed, "pkexec: " + process.error().message()};
    }
    const auto status = wait_for(*process, stop);
    return status ? outcome_of(*status, tool_name(kind)) : InstallResult{Outcome::failed, "left alone"};
}

InstallResult open_installer(const std::filesystem::path& file, const Hooks& hooks) {
    const std::int64_t answer = hooks.open_installer ? hooks.open_installer(file, installer_options) : 0;
    if (answer > 32) return {Outcome::started, ""};
    if (answer == 5) return {Outcome::not_authorized, ""};
    return {Outcome::failed, fmt::format("the installer did not start (ShellExecuteW {})", answer)};
}

InstallResult install_apk(const std::filesystem::path& file, const Hooks& hooks) {
    const auto answer = hooks.install_apk ? hooks.install_apk(file)
                                          : std::unexpected<std::string>("no installer of APKs on this system");
    if (!answer) return {Outcome::failed, "PackageInstaller: " + answer.error()};
    if (*answer == 0) return {Outcome::confirming, ""};
    if (*answer == 1) return {Outcome::not_allowed, ""};
    return {Outcome::failed, fmt::format("PackageInstaller: unknown answer {}", *answer)};
}

}  // namespace

std::string_view tool_name(PackageKind kind) {
    constexpr qv_base::Table<PackageKind, std::string_view> names{
        {"apt-get", "dnf", "pacman", "installer", "installer"}};
    return names[kind];
}

std::string installing_text(PackageKind kind, const Release& release, const std::string& package,
                            const std::filesystem::path& file) {
    if (kind == PackageKind::windows)
        return fmt::format("ShellExecuteW open {} {}", file.string(), fmt::join(installer_options, " "));
    if (kind == PackageKind::android) return "PackageInstaller " + file.string();
    return fmt::format("{}", fmt::join(command(release, package), " "));
}

InstallResult install(PackageKind kind, const Release& release, const std::string& package,
                      const std::filesystem::path& file, const Hooks& hooks, const std::stop_token& stop) {
    if (kind == PackageKind::windows) return open_installer(file, hooks);
    if (kind == PackageKind::android) return install_apk(file, hooks);
    return install_as_root(kind, release, package, file, stop);
}

std::error_code relaunch() {
    constexpr const char* wait_and_start =
        "while kill -0 \"$1\" 2>/dev/null; do sleep 0.2; done; exec /usr/bin/quarvel";
    const auto process =
        qv_base::start_child({.words = {"sh", "-c", wait_and_start, "sh", fmt::format("{}", ::getpid())},
                              .quiet = true,
                              .own_session = true});
    return process ? std::error_code() : process.error();
}

}  // namespace qv_update
