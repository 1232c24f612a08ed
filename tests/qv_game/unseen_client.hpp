#pragma once

#include <SDL.h>

#include "engine/asset/library.hpp"
#include "engine/gpu/no_card.hpp"
#include "engine/scene/animation.hpp"
#include "engine/scene/drawing.hpp"
#include "engine/scene/model.hpp"
#include "engine/scene/tree.hpp"
#include "engine/window/window.hpp"
#include "qv_game/frame.hpp"

namespace qv_game::test {

// The whole client except for its pictures: a frame costs what the client's rules cost. Several may take turns.
class UnseenClient {
  public:
    // With `draws` it does make its pictures, for a card that throws them away. That changes nothing but the time it
    // takes.
    explicit UnseenClient(ClientState state, bool draws = false) {
        const cli::Size size = state.launch.args.size;
        SDL_setenv("SDL_VIDEODRIVER", "dummy", 1);
        auto own = engine::window::Window::open({.title = "unseen", .application = "unseen"}).value();
        own.width = size.width;
        own.height = size.height;
        own.focused = true;
        app_.world.insert(std::move(own));
        app_.world.insert(engine::window::Input{});
        engine::asset::add_library(app_, "assets");
        engine::scene::Canvas canvas{
            .device = &card_, .renderer = &renderer_, .width = size.width, .height = size.height};
        if (draws) {
            engine::scene::add_tree(app_);
            engine::scene::add_models(app_);
            engine::scene::add_animation(app_);
            engine::scene::add_drawing(app_, std::move(canvas));
        } else {
            app_.world.insert(std::move(canvas));
        }
        add_game(app_, std::move(state), draws);
    }

    ClientState& state() { return app_.world.need<ClientState>(); }
    engine::window::Input& input() { return app_.world.need<engine::window::Input>(); }
    engine::window::Window& window() { return app_.world.need<engine::window::Window>(); }
    std::size_t entities() const { return app_.world.size(); }
    bool has_ended() const { return app_.exit_code().has_value(); }

    void frame(std::chrono::nanoseconds time) {
        set_language(language_);
        app_.world.need<engine::app::Clock>().next_delta = time;
        state().readouts.seconds = -1000;  // nobody reads how quick it really is
        if (auto& battle = state().battle; battle && battle->backdrop) battle->paused = true;  // nobody sees it turn
        app_.frame();
        input().next_frame();
        language_ = current_language();
    }

  private:
    engine::gpu::test::NoCard card_;
    engine::render::Renderer renderer_{card_};
    engine::app::App app_;  // what it holds was made with them
    Language language_{};
};

}  // namespace qv_game::test
