// install-update PACKAGE VERSION SIGNATURE <FILE
//
// Runs as root to install a release. It trusts nothing that the player's programs could have changed: it copies its
// input to a folder that only root can enter, and checks signature and version again before installing it.

#include <array>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <fmt/format.h>
#include <string>
#include <sys/wait.h>
#include <unistd.h>

#include "qv_base/build.hpp"
#include "qv_base/children.hpp"
#include "qv_update/install.hpp"
#include "qv_update/trust.hpp"

namespace {

using namespace qv_update;

constexpr int failed = 1;

struct Tool {
    std::string_view kind, suffix;
    std::vector<std::string> command;
};
// The system may be installing updates of its own: apt-get waits for that.
const std::array<Tool, 3> tools{{{"debian-", ".deb", {"apt-get", "install", "-y", "-o", "DPkg::Lock::Timeout=600"}},
                                 {"fedora-", ".rpm", {"dnf", "install", "-y"}},
                                 {"archlinux-", ".pkg.tar.zst", {"pacman", "-U", "--noconfirm"}}}};

int end(int code, std::string_view why) {
    fmt::print(stderr, "install-update: {}\n", why);
    return code;
}

std::string system_words() { return std::system_category().message(errno); }

struct Copy {
    std::uint64_t size = 0;
    std::string sha256, fault;
};

Copy copy_input(const std::string& path) {
    const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file < 0) return {.fault = system_words()};
    Sha256 digest;
    Copy copy;
    std::array<char, 1 << 16> bytes;
    while (copy.fault.empty()) {
        const ssize_t count = ::read(STDIN_FILENO, bytes.data(), bytes.size());
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) copy.fault = system_words();
        if (count <= 0) break;
        copy.size += static_cast<std::uint64_t>(count);
        digest.feed(bytes.data(), static_cast<std::size_t>(count));
        if (copy.size > largest_package) copy.fault = "the package is too large";
        for (ssize_t written = 0; copy.fault.empty() && written < count;) {
            const ssize_t step = ::write(file, bytes.data() + written, static_cast<std::size_t>(count - written));
            if (step < 0 && errno != EINTR) copy.fault = system_words();
            if (step > 0) written += step;
        }
    }
    ::close(file);
    copy.sha256 = digest.finish();
    return copy;
}

int run(std::vector<std::string> command) {
    const std::string name = command.front();
    const auto process = qv_base::start_child({.words = std::move(command), .own_session = true});
    if (!process) return end(failed, fmt::format("{}: {}", name, process.error().message()));
    const int status = qv_base::wait_for_child(*process);
    if (!WIFEXITED(status)) return end(failed, name + " was killed");
    const int code = WEXITSTATUS(status);
    return code == 126 || code == 127 ? failed : code;  // from pkexec these two mean "not authorised"
}

int install_copy(const Tool& tool, const std::string& file, const char* package, const char* version,
                 const char* signature) {
    const Copy copy = copy_input(file);
    if (!copy.fault.empty()) return end(failed, copy.fault);
    if (verify_signature(signature, qv_base::build::update_key, package, version, copy.size, copy.sha256) !=
        SignatureCheck::good)
        return end(refused, "the release signature does not match");
    // Somebody else has installed it since this player's game was started, which only has to restart.
    if (!is_newer(qv_base::build::version, version)) return end(0, "this release or a newer one is installed");
    std::vector<std::string> command = tool.command;
    command.push_back(file);
    return run(std::move(command));
}

}  // namespace

int main(int count, char** words) {
    if (count != 4) return end(failed, "usage: install-update PACKAGE VERSION SIGNATURE <FILE");
    const std::string_view package = words[1];
    for (const Tool& tool : tools) {
        if (!package.starts_with(tool.kind)) continue;
        std::string folder = "/var/tmp/quarvel-update-XXXXXX";
        if (!::mkdtemp(folder.data())) return end(failed, system_words());
        const std::string file = fmt::format("{}/quarvel{}", folder, tool.suffix);
        const int code = install_copy(tool, file, words[1], words[2], words[3]);
        ::unlink(file.c_str());
        ::rmdir(folder.c_str());
        return code;
    }
    return end(failed, "no such package");
}
