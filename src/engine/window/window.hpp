#pragma once

#include <chrono>
#include <cstdint>
#include <expected>
#include <memory>
#include <string>

#include "engine/app/app.hpp"
#include "engine/window/input.hpp"

struct SDL_Window;

namespace engine::window {

enum class Mode : std::uint8_t { window, borderless, fullscreen };

struct WindowOptions {
    std::string title;
    std::string application;  // by which the desktop groups windows and finds their icon
    std::uint32_t width = 1280, height = 720;
    std::uint64_t flags = 0;  // what the graphics layer needs
};

// The program's window. A resource; its sizes follow the real ones at the start of each frame.
class Window {
  public:
    // Hidden until `show`. The error is the system's text.
    static std::expected<Window, std::string> open(const WindowOptions& wish);

    std::uint32_t width = 0, height = 0;  // physical pixels
    float scale = 1;                      // physical pixels for each unit of the interface
    bool minimised = false;
    bool focused = true;
    bool closed = false;
    std::chrono::steady_clock::time_point last_press = std::chrono::steady_clock::now();  // of a key, button or finger

    SDL_Window* handle() const { return handle_.get(); }
    // For what draws into it: the real window is destroyed with its last holder.
    const std::shared_ptr<SDL_Window>& shared() const { return handle_; }
    void show();
    void set_mode(Mode mode);
    // A held pointer is hidden, stays in the window and reports only its motion.
    void hold_pointer(bool held);
    void set_text_input(bool wanted);
    void keep_screen_on(bool wanted) const;
    float pixels_per_inch() const;  // as the screen reports; 0: unknown

    // Handles all events since the last call.
    void poll_events(Input& input);

  private:
    explicit Window(SDL_Window* handle);
    void read_size();

    std::shared_ptr<SDL_Window> handle_;
};

// A message box for a program that exits. It stays open in a process of its own until somebody closes it.
void show_message(const std::string& title, const std::string& text);

// Listens at the start of every frame; the program ends when its window is closed.
void add_window(app::App& app, Window window);

}  // namespace engine::window
