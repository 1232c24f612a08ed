#include "engine/gpu/opengl_context.hpp"

#include <SDL.h>
#include <epoxy/egl.h>
#include <epoxy/gl.h>
#include <fmt/core.h>
#include <vector>

#include "engine/gpu/backends.hpp"
#include "engine/gpu/screen_clock.hpp"

namespace engine::gpu {

namespace {

constexpr int opengl_major = 4, opengl_minor = 3;

// A context that reports a lost card, if the driver supports that.
EGLContext make_context(EGLDisplay display, EGLConfig config, bool checks) {
    EGLContext context = EGL_NO_CONTEXT;
    for (const EGLint when_lost : {EGL_LOSE_CONTEXT_ON_RESET, EGL_NO_RESET_NOTIFICATION}) {
        const EGLint rules[] = {EGL_CONTEXT_MAJOR_VERSION,
                                opengl_major,
                                EGL_CONTEXT_MINOR_VERSION,
                                opengl_minor,
                                EGL_CONTEXT_OPENGL_PROFILE_MASK,
                                EGL_CONTEXT_OPENGL_CORE_PROFILE_BIT,
                                EGL_CONTEXT_OPENGL_DEBUG,
                                checks,
                                EGL_CONTEXT_OPENGL_RESET_NOTIFICATION_STRATEGY,
                                when_lost,
                                EGL_NONE};
        if (context == EGL_NO_CONTEXT) context = eglCreateContext(display, config, EGL_NO_CONTEXT, rules);
    }
    return context;
}

class WindowContext final : public OpenglContext {
  public:
    WindowContext(SDL_Window* window, SDL_GLContext context, bool checks)
        : window_(window), context_(context), clock_(window) {
        // SDL requests reset notifications only from GLX, so with EGL we draw with a context of our own.
        display_ = eglGetCurrentDisplay();
        if (display_ == EGL_NO_DISPLAY) return;
        has_buffer_age_ = epoxy_has_egl_extension(display_, "EGL_EXT_buffer_age");
        EGLint wanted[] = {EGL_CONFIG_ID, 0, EGL_NONE}, count = 0;
        eglQueryContext(display_, eglGetCurrentContext(), EGL_CONFIG_ID, &wanted[1]);
        EGLConfig config = nullptr;
        eglChooseConfig(display_, wanted, &config, 1, &count);
        own_ = make_context(display_, config, checks);
        const EGLSurface surface = eglGetCurrentSurface(EGL_DRAW);
        if (own_ != EGL_NO_CONTEXT) eglMakeCurrent(display_, surface, surface, own_);
    }
    ~WindowContext() override {
        SDL_GL_DeleteContext(context_);
        if (own_ != EGL_NO_CONTEXT) eglDestroyContext(display_, own_);
    }

    void show() override {
        SDL_GL_SwapWindow(window_);
        if (vsync_ && uses_screen_clock_) clock_.wait();
        // Querying the next image's age blocks until that image is free: so we wait for the screen here, and the next
        // frame begins with the latest input.
        EGLint age = 0;
        if (has_buffer_age_) eglQuerySurface(display_, eglGetCurrentSurface(EGL_DRAW), EGL_BUFFER_AGE_EXT, &age);
    }
    void set_vsync(bool on) override {
        vsync_ = on;
        SDL_GL_SetSwapInterval(on && !uses_screen_clock_ ? 1 : 0);
    }
    std::optional<Area> window() const override {
        if (SDL_GetWindowFlags(window_) & SDL_WINDOW_MINIMIZED) return Area{};
        int width = 0, height = 0;
        SDL_GL_GetDrawableSize(window_, &width, &height);
        return Area{0, 0, static_cast<std::uint32_t>(width), static_cast<std::uint32_t>(height)};
    }

  private:
    SDL_Window* window_;
    SDL_GLContext context_;
    EGLDisplay display_ = EGL_NO_DISPLAY;
    EGLContext own_ = EGL_NO_CONTEXT;
    bool vsync_ = true, has_buffer_age_ = false, uses_screen_clock_ = ScreenClock::is_needed();
    ScreenClock clock_;
};

class SurfacelessContext final : public OpenglContext {
  public:
    SurfacelessContext(EGLDisplay display, EGLContext context) : display_(display), context_(context) {}
    ~SurfacelessContext() override {
        eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        eglDestroyContext(display_, context_);
        // The display stays initialised: EGL shares it with every other context of the program.
    }

  private:
    EGLDisplay display_;
    EGLContext context_;
};

std::unique_ptr<OpenglContext> surfaceless(EGLDisplay display, bool checks) {
    if (display == EGL_NO_DISPLAY || !eglInitialize(display, nullptr, nullptr)) return nullptr;
    if (!eglBindAPI(EGL_OPENGL_API)) return nullptr;
    const EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_SURFACE_TYPE, 0, EGL_NONE};
    EGLConfig config = nullptr;
    EGLint count = 0;
    if (!eglChooseConfig(display, wanted, &config, 1, &count) || count == 0) return nullptr;
    EGLContext context = make_context(display, config, checks);
    if (context == EGL_NO_CONTEXT) return nullptr;
    auto made = std::make_unique<SurfacelessContext>(display, context);
    return eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context) ? std::move(made) : nullptr;
}

std::string current_card() { return reinterpret_cast<const char*>(glGetString(GL_RENDERER)); }

// Every card that EGL can reach without a window; the plain surfaceless display first.
std::vector<EGLDisplay> displays() {
    std::vector<EGLDisplay> found;
    if (epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_MESA_platform_surfaceless"))
        found.push_back(eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr));
    if (!epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_EXT_platform_device") ||
        !epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_EXT_device_enumeration"))
        return found;
    EGLint count = 0;
    eglQueryDevicesEXT(0, nullptr, &count);
    std::vector<EGLDeviceEXT> devices(static_cast<std::size_t>(count));
    eglQueryDevicesEXT(count, devices.data(), &count);
    for (EGLDeviceEXT device : devices)
        found.push_back(eglGetPlatformDisplayEXT(EGL_PLATFORM_DEVICE_EXT, device, nullptr));
    return found;
}

}  // namespace

std::expected<std::unique_ptr<OpenglContext>, std::string> open_context(const DeviceOptions& wish) {
    if (wish.window) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, opengl_major);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, opengl_minor);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_RESET_NOTIFICATION, SDL_GL_CONTEXT_RESET_LOSE_CONTEXT);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_FLAGS, wish.checks ? SDL_GL_CONTEXT_DEBUG_FLAG : 0);
        SDL_GLContext context = SDL_GL_CreateContext(wish.window);
        if (!context) return std::unexpected(fmt::format("OpenGL 4.3 can't draw into the window: {}", SDL_GetError()));
        auto made = std::make_unique<WindowContext>(wish.window, context, wish.checks);
        made->set_vsync(wish.vsync);
        return made;
    }
    std::unique_ptr<OpenglContext> first;
    for (EGLDisplay display : displays()) {
        auto context = surfaceless(display, wish.checks);
        if (context && name_contains(current_card(), wish.card)) return context;
        if (!first && context) first = std::move(context);
    }
    if (!first) return std::unexpected("OpenGL 4.3 does not start without a window.");
    // No card matches the name. The search left another context current, so open the first one again.
    first.reset();
    DeviceOptions any = wish;
    any.card.clear();
    return open_context(any);
}

}  // namespace engine::gpu
