#include <algorithm>
#include <cmath>
#include <fmt/format.h>

#include "qv_film/output.hpp"
#include "qv_film/things.hpp"
#include "qv_film/words.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/geom/footprint.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/site.hpp"

// Draws a map of a film, with a panel for each of its rooms.
namespace qv_film {
namespace {

using namespace qv_sim;

// Pixels.
constexpr float side = 480;
constexpr float panel = 552;
constexpr float margin = 36;
constexpr std::size_t panels_a_row = 3;

constexpr Tick sample_every = 6;
constexpr Tick mark_every = 60;
constexpr float longest_step = 3;     // metres between two samples of one way
constexpr float same_place = 0.3f;    // metres
constexpr float arrow_length = 2.5f;  // metres

constexpr std::string_view arena_colour = "#b9b2a3", own_colour = "#d9cfa8", camera_colour = "#555";
constexpr std::string_view actor_colours[] = {"#d33f49", "#2d7dd2", "#3aa655", "#9b5de5", "#f08c00", "#00a6a6"};

struct Sample {
    Tick tick = 0;
    Room room = 0;
    Vec2 at;
    Vec2 look;  // of the camera
};
using Samples = std::vector<Sample>;

std::string escaped(std::string_view text) {
    std::string safe;
    for (const char c : text) {
        if (c == '<')
            safe += "&lt;";
        else if (c == '>')
            safe += "&gt;";
        else if (c == '&')
            safe += "&amp;";
        else if (c == '"')
            safe += "&quot;";
        else
            safe += c;
    }
    return safe;
}

std::string mark_text(Tick tick) {
    const auto ms = milliseconds_of(tick);
    return ms % 1000 == 0 ? fmt::format("{}", ms / 1000) : fmt::format("{:.1f}", static_cast<double>(ms) / 1000);
}

struct Map {
    const Film& film;
    const Playback& playback;
    Part shown;
    float scale = side / playback.match().config->arena.room_flat_size;
    std::vector<Samples> ways{film.actors.size() + 1};  // the camera's comes last
    std::vector<Room> rooms{};
    std::string svg{};

    // ---- Samples ----

    void sample() {
        const auto& match = playback.match();
        const auto here = site(match);
        for (ActorIndex i = 0; i < film.actors.size(); ++i) {
            const auto& fighter = match.fighters[playback.run().fighters[i]];
            if (!fighter.in_play) continue;
            const Vec3 at = arena::room_coords(here, fighter.room, fighter.motion.position);
            ways[i].push_back({match.tick, fighter.room, {at.x, at.y}, {}});
        }
        const float time = static_cast<float>(match.tick) / 60;
        const Camera camera = playback.run().camera(match, time);
        const Room room = film.shots[playback.run().shot_at(time)].room;
        const Vec3 eye = arena::room_coords(here, room, camera.eye), look = arena::room_coords(here, room, camera.look);
        Vec2 way{look.x - eye.x, look.y - eye.y};
        const float size = length(way);
        way = std::isfinite(size) && size > 0 ? way * (1 / size) : Vec2{};
        ways.back().push_back({match.tick, room, {eye.x, eye.y}, way});
    }

    void add_room(std::optional<Room> room) {
        if (room && std::ranges::find(rooms, *room) == rooms.end()) rooms.push_back(*room);
    }
    void collect_rooms() {
        for (const auto& setting : film.rooms) add_room(setting.room);
        for (const auto& item : film.items) add_room(item.at.room);
        for (const auto& guardian : film.guardians) add_room(guardian.at.room);
        for (const auto& actor : film.actors) add_room(actor.at.room);
        for (const auto& way : ways)
            for (const auto& sample : way) add_room(sample.room);
        for (const auto& entry : film.entries)
            if (const auto* cue = std::get_if<SoundCue>(&entry.what); cue && cue->at) add_room(cue->at->room);
    }

    // ---- One panel ----

    struct Corner {
        float x = 0, y = 0;
    };
    Vec2 to_pixels(Corner corner, Vec2 at) const { return {corner.x + at.x * scale, corner.y + side - at.y * scale}; }

    void label(Vec2 at, std::string_view colour, std::string_view text, std::string_view more = "") {
        svg += fmt::format("<text x=\"{:.1f}\" y=\"{:.1f}\"{} fill=\"{}\">{}</text>\n", at.x, at.y, more, colour,
                           escaped(text));
    }

