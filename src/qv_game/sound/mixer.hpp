#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/sound/voices.hpp"
#include "qv_game/sound/manifest.hpp"

namespace qv_game::sound {

using engine::Vec3;
using engine::sound::Order;
using SoundNumber = std::uint16_t;  // its place in the list of sounds

// The master volume, and that of each category.
struct Volumes {
    float master = 0.6f;
    std::array<float, category_count> category{1, 0.85f, 0.8f, 0.9f, 0.9f, 0.7f, 0.7f};

    float of(Category one) const { return master * category[static_cast<std::size_t>(one)]; }
};

// A sound that should begin in this tick.
struct Decision {
    SoundNumber sound = 0;
    float gain = 0;
    float priority = 0;             // against the others when voices run short
    std::optional<Vec3> towards;    // metres right, up and ahead of the listener; none: not placed
    std::optional<float> cutoff;    // Hz, of what comes through a wall
    std::string_view way = "open";  // … or "wall"
    float distance = 0;
    bool own = false;  // the listener's: it sounds in the middle of the head
};

// Turns what should be heard into a limited number of voices; the weakest gives way. The same seed and decisions give
// the same orders.
struct Mixer {
    static constexpr std::size_t most_voices = 28;

    Mixer(std::vector<Sound> sounds, const Volumes& volumes, bool logs);

    void apply(Tick now, std::vector<Decision> decisions, std::vector<Order>& orders);

    // For a new match: stops all voices but the interface's.
    void reset(std::uint64_t seed, std::vector<Order>& orders);

    void forget_ended(Tick now);
    void pause(Tick now);  // for a tick in which the match is paused: sounds still play to their end
    std::optional<SoundNumber> find(std::string_view id) const;
    void log_line(Tick now, std::string_view text);

    struct Voice {
        std::uint32_t number = 0;
        SoundNumber sound = 0;
        Tick start = 0;
        std::optional<Tick> end;  // none: a loop, which never gives way
        float priority = 0;
    };

    std::vector<Sound> sounds;
    Volumes volumes;
    std::vector<Voice> voices;  // in the order in which they began
    std::uint32_t next_voice = 1;
    std::optional<SoundNumber> choking;  // cuts its own earlier voices short

    bool logs = false;
    std::vector<std::string> lines;  // since the owner last took them
    std::map<std::string, std::uint32_t> plays;
    std::size_t peak = 0;
    std::uint32_t merged = 0, dropped = 0, gave_way = 0, choked = 0;

  private:
    bool free_voice(Tick now, const Decision& decision, std::vector<Order>& orders);
    void choke(Tick now, SoundNumber sound, std::vector<Order>& orders);
    std::uint16_t draw_variant(SoundNumber sound);

    std::vector<std::optional<std::uint16_t>> last_variant_;
    std::uint64_t random_ = 0;
};

}  // namespace qv_game::sound
