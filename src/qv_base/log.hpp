#pragma once

#include <fmt/core.h>
#include <functional>
#include <optional>
#include <string_view>
#include <utility>

namespace qv_base {

enum class LogLevel { debug, info, warning, error, off };

// The log of one part of the tree. Each part has its own, named after its namespace:
//
//     constexpr qv_base::Log log{"qv_sim::nav"};
//     log.warning("room {} has no way out", room);
struct Log {
    std::string_view target;

    template <class... Args>
    void debug(fmt::format_string<Args...> format, Args&&... args) const {
        write(LogLevel::debug, format, fmt::make_format_args(args...));
    }
    template <class... Args>
    void info(fmt::format_string<Args...> format, Args&&... args) const {
        write(LogLevel::info, format, fmt::make_format_args(args...));
    }
    template <class... Args>
    void warning(fmt::format_string<Args...> format, Args&&... args) const {
        write(LogLevel::warning, format, fmt::make_format_args(args...));
    }
    template <class... Args>
    void error(fmt::format_string<Args...> format, Args&&... args) const {
        write(LogLevel::error, format, fmt::make_format_args(args...));
    }

  private:
    void write(LogLevel level, fmt::string_view format, fmt::format_args args) const;
};

// The lowest level that a target and everything under it logs; "" stands for all. The default is info.
void set_log_level(std::string_view target, LogLevel least);

// The same as a text: "warning,qv_sim::nav=debug". Ignores parts that make no sense, and returns the first of them.
std::optional<std::string_view> set_log_levels(std::string_view text);

// Every line goes to standard error, and from now on to this function as well: without colours, with the time in
// UTC and a line feed at its end. Lines of several threads come one after another.
using LogSink = std::function<void(LogLevel, std::string_view target, std::string_view line)>;
void add_log_sink(LogSink sink);

}  // namespace qv_base
