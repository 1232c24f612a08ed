#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "qv_game/sound/mixer.hpp"
#include "qv_game/sound/triggers.hpp"

// What a listener hears of a match, tick by tick, as orders to voices. It needs no device, so that films and tests can
// read what would be heard.
namespace qv_game::sound {

class Model {
  public:
    Model(std::vector<Sound> sounds, const Volumes& volumes, std::uint64_t seed, bool logs);

    void reset(std::uint64_t seed, std::vector<Order>& orders);  // for another match
    void step(const Moment& moment, std::vector<Order>& orders);
    void pause(Tick now) { mixer_.pause(now); }           // instead of a step, while the match is paused
    void repeat_loops(std::vector<Order>& orders) const;  // for an output that opens during a match
    void play_interface(std::string_view sound, Tick now, std::vector<Order>& orders);

    const Mixer& mixer() const { return mixer_; }
    std::string summary() const;
    void log_summary() { mixer_.log_line(last_.value_or(0), summary()); }
    std::vector<std::string> take_lines() { return std::exchange(mixer_.lines, {}); }

    // Merges equal sounds at one place. Returns how many were left out.
    static std::uint32_t merge(std::vector<Request>& requests);

  private:
    struct Loop {
        SoundNumber sound = 0;
        bool on = false;
        std::uint32_t voice = 0;
        float level = 0, target = 0, gain = 0;  // gain: as the voice has it
        Tick ramp = 1;
    };

    void play_film(const Moment& moment, Triggers::Heard& heard) const;
    std::optional<Decision> decide(const Moment& moment, const Request& request);
    void set_loop_target(Tick now, const WantedLoop& wanted, bool muted);
    void fade(Tick now, Loop& loop, float factor, std::vector<Order>& orders);

    Mixer mixer_;
    Triggers triggers_;
    std::vector<Loop> loops_;
    std::map<std::string, std::uint32_t> too_far_;
    std::uint32_t fast_muted_ = 0;
    std::optional<Tick> last_;
};

}  // namespace qv_game::sound
