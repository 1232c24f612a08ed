#pragma once

#include <cstdint>
#include <ctime>
#include <expected>
#include <optional>
#include <string>
#include <string_view>

#include "qv_netplay/room_server.hpp"

namespace qv_server {

// The operator's log: on standard output, and in a file if there is one. The file may be renamed or removed while the
// server runs: the next line begins a new one.
class OperatorLog {
  public:
    OperatorLog() = default;
    static std::expected<OperatorLog, std::string> to_file(const std::string& path);
    OperatorLog(OperatorLog&& other) noexcept;
    OperatorLog& operator=(OperatorLog&& other) noexcept;
    ~OperatorLog();

    void write(std::string_view line) const;

  private:
    void follow_path() const;

    std::string path_;
    int file_ = -1;
};

std::string time_stamp(const timespec& time);  // "2026-12-31 18:09:35.071", in UTC

// What the system reports about this process; none if that can't be read.
std::optional<std::uint64_t> cpu_time(const char* stat_file);  // microseconds
std::optional<std::uint64_t> resident_memory();                // bytes
inline constexpr const char* process_stat = "/proc/self/stat";
inline constexpr const char* thread_stat = "/proc/thread-self/stat";
std::string megabytes(std::optional<std::uint64_t> bytes);  // "12.3", or "н/д"
std::string whole_seconds(std::optional<std::uint64_t> microseconds);

std::string statistics(const qv_netplay::RoomServer& server);

}  // namespace qv_server
