#pragma once

#include <vector>

#include "qv_net/command_code.hpp"
#include "qv_net/match_clock.hpp"

namespace qv_net {

// One player's commands by tick. Only the last thousand or so are kept, so no peer can make this grow.
class CommandRing {
  public:
    static constexpr Tick size = 1024;

    void put(Tick tick, const Command& command) { slots_[tick % size] = {command, tick}; }
    const Command* at(Tick tick) const {
        const auto& slot = slots_[tick % size];
        return slot.tick == tick ? &slot.command : nullptr;
    }
    void clear() { slots_.assign(size, {}); }

  private:
    struct Slot {
        Command command;
        Tick tick = qv_base::never;
    };
    std::vector<Slot> slots_ = std::vector<Slot>(size);
};

}  // namespace qv_net
