#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "qv_show/hud/images.hpp"
#include "qv_show/screen_parts.hpp"
#include "qv_sim/config/kinds.hpp"

// The head-up display of a match. Its texts come ready to be drawn.
namespace qv_show {

inline constexpr Vec4 guardian_colour{0.74f, 0.5f, 1, 1};

struct HudLine {
    std::string text;
    Vec4 colour = parts::ink, edge{};
    std::string note{};  // what it means for the player
};

struct HudBar {
    std::string text;
    float share = 0;
    Vec4 colour{};
};

// What the ability's key does now.
struct AbilityView {
    std::string key;
    HudBar bar;           // how soon it can be used, or how long it still works
    bool denied = false;  // just tried without enough stamina
};

// Shown while the ultimate is ready or active.
struct UltimateView {
    std::string key, text;
    Vec4 colour{};  // of its key
};

struct WeaponSlot {
    Handle<Image> picture;
    bool carried = false, in_hand = false;
};
struct WeaponsView {
    std::string name, rounds, status;
    bool empty = false;
    float progress = 0;  // of what `status` says
    std::array<WeaponSlot, qv_sim::config::weapon_count> slots;
    bool numbered = true;  // their numbers are keys
    int grenades = 0;
    std::string grenade_key;
    bool grenade_in_hand = false;
    bool charged = false;  // the next shot irradiates
};

struct FeedLine {
    std::string killer, victim, words;
    Vec4 killer_colour{}, victim_colour{};
    Handle<Image> icon, headshot;
    Vec4 headshot_colour{};
    float fade = 1;
    Vec4 edge{};       // marks lines about the player or his team
    bool own = false;  // the player is in it
};

struct Notice {
    std::string text;
    float fade = 1;
};

struct MapView {
    struct Cell {
        Vec4 colour{};
        std::string letters;
        bool own = false;
        bool goes_dark = false;  // next
        bool changes = false;    // the coming turn brings another room here
        bool guarded = false;    // a guardian is there
    };
    struct Spot {  // in cells from the upper left corner
        Vec2 at;
        Vec4 colour{};
    };
    int size = 2;
    std::vector<Cell> cells;  // row by row, the farthest first
    struct Neighbour {        // a room over the edge
        Vec4 colour{};
        bool goes_dark = false, guarded = false;
    };
    std::array<std::vector<Neighbour>, 4> neighbours{};  // left, top, right, bottom
    std::string phase;
    std::optional<Vec2> own;  // as a spot
    float heading = 0;        // radians, clockwise from above
    std::vector<Spot> mates;  // and enemies that an ability reveals
};

struct CrosshairView {
    float gap = 4;  // from the middle to where its strokes begin
    float ready = 1;
    bool scoped = false;                  // a dot, as long as the aim is steady: strokes would hide the target
    std::optional<engine::Vec2> stopped;  // a shot would end here, as shares of the picture
};

// A recent hit.
struct HitView {
    Vec4 colour{};
    bool kills = false;
};

// Points towards whoever hurts the player: radians, clockwise from ahead.
struct HurtArrow {
    float bearing = 0, fade = 1;
};
inline constexpr std::size_t flash_count = 12;  // around the picture, the first one ahead

struct BoardView {
    std::string title;
    std::vector<std::string> columns;
    struct Row {
        std::vector<std::string> cells;
        Vec4 colour = parts::ink, fill{};
    };
    std::vector<Row> rows;
};

struct ResultView {
    HudLine title;
    std::string subtitle, headshots, seed_entry, tag;
    std::string death, place;          // of a player who died before the end
    std::vector<std::string> choices;  // what the player can do next; the first one is likeliest
    std::optional<std::size_t> hovered;
    BoardView board;
    float table = 1;  // how far the table has slid in: at first, the winner is shown alone
};

// A text over a fighter or a thing.
struct TagView {
    engine::Vec2 at;  // as shares of the picture
    std::string text;
    Vec4 colour = parts::ink, bar_colour{};
    std::optional<float> bar;
    float size = 14;
    Vec4 edge{};         // of the box around a warning
    bool plate = false;  // dark, behind the text
};

// Over a standing partner or a lesson's ring; when that is out of sight, it shows where to turn.
struct MateMark {
    engine::Vec2 at;  // as shares of the picture
    Vec4 colour;
    std::string text{};  // the distance
    float turn = 0;      // of the mark, which points down: radians, clockwise
};

// A straight line over the picture, for developers.
struct Stroke {
    engine::Vec2 from, to;  // as shares of the picture
    Vec4 colour;
};

struct MateView {
    std::string name, label, state;
    Vec4 colour{}, bar_colour{};
    float bar = 0;
};

// Shown while the player is down.
struct DownView {
    std::string title, time, hint;
};

struct DeathView {
    std::string why, place, next;  // the last two only if the player is out of the match
    bool fresh = true;             // for some seconds, it is shown large in the middle
};

struct LessonView {
    HudLine line;
    std::string next;  // names the key that ends it, if nothing else does
    std::string hint;
    float fresh = 0;  // 1 at its beginning, just after the previous one was done
};

struct DarkView {
    std::string title, hint;
};

struct HudView {
    std::optional<std::array<HudBar, 3>> bars;  // health, stamina, ultimate
    std::vector<HudBar> statuses;
    std::string standing, seed, hint, home;
    Vec4 standing_colour = parts::ink;
    std::optional<HudLine> banner, alert;
    std::optional<HudLine> returned;  // after the player was disconnected
    std::optional<DarkView> dark;
    std::optional<LessonView> lesson;
    std::optional<DeathView> death;
    std::string respawn;  // when the player is back
    std::optional<DownView> down;
    std::optional<float> raise;  // how far a fallen fighter has been helped up
    std::vector<Notice> notices;
    std::optional<WeaponsView> weapons;
    std::optional<AbilityView> ability;
    std::optional<UltimateView> ultimate;
    std::vector<FeedLine> feed;
    std::optional<MapView> map;
    std::optional<CrosshairView> crosshair;
    std::optional<HitView> hit;
    std::string advice;            // about what is in the player's hands
    std::optional<FeedLine> kill;  // the player's last one, for a moment
    std::vector<HurtArrow> hurt;
    std::array<float, flash_count> flashes{};
    bool dazed = false;
    Vec4 glow{};           // along the edges, while an ultimate is active
    float low_health = 0;  // how red the edges are while health is low
    float wash = 0;        // how much light comes in from the edges after a walk through a wall
    std::optional<BoardView> board;
    std::optional<ResultView> result;
    std::string watching, faster, frame_rate;
    std::string film;   // the current view as the text of a film
    std::string again;  // a button for the next match
    bool again_hovered = false;
    std::vector<TagView> tags;
    std::vector<MateMark> mate_marks;
    std::vector<Stroke> strokes;
    std::vector<MateView> mates;
};
void draw(engine::ui::Tree& tree, const HudView& view, const HudImages& images);

}  // namespace qv_show
