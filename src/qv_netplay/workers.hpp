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

// Those who do what takes too long for the caller, beside him. What has begun is done to its end, also when nobody
// wants it any more; so nobody waits who lets go of a result.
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

// The caller himself.
struct AtOnce : Workers {
    void begin(Work work) override { work(); }
};

template <class Result>
bool is_there(const std::future<Result>& made) {
    return made.valid() && made.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

// A thread for each work. Whoever owns them waits for the last ones when he lets go of them, so that none goes on
// beyond the end of the program.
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
