#include "brenic/run_files.hpp"

#include <array>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <execinfo.h>
#include <fcntl.h>
#include <fmt/format.h>
#include <mutex>
#include <sys/file.h>
#include <unistd.h>

#include "qv_base/files.hpp"
#include "qv_base/log.hpp"

namespace brenic::run_files {

namespace {

using Error = std::unexpected<std::string>;

// Prefixes of the log lines that report a crash.
constexpr std::string_view panic_mark = "panic: ", crash_mark = "crash: ";

// A file descriptor that closes itself, which also releases the lock on a log.
class File {
  public:
    File() = default;
    explicit File(int number) : number_(number) {}
    File(File&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
    File& operator=(File&& other) noexcept {
        std::swap(number_, other.number_);
        return *this;
    }
    ~File() {
        if (number_ >= 0) ::close(number_);
    }
    int number() const { return number_; }

  private:
    int number_ = -1;
};

struct OpenLog {
    std::mutex mutex;
    File file;
};
OpenLog& open_log() {
    static OpenLog* log = new OpenLog;  // never destroyed: static destructors may still log
    return *log;
}

std::optional<std::filesystem::path> absolute_from(const char* variable) {
    const char* value = std::getenv(variable);
    if (value == nullptr || value[0] != '/') return {};
    return value;
}

std::string refusal(const std::filesystem::path& path) {
    return fmt::format("{}: {}", path.string(), errno == EWOULDBLOCK ? "held by another copy" : std::strerror(errno));
}

// Keeps the log of a crashed run: players usually restart the game before they report a crash.
void keep_crash_log(const std::filesystem::path& log) {
    const auto text = qv_base::read_file(log);
    if (!text) return;
    for (const std::string_view mark : {panic_mark, crash_mark})
        if (text->starts_with(mark) || text->find("\n" + std::string(mark)) != text->npos)
            (void)qv_base::replace_file(log.parent_path() / "last-crash.log", *text);
}

// Truncates only once the lock is held: another copy may be writing.
std::expected<File, std::string> open_locked(const std::filesystem::path& path, bool append) {
    File file(::open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | (append ? O_APPEND : 0), 0666));
    if (file.number() < 0 || ::flock(file.number(), LOCK_EX | LOCK_NB) != 0) return Error(refusal(path));
    if (!append) keep_crash_log(path);
    while (!append && ::ftruncate(file.number(), 0) != 0)
        if (errno != EINTR) return Error(refusal(path));
    return file;
}

void write_all(int file, std::string_view text) {
    while (!text.empty()) {
        ssize_t written = ::write(file, text.data(), text.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return;
        text.remove_prefix(static_cast<std::size_t>(written));
    }
}

std::string current_exception_text() {
    std::exception_ptr current = std::current_exception();
    if (!current) return "the program was ended from within";
    try {
        std::rethrow_exception(current);
    } catch (const std::exception& e) {
        return e.what();
    } catch (...) {
        return "an unknown exception";
    }
}

std::terminate_handler earlier_handler = nullptr;

void report_panic() {
    // The failing thread may hold the mutex.
    if (open_log().mutex.try_lock()) {
        write_all(open_log().file.number(), fmt::format("{}{}\n", panic_mark, current_exception_text()));
        open_log().mutex.unlock();
    }
    if (earlier_handler != nullptr) earlier_handler();
    std::abort();
}

// A signal can interrupt anything, so this takes no lock and allocates nothing.
void report_crash(int signal) {
    const int file = open_log().file.number();
    write_all(file, crash_mark);
    if (const char* name = ::sigabbrev_np(signal)) write_all(file, name);
    write_all(file, "\n");
    std::array<void*, 64> frames;
    ::backtrace_symbols_fd(frames.data(), ::backtrace(frames.data(), static_cast<int>(frames.size())), file);
    ::raise(signal);  // now handled by the system's default action
}

void watch_for_crashes() {
    std::array<void*, 1> frame;
    ::backtrace(frame.data(), 1);  // the first call loads a library, which allocates
    // After a stack overflow the handler needs a stack of its own.
    static std::array<std::byte, 65536> room;
    const stack_t stack{.ss_sp = room.data(), .ss_flags = 0, .ss_size = room.size()};
    ::sigaltstack(&stack, nullptr);
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) {
        struct sigaction before {};
        struct sigaction now {};
        now.sa_handler = report_crash;
        now.sa_flags = static_cast<int>(SA_RESETHAND) | SA_ONSTACK;
        ::sigaction(signal, nullptr, &before);
        if (before.sa_handler == SIG_DFL) ::sigaction(signal, &now, nullptr);
    }
}

std::filesystem::path keep(File file, std::filesystem::path path) {
    {
        std::lock_guard lock(open_log().mutex);
        open_log().file = std::move(file);
    }
    static std::once_flag once;
    std::call_once(once, [] {
        earlier_handler = std::set_terminate(report_panic);
        watch_for_crashes();
        qv_base::add_log_sink([](qv_base::LogLevel, std::string_view, std::string_view line) { write(line); });
    });
    return path;
}

}  // namespace

std::optional<std::filesystem::path> settings_folder(std::string_view name) {
    if (auto base = absolute_from("XDG_CONFIG_HOME")) return *base / name;
    if (auto home = absolute_from("HOME")) return *home / ".config" / name;
    return {};
}

std::optional<std::filesystem::path> cache_folder(std::string_view name) {
    if (auto base = absolute_from("XDG_CACHE_HOME")) return *base / name;
    if (auto home = absolute_from("HOME")) return *home / ".cache" / name;
    return {};
}

std::expected<std::filesystem::path, std::string> open(std::string_view settings_name, std::string_view prefix) {
    std::string variable = fmt::format("{}_LOG_APPEND", prefix);
    if (const char* value = std::getenv(variable.c_str())) {
        std::filesystem::path path = value;
        ::unsetenv(variable.c_str());  // programs that this one starts have logs of their own
        auto file = open_locked(path, true);
        if (!file) return Error(file.error());
        return keep(std::move(*file), path);
    }

    auto folder = settings_folder(settings_name);
    if (!folder) return Error("no settings directory");
    std::error_code fault;
    std::filesystem::create_directories(*folder, fault);
    if (fault) return Error(fmt::format("{}: {}", folder->string(), fault.message()));
    std::string reason;
    for (const char* name : {"last-run.log", "last-run-2.log", "last-run-3.log", "last-run-4.log"}) {
        auto file = open_locked(*folder / name, false);
        if (file) return keep(std::move(*file), *folder / name);
        reason = file.error();
    }
    return Error(reason);
}

void write(std::string_view text) {
    std::lock_guard lock(open_log().mutex);
    if (open_log().file.number() >= 0) write_all(open_log().file.number(), text);
}

void say(std::string_view text) {
    // fmt::print would throw, but a full disk behind stdout is no reason to exit.
    const std::string line = fmt::format("{}\n", text);
    std::fputs(line.c_str(), stdout);
    std::fflush(stdout);
    write(line);
}

}  // namespace brenic::run_files
