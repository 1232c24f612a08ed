#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "qv_ai/bot/pilot.hpp"
#include "qv_base/vec.hpp"
#include "qv_film/hold.hpp"
#include "qv_film/stage/scenes.hpp"
#include "qv_game/settings/levels.hpp"
#include "qv_net/address.hpp"
#include "qv_show/camera_mode.hpp"
#include "qv_show/quality.hpp"
#include "qv_sim/config/kinds.hpp"

// The raw command line, as typed. Each option is one field and one row in the tables of options.hpp.
namespace qv_game::cli {

using qv_ai::bot::Pilot;

enum class Scene : std::uint8_t { match, cube, model, sky };
enum class Backend : std::uint8_t { vulkan, gl, dx12 };
enum class CornerView : std::uint8_t { front, back };

enum class FighterModel : std::uint8_t { humans, reptilians, robots, geodes, mycelians, selenites, spike };

// The values are the positions of the words of --clip.
enum class Clip : std::uint8_t { idle = 0, run = 2, fire = 12, run_fire = 29 };
std::string clip_name(Clip clip);  // in the model files
std::string_view word_of(Clip clip);
std::string_view word_of(FighterModel model);

enum class WeaponModel : std::uint8_t { sword, pistol, rifle, shotgun, auto_rifle };
std::string model_file(WeaponModel weapon);              // in the assets folder
std::optional<WeaponModel> weapon_for(Clip upper_body);  // that the clip needs to look right

struct ClipBlend {
    Clip first = Clip::idle, second = Clip::run;
    float weight = 0;  // of the second
};

// The races, and a random one.
enum class RaceWord : std::uint8_t { random = qv_sim::config::race_count };

// Things in the sky of a match.
enum class SkyObject : std::uint8_t { hole, galaxy1, galaxy2, galaxy3, jet, comet };

struct Size {
    std::uint32_t width = 0, height = 0;

    friend bool operator==(Size, Size) = default;
};

enum class Running : std::uint8_t { tick, half };

enum class Lang : std::uint8_t { en, ru };
enum class OnOff : std::uint8_t { on, off };
enum class FrameLimit : std::uint8_t { off, screen, at_100, at_75, at_60, at_30 };
enum class Surfaces : std::uint8_t { plain, shader };
enum class Grounds : std::uint8_t { plain, detailed };
enum class Props : std::uint8_t { models, primitives };
enum class Effects : std::uint8_t { basic, full };

// The values are the positions of the words of their options.
enum class MenuFocus : std::uint8_t {
    name,
    play,
    network,
    campaign,
    tutorial,
    chapters,
    training,
    settings,
    quit,
    cube,
    cube3,
    cube4,
    mode,
    teams,
    bots,
    seed,
    start,
    back
};
enum class MenuFighter : std::uint8_t { none };  // then the races
enum class UpdateState : std::uint8_t { available, downloading, installed, failed };

// A red flash on the side of the picture that the harm comes from.
struct DamageFlash {
    std::optional<float> angle;  // degrees, clockwise from the top; none: all round
    std::uint16_t hp = 0;
};

// One change of the picture, for measuring what it costs.
struct Probe {
    std::string kind;
    void (*change)(qv_show::Quality&) = nullptr;  // none if it has a field of its own
};

enum class NetPlace : std::uint8_t { internet, own };
enum class NetShotState : std::uint8_t { rejoining, back, seat_news, missed, refused, rejoin_failed };

// Drops all datagrams from this tick of a battle on.
struct LinkCut {
    std::uint32_t tick = 0;
    std::uint64_t length = 0;  // microseconds
};

enum class Facing : std::uint8_t { left, right };

// The abilities whose pictures the game renders itself, in the order of qv_show::poster::Stand.
enum class AbilityPicture : std::uint8_t { shield, heal, ammo, ascetic };

struct Args {
    std::optional<std::filesystem::path> shot;
    std::uint32_t frames = 0;
    bool window = false;
    Size size;
    std::vector<std::string> fx;
    std::optional<Backend> backend;
    std::optional<std::string> adapter;
    CornerView view = CornerView::front;
    std::optional<std::filesystem::path> poster;
    std::optional<std::string> slogan;
    bool no_text = false;
    std::optional<qv_sim::config::Race> hero;
    std::optional<Facing> facing;
    std::optional<std::uint8_t> card;  // the edge of the Cube on it
    std::optional<AbilityPicture> ability_picture;
    std::uint64_t timeout = 0;
    Scene scene = Scene::match;
    std::optional<std::filesystem::path> dump_schedule, dump_assets, dump_entities;
    bool serial_update = false;

