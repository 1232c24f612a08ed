#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

// A thread pool for background jobs, which start in the order in which they were added. Those that haven't started when
// it is destroyed never do.
class Workers {
  public:
    explicit Workers(unsigned count);
    ~Workers();
    Workers(const Workers&) = delete;
    Workers& operator=(const Workers&) = delete;

    void add(std::move_only_function<void()> job);

  private:
    void work(const std::stop_token& stop);

    std::mutex mutex_;
    std::condition_variable_any job_added_;
    std::deque<std::move_only_function<void()>> jobs_;
    std::vector<std::jthread> threads_;
};

}  // namespace engine
