#include "qv_server/run.hpp"

#include <chrono>
#include <csignal>
#include <fmt/format.h>
#include <iostream>
#include <sys/stat.h>

#include "qv_base/build.hpp"
#include "qv_base/program.hpp"
#include "qv_cube/solver.hpp"
#include "qv_match/rules.hpp"
#include "qv_netplay/identity.hpp"
#include "qv_netplay/udp_socket.hpp"
#include "qv_server/clock.hpp"
#include "qv_server/console.hpp"
#include "qv_server/log.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"

namespace qv_server {
namespace {

using qv_net::second;
using qv_net::Time;

constexpr Time longest_wait = second / 5;  // so that signals and typed commands are noticed

volatile std::sig_atomic_t stop_requested = 0;

// Notices when the program's file has been replaced and hasn't changed for a while since.
class ProgramWatch {
  public:
    explicit ProgramWatch(const std::filesystem::path& path) : path_(path), original_(identity()) {}

    bool works() const { return original_.has_value(); }
    bool replaced(Time now) {
        constexpr Time settled = 2 * second;
        if (now < next_check_) return false;
        next_check_ = now + second;
        const auto file = identity();
        if (!file || file == original_) {
            candidate_.reset();
        } else if (candidate_ != file) {
            candidate_ = file;
            seen_at_ = now;
        } else {
            return now - seen_at_ >= settled;
        }
        return false;
    }

  private:
    using Identity = std::array<std::int64_t, 5>;

    std::optional<Identity> identity() const {
        struct stat file {};
        if (::stat(path_.c_str(), &file) != 0 || !S_ISREG(file.st_mode)) return std::nullopt;
        return Identity{static_cast<std::int64_t>(file.st_dev), static_cast<std::int64_t>(file.st_ino), file.st_size,
                        file.st_mtim.tv_sec, file.st_mtim.tv_nsec};
    }

    std::filesystem::path path_;
    std::optional<Identity> original_, candidate_;
    Time next_check_ = second;
    Time seen_at_ = 0;
};

int fail(std::string_view text) {
    fmt::print(stderr, "quarvel-server: {}\n", text);
    return failed;
}

std::uint64_t seed_from_clock() {
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return static_cast<std::uint64_t>(std::max<std::int64_t>(std::chrono::nanoseconds(now).count(), 1));
}

void log_limits(const OperatorLog& log, const ServerFile& file) {
    log.write(fmt::format(
        "пределы: сессий {}, комнат {}, игроков в комнате {}, боёв {}, сессий с адреса {}, комнат с адреса {}; "
        "боты {}, опережение на старте {}, место за ушедшим {} с, список комнат {}",
        file.max_sessions, file.max_rooms, file.max_players, file.max_matches, file.max_sessions_per_ip,
        file.max_rooms_per_ip, file.bots, file.input_delay ? std::to_string(*file.input_delay) : "по связи",
        file.seat_reserve, file.list_rooms ? "отдаю" : "не отдаю"));
    log.write("режим боя: " + state_line(file.state_interval));
    log.write(file.visibility ? "игроку — только то, что он может видеть (visibility: true)"
                              : "игроку — все бойцы (visibility: false)");
    const auto& modes = file.rules().config->modes;
    log.write(fmt::format("тип игры, если комната не выбрала: {} ({})", file.mode,
                          modes.name(*modes.find_by_key(file.mode))));
    log.write(fmt::format("размер Куба, если комната не выбрала: {0}×{0}×{0}", file.cube));
}

// The server, and what makes it stop.
class Service {
  public:
    Service(const RunArgs& args, const OperatorLog& log, qv_netplay::UdpSocket& socket,
            const qv_netplay::RoomServerSettings& settings)
        : args_(args), log_(log), socket_(socket), server_(settings, socket, &threads_) {
        server_.clock = [this] { return clock_.now(); };
        server_.nanoseconds = [this] { return clock_.nanoseconds(); };
        next_statistics_ = qv_net::later(clock_.now(), duration_of_seconds(args.settings.stats_every));
        if (!args.settings.no_stdin) console_.start(std::cin);
        qv_cube::prepare_solver();
        if (args.settings.exit_on_update.value_or(args.settings.no_stdin)) watch_program();
    }

