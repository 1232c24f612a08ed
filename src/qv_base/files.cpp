#include "qv_base/files.hpp"

#include <array>
#include <cerrno>
#include <exception>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "qv_base/text.hpp"

namespace qv_base {
namespace {

std::error_code last_error() { return {errno, std::generic_category()}; }

struct Descriptor {
    int number;
    ~Descriptor() {
        if (number >= 0) ::close(number);
    }
};

bool write_all(int file, std::string_view content) {
    while (!content.empty()) {
        const auto written = ::write(file, content.data(), content.size());
        if (written < 0 && errno != EINTR) return false;
        if (written > 0) content.remove_prefix(static_cast<std::size_t>(written));
    }
    return true;
}

}  // namespace

std::expected<std::string, std::error_code> read_file(const std::filesystem::path& path) {
    const Descriptor file{::open(path.c_str(), O_RDONLY | O_CLOEXEC)};
    if (file.number < 0) return std::unexpected(last_error());
    std::string content;
    struct stat known;
    std::array<char, 65536> part;
    try {
        if (::fstat(file.number, &known) == 0) content.reserve(static_cast<std::size_t>(known.st_size));
        for (;;) {
            const auto size = ::read(file.number, part.data(), part.size());
            if (size == 0) return content;
            if (size < 0 && errno != EINTR) return std::unexpected(last_error());
            if (size > 0) content.append(part.data(), static_cast<std::size_t>(size));
        }
    } catch (const std::exception&) {  // the file is larger than the memory
        return std::unexpected(make_error_code(std::errc::not_enough_memory));
    }
}

std::expected<std::string, std::error_code> read_text_file(const std::filesystem::path& path) {
    auto content = read_file(path);
    if (content && utf8_fault(*content)) return std::unexpected(make_error_code(std::errc::illegal_byte_sequence));
    return content;
}

std::error_code replace_file(const std::filesystem::path& path, std::string_view content, unsigned permissions) {
    std::error_code error;
    const auto there = std::filesystem::status(path, error);
    if (is_character_file(there) || is_fifo(there)) {
        const Descriptor device{::open(path.c_str(), O_WRONLY | O_CLOEXEC)};
        return device.number >= 0 && write_all(device.number, content) ? std::error_code{} : last_error();
    }
    const auto old = std::filesystem::canonical(path, error);
    const std::string place = error ? path.string() : old.string();
    error.clear();
    // Next to the old file, so that both are on one file system; with the process id, so that two programs don't clash.
    const std::string fresh = place + '.' + std::to_string(::getpid()) + ".new";
    {
        const Descriptor file{::open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, permissions)};
        if (file.number < 0) return last_error();
        if (!write_all(file.number, content) || ::fsync(file.number) != 0) error = last_error();
    }
    if (!error && ::rename(fresh.c_str(), place.c_str()) != 0) error = last_error();
    if (error) ::unlink(fresh.c_str());
    return error;
}

std::shared_ptr<const void> lock_file(const std::filesystem::path& path) {
    auto file = std::make_shared<const Descriptor>(::open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
    if (file->number < 0 || ::flock(file->number, LOCK_EX | LOCK_NB) != 0) return nullptr;
    return file;
}

}  // namespace qv_base
