#pragma once

#include <arpa/inet.h>
#include <chrono>
#include <cstdint>
#include <fmt/format.h>
#include <functional>
#include <netinet/in.h>
#include <string>
#include <string_view>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace qv_update {

// Answers each request on this machine with the bytes that the function gives for its path, then closes the connection.
// An empty answer means silence.
class SmallServer {
  public:
    explicit SmallServer(std::function<std::string(std::string_view path)> answer) : answer_(std::move(answer)) {
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof place;
        ::bind(listener_, reinterpret_cast<sockaddr*>(&place), size);
        ::listen(listener_, 8);
        ::getsockname(listener_, reinterpret_cast<sockaddr*>(&place), &size);
        port_ = ntohs(place.sin_port);
        thread_ = std::jthread([this](const std::stop_token& stop) { serve(stop); });
    }
    ~SmallServer() {
        thread_.request_stop();
        ::shutdown(listener_, SHUT_RDWR);
        thread_.join();
        ::close(listener_);
    }

    std::string address() const { return fmt::format("http://127.0.0.1:{}", port_); }

  private:
    void serve(const std::stop_token& stop) {
        for (int line = 0; (line = ::accept(listener_, nullptr, nullptr)) >= 0; ::close(line)) {
            char request[4096];
            const ssize_t count = ::read(line, request, sizeof request);
            std::string_view path(request, count > 0 ? static_cast<std::size_t>(count) : 0);
            path = path.substr(std::min(path.size(), path.find(' ') + 1));
            path = path.substr(0, path.find(' '));
            const std::string answer = answer_(path);
            while (answer.empty() && !stop.stop_requested()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
            for (std::size_t sent = 0; sent < answer.size();) {
                const ssize_t step = ::send(line, answer.data() + sent, answer.size() - sent, MSG_NOSIGNAL);
                if (step <= 0) break;
                sent += static_cast<std::size_t>(step);
            }
        }
    }

    std::function<std::string(std::string_view)> answer_;
    int listener_ = ::socket(AF_INET, SOCK_STREAM, 0);
    std::uint16_t port_ = 0;
    std::jthread thread_;
};

inline std::string http(std::string_view body, std::string_view status = "200 OK", std::string_view more = "") {
    return fmt::format("HTTP/1.1 {}\r\nContent-Length: {}\r\n{}\r\n{}", status, body.size(), more, body);
}

}  // namespace qv_update
