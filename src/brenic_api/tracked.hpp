#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

#include "qv_base/invariant.hpp"

namespace brenic_api {

// Values by slot, with a list of those that changed, so that only they are passed on for drawing.
template <class T>
class Tracked {
  public:
    // For a slot's new owner: drops a pending change of the old one.
    void put(std::uint32_t slot, const T& value) {
        if (slot >= values_.size()) {
            values_.resize(slot + 1, value);
            marked_.resize(slot + 1);
        }
        values_[slot] = value;
        if (std::exchange(marked_[slot], false)) std::erase(changed_, slot);
    }

    void set(std::uint32_t slot, const T& value) {
        qv_base::invariant(slot < values_.size(), "a slot is put before it is set");
        if (values_[slot] == value) return;
        values_[slot] = value;
        if (!std::exchange(marked_[slot], true)) changed_.push_back(slot);
    }

    const T& operator[](std::uint32_t slot) const { return values_[slot]; }
    std::size_t size() const { return values_.size(); }

    // The slots that changed since the last call, in the order of their first change.
    std::vector<std::uint32_t> take_changed() {
        for (std::uint32_t slot : changed_) marked_[slot] = false;
        return std::exchange(changed_, {});
    }

  private:
    std::vector<T> values_;
    std::vector<char> marked_;
    std::vector<std::uint32_t> changed_;
};

}  // namespace brenic_api
