#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <variant>
#include <vector>

#include "engine/math.hpp"
#include "engine/sound/clip.hpp"
#include "engine/sound/limiter.hpp"

namespace engine::sound {

// Orders to the voices. Whoever gives them chooses the numbers of voices; one number may stand for several.
struct Play {
    std::uint32_t voice = 0;
    std::uint16_t sound = 0, variant = 0;
    float gain = 1;
    std::optional<Vec3> towards;  // right, up, ahead of the listener; none: not placed
    std::optional<float> cutoff;  // Hz: higher frequencies are muffled, as through a wall
};
struct Loop {
    std::uint32_t voice = 0;
    std::uint16_t sound = 0;
    float gain = 0;
};
struct Gain {  // for loops that earlier orders started
    std::uint32_t voice = 0;
    float gain = 0;
};
struct Stop {
    std::uint32_t voice = 0;
};
struct Fade {
    std::uint32_t voice = 0;
    float seconds = 0;
};
using Order = std::variant<Play, Loop, Gain, Stop, Fade>;

// A second-order low-pass filter, for sound through a wall.
struct Muffle {
    float b0 = 1, b1 = 0, b2 = 0, a1 = 0, a2 = 0;

    static Muffle at(float cutoff);
};

// Mixes all voices, for a device, a film or a test.
class Voices {
  public:
    explicit Voices(std::vector<std::vector<Clip>> sounds);  // by number and variant
    Voices(Voices&&) = default;

    // Orders for a sound, a variant or a voice that doesn't exist are ignored.
    void take(std::span<const Order> orders);

    // The next samples, left and right interleaved.
    void render(std::span<float> stereo);

    void drop_all_but_loops();

    std::size_t sounding() const { return voices_.size(); }

  private:
    // How one ear hears a voice: later, quieter and duller if it is on the far side of the head.
    struct Ear {
        float gain = 0.70710678f;
        float delay = 0;                       // samples
        float shade = 1;                       // low-pass coefficient; 1: unfiltered
        float shaded = 0;                      // the state of that filter
        float x1 = 0, x2 = 0, y1 = 0, y2 = 0;  // the state of `muffle`
    };
    struct Voice {
        std::uint32_t number = 0;
        const Clip* clip = nullptr;
        std::size_t at = 0;  // the next sample of a channel
        bool loops = false, fresh = true;
        float gain = 0, wanted = 0;  // a change takes a few milliseconds, or it would click
        float step = 0;              // of a fade, for each sample
        std::optional<Muffle> muffle;
        std::array<Ear, 2> ears{};
    };

    void begin(const Play& order);
    void begin(const Loop& order);
    void change(const Gain& order);
    void end(const Stop& order);
    void end(const Fade& order);
    void drop_fresh(std::uint32_t number);
    void add_block();
    static bool add(Voice& voice, std::span<float> stereo);

    std::vector<std::vector<Clip>> sounds_;
    std::vector<Voice> voices_;
    Limiter limiter_;
    std::array<float, 2 * Limiter::block> ready_{};
    std::size_t taken_ = ready_.size();
};

}  // namespace engine::sound
