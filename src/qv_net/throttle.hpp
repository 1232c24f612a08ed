#pragma once

#include <algorithm>
#include <cstdint>
#include <list>
#include <map>

#include "qv_net/address.hpp"
#include "qv_net/match_clock.hpp"

namespace qv_net {

struct Rate {
    std::uint32_t per_second = 0;
    std::uint32_t burst = 0;  // at once, after a pause
};

// A token bucket: lets only so much through in a given time.
class Throttle {
  public:
    Throttle(Rate rate, Time now) : left_(rate.burst * second), at_(now) {}

    bool pass(Rate rate, Time now) {
        const auto full = rate.burst * second;  // counts millionths
        const auto passed = std::min(since(at_, now), full);
        left_ = std::min(left_ + passed * rate.per_second, full);
        at_ = std::max(at_, now);
        if (left_ < second) return false;
        left_ -= second;
        return true;
    }

  private:
    std::uint64_t left_;
    Time at_;
};

// A throttle for each machine heard from lately. Sender addresses can be forged, so only so many are kept.
class MachineThrottles {
  public:
    bool pass(const Address& from, Rate rate, std::size_t most, Time now) {
        const auto machine = machine_of(from);
        auto known = by_machine_.find(machine);
        if (known == by_machine_.end()) {
            if (by_machine_.size() >= std::max<std::size_t>(most, 1)) {
                by_machine_.erase(order_.front().machine);
                order_.pop_front();
            }
            order_.push_back({machine, Throttle(rate, now)});
            known = by_machine_.emplace(machine, std::prev(order_.end())).first;
        } else {
            order_.splice(order_.end(), order_, known->second);
        }
        return known->second->throttle.pass(rate, now);
    }

  private:
    struct Entry {
        Address machine;
        Throttle throttle;
    };
    std::list<Entry> order_;  // the least recently used first
    std::map<Address, std::list<Entry>::iterator> by_machine_;
};

}  // namespace qv_net
