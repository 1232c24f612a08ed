#include "engine/sound/output.hpp"

#include <SDL.h>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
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
    using Clock = std::chrono::steady_clock;

    std::mutex mutex;
    Voices voices;                                           // under the mutex: the device has a thread of its own
    std::atomic<Clock::time_point> rendered = Clock::now();  // when the device last asked for samples

    explicit Playing(Voices all) : voices(std::move(all)) {}

    bool has_stalled(std::chrono::seconds time) const { return Clock::now() - rendered.load() > time; }

    static void render(void* pointer, Uint8* bytes, int size) {
        Playing& playing = *static_cast<Playing*>(pointer);
        const std::lock_guard lock(playing.mutex);
        playing.voices.render({reinterpret_cast<float*>(bytes), static_cast<std::size_t>(size) / sizeof(float)});
        playing.rendered = Clock::now();
    }

    // 0 if there is none.
    SDL_AudioDeviceID open() {
        SDL_AudioSpec wish{};
        wish.freq = rate;
        wish.format = AUDIO_F32SYS;
        wish.channels = 2;
        wish.samples = 512;  // 11 ms
        wish.callback = render;
        wish.userdata = this;
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return 0;
        const SDL_AudioDeviceID device = SDL_OpenAudioDevice(nullptr, 0, &wish, nullptr, 0);
        if (device == 0) SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return device;
    }

    void play(const std::stop_token& stop) {
        std::condition_variable_any bell;
        std::mutex asleep;
        const auto wait = [&](std::chrono::milliseconds time) {
            std::unique_lock lock(asleep);
            bell.wait_for(lock, stop, time, [] { return false; });
        };
        // An earlier output's thread may still hang in SDL, which crashes when a second thread opens a device.
        static std::mutex alone;
        const std::lock_guard lock(alone);
        hush_alsa();
        for (bool logged = false; !stop.stop_requested(); wait(std::chrono::seconds(3))) {
            const SDL_AudioDeviceID device = open();
            if (device == 0) {
                if (!std::exchange(logged, true)) log.info("there is no sound device: {}", SDL_GetError());
                continue;
            }
            log.info("there is a sound device ({})", SDL_GetCurrentAudioDriver());
            logged = true;
            rendered = Clock::now();
            SDL_PauseAudioDevice(device, 0);
            // SDL's driver for PipeWire doesn't notice when the server ends.
            while (!stop.stop_requested() && SDL_GetAudioDeviceStatus(device) != SDL_AUDIO_STOPPED &&
                   !has_stalled(std::chrono::seconds(10)))
                wait(std::chrono::milliseconds(100));
            if (!stop.stop_requested()) log.warning("the sound device is gone");
            SDL_CloseAudioDevice(device);
            SDL_QuitSubSystem(SDL_INIT_AUDIO);
        }
    }
};

Output::Output(Voices voices) : playing_(std::make_shared<Playing>(std::move(voices))) {
    std::packaged_task<void(std::stop_token)> play([playing = playing_](const auto& stop) { playing->play(stop); });
    ended_ = play.get_future();
    thread_ = std::jthread(std::move(play));
}

// A hung sound server may block the thread for ever. It then ends with the process.
Output::~Output() {
    thread_.request_stop();
    if (ended_.wait_for(std::chrono::seconds(2)) == std::future_status::timeout) thread_.detach();
}

void Output::take(std::span<const Order> orders) {
    if (orders.empty()) return;
    const std::lock_guard lock(playing_->mutex);
    // Otherwise all sounds of the meantime would start together once a device asks for samples again.
    if (playing_->has_stalled(std::chrono::seconds(1))) playing_->voices.drop_all_but_loops();
    playing_->voices.take(orders);
}

}  // namespace engine::sound