    int serve() {
        for (;;) {
            const Time now = clock_.now();
            if (const auto error = server_.step(now)) return fail(fmt::format("ошибка сокета: {}", error.message()));
            log_events();
            if (args_.settings.stats_every > 0 && now >= next_statistics_) {
                log_.write(statistics(server_));
                next_statistics_ = qv_net::later(now, duration_of_seconds(args_.settings.stats_every));
            }
            if (run_typed_commands() || is_done(now)) return stop(ended);
            if (watch_ && watch_->replaced(now)) {
                log_.write("файл программы заменён: завершаюсь, служба запустит новую версию");
                return stop(replaced);
            }
            socket_.wait(std::min(qv_net::since(clock_.now(), server_.next_deadline()), longest_wait));
        }
    }

  private:
    void watch_program() {
        const auto path = qv_base::program_path();
        if (path) watch_.emplace(*path);
        if (watch_ && !watch_->works()) watch_.reset();
        if (watch_)
            log_.write(fmt::format("слежу за файлом программы {}: заменят — завершусь, служба запустит новый",
                                   path->string()));
    }
    void log_events() {
        for (const auto& event : std::exchange(server_.events, {})) {
            matches_ += std::holds_alternative<qv_netplay::MatchEnded>(event);
            log_.write(line_of(event));
        }
    }
    // Carries out typed commands; true when the server has to stop.
    bool run_typed_commands() {
        for (const auto& line : console_.take()) {
            if (line.empty()) {
                log_.write("стандартный ввод закончился: завершаюсь (чтобы работать без него, есть --no-stdin)");
                return true;
            }
            if (line == "quit" || line == "exit" || line == "stop") return true;
            if (line == "stats")
                log_.write(statistics(server_));
            else
                log_.write(fmt::format("неизвестная команда «{}»: есть quit и stats", line));
        }
        return stop_requested;
    }
    bool is_done(Time now) const {
        return (args_.exit_after_matches && matches_ >= *args_.exit_after_matches) ||
               (args_.duration && now / second >= *args_.duration);
    }
    int stop(int status) {
        server_.say_goodbye();
        log_events();
        log_.write(statistics(server_));
        log_.write("сервер остановлен, клиентам сообщено");
        return status;
    }

    const RunArgs& args_;
    const OperatorLog& log_;
    qv_netplay::UdpSocket& socket_;
    Clock clock_;
    qv_netplay::Threads threads_;
    qv_netplay::RoomServer server_;
    Console console_;
    std::optional<ProgramWatch> watch_;
    std::uint64_t matches_ = 0;  // that have ended
    Time next_statistics_ = 0;
};

}  // namespace

std::string version_line(const qv_match::RuleSet& rules, bool short_match) {
    return fmt::format("quarvel-server {}: протокол {}, сборка {:016x}, настройки {:016x}{}", qv_base::build::version,
                       qv_net::protocol_number, qv_netplay::identity_of(rules).build, rules.fingerprint,
                       short_match ? " (короткий бой)" : "");
}

std::string state_line(std::uint8_t interval) {
    return fmt::format("бой считает сервер, игры показывают; посылка состояния раз в {} такт. ({:.1f} в секунду)",
                       interval, 60.0 / std::max<int>(interval, 1));
}

int run(const RunArgs& args) {
    const auto& file = args.settings;
    OperatorLog log;
    if (file.log) {
        auto opened = OperatorLog::to_file(*file.log);
        if (!opened) return fail(opened.error());
        log = std::move(*opened);
    }
    auto settings = server_settings(file, file.seed.value_or(seed_from_clock()));
    settings.net.start_delay =
        qv_base::saturate<Time>(static_cast<double>(qv_match::genesis_seconds()) * static_cast<double>(second));

    auto socket = qv_netplay::UdpSocket::bind(file.bind);
    if (!socket) return fail(fmt::format("не удалось занять {}: {}", to_text(file.bind), socket.error().message()));
    socket->answer_from_asked();
    for (const int signal : {SIGTERM, SIGINT, SIGHUP})
        if (std::signal(signal, [](int) { stop_requested = 1; }) == SIG_IGN) std::signal(signal, SIG_IGN);  // nohup
    std::signal(SIGPIPE, SIG_IGN);
    std::signal(SIGTTOU, SIG_IGN);  // after "stty tostop", printing in the background would stop the whole server

    log.write("слушаю " + to_text(socket->address()));
    log.write(version_line(file.rules(), file.short_match));
    log_limits(log, file);
    return Service(args, log, *socket, settings).serve();
}

}  // namespace qv_server
