#pragma once

#include <memory>
#include <utility>

namespace qv_sim::sim {

// An optional T on the heap that is copied with its owner. The owner's header needs no definition of T, and assigning
// to a box that holds something reuses its storage.
template <class T>
struct Box {
    Box() = default;
    explicit Box(T value) : held_(std::make_unique<T>(std::move(value))) {}
    Box(const Box& other) : held_(other.held_ ? std::make_unique<T>(*other.held_) : nullptr) {}
    Box(Box&&) noexcept = default;
    ~Box() = default;

    Box& operator=(Box&&) noexcept = default;
    Box& operator=(const Box& other) {
        if (this == &other) return *this;
        if (held_ && other.held_)
            *held_ = *other.held_;
        else
            held_ = other.held_ ? std::make_unique<T>(*other.held_) : nullptr;
        return *this;
    }

    explicit operator bool() const { return held_ != nullptr; }
    T& operator*() { return *held_; }
    const T& operator*() const { return *held_; }
    T* operator->() { return held_.get(); }
    const T* operator->() const { return held_.get(); }
    T* get() { return held_.get(); }
    const T* get() const { return held_.get(); }
    void reset() { held_.reset(); }

  private:
    std::unique_ptr<T> held_;
};

}  // namespace qv_sim::sim
