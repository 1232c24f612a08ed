#include "qv_game/menu/pages/turns.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/table.hpp"
#include "qv_game/hud/facing.hpp"
#include "qv_game/hud/lines.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/turns.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_game {

using qv_film::ArrowKind;
using qv_show::Vec4;
using qv_sim::game::AfterTurn;
using qv_sim::game::TurnPreview;
using qv_sim::game::TurnRefusal;
using qv_sim::sim::Sim;

namespace {

struct Captions {
    std::string_view first, last, other;
    std::array<std::string_view, 2> ways;
};
constexpr qv_base::Table<qv_film::ArrowKind, Captions> captions{{
    {"turn.col.left", "turn.col.right", "turn.col", {"turn.toward", "turn.away"}},
    {"turn.row.far", "turn.row.near", "turn.row", {"turn.left", "turn.right"}},
    {"turn.layer.own", "turn.layer.far", "turn.layer", {"turn.ccw", "turn.cw"}},
}};

std::string layer_name(ArrowKind kind, int layer, int size) {
    const Captions& names = captions[kind];
    if (layer == 0) return say(names.first);
    if (layer == size - 1) return say(names.last);
    return fmt::format("{} {}", words(names.other), layer + 1);
}

// The caption between the two arrows of a layer under the face.
std::string short_name(int layer, int size) {
    if (layer == 0) return say("turn.cap.own");
    if (layer == size - 1) return say("turn.cap.far");
    return say("turn.cap.layer", layer + 1);
}

constexpr qv_base::Table<TurnRefusal, std::string_view> refusals{{"not_here", "no_layer", "bot", "dead", "down",
                                                                  "stasis", "turning", "phase", "too_long", "grenade",
                                                                  "ended", "no_ability", "resting", "stamina"}};
std::string refusal(std::string_view what, TurnRefusal why) {
    return say(fmt::format("turn.{}.{}", what, refusals[why]));
}

std::string time_until(qv_base::Tick at, const Sim& sim) { return clock_text(at > sim.tick ? at - sim.tick : 0); }

struct Effect {
    std::string note, line;
    Vec4 colour = qv_show::parts::dim;
};
Effect effect_of(const TurnPreview* preview, const std::string& caption, const Sim& sim) {
    const std::optional<TurnRefusal> why = preview ? preview->refusal : TurnRefusal::no_layer;
    if (why) return {refusal("no", *why), fmt::format("{}: {}", caption, refusal("why", *why)), qv_show::parts::faint};
    if (preview->after == AfterTurn::unplanned) return {"", caption};
    const bool later = preview->solved_after > preview->solved_now,
               earlier = preview->solved_after < preview->solved_now;
    const qv_base::Tick apart =
        later ? preview->solved_after - preview->solved_now : preview->solved_now - preview->solved_after;
    const std::string_view sign = later ? "+" : earlier ? "−" : "±";
    return {fmt::format("{}{}", sign, clock_text(apart)),
            say("turn.line", caption,
                words(preview->after == AfterTurn::undone ? "turn.does.undo" : "turn.does.resolve"), preview->turns_now,
                preview->turns_after, time_until(preview->solved_after, sim), time_until(preview->solved_now, sim),
                words(later     ? "turn.longer"
                      : earlier ? "turn.shorter"
                                : "turn.as_long")),
            later     ? Vec4{1, 0.62f, 0.28f, 1}
            : earlier ? Vec4{0.45f, 0.92f, 0.52f, 1}
                      : qv_show::parts::dim};
}

// What all turns have in common: the plan, or why none is allowed.
std::string header_of(const std::vector<TurnPreview>& previews, const Sim& sim) {
    const auto planned = std::ranges::find_if(previews, [](const auto& p) { return p.after != AfterTurn::unplanned; });
    if (!previews.empty() && std::ranges::all_of(previews, [](const auto& p) { return p.refusal.has_value(); })) {
        const auto telling = std::ranges::find_if(previews, [](const auto& p) {
            return p.refusal != TurnRefusal::too_long && p.refusal != TurnRefusal::no_layer;
        });
        return refusal("why", *(telling == previews.end() ? previews.front() : *telling).refusal);
    }
    if (planned == previews.end()) {
        const bool deathmatch = sim.mode && qv_sim::config::traits_of(sim.mode->kind).by_kills;
        return deathmatch ? say("turn.dm") : "";
    }
    const bool alike = std::ranges::all_of(
        previews, [&](const auto& p) { return p.after == AfterTurn::unplanned || p.after == planned->after; });
    return say("turn.solve", planned->turns_now, time_until(planned->solved_now, sim),
               !alike ? "" : words(planned->after == AfterTurn::undone ? "turn.after.undo" : "turn.after.resolve"));
}

}  // namespace

