#include "qv_base/log.hpp"

#include <algorithm>
#include <map>
#include <mutex>
#include <spdlog/pattern_formatter.h>
#include <spdlog/sinks/base_sink.h>
#include <spdlog/sinks/dist_sink.h>
#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>
#include <string>

#include "qv_base/table.hpp"

namespace qv_base {
namespace {

constexpr qv_base::Table<LogLevel, spdlog::level::level_enum> levels{
    {spdlog::level::debug, spdlog::level::info, spdlog::level::warn, spdlog::level::err, spdlog::level::off}};

class FunctionSink : public spdlog::sinks::base_sink<std::mutex> {
  public:
    explicit FunctionSink(LogSink function) : function_(std::move(function)) {}

  private:
    void sink_it_(const spdlog::details::log_msg& message) override {
        spdlog::memory_buf_t line;
        formatter_->format(message, line);
        const auto level = std::find(std::begin(levels), std::end(levels), message.level) - std::begin(levels);
        function_(static_cast<LogLevel>(level), {message.logger_name.data(), message.logger_name.size()},
                  {line.data(), line.size()});
    }
    void flush_() override {}

    LogSink function_;
};

struct Outputs {
    std::shared_ptr<spdlog::sinks::dist_sink_mt> all = std::make_shared<spdlog::sinks::dist_sink_mt>();
    std::mutex mutex;
    std::map<std::string, LogLevel, std::less<>> least{{"", LogLevel::info}};

    Outputs() { add(std::make_shared<spdlog::sinks::stderr_color_sink_mt>()); }

    void add(spdlog::sink_ptr sink) {
        sink->set_formatter(std::make_unique<spdlog::pattern_formatter>("%Y-%m-%d %H:%M:%S.%e %^%l%$ %n: %v",
                                                                        spdlog::pattern_time_type::utc));
        all->add_sink(std::move(sink));
    }

    // The level of the innermost scope of the target that has one.
    LogLevel least_of(std::string_view target) {
        const std::scoped_lock lock(mutex);
        for (;;) {
            if (const auto found = least.find(target); found != least.end()) return found->second;
            const auto parent = target.rfind("::");
            target = parent == target.npos ? "" : target.substr(0, parent);
        }
    }
};

Outputs& outputs() {
    static Outputs it;
    return it;
}

}  // namespace

void Log::write(LogLevel level, fmt::string_view format, fmt::format_args args) const {
    if (level < outputs().least_of(target)) return;
    const std::string text = fmt::vformat(format, args);
    outputs().all->log({{target.data(), target.size()}, levels[level], text});
}

void set_log_level(std::string_view target, LogLevel least) {
    const std::scoped_lock lock(outputs().mutex);
    outputs().least.insert_or_assign(std::string(target), least);
}

std::optional<std::string_view> set_log_levels(std::string_view text) {
    constexpr std::string_view names[] = {"debug", "info", "warning", "error", "off"};
    std::optional<std::string_view> unknown;
    while (!text.empty()) {
        const std::string_view part = text.substr(0, text.find(','));
        text.remove_prefix(std::min(part.size() + 1, text.size()));
        const auto equals = part.find('=');
        const auto name = std::ranges::find(names, equals == part.npos ? part : part.substr(equals + 1));
        if (name != std::end(names))
            set_log_level(equals == part.npos ? "" : part.substr(0, equals), static_cast<LogLevel>(name - names));
        else if (!unknown)
            unknown = part;
    }
    return unknown;
}

void add_log_sink(LogSink sink) { outputs().add(std::make_shared<FunctionSink>(std::move(sink))); }

}  // namespace qv_base
