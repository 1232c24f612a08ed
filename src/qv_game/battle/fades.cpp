#include "qv_game/battle/fades.hpp"

#include <algorithm>
#include <cmath>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/hiding.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/game/view.hpp"
#include "qv_sim/geom/body.hpp"
#include "qv_sim/geom/line.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

namespace {

constexpr float fade_ticks = 15, sight_seconds = 0.3f;
constexpr Tick recent = 30;      // a fighter placed this recently appears at once
constexpr Tick jump_window = 7;  // after the viewer changed
// Fighters whom a step around a corner would reveal are shown already, so that they have faded in by then.
constexpr Tick horizon = 17, lead = 17;

// Friends are seen through when they stand before the camera or the crosshair.
constexpr float too_close = 1.2f, see_through = 0.35f, clear_seconds = 0.53846157f;
constexpr float own_fade_seconds = 0.1f;  // for the player's own fighter: half faded, he looks like bits of glass
constexpr float own_in_hiding = 0.65f;    // a player in hiding has to see where he stands

// Between walls the camera comes so close that the edge of the picture would cut through the fighter's head, so he is
// drawn whole or not at all. He comes back only when there is a little more room than that.
bool is_cut_off(const qv_show::Eye& eye, Vec3 head, bool was) {
    constexpr float wide = 1.6f;                // width to height of the part of the picture that he has to fit into
    constexpr float goes = 0.9f, comes = 0.8f;  // of the way from its middle to its edge
    if (!eye.follows || eye.near > 0 || eye.outside > 0) return false;
    const Vec3 seen = engine::rotate(engine::inverse(eye.place.rotation), head - eye.place.translation);
    const float edge = std::tan(eye.angle / 2) * -seen.z;
    return std::max(std::abs(seen.x) / wide, std::abs(seen.y)) > (was ? comes : goes) * edge;
}

bool stands_in_the_way(const Sim& sim, const Fades::Look& look, const Fighter& fighter) {
    if (look.open || look.eye.outside > 0.5f || fighter.number >= look.frame.fighters.size()) return false;
    const qv_show::Body& body = look.frame.fighters[fighter.number];
    const Vec3 camera = look.eye.place.translation, ahead = engine::rotate(look.eye.place.rotation, {0, 0, -1});
    const float radius = sim.config->fighter.capsule_radius;
    const Vec3 low = body.feet + body.up * radius;
    const Vec3 high = body.feet + body.up * (qv_sim::game::body_height(sim, fighter.crouched) - radius);
    return distance(qv_sim::geom::nearest_on_line(low, high, camera), camera) < too_close ||
           qv_sim::geom::cast_at_capsule(camera, ahead, low, high, radius);
}

Tick ticks_since(Tick now, Tick then) { return now > then ? now - then : 0; }

std::optional<FighterId> placed_by(const Event& event) {
    if (const auto* respawned = std::get_if<Respawned>(&event)) return respawned->fighter;
    if (const auto* placed = std::get_if<Placed>(&event)) return placed->fighter;
    return {};
}

}  // namespace

float Fades::share(const One& one, float time) {
    const float way = std::max(time - static_cast<float>(one.since), 0.0f) / fade_ticks;
    return one.shown ? std::min(one.from + way, 1.0f) : std::max(one.from - way, 0.0f);
}

void Fades::tick(const Sim& sim, std::span<const Event> events, const FighterSet& visible, FighterId viewer) {
    all_.resize(sim.fighters.size());
    if (viewer != viewer_) {
        viewer_ = viewer;
        jumped_ = sim.tick;
        for (One& one : all_) one.found.reset();
    }
    const FighterSet revealed = viewer < all_.size() ? qv_sim::game::revealed_to(sim, viewer) : FighterSet{};
    for (const FighterId fighter : revealed) all_[fighter].found = sim.tick;
    for (const Event& event : events)
        if (const auto fighter = placed_by(event); fighter && *fighter < all_.size()) {
            all_[*fighter].placed = sim.tick;
            if (*fighter == viewer) jumped_ = sim.tick;
        }

    const bool jump = jumped_ && ticks_since(sim.tick, *jumped_) < jump_window;
    for (std::size_t i = 0; i < all_.size(); ++i) {
        One& one = all_[i];
        const bool seen = visible.has(FighterId(i));
        if (!jump && seen == one.shown) continue;
        const bool at_once = seen && one.placed && ticks_since(sim.tick, *one.placed) <= recent;
        one.from = jump ? static_cast<float>(seen) : at_once ? 1 : share(one, static_cast<float>(sim.tick));
        one.since = sim.tick;
        one.shown = seen;
    }
}