    void draw_solid(Corner corner, const geom::Solid& solid, PropKind kind, std::string_view colour) {
        const auto footprint = geom::footprint(solid);
        const auto box = geom::bounds(footprint);
        const Vec2 middle = to_pixels(corner, (box.min + box.max) * 0.5f);
        const Vec2 size = (box.max - box.min) * scale;
        if (std::holds_alternative<geom::Disc>(footprint))
            svg += fmt::format("<circle cx=\"{:.1f}\" cy=\"{:.1f}\" r=\"{:.1f}\" fill=\"{}\" stroke=\"#6b6455\"/>\n",
                               middle.x, middle.y, size.x / 2, colour);
        else
            svg += fmt::format(
                "<rect x=\"{:.1f}\" y=\"{:.1f}\" width=\"{:.1f}\" height=\"{:.1f}\" fill=\"{}\" stroke=\"#6b6455\"/>\n",
                middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y, colour);
        label({middle.x, middle.y + 4}, "#4a4436", qv_base::name_of(kind), " text-anchor=\"middle\"");
    }

    void draw_small(Corner corner, Vec2 at, float size, PropKind kind) {
        const Vec2 middle = to_pixels(corner, at);
        svg += fmt::format(
            "<circle cx=\"{:.1f}\" cy=\"{:.1f}\" r=\"{:.1f}\" fill=\"#e6dfc4\" stroke=\"#6b6455\" "
            "stroke-dasharray=\"3 2\"/>\n",
            middle.x, middle.y, size * scale / 2);
        label({middle.x, middle.y + 4}, "#4a4436", qv_base::name_of(kind), " text-anchor=\"middle\"");
    }

    void draw_things(Corner corner, Room room) {
        const auto& layout = playback.match().arena->layouts[room];
        for (const auto& piece : layout.pieces) draw_solid(corner, piece.solid, piece.prop, arena_colour);
        for (const auto& [kind, solid] : playback.run().solids.own(room)) draw_solid(corner, solid, kind, own_colour);
        for (const auto& decoration : layout.decorations)
            draw_small(corner, decoration.at, decoration.size, decoration.prop);
        const auto kinds = thing_kinds(*playback.match().config);
        const auto setting = std::ranges::find(film.rooms, room, &RoomSetting::room);
        if (setting == film.rooms.end()) return;
        for (const Thing& thing : setting->things)
            if (const auto* kind = find_thing(kinds, thing.kind); kind && !kind->solid)
                draw_small(corner, thing.at, kind->size, thing.kind);
    }

    void draw_sounds(Corner corner, Room room) {
        for (const Entry& entry : film.entries) {
            const auto* cue = std::get_if<SoundCue>(&entry.what);
            if (!cue || !cue->at || cue->at->room != room) continue;
            const Vec2 at = to_pixels(corner, {cue->at->at.x, cue->at->at.y});
            label({at.x - 5, at.y + 5}, "#b04a9e", "♪", " font-size=\"16\"");
            label({at.x + 8, at.y + 4}, "#b04a9e", fmt::format("{} {} с", cue->sound, seconds_text(entry.tick)));
        }
    }

    // ---- Ways ----

    void draw_way(Corner corner, Room room, const Samples& all, std::string_view colour, std::string_view name) {
        std::vector<std::span<const Sample>> runs;
        Samples here;
        std::ranges::copy_if(all, std::back_inserter(here), [&](const Sample& sample) { return sample.room == room; });
        std::size_t start = 0;
        for (std::size_t i = 1; i <= here.size(); ++i) {
            const bool goes_on = i < here.size() && here[i].tick - here[i - 1].tick <= sample_every &&
                                 length(here[i].at - here[i - 1].at) <= longest_step;
            if (goes_on) continue;
            runs.push_back(std::span(here).subspan(start, i - start));
            start = i;
        }
        for (const auto& run : runs) {
            draw_line(corner, run, colour);
            if (run.data() == here.data()) {
                const Vec2 at = to_pixels(corner, run.front().at);
                label({at.x + 6, at.y - 6}, colour, name, " font-weight=\"bold\"");
            }
            draw_marks(corner, run, colour);
        }
    }

    void draw_line(Corner corner, std::span<const Sample> run, std::string_view colour) {
        std::string path;
        Vec2 last;
        for (const Sample& sample : run) {
            const Vec2 at = to_pixels(corner, sample.at);
            if (!path.empty() && length(at - last) < 0.5f) continue;
            path += fmt::format("{}{:.1f},{:.1f} ", path.empty() ? 'M' : 'L', at.x, at.y);
            last = at;
        }
        svg += fmt::format("<path d=\"{}\" fill=\"none\" stroke=\"{}\" stroke-width=\"2\"/>\n", path, colour);
    }

    void draw_marks(Corner corner, std::span<const Sample> run, std::string_view colour) {
        struct Mark {
            Tick first = 0, last = 0;
            Vec2 at;
        };
        std::vector<Mark> marks;
        for (const Sample& sample : run) {
            if ((sample.tick - shown.from) % mark_every != 0) continue;
            if (!marks.empty() && length(marks.back().at - sample.at) <= same_place)
                marks.back().last = sample.tick;
            else
                marks.push_back({sample.tick, sample.tick, sample.at});
        }
        for (const auto& [first, last, place] : marks) {
            const Vec2 at = to_pixels(corner, place);
            svg += fmt::format("<circle cx=\"{:.1f}\" cy=\"{:.1f}\" r=\"3\" fill=\"{}\"/>\n", at.x, at.y, colour);
            const auto text =
                first == last ? mark_text(first) : fmt::format("{}–{}", mark_text(first), mark_text(last));
            label({at.x + 4, at.y + 11}, colour, text, " font-size=\"9\"");
        }
    }

