#include "qv_base/children.hpp"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace qv_base {

std::expected<pid_t, std::error_code> start_child(const Child& child) {
    // If our parent ignores SIGCHLD, we and our children inherit that, and nobody learns how a child process ended.
    std::signal(SIGCHLD, SIG_DFL);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    if (child.input < 0)
        posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    else
        posix_spawn_file_actions_adddup2(&files, child.input, STDIN_FILENO);
    if (child.quiet) {
        posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
        posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    }
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    posix_spawnattr_t manner;
    posix_spawnattr_init(&manner);
    if (child.own_session) posix_spawnattr_setflags(&manner, POSIX_SPAWN_SETSID);

    std::vector<std::string> words = child.words;
    std::vector<char*> raw;
    for (std::string& word : words) raw.push_back(word.data());
    raw.push_back(nullptr);
    pid_t process = 0;
    const int fault = posix_spawnp(&process, raw.front(), &files, &manner, raw.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    posix_spawnattr_destroy(&manner);
    if (fault != 0) return std::unexpected(std::error_code(fault, std::system_category()));
    return process;
}

int wait_for_child(pid_t process) {
    int status = 0;
    while (::waitpid(process, &status, 0) < 0 && errno == EINTR) continue;
    return status;
}

}  // namespace qv_base
