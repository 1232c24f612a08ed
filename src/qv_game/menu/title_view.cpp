#include "qv_game/menu/title_view.hpp"

#include <algorithm>
#include <cmath>

#include "engine/app/app.hpp"
#include "engine/scene/drawing.hpp"
#include "qv_game/frame.hpp"
#include "qv_show/fighters/hero.hpp"
#include "qv_show/poster/cast.hpp"

namespace qv_game {

namespace {

using qv_show::Framing;
using Place = TitleView::Place;

Vec2 pixels_of(const engine::ecs::View& view) {
    const auto& canvas = *view.get<engine::scene::Canvas>();
    return {static_cast<float>(canvas.width), static_cast<float>(canvas.height)};
}

std::optional<engine::ui::Rect> stage_rect(const Menu& menu, std::size_t what) {
    return menu.main() ? menu.tree->where(qv_show::id_of(qv_show::Page::stage, what)) : std::nullopt;
}

// The share of the remaining way that a thing moves in this frame.
float pace(const ClientState& state, const engine::ecs::View& view) {
    constexpr float lag = 0.07f;  // seconds
    return state.is_still_picture() ? 1 : 1 - std::exp(-view.get<engine::app::Clock>()->seconds() / lag);
}
void glide(float& at, float to, float share) { at += (to - at) * share; }

// The whole Cube in the middle of its place, with a little space around it.
Framing framing_in(const engine::ui::Rect& place, Vec2 pixels) {
    Framing framing = qv_show::opening_framing(pixels.x / pixels.y);
    framing.across = (place.left + place.width / 2) / pixels.x;
    framing.down = (place.top + place.height / 2) / pixels.y;
    framing.fraction = 0.8f * std::min(place.width, place.height) / pixels.y;
    return framing;
}

// Small enough for the tallest headdress to fit, and half turned, which shows best what the hero holds.
engine::Transform stage_in(const Place& place, Vec2 page, const qv_show::Title& title) {
    constexpr float tallest = 2.15f, turned = 0.5f;
    const float unit = tallest / place.height;  // metres
    const float away = page.y * unit / (2 * std::tan(title.angle / 2));
    const Vec3 seen{(place.across - page.x / 2) * unit, (page.y / 2 - place.foot) * unit, -away};
    return {title.camera.translation + engine::rotate(title.camera.rotation, seen),
            title.stage.rotation * engine::about_axis({0, 1, 0}, -turned)};
}

Race race_of(const Menu& menu) {
    for (const Menu::AnyPage& page : menu.pages)
        if (const auto* heroes = std::get_if<HeroSelect>(&page)) return static_cast<Race>(heroes->race);
    return menu.choices.hero.value_or(Race::Humans);
}

}  // namespace

qv_show::Title frame_title(ClientState& state, const engine::ecs::View& view) {
    const Vec2 pixels = pixels_of(view);
    const float aspect = pixels.x / pixels.y;
    const auto place = stage_rect(state.menu, qv_show::cube_place);
    const Framing wanted = place ? framing_in(*place, pixels) : qv_show::opening_framing(aspect);
    Framing now = state.title.cube.value_or(wanted);
    const float share = pace(state, view);
    glide(now.across, wanted.across, share);
    glide(now.down, wanted.down, share);
    glide(now.fraction, wanted.fraction, share);
    state.title.cube = now;
    return title_of(now, aspect, qv_show::bounding_radius(state.battle->shown.shape));
}

void show_hero(ClientState& state, const engine::ecs::View& view) {
    const auto scene = scene_of(state, 0);
    if (!scene || !state.battle->backdrop || state.launch.args.card) return;
    const Vec2 pixels = pixels_of(view);
    const float unit = menu_unit(pixels);
    std::optional<qv_show::fighters::Hero> hero;
    if (const auto room = stage_rect(state.menu, qv_show::hero_place)) {
        const Place wanted{(room->left + room->width / 2) / unit, room->bottom() / unit, room->height / unit};
        Place& now = state.title.hero ? *state.title.hero : state.title.hero.emplace(wanted);
        const float share = pace(state, view);
        glide(now.across, wanted.across, share);
        glide(now.foot, wanted.foot, share);
        glide(now.height, wanted.height, share);
        const Race race = race_of(state.menu);
        const qv_show::poster::Model model = qv_show::poster::model_for(race);
        const qv_show::Title title =
            title_of(*state.title.cube, pixels.x / pixels.y, qv_show::bounding_radius(scene->frame.shape));
        hero = {.race = race,
                .look = qv_match::looks().look_of(state.settings().looks, race),
                .weapon = model.weapon,
                .stage = stage_in(now, pixels * (1 / unit), title)};
    } else {
        state.title.hero.reset();
    }
    qv_show::fighters::show_hero(view, *scene, hero);
}

}  // namespace qv_game
