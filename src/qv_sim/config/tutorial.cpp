#include "qv_sim/config/tutorial.hpp"

#include <algorithm>
#include <fmt/ranges.h>
#include <limits>

#include "qv_base/text.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {

namespace {

constexpr std::uint8_t cube_moves = 12;      // of the Cube 2×2×2: three axes, two layers, two directions
constexpr std::size_t most_mannequins = 23;  // with the player they fill the rooms of the Cube 2×2×2
constexpr std::size_t most_chapters = std::numeric_limits<std::uint16_t>::max();

geom::Solid standing(const PieceBox& box) { return {.half = {box.u / 2, box.v / 2, box.height / 2}}; }
geom::Solid standing(const PiecePost& post) {
    return {.form = geom::Form::Cylinder, .half = {post.radius, post.radius, post.height / 2}};
}
geom::Solid standing(const PieceBall& ball) {
    return {.form = geom::Form::Ball, .half = {ball.radius, ball.radius, ball.radius}};
}
geom::Solid standing(const PieceLog& log) {
    return {.form = geom::Form::Cylinder, .axis = 0, .half = {log.length / 2, log.radius, log.radius}};
}

// The rules of one chapter. Field names are relative to the part that a rule checks; its caller puts the path to that
// part in front.
struct ChapterRules {
    Rules& rules;
    const Chapter& chapter;
    float floor;  // the side of a room's flat floor

    bool room(const RoomRef& room, std::string_view field = "") const {
        auto one_of_two = [&](std::string_view kind, std::uint8_t index) {
            return rules.holds(index <= 1, field, "{}({}): a room has two of each", kind, index);
        };
        if (auto* seam = std::get_if<SeamRoom>(&room)) return one_of_two("Seam", seam->index);
        if (auto* ridge = std::get_if<RidgeRoom>(&room)) return one_of_two("Ridge", ridge->index);
        return true;
    }
    bool point(Vec2 at, std::string_view field = "") const {
        return rules.holds(at.x >= 0 && at.x <= floor && at.y >= 0 && at.y <= floor, field,
                           "({}, {}) is not on the floor, 0 to {} m", at.x, at.y, floor);
    }
    bool mannequin(std::uint8_t who) const {
        return rules.holds(who < chapter.mannequins.size(), "", "mannequin {}, but the chapter has {}", who,
                           chapter.mannequins.size());
    }
    bool piece(const PieceSpec& piece) const {
        if (!room(piece.room)) return false;
        auto solid = solid_of(piece, floor);
        return solid || rules.holds(false, "", "the piece {}", to_text(solid.error()));
    }

    bool holds(const action::Mannequin& it) const {
        return mannequin(it.who) && room(it.room) && point(it.at) && point(it.facing);
    }
    bool holds(const action::Withdraw& it) const { return mannequin(it.who); }
    bool holds(const action::Order& it) const { return mannequin(it.who); }
    bool holds(const action::TwistNow& it) const {
        return rules.holds(it.move < cube_moves, "", "{} is no move of the Cube 2×2×2", it.move);
    }
    bool holds(const action::Darken& it) const { return room(it.room); }
    bool holds(const action::Goal& it) const { return room(it.room) && point(it.at); }
    bool holds(const action::Item& it) const { return room(it.room) && point(it.at); }
    bool holds(const auto&) const { return true; }

    bool has_marked_mannequin(std::uint32_t mark) const {
        auto bears_mark = [&](const Action& action) {
            auto* mannequin = std::get_if<action::Mannequin>(&action);
            return mannequin && mannequin->mark == mark;
        };
        return std::ranges::any_of(chapter.steps,
                                   [&](const Step& step) { return std::ranges::any_of(step.start, bears_mark); });
    }
    bool done(const Done& done) const {
        if (auto* after = std::get_if<done::After>(&done))
            return rules.longer_than_zero("done", after->time, "ADR 0020");
        if (auto* killed = std::get_if<done::Killed>(&done))
            return has_marked_mannequin(killed->mark) ||
                   rules.holds(false, "done", "no mannequin of the chapter comes in with the mark {}", killed->mark);
        return true;
    }

