#include "qv_game/menu/hero_stage.hpp"

#include <cmath>

#include "engine/scene/drawing.hpp"
#include "qv_game/frame.hpp"
#include "qv_show/fighters/hero.hpp"
#include "qv_show/title.hpp"

namespace qv_game {

namespace {

// Where a page leaves room for it, in units of the menu: the middle of its feet, and how tall a figure may be.
struct Room {
    Race race{};
    float across = 0, foot = 0, height = 0;
};

std::optional<Room> room_on(const Menu& menu, Vec2 page) {
    if (!menu.main()) return {};
    for (auto open = menu.pages.rbegin(); open != menu.pages.rend(); ++open) {
        if (const auto* heroes = std::get_if<HeroSelect>(&*open)) {
            constexpr float under_the_heroes = 316, over_the_hint = 44;
            return Room{static_cast<Race>(heroes->race), 423, page.y - over_the_hint,
                        page.y - over_the_hint - under_the_heroes};
        }
        if (std::holds_alternative<MainList>(*open)) {
            constexpr float sections = 568;
            return Room{menu.choices.settings.hero.value_or(Race::Humans), sections + (page.x - sections) * 0.27f,
                        page.y * 1.03f, page.y * 0.78f};
        }
        // A dialog leaves in sight what stands behind it.
        if (!std::holds_alternative<ExitQuestion>(*open) && !std::holds_alternative<SettingsPage>(*open)) return {};
    }
    return {};
}

// A phone's pages say themselves where he stands.
std::optional<Room> room_for_fingers(const Menu& menu, Vec2 pixels) {
    const auto place = menu.tree->where(qv_show::id_of(qv_show::Page::heroes, qv_show::hero_preview));
    if (!menu.main() || !place) return {};
    const float unit = menu_unit(pixels);
    const auto* heroes = std::get_if<HeroSelect>(&menu.pages.back());
    return Room{heroes ? static_cast<Race>(heroes->race) : menu.choices.settings.hero.value_or(Race::Humans),
                (place->left + place->width / 2) / unit, place->bottom() / unit, place->height / unit};
}

// The tallest headdress still fits. The hero is half turned to the middle of the picture.
engine::Transform stage_in(const Room& room, Vec2 page, const qv_show::Title& title) {
    constexpr float tallest = 2.15f, turned = 0.3f;
    const float unit = tallest / room.height;  // metres
    const float away = page.y * unit / (2 * std::tan(title.angle / 2));
    const Vec3 seen{(room.across - page.x / 2) * unit, (page.y / 2 - room.foot) * unit, -away};
    const float way = room.across < page.x / 2 ? turned : -turned;
    return {title.camera.translation + engine::rotate(title.camera.rotation, seen),
            title.stage.rotation * engine::about_axis({0, 1, 0}, way)};
}

}  // namespace

void show_hero(ClientState& state, const engine::ecs::View& view) {
    const auto scene = scene_of(state, 0);
    if (!scene || !state.battle->backdrop || state.launch.args.card) return;
    const auto& canvas = *view.get<engine::scene::Canvas>();
    const Vec2 pixels{static_cast<float>(canvas.width), static_cast<float>(canvas.height)};
    const Vec2 page = pixels * (1 / menu_unit(pixels));
    std::optional<qv_show::fighters::Hero> hero;
    if (const auto room = state.menu.choices.fingers ? room_for_fingers(state.menu, pixels) : room_on(state.menu, page))
        hero = {
            .race = room->race,
            .look = qv_match::looks().look_of(state.settings().looks, room->race),
            .stage = stage_in(*room, page, qv_show::title_of(page.x / page.y, qv_show::radius_of(scene->frame.shape)))};
    qv_show::fighters::show_hero(view, *scene, hero);
}

}  // namespace qv_game
