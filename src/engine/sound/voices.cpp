#include "engine/sound/voices.hpp"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace engine::sound {

namespace {

constexpr float change_step = 1.0f / (0.005f * rate);  // of a gain, for each sample

template <class... Each>
struct Cases : Each... {
    using Each::operator()...;
};

float sample(const Clip& clip, std::ptrdiff_t at, std::size_t channel, bool loops) {
    const auto count = static_cast<std::ptrdiff_t>(clip.samples.size() / clip.channels);
    if (loops) at = (at % count + count) % count;
    if (at < 0 || at >= count) return 0;
    return static_cast<float>(clip.samples[static_cast<std::size_t>(at) * clip.channels + channel]) / 32768;
}

}  // namespace

Muffle Muffle::at(float cutoff) {
    const float turn = 2 * std::numbers::pi_v<float> * std::clamp(cutoff, 0.0f, 0.45f * rate) / rate;
    const float alpha = std::sin(turn), cosine = std::cos(turn);  // Q is a half
    const float scale = 1 / (1 + alpha);
    const float b0 = (1 - cosine) / 2 * scale;
    return {.b0 = b0, .b1 = 2 * b0, .b2 = b0, .a1 = -2 * cosine * scale, .a2 = (1 - alpha) * scale};
}

Voices::Voices(std::vector<std::vector<Clip>> sounds) : sounds_(std::move(sounds)) { voices_.reserve(64); }

void Voices::take(std::span<const Order> orders) {
    for (Voice& voice : voices_) voice.fresh = false;
    for (const Order& order : orders)
        std::visit(Cases{[&](const Play& play) { begin(play); }, [&](const Loop& loop) { begin(loop); },
                         [&](const Gain& gain) { change(gain); }, [&](const auto& last) { end(last); }},
                   order);
}

void Voices::begin(const Play& order) {
    if (order.sound >= sounds_.size() || order.variant >= sounds_[order.sound].size()) return;
    Voice voice{.number = order.voice,
                .clip = &sounds_[order.sound][order.variant],
                .gain = std::abs(order.gain),
                .wanted = std::abs(order.gain)};
    if (order.cutoff) voice.muffle = Muffle::at(*order.cutoff);
    const float distance = order.towards ? length(*order.towards) : 0;
    if (voice.clip->channels == 2) voice.ears[0].gain = voice.ears[1].gain = 1;
    if (std::isfinite(distance) && distance > 0) {
        const float right = std::clamp(order.towards->x / distance, -1.0f, 1.0f);
        const float behind = std::max(0.0f, -order.towards->z / distance);
        for (const std::size_t side : {0u, 1u}) {
            const float away = side == 0 ? right : -right;  // 1: on the other side of the head
            Ear& ear = voice.ears[side];
            ear.gain = std::sqrt(0.5f * (1 - 0.75f * away));
            ear.delay = away > 0 ? (std::asin(away) + away) * 0.000255f * rate : 0;
            ear.shade = 1 - 0.62f * std::max(0.0f, away) - 0.25f * behind * (1 - std::abs(right));
        }
    }
    voices_.push_back(voice);
}

void Voices::begin(const Loop& order) {
    if (order.sound >= sounds_.size() || sounds_[order.sound].empty()) return;
    const Clip& clip = sounds_[order.sound].front();
    if (clip.samples.empty()) return;  // its file could not be read
    Voice voice{.number = order.voice, .clip = &clip, .loops = true, .wanted = std::abs(order.gain)};
    if (clip.channels == 2) voice.ears[0].gain = voice.ears[1].gain = 1;
    voices_.push_back(voice);
}

void Voices::change(const Gain& order) {
    for (Voice& voice : voices_)
        if (voice.number == order.voice && voice.loops && !voice.fresh) voice.wanted = std::abs(order.gain);
}

void Voices::end(const Stop& order) { end(Fade{order.voice, 0}); }

void Voices::end(const Fade& order) {
    drop_fresh(order.voice);
    for (Voice& voice : voices_)
        if (voice.number == order.voice)
            voice.step = std::max(voice.gain, 1e-6f) / (std::max(order.seconds, 0.005f) * rate);
}

// Drops voices that were started by the same batch of orders: they were never heard.
void Voices::drop_fresh(std::uint32_t number) {
    std::erase_if(voices_, [&](const Voice& voice) { return voice.fresh && voice.number == number; });
}

void Voices::drop_all_but_loops() {
    std::erase_if(voices_, [](const Voice& voice) { return !voice.loops || voice.step > 0; });
}

void Voices::render(std::span<float> stereo) {
    for (float& sample : stereo) {
        if (taken_ == ready_.size()) {
            add_block();
            taken_ = 0;
        }
        sample = ready_[taken_++];
    }
}

void Voices::add_block() {
    Limiter::Stereo sum{};
    std::erase_if(voices_, [&](Voice& voice) { return !add(voice, sum); });
    ready_ = limiter_.pass(sum);
}

// False when the voice has ended.
bool Voices::add(Voice& voice, std::span<float> stereo) {
    const Clip& clip = *voice.clip;
    const std::size_t count = clip.samples.size() / clip.channels;
    constexpr std::size_t longest_delay = 32;
    for (std::size_t i = 0; i < stereo.size(); i += 2, ++voice.at) {
        if (voice.step > 0) {
            voice.gain -= voice.step;
            if (voice.gain <= 0) return false;
        } else {
            voice.gain += std::clamp(voice.wanted - voice.gain, -change_step, change_step);
        }
        for (std::size_t side = 0; side < 2; ++side) {
            Ear& ear = voice.ears[side];
            const auto whole = static_cast<std::ptrdiff_t>(ear.delay);
            const float part = ear.delay - static_cast<float>(whole);
            const std::size_t channel = clip.channels == 2 ? side : 0;
            const std::ptrdiff_t at = static_cast<std::ptrdiff_t>(voice.at) - whole;
            float x = sample(clip, at, channel, voice.loops);
            if (part > 0) x += part * (sample(clip, at - 1, channel, voice.loops) - x);
            if (voice.muffle) {
                const Muffle& m = *voice.muffle;
                const float y = m.b0 * x + m.b1 * ear.x1 + m.b2 * ear.x2 - m.a1 * ear.y1 - m.a2 * ear.y2;
                ear.x2 = std::exchange(ear.x1, x);
                ear.y2 = std::exchange(ear.y1, y);
                x = y;
            }
            ear.shaded += ear.shade * (x - ear.shaded);
            stereo[i + side] += ear.shaded * ear.gain * voice.gain;
        }
    }
    if (voice.loops) voice.at %= count;
    return voice.loops || voice.at < count + longest_delay;
}

}  // namespace engine::sound