    bool step(const Step& step) const {
        if (!rules.holds(!qv_base::trimmed(step.text).empty(), "text", "an empty text")) return false;
        for (std::size_t k = 0; k < step.start.size(); ++k)
            if (!std::visit([&](const auto& action) { return holds(action); }, step.start[k]))
                return rules.prefix_error("start[{}]", k);
        return done(step.done);
    }

    bool all() const {
        if (!rules.holds(!qv_base::trimmed(chapter.title).empty(), "title", "an empty title") ||
            !rules.holds(!chapter.steps.empty(), "steps", "a chapter without steps") ||
            !rules.holds(chapter.mannequins.size() <= most_mannequins, "mannequins", "more than {} mannequins",
                         most_mannequins))
            return false;
        for (const auto& seeded : chapter.seeded)
            if (!room(seeded, "seeded")) return false;
        if (!point(chapter.player.at, "player.at") || !point(chapter.player.facing, "player.facing")) return false;
        for (std::size_t k = 0; k < chapter.pieces.size(); ++k)
            if (!piece(chapter.pieces[k])) return rules.prefix_error("pieces[{}]", k);
        for (std::size_t j = 0; j < chapter.steps.size(); ++j)
            if (!step(chapter.steps[j])) return rules.prefix_error("steps[{}].", j);
        return true;
    }
};

bool check_id(const std::vector<Chapter>& chapters, std::size_t i, Rules& rules) {
    const auto& id = chapters[i].id;
    return rules.holds(!qv_base::trimmed(id).empty(), "id", "an empty id") &&
           rules.holds(std::ranges::find(chapters, id, &Chapter::id) == chapters.begin() + std::ptrdiff_t(i), "id",
                       "`{}` is the id of an earlier chapter", id);
}

}  // namespace

ItemKind kind_of(const Item& item) {
    if (auto* firearm = std::get_if<FirearmItem>(&item)) return item_of(firearm->weapon);
    return std::holds_alternative<MedkitItem>(item) ? ItemKind::Medkit : ItemKind::Grenade;
}

std::expected<geom::Solid, geom::PlacementError> solid_of(const PieceSpec& piece, float room_flat_size) {
    auto solid = std::visit([](const auto& shape) { return standing(shape); }, piece.shape);
    return geom::place_turned(solid, piece.at, piece.turn, room_flat_size);
}

std::expected<CoursePlace, std::string> CourseConfig::place_of(std::string_view id, std::uint16_t step) const {
    auto chapter = std::ranges::find(chapters, id, &Chapter::id);
    if (chapter == chapters.end()) {
        std::vector<std::string_view> ids;
        for (const auto& each : chapters) ids.push_back(each.id);
        return std::unexpected(fmt::format("нет главы {}; есть: {}", id, fmt::join(ids, ", ")));
    }
    if (step >= chapter->steps.size())
        return std::unexpected(
            fmt::format("в главе {} шагов {}, считая с 0: шага {} нет", id, chapter->steps.size(), step));
    return CoursePlace{std::uint16_t(chapter - chapters.begin()), step};
}

bool check(const CourseConfig& course, const ArenaConfig& arena, Rules& rules) {
    const auto& chapters = course.chapters;
    if (!rules.positive("goal_radius", course.goal_radius, "ADR 0020") ||
        !rules.holds(!chapters.empty(), "chapters", "the course has no chapter") ||
        !rules.holds(chapters.size() <= most_chapters, "chapters", "more than {} chapters", most_chapters))
        return false;
    for (std::size_t i = 0; i < chapters.size(); ++i)
        if (!check_id(chapters, i, rules) || !ChapterRules{rules, chapters[i], arena.room_flat_size}.all())
            return rules.prefix_error("chapters[{}].", i);
    return true;
}

}  // namespace qv_sim::config
