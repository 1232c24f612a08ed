#include "qv_base/program.hpp"

#include <fcntl.h>
#include <system_error>
#include <unistd.h>

#include "qv_base/files.hpp"

namespace qv_base {

std::expected<std::filesystem::path, std::string> program_path() {
    std::error_code fault;
    const std::string path = std::filesystem::read_symlink("/proc/self/exe", fault).string();
    if (fault) return std::unexpected(fault.message());
    constexpr std::string_view replaced = " (deleted)";  // the system's mark of a file that is no longer there
    return path.ends_with(replaced) ? path.substr(0, path.size() - replaced.size()) : path;
}

std::optional<std::string> package_name() {
    const auto program = program_path();
    if (!program) return std::nullopt;
    auto text = read_text_file(program->parent_path() / "package");
    return text ? std::optional(std::move(*text)) : std::nullopt;
}

void open_standard_files() {
    int file = 0;
    while (file >= 0 && file <= STDERR_FILENO) file = ::open("/dev/null", O_RDWR);
    if (file >= 0) ::close(file);
}

}  // namespace qv_base
