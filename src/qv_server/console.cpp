#include "qv_server/console.hpp"

#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <csignal>
#include <istream>
#include <mutex>
#include <thread>
#include <unistd.h>
#include <utility>

#include "qv_base/text.hpp"

namespace qv_server {
namespace {

constexpr std::size_t most_lines = 100;
constexpr std::size_t most_bytes = 500;  // of a line; the rest is dropped

// The terminal belongs to another program, as after "run &" or Ctrl-Z and bg.
bool is_in_background() {
    const auto owner = ::tcgetpgrp(STDIN_FILENO);
    return owner > 0 && owner != ::getpgrp();
}

}  // namespace

struct Console::Lines {
    std::mutex lock;
    std::condition_variable taken;
    std::vector<std::string> waiting;

    void put(std::string_view line) {
        std::unique_lock hold(lock);
        taken.wait(hold, [this] { return waiting.size() < most_lines; });
        waiting.emplace_back(line);
    }
};

void Console::start(std::istream& input) {
    lines_ = std::make_shared<Lines>();
    std::signal(SIGTTIN, SIG_IGN);  // reading in the background would stop the whole server
    std::thread([&input, lines = lines_] {
        constexpr int end = std::istream::traits_type::eof();
        std::string line;
        for (int next = 0; next != end;) {
            errno = 0;
            next = input.get();
            if (next == end && errno == EIO && is_in_background()) {
                while (is_in_background()) std::this_thread::sleep_for(std::chrono::milliseconds(200));
                input.clear();
                next = 0;
                continue;
            }
            if (next != end && next != '\n') {
                if (line.size() < most_bytes) line.push_back(static_cast<char>(next));
                continue;
            }
            if (const auto text = qv_base::trimmed(line); !text.empty()) lines->put(text);
            line.clear();
        }
        lines->put({});
    }).detach();
}

std::vector<std::string> Console::take() {
    if (!lines_) return {};
    const std::lock_guard hold(lines_->lock);
    lines_->taken.notify_one();
    return std::exchange(lines_->waiting, {});
}

}  // namespace qv_server