    void draw_views(Corner corner, Room room) {
        for (const Sample& sample : ways.back()) {
            if (sample.room != room || (sample.tick - shown.from) % mark_every != 0) continue;
            const Vec2 from = to_pixels(corner, sample.at),
                       to = to_pixels(corner, sample.at + sample.look * arrow_length);
            const float size = length(to - from);
            const Vec2 head = size > 0 ? (to - from) * (7 / size) : Vec2{}, back = to - head;
            const Vec2 left = back + Vec2{-0.5f * head.y, 0.5f * head.x},
                       right = back - Vec2{-0.5f * head.y, 0.5f * head.x};
            svg += fmt::format(
                "<path d=\"M{:.1f},{:.1f} L{:.1f},{:.1f}\" stroke=\"#555\" stroke-width=\"1.5\"/>"
                "<path d=\"M{:.1f},{:.1f} L{:.1f},{:.1f} L{:.1f},{:.1f} Z\" fill=\"#555\"/>\n",
                from.x, from.y, to.x, to.y, to.x, to.y, left.x, left.y, right.x, right.y);
        }
    }

    // ---- The sheet ----

    void draw_room(std::size_t index) {
        const Room room = rooms[index];
        const Corner corner{margin + panel * static_cast<float>(index % panels_a_row),
                            margin + panel * static_cast<float>(index / panels_a_row)};
        const auto& match = playback.match();
        svg += fmt::format(
            "<text x=\"{:.1f}\" y=\"{:.1f}\" font-size=\"14\" font-weight=\"bold\">комната {} — {}, грань {}</text>\n",
            corner.x, corner.y - 10, room, qv_base::name_of(match.arena->layouts[room].biome),
            word_of(qv_cube::face_of(match.cube, room)));
        svg += fmt::format(
            "<rect x=\"{:.1f}\" y=\"{:.1f}\" width=\"{}\" height=\"{}\" fill=\"#ffffff\" "
            "stroke=\"#333\" stroke-width=\"2\"/>\n",
            corner.x, corner.y, side, side);
        label({corner.x + 456, corner.y + 494}, "#888", "u →");
        label({corner.x - 30, corner.y + 12}, "#888", "v ↑");
        draw_things(corner, room);
        draw_sounds(corner, room);
        for (ActorIndex i = 0; i < film.actors.size(); ++i)
            draw_way(corner, room, ways[i], actor_colours[i % std::size(actor_colours)], film.actors[i].name);
        draw_way(corner, room, ways.back(), camera_colour, "камера");
        draw_views(corner, room);
    }

    std::string draw() {
        collect_rooms();
        const std::size_t columns = std::min(rooms.size(), panels_a_row);
        const std::size_t rows = std::max<std::size_t>((rooms.size() + panels_a_row - 1) / panels_a_row, 1);
        const std::size_t width = std::max<std::size_t>(640, 552 * columns), height = 552 * rows + 60;
        svg = fmt::format(
            "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"{}\" height=\"{}\" font-family=\"sans-serif\" "
            "font-size=\"11\">\n<rect width=\"100%\" height=\"100%\" fill=\"#f7f5ef\"/>\n",
            width, height);
        for (std::size_t i = 0; i < rooms.size(); ++i) draw_room(i);
        svg += fmt::format(
            "<text x=\"36\" y=\"{}\">ролик {}: показ с {} по {} с; точки путей — секунды, стрелки — "
            "взгляд камеры;</text>\n<text x=\"36\" y=\"{}\">тёмные — объекты движка, светлые — свои, "
            "пунктир — мелкие; ♪ — звуки</text>\n</svg>\n",
            height - 36, escaped(film.name), seconds_text(shown.from), seconds_text(shown.to), height - 20);
        return std::move(svg);
    }
};

}  // namespace

Output map(const FilmPtr& film, const qv_match::RuleSet& rules, Part shown) {
    auto playback = Playback::of(film, rules);
    if (!playback) return {playback.error() + '\n', 1};
    Map map{.film = *film, .playback = *playback, .shown = shown};
    for (;; playback->step()) {
        const Tick now = playback->match().tick;
        if (now >= shown.from && (now == shown.to || (now - shown.from) % sample_every == 0)) map.sample();
        if (now >= shown.to) break;
    }
    return {map.draw()};
}

}  // namespace qv_film
