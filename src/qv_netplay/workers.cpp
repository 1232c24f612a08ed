#include "qv_netplay/workers.hpp"

#include <pthread.h>
#include <system_error>

#include "qv_base/log.hpp"

namespace qv_netplay {
namespace {

constexpr qv_base::Log log{"qv_netplay::workers"};

}  // namespace

void Threads::begin(Work work) {
    const std::lock_guard hold(lock_);
    std::erase_if(all_, [](const Worker& worker) { return worker.done->load(); });
    auto done = std::make_shared<std::atomic<bool>>(false);
    try {
        all_.push_back({done, std::jthread([done, work = std::move(work)]() mutable {
                            pthread_setname_np(pthread_self(), "worker");
                            work();
                            work = {};
                            *done = true;
                        })});
    } catch (const std::system_error& error) {
        // The work is dropped, and whoever waits for its future gets an exception.
        log.error("no thread for what is made beside the program: {}", error.what());
    }
}

}  // namespace qv_netplay
