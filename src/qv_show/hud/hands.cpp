#include "qv_show/hud/pieces.hpp"

namespace qv_show::hud {

using namespace parts;

namespace {

constexpr float slot_height = 40;

void draw_slot(Tree& tree, const WeaponSlot& slot, const std::string& key) {
    const Vec4 ink_now = slot.in_hand ? gold : slot.carried ? ink : Vec4{0.85f, 0.88f, 0.95f, 0.3f};
    tree.box({.width = units(64),
              .height = units(slot_height),
              .border = sides(2),
              .along = key.empty() ? Place::centre : Place::end,  // beside its key
              .across = Place::centre,
              .fill = slot.in_hand ? faded(gold, 0.22f) : white(slot.carried ? 0.08f : 0),
              .edge = slot.in_hand ? gold : white(slot.carried ? 0.35f : 0.12f)},
             [&] {
                 if (slot.picture)
                     tree.picture(slot.picture, white(slot.carried ? 1 : 0.18f),
                                  {.width = units(48), .height = units(22)});
                 tree.text(key, {.size = 12, .colour = ink_now}, {.pin = Pin{units(3), units(1)}});
             });
}

}  // namespace

void draw_weapons(Tree& tree, const WeaponsView& weapons, const HudImages& images) {
    constexpr Vec4 grenade{1, 0.45f, 0.55f, 1}, glow{0.45f, 1, 0.25f, 1}, lead{1, 0.86f, 0.25f, 1};
    tree.box({.flow = Flow::column, .padding = sides(8), .gap = 6, .across = Place::end, .fill = hud_fill}, [&] {
        tree.box({.gap = 14, .across = Place::baseline}, [&] {
            tree.text(weapons.name, {.size = 20});
            tree.text(weapons.rounds, {.size = 34, .colour = weapons.empty ? Vec4{1, 0.3f, 0.25f, 1} : ink});
        });
        tree.box({.gap = 4}, [&] {
            for (std::size_t i = 0; i < weapons.slots.size(); ++i)
                draw_slot(tree, weapons.slots[i], weapons.numbered ? std::to_string(i + 1) : "");
            const Box more{.width = units(64),
                           .height = units(slot_height),
                           .border = sides(2),
                           .along = Place::centre,
                           .across = Place::centre};
            if (weapons.grenades > 0) {
                Box box = more;
                box.fill = weapons.grenade_in_hand ? faded(gold, 0.22f) : Vec4{1, 0.24f, 0.4f, 0.12f};
                box.edge = weapons.grenade_in_hand ? gold : faded(grenade, 0.6f);
                tree.box(box, [&] {
                    tree.text(weapons.grenade_key, {.size = 12, .colour = grenade}, {.pin = Pin{units(3), units(1)}});
                    tree.text("×" + std::to_string(weapons.grenades), {.size = 18, .colour = grenade});
                });
            }
            if (weapons.charged) {
                Box box = more;
                box.fill = faded(glow, 0.12f);
                box.edge = faded(glow, 0.6f);
                tree.box(box, [&] { tree.picture(images.cartridge, lead, {.width = units(52), .height = units(22)}); });
            }
        });
        if (weapons.status.empty()) return;
        tree.box({.gap = 8, .across = Place::centre}, [&] {
            tree.text(weapons.status, {.size = 13});
            tree.box({.width = units(130), .height = units(6), .fill = white(0.2f)},
                     [&] { tree.box({.width = share(weapons.progress), .height = all, .fill = gold}); });
        });
    });
}

void draw_ability(Tree& tree, const AbilityView& ability) {
    const Vec4 colour = ability.denied ? red : ability.bar.colour;
    tree.box(
        {.flow = Flow::column,
         .min_width = units(170),
         .padding = sides(8, 6),
         .border = {3, 0, 0, 0},
         .gap = 6,
         .fill = ability.denied ? Vec4{0.3f, 0.04f, 0.03f, 0.7f} : hud_fill,
         .edge = colour},
        [&] {
            tree.box({.gap = 8, .across = Place::baseline}, [&] {
                tree.text(ability.key, {.size = 15, .colour = colour}, {.shrink = 0});
                tree.text(ability.bar.text, {.size = 15, .wraps = false});
            });
            tree.box({.height = units(4), .fill = white(0.15f)}, [&] {
                tree.box(
                    {.width = share(ability.bar.share), .height = all, .pin = Pin{units(0), units(0)}, .fill = colour});
            });
        });
}

void draw_ultimate(Tree& tree, const UltimateView& ultimate) {
    tree.box({.gap = 8, .across = Place::centre}, [&] {
        tree.text(ultimate.text, {.size = 15, .colour = violet, .wraps = false},
                  {.padding = sides(8, 6), .fill = hud_fill});
        tree.box({.width = units(52),
                  .height = units(52),
                  .border = sides(3),
                  .shrink = 0,
                  .along = Place::centre,
                  .across = Place::centre,
                  .fill = ultimate.colour,
                  .edge = white(1),
                  .corner = 26},
                 [&] {
                     tree.text(ultimate.key, {.size = 28, .colour = {0.13f, 0.05f, 0.22f, 1}, .shadow = {}});
                 });
    });
}

}  // namespace qv_show::hud
