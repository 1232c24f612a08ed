#pragma once

#include <deque>

#include "qv_show/tape.hpp"

namespace qv_show {

// Buffers the last frames of a match whose ticks arrive unevenly over the network, say none in one frame and two in the
// next. It plays them at an even pace, a little behind the newest.
class PlayedTape {
  public:
    void push(const TapeFrame& frame);
    void advance(float seconds);

    bool empty() const { return frames_.empty(); }
    const TapeFrame& newest() const { return frames_.back(); }
    // The moment to draw.
    void show(TapeFrame& shown) const;
    double behind() const { return frames_.empty() ? 0 : frames_.back().tick - shown_tick(); }  // in ticks

  private:
    struct Slack {
        double at = 0;
        double ticks = 0;
    };
    double shown_tick() const { return time_ + offset_; }
    void restart();

    std::deque<TapeFrame> frames_;
    double time_ = 0;    // ticks that have passed on the screen
    double offset_ = 0;  // from there to the tick that is shown
    Tick last_ = 0;
    bool fresh_ = true;
    std::deque<Slack> slacks_;
};

}  // namespace qv_show