void update_previews(Turns& page, const Sim& sim, qv_sim::sim::FighterId player, Vec3 look) {
    if (page.made_at == sim.tick) return;
    page.made_at = sim.tick;
    const qv_cube::Room own = sim.fighters[player].room;
    const int size = sim.cube.size;
    const qv_cube::Face face = qv_cube::face_of(sim.cube, own);
    const auto facing = qv_film::turn_axes(face, look);
    qv_show::TurnsView& shown = page.shown;
    shown = {.title = say("turn.title"), .hint = say("turn.hint"), .size = size, .focus = shown.focus};
    const auto last = static_cast<float>(size - 1);
    qv_cube::Cube cube = sim.cube;
    if (const auto focus = static_cast<std::size_t>(shown.focus);
        focus < page.arrows.size() && page.arrows[focus].allowed)
        qv_cube::turn(cube, page.arrows[focus].move);
    const auto drawn = [&](std::optional<qv_cube::Room> room) {
        if (!room) return qv_show::TurnsView::Room{qv_show::parts::faint};
        const Vec4 lit = qv_show::biome_colour(sim.arena->layouts[*room].biome);
        const float light = sim.lit.has(*room) ? 1 : 0.3f;
        return qv_show::TurnsView::Room{{lit.x * light, lit.y * light, lit.z * light, 1}, room == own};
    };
    for (int row = 0; row < size; ++row)
        for (int column = 0; column < size; ++column)
            shown.cells.push_back(
                drawn(room_at(cube, face,
                              facing.normal * last + facing.right * static_cast<float>(2 * column + 1 - size) +
                                  facing.forward * static_cast<float>(size - 1 - 2 * row))));
    const auto around = rooms_around(cube, facing);
    for (std::size_t i = 0; i < around.size(); ++i)
        std::ranges::transform(around[i], std::back_inserter(shown.neighbours[i]), drawn);
    const std::vector<TurnPreview> previews = qv_sim::game::preview_turns(sim, player);
    shown.header = header_of(previews, sim);
    page.arrows.clear();
    for (const ArrowKind kind : {ArrowKind::column, ArrowKind::row, ArrowKind::layer})
        for (int layer = 0; layer < size; ++layer) {
            if (kind == ArrowKind::layer) shown.layers.push_back(short_name(layer, size));
            for (const bool sign : {false, true}) {
                const qv_cube::Move move = qv_film::arrow_move(facing, size, kind, layer, sign);
                const auto found = std::ranges::find(previews, move, &TurnPreview::move);
                const std::string caption =
                    fmt::format("{} {}", layer_name(kind, layer, size), words(captions[kind].ways[sign]));
                const Effect effect = effect_of(found == previews.end() ? nullptr : &*found, caption, sim);
                if (static_cast<int>(page.arrows.size()) == shown.focus) shown.line = effect.line;
                page.arrows.push_back({move, found != previews.end() && !found->refusal});
                shown.arrows.push_back({effect.note, effect.colour});
            }
        }
    if (shown.focus < 0) shown.line = words("turn.point");
}

std::optional<Reply> take(Turns& page, Choices&, const Action& action) {
    const auto count = static_cast<int>(page.arrows.size());
    int& focus = page.shown.focus;
    const auto select = [&](int to) {
        page.made_at.reset();
        return Reply{.sound = std::exchange(focus, to) != to ? move_sound : ""};
    };
    const auto order = [&] {
        if (focus < 0 || focus >= count || !page.arrows[static_cast<std::size_t>(focus)].allowed)
            return Reply{.sound = error_sound};
        return Reply{.sound = select_sound, .twist = page.arrows[static_cast<std::size_t>(focus)].move, .closes = true};
    };
    switch (action.act) {
        case Act::up:
        case Act::left: return select(focus <= 0 ? count - 1 : focus - 1);
        case Act::down:
        case Act::right: return select((focus + 1) % std::max(count, 1));
        case Act::enter: return order();
        case Act::back: return Reply{.sound = back_sound, .closes = true};
        case Act::point: return select(action.at.row);
        case Act::click: select(action.at.row); return order();
        default: return std::nullopt;
    }
}

qv_show::TurnsView view(const Turns& page, const Choices& choices) {
    qv_show::TurnsView shown = page.shown;
    if (!choices.fingers) return shown;
    shown.hint = words("phone.turn");
    if (shown.focus < 0) shown.line = words("phone.turn_point");
    return shown;
}

}  // namespace qv_game
