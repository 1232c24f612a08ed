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

// What is being made beside the frame. The old picture stays until the match is there.
using ComingBattle = std::future<std::expected<std::unique_ptr<Battle>, std::string>>;

// What a developer or a curious player reads beside the match.
struct Readouts {
    bool frame_rate = false, bots = false, camera = false;
    // The frames since the text was written, and how long they took.
    int frames = 0;
    float seconds = 0;
    std::string rate;
};

// All that the client is and does. A resource of the engine's world; the steps of the frame (frame.cpp) change it, each
// its own part.
struct ClientState {
    cli::Launch launch;  // never changes
    Device device;
    Controls controls;                 // of this frame
    std::optional<bool> pointer_held;  // by the match; none before the first frame
    bool pointer_jumps = false;        // just held: its next motion comes from where it was before
    Menu menu;
    TitleView title;
    std::unique_ptr<engine::ui::Tree> hud = std::make_unique<engine::ui::Tree>();
    qv_show::HudImages hud_images = qv_show::paint_hud_images();
    std::optional<std::string> seed_entry;  // typed after a match, for the next one
    std::optional<std::size_t> pointed;     // of the choices after a match
    Session session;
    LinkWords link;
    std::unique_ptr<qv_update::Update> update;  // none where this copy can't be updated
    bool closes = false;                        // for the new version
    std::unique_ptr<Battle> battle;
    ComingBattle coming;
    MatchSky sky;

    std::vector<Request> requests;
    std::vector<std::string_view> interface_sounds;  // that this frame asked for
    sound::Player audio;
    Applied applied;
    Quality quality;                      // follows from both
    std::optional<Quality> lens_quality;  // that the camera's lens was made for
    Readouts readouts;
    std::optional<film::Frames> frames;  // of a film that is drawn picture by picture
    std::chrono::nanoseconds film_time{0};
    int film_rests = 0;  // frames that pass after a cut, until the rooms of the new place are there

    bool unattended() const { return launch.play() != nullptr && launch.play()->unattended; }
    // Whether what is made beside the frame is there. Without a person it is waited for, so that no frame depends on
    // how busy the machine is.
    bool has_come(const auto& made) const {
        if (!made.valid()) return false;
        if (unattended()) made.wait();
        return qv_netplay::is_there(made);
    }
    qv_netplay::Machine& machine() const { return *menu.choices.machine; }
    // A picture of one moment, in which everything has come to its end.
    bool stands() const { return unattended() && launch.play()->pace == 0; }
    // The player's; the menu owns them, for that is where they change.
    Settings& settings() { return menu.choices.settings; }
    const Settings& settings() const { return menu.choices.settings; }
    // Whether the mouse turns the view. Pages and results need its pointer.
    bool plays() const {
        return battle && !battle->backdrop && !menu.open() && !(battle->sim() && battle->sim()->results);
    }
};

// The client before its first frame, on whatever machine it is to run.
ClientState first_state(const cli::Launch& launch, const std::shared_ptr<qv_netplay::Machine>& machine);

}  // namespace qv_game
