#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <memory>
#include <new>
#include <string>
#include <utility>
#include <vector>

#include "engine/ecs/entity.hpp"
#include "engine/ecs/type_name.hpp"

namespace engine::ecs {

// All components of one type. They lie in pages of 64 by the index of their entity, with a bit for each that exists:
// walking several pools at once is an "and" of their bits, the order is that of the indices, and a component never
// moves while its entity has it.
class AnyPool {
  public:
    static constexpr std::uint32_t page_size = 64;

    explicit AnyPool(std::string name) : name_(std::move(name)) {}
    AnyPool(const AnyPool&) = delete;
    AnyPool& operator=(const AnyPool&) = delete;
    virtual ~AnyPool() = default;

    const std::string& name() const { return name_; }
    std::size_t size() const { return size_; }
    std::size_t pages() const { return bits_.size(); }
    std::uint64_t bits(std::size_t page) const { return page < bits_.size() ? bits_[page] : 0; }
    bool has(std::uint32_t index) const { return (bits(index / page_size) >> (index % page_size) & 1) != 0; }

    virtual void erase(std::uint32_t index) = 0;

  protected:
    std::string name_;
    std::vector<std::uint64_t> bits_;
    std::size_t size_ = 0;
};

template <class T>
struct Page {
    std::array<Ticks, AnyPool::page_size> ticks;
    Tick latest_change = 0;  // of the whole page: unchanged pages are skipped
    alignas(T) std::array<std::byte, sizeof(T) * AnyPool::page_size> memory;

    T& at(std::uint32_t slot) { return *std::launder(reinterpret_cast<T*>(memory.data()) + slot); }
};

template <class T>
class Pool final : public AnyPool {
  public:
    Pool() : AnyPool(short_type_name(typeid(T))) {}
    ~Pool() override {
        for (std::size_t page = 0; page < bits_.size(); ++page)
            for (std::uint64_t left = bits_[page]; left != 0; left &= left - 1)
                std::destroy_at(&pages_[page]->at(static_cast<std::uint32_t>(std::countr_zero(left))));
    }

    Page<T>& page(std::size_t number) { return *pages_[number]; }
    T& at(std::uint32_t index) { return pages_[index / page_size]->at(index % page_size); }
    Ticks& ticks(std::uint32_t index) { return pages_[index / page_size]->ticks[index % page_size]; }

    void mark_changed(std::uint32_t index, Tick now) {
        Page<T>& page = *pages_[index / page_size];
        page.ticks[index % page_size].changed = now;
        page.latest_change = now;
    }

    // An existing component is replaced in place and counts as changed, not as added.
    void put(std::uint32_t index, T value, Tick now) {
        std::uint32_t number = index / page_size, slot = index % page_size;
        if (number >= bits_.size()) {
            bits_.resize(number + 1);
            pages_.resize(number + 1);
        }
        if (!pages_[number]) pages_[number] = std::make_unique<Page<T>>();
        if (has(index)) {
            std::destroy_at(&at(index));
        } else {
            bits_[number] |= std::uint64_t{1} << slot;
            ++size_;
            pages_[number]->ticks[slot].added = now;
        }
        ::new (pages_[number]->memory.data() + sizeof(T) * slot) T(std::move(value));
        mark_changed(index, now);
    }

    void erase(std::uint32_t index) override {
        if (!has(index)) return;
        std::destroy_at(&at(index));
        bits_[index / page_size] &= ~(std::uint64_t{1} << (index % page_size));
        --size_;
        if (bits_[index / page_size] == 0) pages_[index / page_size].reset();
    }

  private:
    std::vector<std::unique_ptr<Page<T>>> pages_;
};

// Permission to write. Reading through it marks nothing; `edit` marks the value as changed, `set` only if it differs.
template <class T>
class Write {
  public:
    Write(T& value, Ticks& ticks, Tick& latest, Tick now)
        : value_(&value), ticks_(&ticks), latest_(&latest), now_(now) {}

    const T& operator*() const { return *value_; }
    const T* operator->() const { return value_; }

    T& edit() {
        mark_changed();
        return *value_;
    }
    void set(T value) {
        if (!(*value_ == value)) edit() = std::move(value);
    }
    // For writers that find out later whether they changed anything.
    T& unmarked() { return *value_; }
    void mark_changed() { ticks_->changed = *latest_ = now_; }

  private:
    T* value_;
    Ticks* ticks_;
    Tick* latest_;
    Tick now_;
};

}  // namespace engine::ecs