float Fades::name(FighterId fighter, Tick now) const {
    if (fighter >= all_.size() || !all_[fighter].found) return 0;
    return std::max(1 - static_cast<float>(ticks_since(now, *all_[fighter].found)) / fade_ticks, 0.0f);
}

std::span<const float> Fades::frame(const Sim& sim, const Look& look) {
    all_.resize(sim.fighters.size());
    opacity_.assign(sim.fighters.size(), 1);
    if (look.all || look.viewer >= all_.size()) return opacity_;

    const Vec3 eyes = qv_sim::game::eyes(sim, sim.fighters[look.viewer]);
    const FighterSet revealed = qv_sim::game::revealed_to(sim, look.viewer);
    const bool outside = look.eye.outside > 0.5f;
    const bool as_a_map = outside && look.player < all_.size() && sim.fighters[look.player].is_alive();
    const float time = static_cast<float>(sim.tick) - look.frame.gap;
    for (std::size_t i = 0; i < all_.size(); ++i) {
        One& one = all_[i];
        const auto fighter = FighterId(i);
        const bool friendly = !qv_sim::game::are_enemies(sim, look.viewer, fighter);
        const bool open = look.open || friendly || revealed.has(fighter) ||
                          (!qv_sim::game::hidden_from(sim, look.viewer, fighter) &&
                           !qv_sim::game::concealed_from(sim, eyes, fighter));
        const float way = look.eased ? look.seconds / sight_seconds : 1;
        one.sight = std::clamp(one.sight + (open ? way : -way), 0.0f, 1.0f);
        const bool hides = friendly && !outside && !look.open &&
                           (sim.fighters[i].concealed || qv_sim::game::has_effect(sim, fighter, EffectKind::unseen));
        const bool clear =
            hides || (friendly && fighter != look.viewer && stands_in_the_way(sim, look, sim.fighters[i]));
        const float pace = look.eased ? look.seconds / clear_seconds : 1;
        const float least = fighter == look.viewer && sim.fighters[i].concealed ? own_in_hiding : see_through;
        one.clear = std::clamp(one.clear + (clear ? -pace : pace), least, 1.0f);
        const float fade = look.eased ? share(one, time) : static_cast<float>(one.shown);
        const float near =
            i < look.frame.fighters.size() ? haze_visibility(look.haze, look.eye, look.frame.fighters[i].feet) : 1;
        opacity_[i] = as_a_map && fighter != look.player ? 0 : fade * one.sight * one.clear * near;
        if (fighter == look.viewer && i < look.frame.fighters.size()) {
            const qv_show::Body& body = look.frame.fighters[i];
            const Vec3 head = body.feet + body.up * qv_sim::game::eye_height(sim, sim.fighters[i].crouched);
            const float goes = look.eased ? look.seconds / own_fade_seconds : 1;
            const bool hides_him = sim.fighters[i].is_alive() && is_cut_off(look.eye, head, own_opacity_ < 1);
            own_opacity_ = std::clamp(own_opacity_ + (hides_him ? -goes : goes), 0.0f, 1.0f);
            opacity_[i] *= own_opacity_;
        }
    }
    return opacity_;
}

FighterSet shown_to(const Sim& sim, FighterId viewer, FighterId player) {
    FighterSet shown;
    qv_sim::game::View view = qv_sim::game::make_view(sim);
    const auto own = qv_sim::game::view_of(sim, view, viewer, horizon, lead);
    for (const Fighter& fighter : sim.fighters)
        if (fighter.number == viewer || fighter.number == player || qv_sim::game::shows(sim, own, fighter.number))
            shown.add(fighter.number);
    return shown;
}

}  // namespace qv_game