    std::optional<FighterModel> model;
    std::optional<std::uint8_t> lod;
    std::optional<Clip> clip, upper;
    std::optional<ClipBlend> blend;
    std::optional<float> anim_time;
    std::optional<WeaponModel> weapon;

    std::optional<std::uint64_t> seed;
    std::optional<RaceWord> race;
    std::optional<std::uint8_t> seat;  // among the fighters of the race, from 1
    std::optional<Running> running;
    std::optional<float> creation;

    std::optional<Pilot> pilots, autopilot;
    std::optional<std::string> mode, chapter;
    std::optional<std::uint8_t> cube, teams, arena, follow;
    std::optional<std::uint16_t> step;
    std::optional<std::uint32_t> at_tick;
    bool fast = false;
    std::optional<qv_film::HeldKeys> hold;
    std::optional<qv_sim::config::Ability> ability;
    std::optional<std::uint8_t> ult_charge;
    std::optional<qv_show::CameraMode> camera;
    bool first_person = false;
    std::optional<qv_film::stage::Scene> stage;
    bool no_menu = false;
    std::optional<std::filesystem::path> replay, config;
    bool plain = false;

    bool debug_bots = false;
    std::optional<OnOff> fog;
    std::optional<FrameLimit> fps_limit;
    std::optional<Preset> graphics;
    bool capsules = false, old_light = false, wide_light = false, old_surfaces = false, show_forms = false;
    std::optional<Surfaces> surfaces;
    std::optional<Grounds> grounds;
    std::optional<Props> props;
    std::optional<Effects> effects;
    bool show_crosshair = false, show_fps = false;
    std::optional<float> phone;  // how much larger than its pixels the interface is
    bool arrange = false, phone_keyboard = false;
    std::optional<std::uint16_t> phone_scroll;
    std::optional<std::filesystem::path> touch_layout;
    std::optional<Lang> lang;

    // Pages that are open from the start.
    bool menu = false, menu_look = false, menu_exit = false;
    std::optional<MenuFocus> menu_focus;
    std::optional<MenuFighter> menu_fighters;
    std::optional<UpdateState> menu_update;
    std::vector<std::string> chapters_done;
    std::optional<SettingsRow> settings;
    bool pause = false, ability_cards = false, turn_dialog = false;
    std::optional<std::string> seed_entry;
    std::optional<DamageFlash> damage_flash;

    bool mute = false, audio_log = false, census = false;
    std::optional<float> volume;
    std::optional<std::uint32_t> benchmark;  // seconds
    bool no_fps_limit = false, no_update_check = false;
    std::vector<Probe> probes;
    std::optional<std::uint32_t> scale, threads;  // probes, too: per cent; loading threads

    bool print_timeline = false, print_events = false;
    std::optional<std::filesystem::path> film, film_events, film_map, film_json;
    std::optional<std::filesystem::path> film_frames, film_sheet;
    std::optional<std::uint32_t> film_fps, film_sheet_step;    // pictures a second; milliseconds
    std::optional<std::uint32_t> film_from, film_to, film_ms;  // milliseconds
    std::optional<float> film_step;                            // seconds
    bool film_check = false, film_things = false;

    bool net = false;  // the network menu comes first
    std::optional<NetPlace> net_place;
    std::optional<std::uint16_t> net_host;
    std::optional<std::uint8_t> net_room_size;
    std::optional<qv_net::Address> net_join, net_create, net_rooms;
    std::optional<std::uint32_t> net_code;
    bool net_pick_room = false, net_private = false;
    std::optional<std::string> net_name;
    std::optional<RaceWord> net_race;
    std::optional<std::uint8_t> net_start_at, net_wait;  // players
    std::optional<std::uint64_t> net_build;
    bool short_match = false;
    std::optional<std::uint32_t> net_freeze;
    bool net_shot_waiting = false, net_shot_results = false, net_shot_host = false;
    bool net_rejoin = false;
    std::optional<std::filesystem::path> net_ticket;
    std::optional<LinkCut> net_cut;
    std::optional<std::uint32_t> net_quit_at;
    std::optional<std::uint32_t> net_rejoin_timeout;  // seconds
    std::optional<NetShotState> net_shot_state;

    std::optional<std::variant<qv_base::Vec3, SkyObject>> look;
    std::optional<float> sky_fov;  // degrees

    // Whether they were typed, as their values alone don't tell.
    bool scene_given = false, size_given = false;
    bool skips_menu = false;  // an option was typed that skips the menu

    bool asks_for_network() const { return net || net_host || net_create || net_rooms || net_join || net_rejoin; }
};

}  // namespace qv_game::cli
