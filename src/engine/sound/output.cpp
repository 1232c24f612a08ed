#include "engine/sound/output.hpp"

#include <SDL.h>
#include <array>
#include <atomic>
#include <condition_variable>
#include <future>
#include <mutex>
#include <thread>
#include <utility>

#include "qv_base/log.hpp"

namespace engine::sound {

namespace {

constexpr qv_base::Log log{"engine::sound"};

// ALSA would print every failed attempt to the terminal, at length.
void ignore(const char*, int, const char*, int, const char*, ...) {}
void hush_alsa() {
    void* alsa = SDL_LoadObject("libasound.so.2");
    void* listen = alsa ? SDL_LoadFunction(alsa, "snd_lib_error_set_handler") : nullptr;
    if (listen) reinterpret_cast<int (*)(decltype(&ignore))>(listen)(ignore);
}

}  // namespace

struct Output::Playing {
    std::mutex mutex;
    Voices voices;  // under the mutex: the device has a thread of its own
    std::atomic<SDL_AudioDeviceID> device = 0;
    std::atomic<bool> lost = false;
    std::jthread search;  // for a device while there is none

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

    void start_search() {
        lost = true;
        search = std::jthread([this](const std::stop_token& stop) { find_device(stop); });
    }
    // Opening may take half a minute, so it runs on a thread of its own. Meanwhile the voices are rendered unheard, so
    // that nothing piles up.
    void find_device(const std::stop_token& stop) {
        constexpr int tries_apart = 30;  // tenths of a second
        std::array<float, 2 * rate / 10> unheard;
        std::condition_variable_any bell;
        std::mutex asleep;
        const bool was_lost = device != 0;  // what fails at once would otherwise be opened ten times a second
        close();
        for (int tenths = was_lost ? 1 : 0; !stop.stop_requested(); ++tenths) {
            if (tenths % tries_apart == 0 && open()) {
                log.info("there is a sound device ({})", SDL_GetCurrentAudioDriver());
                lost = false;
                return;
            }
            if (tenths == 0) log.info("there is no sound device: {}", SDL_GetError());
            std::unique_lock lock(asleep);
            bell.wait_for(lock, stop, std::chrono::milliseconds(100), [] { return false; });
            render(unheard);
        }
    }
};

Output::Output(Voices voices) : playing_(std::make_shared<Playing>(std::move(voices))) {
    hush_alsa();
    playing_->start_search();
}

// A hung sound server would block us, so this waits two seconds at most; the thread ends with the process.
Output::~Output() {
    std::packaged_task<void()> close([playing = std::move(playing_)] {
        playing->search = {};
        playing->close();
    });
    const auto closed = close.get_future();
    std::thread(std::move(close)).detach();
    closed.wait_for(std::chrono::seconds(2));
}

void Output::take(std::span<const Order> orders) {
    Playing& playing = *playing_;
    if (!playing.lost && SDL_GetAudioDeviceStatus(playing.device) == SDL_AUDIO_STOPPED) {
        log.warning("the sound device is gone");
        playing.start_search();
    }
    if (orders.empty()) return;
    const std::lock_guard lock(playing.mutex);
    playing.voices.take(orders);
}

}  // namespace engine::sound
