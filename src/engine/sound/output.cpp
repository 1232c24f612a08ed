#include "engine/sound/output.hpp"

#include <SDL.h>
#include <array>
#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>

#include "qv_base/log.hpp"

namespace engine::sound {

namespace {

constexpr qv_base::Log log{"engine::sound"};

}  // namespace

struct Output::Playing {
    std::mutex mutex;
    Voices voices;  // under the mutex: the device has a thread of its own
    std::atomic<SDL_AudioDeviceID> device = 0;
    std::atomic<bool> lost = false;
    std::jthread search;  // for a device in place of the lost one

    explicit Playing(Voices all) : voices(std::move(all)) {}

    void render(std::span<float> stereo) {
        const std::lock_guard lock(mutex);
        voices.render(stereo);
    }
    static void fill(void* pointer, Uint8* bytes, int size) {
        static_cast<Playing*>(pointer)->render(
            {reinterpret_cast<float*>(bytes), static_cast<std::size_t>(size) / sizeof(float)});
    }

    bool open() {
        SDL_AudioSpec wish{};
        wish.freq = rate;
        wish.format = AUDIO_F32SYS;
        wish.channels = 2;
        wish.samples = 512;  // 11 ms
        wish.callback = fill;
        wish.userdata = this;
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
        device = SDL_OpenAudioDevice(nullptr, 0, &wish, nullptr, 0);
        if (device != 0) SDL_PauseAudioDevice(device, 0);
        if (device == 0) SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return device != 0;
    }
    void close() {
        if (device == 0) return;
        SDL_CloseAudioDevice(device.exchange(0));
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    // Opening may take seconds, so no frame does it. Meanwhile the voices go on unheard: nothing piles up.
    void find_device(const std::stop_token& stop) {
        constexpr int tries_apart = 30;  // tenths of a second
        std::array<float, 2 * rate / 10> unheard;
        std::condition_variable_any bell;
        std::mutex asleep;
        close();
        for (int tenths = 1; !stop.stop_requested(); ++tenths) {
            std::unique_lock lock(asleep);
            bell.wait_for(lock, stop, std::chrono::milliseconds(100), [] { return false; });
            render(unheard);
            if (tenths % tries_apart != 0 || !open()) continue;
            log.info("the sound device is back ({})", SDL_GetCurrentAudioDriver());
            lost = false;
            return;
        }
    }
};

Output::Output(Voices voices) : playing_(new Playing(std::move(voices))) {
    device_ = playing_->open() ? SDL_GetCurrentAudioDriver() : std::string("none: ") + SDL_GetError();
}

Output::~Output() {
    playing_->search = {};
    playing_->close();
}

void Output::take(std::span<const Order> orders) {
    Playing& playing = *playing_;
    if (playing.device == 0 && !playing.lost) return;
    if (!playing.lost && SDL_GetAudioDeviceStatus(playing.device) == SDL_AUDIO_STOPPED) {
        log.warning("the sound device is gone");
        playing.lost = true;
        playing.search = std::jthread([&playing](const std::stop_token& stop) { playing.find_device(stop); });
    }
    if (orders.empty()) return;
    const std::lock_guard lock(playing.mutex);
    playing.voices.take(orders);
}

}  // namespace engine::sound
