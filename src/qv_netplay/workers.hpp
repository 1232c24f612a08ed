#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <thread>
#include <type_traits>
#include <vector>

namespace qv_netplay {

using Work = std::move_only_function<void()>;

// Runs work in the background that would take too long for the caller. What has begun is always finished, even if
// nobody wants its result any more, so discarding a future never blocks.
struct Workers {
    virtual ~Workers() = default;
    virtual void begin(Work work) = 0;

    template <class Make>
    auto make(Make make) -> std::future<std::invoke_result_t<Make&>> {
        std::packaged_task<std::invoke_result_t<Make&>()> task(std::move(make));
        auto result = task.get_future();
        begin([task = std::move(task)]() mutable { task(); });
        return result;
    }
};

// Runs all work at once, on the calling thread.
struct InlineWorkers : Workers {
    void begin(Work work) override { work(); }
};

template <class Result>
bool is_ready(const std::future<Result>& made) {
    return made.valid() && made.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

// A thread for each piece of work. The destructor waits for the last ones, so that none outlives the program.
class Threads : public Workers {
  public:
    void begin(Work work) override;

  private:
    struct Worker {
        std::shared_ptr<std::atomic<bool>> done;
        std::jthread thread;
    };
    std::mutex lock_;
    std::vector<Worker> all_;
};

}  // namespace qv_netplay
