#pragma once

#include <map>
#include <set>
#include <utility>
#include <vector>

#include "qv_net/match_clock.hpp"

namespace qv_net {

// A deadline for each of many things, sorted so that the next one is found at once.
template <class Key>
class Deadlines {
  public:
    void set(const Key& key, Time time) {
        const auto [entry, added] = times_.try_emplace(key, time);
        if (!added && entry->second == time) return;
        if (!added) order_.erase({entry->second, key});
        entry->second = time;
        order_.emplace(time, key);
    }
    void remove(const Key& key) {
        const auto entry = times_.find(key);
        if (entry == times_.end()) return;
        order_.erase({entry->second, key});
        times_.erase(entry);
    }

    Time next() const { return order_.empty() ? no_deadline : order_.begin()->first; }

    // Removes and returns all that are due, in the order of their keys.
    std::vector<Key> take_due(Time now) {
        std::set<Key> due;
        while (!order_.empty() && order_.begin()->first <= now) {
            due.insert(order_.begin()->second);
            times_.erase(order_.begin()->second);
            order_.erase(order_.begin());
        }
        return {due.begin(), due.end()};
    }

  private:
    std::map<Key, Time> times_;
    std::set<std::pair<Time, Key>> order_;
};

}  // namespace qv_net
