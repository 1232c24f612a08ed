#include <pthread.h>
#include <system_error>
#include <utility>

#include "qv_base/log.hpp"
#include "qv_netplay/match_build.hpp"

namespace qv_netplay {
namespace {

constexpr qv_base::Log log{"qv_netplay::match_build"};

}  // namespace

void Builders::begin(std::move_only_function<void()> work) {
    std::erase_if(all_, [](const Builder& builder) { return builder.done->load(); });
    auto done = std::make_shared<std::atomic<bool>>(false);
    try {
        all_.push_back({done, std::jthread([done, work = std::move(work)]() mutable {
                            pthread_setname_np(pthread_self(), "match-build");
                            work();
                            *done = true;
                        })});
    } catch (const std::system_error& error) {
        // This match is not built, and whoever waits for it hears so. The others go on.
        log.error("no thread to build a match: {}", error.what());
    }
}

}  // namespace qv_netplay
