#include "qv_game/sound/mixer.hpp"

#include <algorithm>
#include <compare>
#include <fmt/format.h>
#include <utility>

#include "qv_base/hash.hpp"

namespace qv_game::sound {

namespace {

constexpr float choke_seconds = 0.08f;

bool less(float a, float b) { return std::strong_order(a, b) < 0; }

// A voice weighs less as it nears its end.
float weight(const Mixer::Voice& voice, Tick now) {
    const Tick left = *voice.end > now ? *voice.end - now : 0;
    return voice.priority * static_cast<float>(left) / static_cast<float>(std::max(*voice.end - voice.start, Tick{1}));
}

std::string place_text(const Decision& decision) {
    if (!decision.towards) return "stereo";
    if (decision.own) return "own";
    const Vec3 at = *decision.towards;
    return fmt::format("at=(r {:+.1f} u {:+.1f} f {:+.1f}) d={:.1f} {}", at.x, at.y, at.z, decision.distance,
                       decision.way);
}

}  // namespace

Mixer::Mixer(std::vector<Sound> all, const Volumes& how_loud, bool with_log)
    : sounds(std::move(all)), volumes(how_loud), logs(with_log), last_variant_(sounds.size()) {
    choking = find("twist_lock");
}

std::optional<SoundNumber> Mixer::find(std::string_view id) const {
    const auto found = std::ranges::find(sounds, id, &Sound::id);
    if (found == sounds.end()) return {};
    return static_cast<SoundNumber>(found - sounds.begin());
}

void Mixer::log_line(Tick now, std::string_view text) {
    if (logs) lines.push_back(fmt::format("audio {:>6} {}", now, text));
}

void Mixer::forget_ended(Tick now) {
    std::erase_if(voices, [&](const Voice& voice) { return voice.end && *voice.end <= now; });
}

void Mixer::pause(Tick now) {
    forget_ended(now);
    for (Voice& voice : voices)
        if (voice.end) --voice.start, --*voice.end;  // a start may wrap: only the distance to its end matters
}

void Mixer::reset(std::uint64_t seed, std::vector<Order>& orders) {
    std::erase_if(voices, [&](const Voice& voice) {
        if (voice.end && sounds[voice.sound].category == Category::Interface) return false;
        orders.push_back(engine::sound::Stop{voice.number});
        return true;
    });
    // The new match counts its ticks from 0. By the old one's, these voices would keep their places for minutes.
    for (Voice& voice : voices) voice.end = *voice.end - std::exchange(voice.start, 0);
    random_ = seed ^ 0xA0D105EED5A17000;
    std::ranges::fill(last_variant_, std::nullopt);
    plays.clear();
    peak = 0;
    merged = dropped = gave_way = choked = 0;
}

void Mixer::apply(Tick now, std::vector<Decision> decisions, std::vector<Order>& orders) {
    std::ranges::stable_sort(decisions,
                             [](const Decision& a, const Decision& b) { return less(b.priority, a.priority); });
    for (const Decision& decision : decisions) {
        if (!free_voice(now, decision, orders)) continue;
        choke(now, decision.sound, orders);
        const Sound& sound = sounds.at(decision.sound);
        const std::uint16_t variant = draw_variant(decision.sound);
        const std::uint32_t number = next_voice++;
        if (logs)
            log_line(now, fmt::format("play {}#{} once gain={:.3f} {} voice={}", sound.id, variant + 1, decision.gain,
                                      place_text(decision), number));
        ++plays[sound.id];
        voices.push_back({number, decision.sound, now, now + sound.variants[variant].ticks, decision.priority});
        orders.push_back(engine::sound::Play{.voice = number,
                                             .sound = decision.sound,
                                             .variant = variant,
                                             .gain = decision.gain,
                                             .towards = decision.own ? std::nullopt : decision.towards,
                                             .cutoff = decision.cutoff});
    }
}

// False if all voices are taken by what matters more.
bool Mixer::free_voice(Tick now, const Decision& decision, std::vector<Order>& orders) {
    if (voices.size() < most_voices) return true;
    auto weakest = voices.end();
    for (auto voice = voices.begin(); voice != voices.end(); ++voice)
        if (voice->end && (weakest == voices.end() || less(weight(*voice, now), weight(*weakest, now))))
            weakest = voice;
    const std::string& id = sounds.at(decision.sound).id;
    if (weakest == voices.end() || !(decision.priority > weight(*weakest, now))) {
        log_line(now, fmt::format("drop {} gain={:.3f} (voices full)", id, decision.gain));
        ++dropped;
        return false;
    }
    log_line(now, fmt::format("stop voice={} {} (gave way)", weakest->number, sounds[weakest->sound].id));
    ++gave_way;
    orders.push_back(engine::sound::Stop{weakest->number});
    voices.erase(weakest);
    return true;
}

void Mixer::choke(Tick now, SoundNumber sound, std::vector<Order>& orders) {
    if (sound != choking) return;
    std::erase_if(voices, [&](const Voice& voice) {
        if (voice.sound != sound || !voice.end || *voice.end <= now) return false;
        log_line(now, fmt::format("fade voice={} {} (choked)", voice.number, sounds[sound].id));
        ++choked;
        orders.push_back(engine::sound::Fade{voice.number, choke_seconds});
        return true;
    });
}

// Never the same twice in a row.
std::uint16_t Mixer::draw_variant(SoundNumber sound) {
    const std::uint64_t count = sounds[sound].variants.size();
    if (count < 2) return 0;
    random_ += qv_base::splitmix_step;
    const std::uint64_t drawn = qv_base::mix64(random_);
    std::optional<std::uint16_t>& last = last_variant_[sound];
    std::uint64_t variant = last ? drawn % (count - 1) : drawn % count;
    if (last && variant >= *last) ++variant;
    last = static_cast<std::uint16_t>(variant);
    return *last;
}

}  // namespace qv_game::sound
