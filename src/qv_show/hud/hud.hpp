#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "qv_show/parts.hpp"

// What stands over a match while one plays it. Texts come finished.
namespace qv_show {

struct HudLine {
    std::string text;
    Vec4 colour = parts::ink, edge{};
};

struct WeaponSlot {
    Handle<Image> picture;
    bool carried = false, in_hand = false;
};
struct WeaponsView {
    std::string name, rounds, status;
    bool empty = false;
    float progress = 0;  // of what `status` says
    std::array<WeaponSlot, 6> slots;
    int grenades = 0;
    std::string grenade_key;
};

struct FeedLine {
    std::string killer, victim, words;
    Vec4 killer_colour{}, victim_colour{};
    Handle<Image> icon, headshot;
    float fade = 1;
    bool own = false;
};

struct MapView {
    struct Cell {
        Vec4 colour{};
        std::string letters;
        bool own = false;
    };
    int size = 2;
    std::vector<Cell> cells;                        // row by row, the farthest first
    std::array<std::vector<Vec4>, 4> neighbours{};  // left, top, right, bottom
    std::string phase;
};

struct CrosshairView {
    float gap = 4;  // from the middle to where its strokes begin
    float ready = 1;
    std::optional<HudLine> marker;  // a hit of the last moments; its colour alone counts
};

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
    std::string subtitle, next, tag, headshots;
    BoardView board;
};

// Over a fighter or a thing.
struct TagView {
    engine::Vec2 at;  // as shares of the picture
    std::string text;
    Vec4 colour = parts::ink, bar_colour{};
    std::optional<float> bar;
    float size = 14;
    Vec4 edge{};  // of the box around a warning
};

struct MateView {
    std::string name, state;
    Vec4 colour{}, bar_colour{};
    float bar = 0;
};

struct HudView {
    struct Bar {
        std::string text;
        float share = 0;
        Vec4 colour{};
    };
    std::optional<std::array<Bar, 3>> bars;  // health, stamina, ultimate
    std::vector<HudLine> statuses;
    std::string standing, seed, hint, home;
    std::optional<HudLine> banner, alert, lesson;
    std::vector<std::string> death, notices;
    std::optional<WeaponsView> weapons;
    std::vector<FeedLine> feed;
    std::optional<MapView> map;
    std::optional<CrosshairView> crosshair;
    std::array<float, 4> hurt{};  // towards who shoots: ahead, right, behind, left
    std::optional<BoardView> board;
    std::optional<ResultView> result;
    std::string watching, frame_rate;
    std::vector<TagView> tags;
    std::vector<MateView> mates;
};
void draw(engine::ui::Tree& tree, const HudView& view);

}  // namespace qv_show
