#include "qv_server/log.hpp"

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <climits>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <fmt/chrono.h>
#include <fmt/format.h>
#include <poll.h>
#include <sstream>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

#include "qv_base/files.hpp"

namespace qv_server {
namespace {

std::optional<std::uint64_t> number(std::string_view text) {
    std::uint64_t value = 0;
    if (text.starts_with('+')) text.remove_prefix(1);
    const auto* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    return error == std::errc{} && stop == end ? std::optional(value) : std::nullopt;
}

// A terminal that never waits, because it is opened once more. That may be forbidden after su, except as /dev/tty.
int open_terminal() {
    int terminal = -1;
    for (const auto* path : {"/dev/stdout", "/dev/tty"})
        if (terminal < 0) terminal = ::open(path, O_WRONLY | O_NONBLOCK | O_NOCTTY | O_CLOEXEC);
    return terminal;
}

// Writes to standard output what fits. A paused terminal (Ctrl-S) or a reader that hangs must not stop the server.
void print(std::string_view text) {
    static const int terminal = ::isatty(STDOUT_FILENO) ? open_terminal() : -1;
    pollfd screen{.fd = terminal < 0 ? STDOUT_FILENO : terminal, .events = POLLOUT, .revents = 0};
    while (!text.empty() && ::poll(&screen, 1, 0) > 0) {
        // A pipe that is ready takes this much at once.
        const auto written = ::write(screen.fd, text.data(), std::min<std::size_t>(text.size(), PIPE_BUF));
        if (written <= 0) return;
        text.remove_prefix(static_cast<std::size_t>(written));
    }
}

// Never waits, even if the path is a pipe that nobody reads.
int open_log(const std::string& path) {
    return ::open(path.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_NONBLOCK | O_CLOEXEC, 0666);
}

}  // namespace

std::expected<OperatorLog, std::string> OperatorLog::to_file(const std::string& path) {
    OperatorLog log;
    log.path_ = path;
    log.file_ = open_log(path);
    if (log.file_ < 0) return std::unexpected(fmt::format("журнал {}: {}", path, std::strerror(errno)));
    return log;
}

OperatorLog::OperatorLog(OperatorLog&& other) noexcept
    : path_(std::move(other.path_)), file_(std::exchange(other.file_, -1)) {}
OperatorLog& OperatorLog::operator=(OperatorLog&& other) noexcept {
    std::swap(path_, other.path_);
    std::swap(file_, other.file_);
    return *this;
}
OperatorLog::~OperatorLog() {
    if (file_ >= 0) ::close(file_);
}

void OperatorLog::follow_path() const {
    struct stat named {};
    struct stat written {};
    if (file_ < 0 || ::fstat(file_, &written) != 0) return;
    if (::stat(path_.c_str(), &named) == 0 && named.st_dev == written.st_dev && named.st_ino == written.st_ino) return;
    const int fresh = open_log(path_);
    if (fresh < 0) return;  // the old one is better than none
    ::dup3(fresh, file_, O_CLOEXEC);
    ::close(fresh);
}

void OperatorLog::write(std::string_view message) const {
    timespec now{};
    ::clock_gettime(CLOCK_REALTIME, &now);
    const auto line = fmt::format("{} {}\n", time_stamp(now), message);
    print(line);
    follow_path();
    for (std::string_view rest = line; file_ >= 0 && !rest.empty();) {
        const auto written = ::write(file_, rest.data(), rest.size());
        if (written < 0 && errno != EINTR) return;  // a full disk must not stop the server
        if (written > 0) rest.remove_prefix(static_cast<std::size_t>(written));
    }
}

std::string time_stamp(const timespec& time) {
    const std::time_t seconds = std::max<std::time_t>(time.tv_sec, 0);
    const auto milliseconds = time.tv_sec < 0 ? 0 : time.tv_nsec / 1'000'000;
    return fmt::format("{:%Y-%m-%d %H:%M:%S}.{:03}", fmt::gmtime(seconds), milliseconds);
}

std::optional<std::uint64_t> cpu_time(const char* stat_file) {
    constexpr std::uint64_t tick = 10'000;  // microseconds
    const auto text = qv_base::read_file(stat_file);
    if (!text) return std::nullopt;
    // The program's name is in parentheses and may contain anything.
    std::istringstream fields(text->substr(text->rfind(')') + 1));
    std::string field;
    for (int i = 0; i < 12; ++i) fields >> field;
    const auto user = number(field);
    fields >> field;
    const auto system = number(field);
    if (!user || !system) return std::nullopt;
    return (*user + *system) * tick;
}

std::optional<std::uint64_t> resident_memory() {
    const auto text = qv_base::read_file("/proc/self/status");
    const auto line = text ? text->find("\nVmRSS:") : std::string::npos;
    if (line == std::string::npos) return std::nullopt;
    std::istringstream fields(text->substr(line + std::strlen("\nVmRSS:")));
    std::string kibibytes;
    fields >> kibibytes;
    const auto value = number(kibibytes);
    return value ? std::optional(*value * 1024) : std::nullopt;
}

std::string megabytes(std::optional<std::uint64_t> bytes) {
    return bytes ? fmt::format("{:.1f}", static_cast<double>(*bytes) / (1 << 20)) : "н/д";
}
std::string whole_seconds(std::optional<std::uint64_t> microseconds) {
    return microseconds ? std::to_string(*microseconds / qv_net::second) : "н/д";
}

std::string statistics(const qv_netplay::RoomServer& server) {
    const auto& net = server.net();
    const auto& ours = server.counters;
    const auto& theirs = net.counters;
    const auto dropped = theirs.bad + theirs.throttled + theirs.unconnected + theirs.requests_refused;
    return fmt::format(
        "статистика: сессий {}, комнат {}, боёв {} (без комнаты {}), начато {}, окончено {}, тактов {}, шаг такта: "
        "последний "
        "{} мкс, наибольший {} мкс; опоздание наибольшее {} мс, тактов с опозданием {}; пакетов принято {} ({} байт), "
        "отправлено {} ({} байт), отброшено {}; возвратов на место {} (отказано {}); ЦП процесса {} с, память {} МБ",
        net.sessions(), net.rooms().size(), server.matches(), server.matches_without_room(), ours.matches_started,
        ours.matches_ended, ours.ticks, ours.last_tick_ns / 1000, ours.longest_tick_ns / 1000, ours.most_late / 1000,
        ours.late_ticks, ours.received, ours.received_bytes, theirs.sent, theirs.sent_bytes, dropped,
        theirs.seat_returns, theirs.returns_refused, whole_seconds(cpu_time(process_stat)),
        megabytes(resident_memory()));
}

}  // namespace qv_server
