#include "engine/sound/output.hpp"

#include <SDL.h>
#include <utility>

namespace engine::sound {

// What the device's thread works on; the device is locked while others do.
struct Output::Playing {
    Voices voices;
    SDL_AudioDeviceID device = 0;

    static void fill(void* pointer, Uint8* bytes, int size) {
        auto& playing = *static_cast<Playing*>(pointer);
        const std::span stereo(reinterpret_cast<float*>(bytes), static_cast<std::size_t>(size) / sizeof(float));
        playing.voices.render(stereo);
    }
};

Output::Output(Voices voices) : playing_(new Playing{.voices = std::move(voices)}) {
    SDL_AudioSpec wish{};
    wish.freq = rate;
    wish.format = AUDIO_F32SYS;
    wish.channels = 2;
    wish.samples = 512;  // 11 ms
    wish.callback = Playing::fill;
    wish.userdata = playing_.get();
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) playing_->device = SDL_OpenAudioDevice(nullptr, 0, &wish, nullptr, 0);
    if (playing_->device == 0) {
        device_ = std::string("none: ") + SDL_GetError();
        return;
    }
    device_ = SDL_GetCurrentAudioDriver();
    SDL_PauseAudioDevice(playing_->device, 0);
}

Output::~Output() {
    if (playing_->device != 0) SDL_CloseAudioDevice(playing_->device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Output::take(std::span<const Order> orders) {
    if (playing_->device == 0 || orders.empty()) return;
    SDL_LockAudioDevice(playing_->device);
    playing_->voices.take(orders);
    SDL_UnlockAudioDevice(playing_->device);
}

}  // namespace engine::sound
