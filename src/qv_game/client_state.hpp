#pragma once

#include <chrono>
#include <future>
#include <memory>
#include <string_view>
#include <vector>

#include "qv_game/battle/battle.hpp"
#include "qv_game/battle/match_sky.hpp"
#include "qv_game/cli/launch.hpp"
#include "qv_game/film/frames.hpp"
#include "qv_game/input/controls.hpp"
#include "qv_game/input/device.hpp"
#include "qv_game/menu/menu.hpp"
#include "qv_game/menu/title_view.hpp"
#include "qv_game/net/link_words.hpp"
#include "qv_game/net/session.hpp"
#include "qv_game/request.hpp"
#include "qv_game/settings/applied.hpp"
#include "qv_game/sound/player.hpp"
#include "qv_show/hud/images.hpp"
#include "qv_update/update.hpp"

namespace qv_game {

// A match that is being built in the background. The old one stays on the screen until it is ready.
using ComingBattle = std::future<std::expected<std::unique_ptr<Battle>, std::string>>;

// Debug readouts over the match, for developers and curious players.
struct Readouts {
    bool frame_rate = false, bots = false, camera = false;
    // Frames since the text was last updated, and how long they took.
    int frames = 0;
    float seconds = 0;
    std::string rate;
};

// The client's whole state. A resource of the engine's world; each step of the frame (frame.cpp) changes its own part
// of it.
struct ClientState {
    cli::Launch launch;  // never changes
    Device device;
    Controls controls;                 // of this frame
    std::optional<bool> pointer_held;  // by the match; none before the first frame
    bool ignores_next_motion = false;  // just captured: its next motion is only the jump from where it was
    Menu menu;
    TitleView title;
    std::unique_ptr<engine::ui::Tree> hud = std::make_unique<engine::ui::Tree>();
    qv_show::HudImages hud_images = qv_show::paint_hud_images();
    std::optional<std::string> seed_entry;  // typed after a match, for the next one
    std::optional<std::size_t> hovered;     // of the choices after a match
    Session session;
    LinkWords link;
    std::unique_ptr<qv_update::Update> update;  // none where this copy can't be updated
    bool closing_for_update = false;
    std::unique_ptr<Battle> battle;
    ComingBattle coming;
    MatchSky sky;

    std::vector<Request> requests;
    std::vector<std::string_view> interface_sounds;  // requested in this frame
    sound::Player audio;
    AppliedSettings applied;
    Quality quality;                      // from the settings and the command line
    std::optional<Quality> lens_quality;  // for which the camera's lens was set up
    Readouts readouts;
    std::optional<film::Frames> frames;  // of a film that is drawn frame by frame
    std::chrono::nanoseconds film_time{0};
    int film_wait_frames = 0;  // left after a cut, until the rooms at the new place are built

    bool unattended() const { return launch.play() != nullptr && launch.play()->unattended; }
    // Whether a background job is done. Unattended runs wait for it, so that no frame depends on how busy the machine
    // is.
    bool is_finished(const auto& made) const {
        if (!made.valid()) return false;
        if (unattended()) made.wait();
        return qv_netplay::is_ready(made);
    }
    qv_netplay::Machine& machine() const { return *menu.choices.machine; }
    // A picture of a single moment, in which every transition is already finished.
    bool is_still_picture() const { return unattended() && launch.play()->pace == 0; }
    // The player's. The menu owns them, because that is where they change.
    Settings& settings() { return menu.choices.settings; }
    const Settings& settings() const { return menu.choices.settings; }
    // Whether the mouse turns the view. Pages and results need its pointer.
    bool is_playing() const {
        return battle && !battle->backdrop && !menu.open() && !(battle->sim() && battle->sim()->results);
    }
};

// The client before its first frame. `machine` stands for the computer that it runs on.
ClientState first_state(const cli::Launch& launch, const std::shared_ptr<qv_netplay::Machine>& machine);

}  // namespace qv_game
