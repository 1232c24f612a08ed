#include "qv_show/rooms/things/plain_parts.hpp"

#include <algorithm>

#include "qv_base/table.hpp"

namespace qv_show::rooms {

namespace {

using qv_sim::config::PropKind;
using Shape = PlainPart::Shape;

constexpr PlainPart form(Vec3 colour, Vec3 at = {}, Vec3 size = {1, 1, 1}) { return {Shape::form, colour, at, size}; }
constexpr PlainPart block(Vec3 colour, Vec3 at, Vec3 size) { return {Shape::block, colour, at, size}; }
constexpr PlainPart post(Vec3 colour, Vec3 at, Vec3 size) { return {Shape::post, colour, at, size}; }
constexpr PlainPart ball(Vec3 colour, Vec3 at, Vec3 size) { return {Shape::ball, colour, at, size}; }
constexpr PlainPart hewn(Vec3 colour, Vec3 at = {}, Vec3 size = {1, 1, 1}) { return {Shape::hewn, colour, at, size}; }
constexpr PlainPart crystal(Vec3 colour, Vec3 at = {}, Vec3 size = {1, 1, 1}, float tip = 0.1f) {
    return {.shape = Shape::crystal, .colour = colour, .at = at, .size = size, .top = tip};
}
constexpr PlainPart flame(Vec3 colour, Vec3 at, Vec3 size) {
    return {.shape = Shape::flame, .colour = colour, .at = at, .size = size, .glow = 0.4f, .sides = 5, .crown = true};
}
// The glow in the gaps of something that cools down.
constexpr PlainPart heat(Vec3 at, Vec3 size, float top) {
    return {.shape = Shape::heat, .colour = {1, 0.42f, 0.08f}, .at = at, .size = size, .top = top, .glow = 0.4f};
}
// `width`: as a share of their length.
constexpr PlainPart fronds(Vec3 colour, Vec3 at, Vec3 size, std::uint8_t count, float width) {
    return {
        .shape = Shape::fronds, .colour = colour, .at = at, .size = size, .top = width, .rough = 0.15f, .sides = count};
}
constexpr PlainPart tuft(Vec3 colour, Vec3 at, Vec3 size, std::uint8_t count, float width) {
    return {
        .shape = Shape::tuft, .colour = colour, .at = at, .size = size, .top = width, .rough = 0.3f, .sides = count};
}

constexpr PlainPart foliage(Vec3 colour) { return {.shape = Shape::foliage, .colour = colour}; }
constexpr PlainPart blossoms(Vec3 colour, Vec3 at, Vec3 size, std::uint8_t count) {
    return {.shape = Shape::blossoms, .colour = colour, .at = at, .size = size, .sides = count};
}

// On both long faces of what it stands on.
constexpr PlainPart star(Vec3 colour, Vec3 at, Vec3 size, std::uint8_t points) {
    return {.shape = Shape::star, .colour = colour, .at = at, .size = size, .sides = points};
}

constexpr PlainPart disc(Vec3 colour, float radius, std::uint8_t sides) {
    return {.shape = Shape::disc, .colour = colour, .size = {radius, radius, 1.005f}, .sides = sides};
}
constexpr PlainPart rotor(Vec3 colour, float radius, std::uint8_t blades) {
    return {.shape = Shape::rotor, .colour = colour, .size = {radius, radius, 1.005f}, .sides = blades};
}

constexpr PlainPart wheels(Vec3 colour, float along, float radius) {
    return {
        .shape = Shape::wheels, .colour = colour, .at = {along, radius - 1, 0}, .size = {1, radius, 1}, .sides = 10};
}

constexpr PlainPart narrowing(PlainPart part, float top) {
    part.top = top;
    return part;
}
constexpr PlainPart rough(PlainPart part, float share = 0.14f) {
    part.rough = share;
    return part;
}
constexpr PlainPart lit(PlainPart part, float glow = 1) {
    part.glow = glow;
    return part;
}
constexpr PlainPart sided(PlainPart part, std::uint8_t sides) {
    part.sides = sides;
    return part;
}
constexpr PlainPart over(PlainPart part) {
    part.crown = true;
    return part;
}

constexpr PlainPart cushion(Vec3 colour, Vec3 at, Vec3 size) {
    return rough(narrowing(sided(post(colour, at, size), 8), 0.6f));
}

// A fungus on the side of a thing, as broad on a high one as on a low one.
constexpr PlainPart shelf(Vec3 colour, Vec3 at, float radius) {
    return over(narrowing(sided(post(colour, at, {radius, 0.2f * radius, radius}), 9), 0.55f));
}

// It runs down the side of a jar.
constexpr PlainPart drip(Vec3 colour, Vec3 at, float length) {
    return narrowing(sided(post(colour, at, {0.08f, length, 0.08f}), 8), 1.7f);
}

constexpr Vec3 stone{0.56f, 0.55f, 0.53f}, pale_stone{0.7f, 0.69f, 0.65f}, dark_stone{0.4f, 0.39f, 0.39f};
constexpr Vec3 moss{0.34f, 0.47f, 0.2f}, leaf{0.24f, 0.46f, 0.16f}, young_leaf{0.38f, 0.6f, 0.2f};
constexpr Vec3 bark{0.46f, 0.33f, 0.23f}, wood{0.62f, 0.45f, 0.28f}, pale_wood{0.78f, 0.62f, 0.42f};
constexpr Vec3 iron{0.34f, 0.35f, 0.38f}, steel{0.58f, 0.61f, 0.66f}, white{0.88f, 0.89f, 0.91f},
    black{0.1f, 0.1f, 0.12f};
constexpr Vec3 fire{1, 0.5f, 0.12f}, amber{1, 0.66f, 0.18f}, honey{0.85f, 0.45f, 0.1f};
constexpr Vec3 sand{0.8f, 0.56f, 0.36f}, red_sand{0.7f, 0.42f, 0.27f}, light_sand{0.88f, 0.69f, 0.47f};
constexpr Vec3 reef{0.76f, 0.45f, 0.42f}, coral{0.82f, 0.46f, 0.44f}, pink{0.95f, 0.52f, 0.7f},
    petal{0.93f, 0.3f, 0.55f};
constexpr Vec3 cap{0.83f, 0.55f, 0.16f}, flesh{0.74f, 0.66f, 0.5f}, spore{0.8f, 0.85f, 0.32f};
constexpr Vec3 glass{0.25f, 0.2f, 0.4f}, pale_violet{0.45f, 0.42f, 0.62f}, violet{0.42f, 0.3f, 0.75f},
    quantum_light{0.62f, 0.42f, 1}, server{0.27f, 0.36f, 0.4f};
constexpr Vec3 led{0.15f, 1, 0.68f}, panel_blue{0.14f, 0.26f, 0.52f}, solar_blue{0.22f, 0.38f, 0.66f},
    copper{0.78f, 0.46f, 0.26f};
constexpr Vec3 yellow{0.82f, 0.65f, 0.16f}, rod_light{0.45f, 1, 0.25f}, lead_white{0.63f, 0.65f, 0.62f};
constexpr Vec3 night{0.17f, 0.15f, 0.24f}, cold_light{0.62f, 0.72f, 1}, rose{0.85f, 0.36f, 0.48f};
constexpr Vec3 maze{0.78f, 0.64f, 0.47f}, maze_dark{0.6f, 0.45f, 0.31f}, minoan{0.6f, 0.3f, 0.2f};

struct Built {
    PropKind thing;
    std::array<PlainPart, 8> parts;
};

// By number. The first part stands for the collision shape, so it fills it.
constexpr qv_base::Table<PropKind, Built> built{{
    {PropKind::Boulder, {{hewn(stone)}}},
    {PropKind::Rock, {{hewn(stone, {0, -0.45f, 0})}}},
    {PropKind::Slab, {{rough(form(pale_stone), 0.06f)}}},
    {PropKind::Crate,
     {{form(wood, {}, {0.95f, 1, 0.95f}), block(bark, {0, 0.86f, 0}, {1, 0.13f, 1}),
       block(bark, {0, -0.86f, 0}, {1, 0.13f, 1}), block(pale_wood, {0, 0, 0}, {0.12f, 0.8f, 0.99f})}}},
    {PropKind::Wall,
     {{form(stone, {0, -0.06f, 0}, {0.97f, 0.94f, 0.9f}), block(pale_stone, {0, 0.9f, 0}, {1, 0.1f, 1})}}},
    {PropKind::Pillar,
     {{form(pale_stone, {}, {0.86f, 1, 0.86f}), post(stone, {0, -0.93f, 0}, {1, 0.07f, 1}),
       post(stone, {0, 0.93f, 0}, {1, 0.07f, 1})}}},

    {PropKind::TreeTrunk,
     {{narrowing(rough(form(bark), 0.1f), 0.72f), narrowing(post(bark, {0, -0.94f, 0}, {1.22f, 0.06f, 1.22f}), 0.8f),
       over(narrowing(post({0.33f, 0.24f, 0.16f}, {0, -1, 0}, {0.7f, 0.7f, 0.7f}), 1.55f)),
       over(rough(ball(leaf, {0, 0.9f, 0}, {2.5f, 1.7f, 2.5f}))),
       over(rough(ball(young_leaf, {0.9f, 2.2f, 0.5f}, {1.7f, 1.3f, 1.7f}))),
       over(rough(ball(leaf, {-1.3f, 1.5f, -0.9f}, {1.6f, 1.2f, 1.6f})))}}},
    {PropKind::FallenLog,
     {{rough(form(bark, {}, {0.98f, 1, 1}), 0.06f), form(pale_wood, {}, {1, 0.78f, 0.78f}),
       cushion(moss, {0.2f, 0.91f, 0}, {0.5f, 0.14f, 0.62f})}}},
    {PropKind::Stump,
     {{narrowing(rough(form(bark), 0.08f), 0.88f), post(pale_wood, {0, 0.98f, 0}, {0.74f, 0.04f, 0.74f})}}},
    {PropKind::RuinWall,
     {{form(pale_stone, {0, -0.68f, 0}, {1, 0.32f, 1}), form(stone, {0, -0.02f, 0}, {0.97f, 0.33f, 0.94f}),
       form(pale_stone, {0, 0.65f, 0}, {1, 0.33f, 1}),
       rough(cushion(moss, {0.15f, 0.98f, 0.1f}, {0.85f, 0.06f, 0.95f}), 0.45f)}}},
    {PropKind::RuinColumn,
     {{form(pale_stone, {0, -0.66f, 0}, {1, 0.34f, 1}), form(stone, {0, 0, 0}, {0.92f, 0.33f, 0.92f}),
       form(pale_stone, {0, 0.66f, 0}, {0.98f, 0.34f, 0.98f}), cushion(moss, {0.1f, 0.99f, 0}, {0.75f, 0.05f, 0.8f})}}},
    {PropKind::Bush,
     {{rough(form(leaf), 0.2f), rough(ball(young_leaf, {0.4f, 0.45f, 0.25f}, {0.5f, 0.5f, 0.5f}), 0.2f)}}},
    {PropKind::Fern,
     {{tuft(young_leaf, {0, -0.5f, 0}, {0.9f, 0.5f, 0.9f}, 7, 0.12f),
       tuft(leaf, {0, -0.4f, 0}, {0.5f, 0.6f, 0.5f}, 4, 0.2f)}}},
    {PropKind::Well,
     {{form(stone), post(pale_stone, {0, 0.88f, 0}, {1.04f, 0.12f, 1.04f}),
       post(black, {0, 0.99f, 0}, {0.74f, 0.03f, 0.74f}), block(bark, {-0.85f, 1.4f, 0}, {0.08f, 0.42f, 0.1f}),
       block(bark, {0.85f, 1.4f, 0}, {0.08f, 0.42f, 0.1f}), block(wood, {0, 1.8f, 0}, {1, 0.07f, 0.1f})}}},

    {PropKind::Coral,
     {{narrowing(form(reef, {0, -0.6f, 0}, {0.9f, 0.4f, 0.9f}), 1.1f),
       narrowing(form(coral, {0, 0.1f, 0}, {1, 0.32f, 1}), 0.92f),
       narrowing(form(reef, {0, 0.68f, 0}, {0.97f, 0.3f, 0.97f}), 0.86f),
       over(tuft(pink, {0.4f, 0.4f, 0.2f}, {0.5f, 0.45f, 0.5f}, 4, 0.2f)),
       over(tuft(light_sand, {-0.5f, 0.3f, -0.2f}, {0.4f, 0.35f, 0.4f}, 4, 0.2f))}}},
    {PropKind::CoralFan,
     {{tuft(pink, {0, -0.3f, 0}, {0.6f, 0.7f, 0.6f}, 5, 0.1f),
       tuft(coral, {0, -0.5f, 0}, {0.8f, 0.5f, 0.8f}, 3, 0.1f)}}},
    {PropKind::ReefRock, {{hewn({0.42f, 0.55f, 0.56f}), tuft(coral, {0.35f, 1, 0.2f}, {0.3f, 0.25f, 0.3f}, 5, 0.14f)}}},
    {PropKind::Pier,
     {{form(bark, {0, -0.08f, 0}, {0.96f, 0.92f, 0.94f}), block(wood, {-0.67f, 0.9f, 0}, {0.31f, 0.1f, 1}),
       block(pale_wood, {0, 0.9f, 0}, {0.31f, 0.1f, 1}), block(wood, {0.67f, 0.9f, 0}, {0.31f, 0.1f, 1})}}},
    {PropKind::Palm,
     {{narrowing(form({0.6f, 0.47f, 0.32f}), 0.62f),
       narrowing(post({0.6f, 0.47f, 0.32f}, {0, -0.95f, 0}, {1.22f, 0.05f, 1.22f}), 0.8f),
       over(fronds(young_leaf, {0, 0.1f, 0}, {5, 1.2f, 5}, 8, 0.1f)),
       over(fronds(leaf, {0, 0.8f, 0}, {3.4f, 1, 3.4f}, 5, 0.13f)),
       over(ball(bark, {0.5f, -0.5f, 0.4f}, {0.4f, 0.4f, 0.4f}))}}},
    {PropKind::Reed,
     {{tuft({0.5f, 0.62f, 0.28f}, {0, -0.2f, 0}, {0.35f, 0.8f, 0.35f}, 5, 0.12f),
       post({0.5f, 0.62f, 0.28f}, {0.05f, 0, 0}, {0.03f, 1, 0.03f}),
       post(bark, {0.05f, 0.75f, 0}, {0.08f, 0.2f, 0.08f})}}},
    {PropKind::Boat,
     {{narrowing(form({0.2f, 0.45f, 0.55f}, {0, -0.06f, 0}, {0.82f, 0.94f, 0.7f}), 1.2f),
       sided(narrowing(post({0.2f, 0.45f, 0.55f}, {-0.93f, -0.06f, 0}, {0.2f, 0.94f, 0.8f}), 1.2f), 3),
       block(pale_wood, {0, 0.9f, 0}, {1.02f, 0.1f, 0.95f}),
       sided(post(pale_wood, {-1.11f, 0.9f, 0}, {0.2f, 0.1f, 1.08f}), 3),
       block({0.2f, 0.14f, 0.1f}, {0, 0.95f, 0}, {0.86f, 0.065f, 0.74f}),  // so dark that it looks hollow
       block(wood, {0.3f, 0.97f, 0}, {0.1f, 0.06f, 0.76f}), block(wood, {-0.4f, 0.97f, 0}, {0.1f, 0.06f, 0.76f})}}},

    {PropKind::BasaltColumn,
     {{sided(form({0.4f, 0.35f, 0.37f}), 6),
       sided(post({0.52f, 0.46f, 0.47f}, {-0.3f, 0.95f, -0.1f}, {0.45f, 0.12f, 0.5f}), 6),
       sided(post({0.46f, 0.41f, 0.43f}, {0.5f, 0.98f, 0.2f}, {0.4f, 0.06f, 0.5f}), 6)}}},
    {PropKind::Furnace,
     {{form({0.54f, 0.34f, 0.28f}, {}, {0.95f, 1, 0.95f}), block(stone, {0, -0.87f, 0}, {1, 0.13f, 1}),
       block(dark_stone, {0, 0.9f, 0}, {1, 0.1f, 1}), block(iron, {0, -0.3f, 0}, {0.5f, 0.45f, 0.98f}),
       lit(block(fire, {0, -0.33f, 0}, {0.38f, 0.32f, 0.995f}), 2), block(iron, {-0.13f, -0.33f, 0}, {0.03f, 0.32f, 1}),
       block(iron, {0.13f, -0.33f, 0}, {0.03f, 0.32f, 1}),
       narrowing(post(iron, {0, 1.2f, 0}, {0.45f, 0.22f, 0.45f}), 0.8f)}}},
    {PropKind::Anvil,
     {{form(iron, {0, -0.15f, 0}, {0.84f, 0.85f, 0.84f}), block(steel, {0, 0.75f, 0}, {1, 0.25f, 1})}}},
    {PropKind::SlagHeap,
     {{hewn({0.36f, 0.24f, 0.2f}, {0, -0.37f, 0}, {1, 0.63f, 1}),
       hewn({0.33f, 0.22f, 0.19f}, {0.02f, 0.62f, -0.02f}, {0.96f, 0.38f, 0.96f}),
       heat({0, 0.25f, 0}, {0.84f, 0.03f, 0.84f}, 0.75f),
       hewn({0.3f, 0.21f, 0.18f}, {-0.55f, -0.75f, 0.6f}, {0.48f, 0.24f, 0.46f}),
       hewn({0.3f, 0.21f, 0.18f}, {0.6f, -0.8f, -0.6f}, {0.45f, 0.2f, 0.46f}),
       heat({0, -0.98f, 0}, {0.93f, 0.015f, 0.93f}, 0.85f)}}},
    {PropKind::Pipe,
     {{form({0.44f, 0.42f, 0.43f}, {}, {1, 0.9f, 0.9f}), form(iron, {-0.9f, 0, 0}, {0.07f, 1, 1}),
       form(copper, {0, 0, 0}, {0.05f, 1, 1}), form(iron, {0.9f, 0, 0}, {0.07f, 1, 1})}}},
    {PropKind::Ember,
     {{lit(ball({1, 0.34f, 0.07f}, {0, -0.82f, 0}, {0.46f, 0.24f, 0.42f}), 0.2f),
       hewn({0.2f, 0.13f, 0.12f}, {-0.04f, -0.68f, 0.03f}, {0.36f, 0.26f, 0.34f}),
       hewn({0.2f, 0.13f, 0.12f}, {0.6f, -0.85f, 0.3f}, {0.2f, 0.15f, 0.2f})}}},
    {PropKind::MineCart,
     {{form({0.5f, 0.3f, 0.2f}, {}, {0.97f, 0.7f, 0.97f}), block(iron, {0, 0.7f, 0}, {1, 0.1f, 1}),
       wheels(black, -0.55f, 0.3f), wheels(black, 0.55f, 0.3f),
       block({1, 0.4f, 0.08f}, {0, 0.8f, 0}, {0.9f, 0.03f, 0.86f}),
       hewn({0.2f, 0.15f, 0.15f}, {-0.55f, 0.89f, 0.05f}, {0.29f, 0.11f, 0.74f}),
       hewn({0.22f, 0.16f, 0.16f}, {0.03f, 0.9f, -0.06f}, {0.26f, 0.13f, 0.72f}),
       hewn({0.2f, 0.15f, 0.15f}, {0.57f, 0.88f, 0.04f}, {0.26f, 0.11f, 0.76f})}}},

    {PropKind::Crystal,
     {{sided(crystal(amber, {}, {1, 1, 1}, 0.68f), 7), crystal(honey, {0.75f, -0.72f, 0.95f}, {0.2f, 0.28f, 0.2f}),
       crystal(amber, {0.5f, -0.82f, 1.1f}, {0.14f, 0.18f, 0.14f}),
       crystal(amber, {-0.8f, -0.65f, -0.95f}, {0.2f, 0.35f, 0.2f})}}},
    {PropKind::CrystalCluster,
     {{hewn(honey), crystal(amber, {0.1f, 0.6f, -0.05f}, {0.2f, 0.85f, 0.2f}),
       crystal(amber, {0.42f, 0.4f, 0.25f}, {0.17f, 0.8f, 0.17f}),
       crystal(amber, {-0.15f, 0.4f, 0.5f}, {0.13f, 0.75f, 0.13f}),
       crystal(amber, {-0.45f, 0.3f, -0.2f}, {0.18f, 0.8f, 0.18f}),
       crystal(amber, {0.15f, 0.25f, -0.6f}, {0.14f, 0.75f, 0.14f})}}},
    {PropKind::Sandstone,
     {{rough(form(red_sand, {0, -0.66f, 0}, {1, 0.34f, 1}), 0.05f),
       rough(form(light_sand, {0, -0.12f, 0}, {0.96f, 0.2f, 0.95f}), 0.05f),
       rough(form(sand, {0, 0.54f, 0}, {1, 0.46f, 1}), 0.08f)}}},
    {PropKind::Mesa,
     {{rough(form(red_sand, {0, -0.6f, 0}, {1, 0.4f, 1}), 0.05f),
       rough(form(sand, {0, 0, 0}, {0.97f, 0.2f, 0.96f}), 0.05f),
       rough(form(light_sand, {0, 0.35f, 0}, {0.94f, 0.15f, 0.93f}), 0.05f),
       rough(form(red_sand, {0, 0.75f, 0}, {1, 0.25f, 1}), 0.06f)}}},
    {PropKind::Hoodoo,
     {{rough(form(red_sand, {0, -0.6f, 0}, {1, 0.4f, 1}), 0.06f),
       rough(form(light_sand, {0, 0, 0}, {0.82f, 0.22f, 0.82f}), 0.06f),
       rough(form(sand, {0, 0.38f, 0}, {0.88f, 0.18f, 0.88f}), 0.06f),
       rough(post({0.55f, 0.3f, 0.2f}, {0, 0.78f, 0}, {1.12f, 0.22f, 1.12f}))}}},
    {PropKind::Shard,
     {{crystal(amber, {0, -0.2f, 0}, {0.16f, 0.8f, 0.16f}),
       crystal(honey, {0.25f, -0.5f, 0.15f}, {0.12f, 0.5f, 0.12f})}}},

    {PropKind::MushroomStem,
     {{narrowing(form(flesh), 0.85f), over(narrowing(post(pale_wood, {0, -0.05f, 0}, {1.1f, 0.3f, 1.1f}), 2.05f)),
       over(narrowing(post(cap, {0, 0.3f, 0}, {2.7f, 0.3f, 2.7f}), 0.82f)),
       over(narrowing(post({0.9f, 0.66f, 0.22f}, {0, 0.8f, 0}, {2.1f, 0.32f, 2.1f}), 0.45f))}}},
    {PropKind::SporeSac,
     {{rough(form(spore), 0.03f), lit(ball({0.95f, 0.95f, 0.4f}, {0, 0.55f, 0}, {0.62f, 0.5f, 0.62f}), 0.4f),
       ball({0.5f, 0.42f, 0.2f}, {0, -0.7f, 0}, {0.85f, 0.35f, 0.85f})}}},
    {PropKind::Puffball,
     {{rough(form(flesh), 0.03f), rough(ball({0.72f, 0.6f, 0.42f}, {0, -0.55f, 0}, {0.93f, 0.5f, 0.93f}), 0.08f)}}},
    {PropKind::GiantRoot,
     {{hewn({0.5f, 0.38f, 0.27f}), hewn({0.56f, 0.43f, 0.31f}, {0, -0.02f, 0}, {0.97f, 0.97f, 0.97f}),
       shelf(cap, {-0.75f, -1, 0.9f}, 0.45f), shelf({0.9f, 0.66f, 0.22f}, {-0.35f, -1.4f, 0.95f}, 0.3f),
       shelf(cap, {0.8f, -1.5f, -0.9f}, 0.45f)}}},
    {PropKind::GlowCap,
     {{post(flesh, {0, -0.5f, 0}, {0.09f, 0.5f, 0.09f}),
       lit(narrowing(post({0.86f, 0.98f, 0.3f}, {0, 0.1f, 0}, {0.4f, 0.2f, 0.4f}), 0.3f))}}},
    {PropKind::DeadTrunk,
     {{narrowing(rough(form({0.55f, 0.46f, 0.38f}), 0.12f), 0.7f), shelf(cap, {0.75f, -2.2f, 0.2f}, 0.5f),
       shelf({0.9f, 0.66f, 0.22f}, {0.6f, -2.7f, 0.5f}, 0.4f), shelf(flesh, {-0.6f, -1.5f, -0.45f}, 0.45f)}}},

    {PropKind::CraterRim, {{hewn({0.6f, 0.6f, 0.6f})}}},
    {PropKind::Dome,  // larger than its collision ball: fighters come to rest a little above that
     {{sided(form(white, {}, {1.04f, 1.02f, 1.04f}), 18),
       sided(post({0.95f, 0.45f, 0.1f}, {0, 0.06f, 0}, {1.07f, 0.08f, 1.07f}), 18),
       block(steel, {0, 0.36f, 0}, {1.03f, 0.19f, 0.27f}), block(steel, {0, 0.36f, 0}, {0.27f, 0.19f, 1.03f}),
       lit(block({0.5f, 0.8f, 1}, {0, 0.36f, 0}, {1.04f, 0.12f, 0.2f}), 0.5f),
       lit(block({0.5f, 0.8f, 1}, {0, 0.36f, 0}, {0.2f, 0.12f, 1.04f}), 0.5f),
       post(steel, {0, 0.98f, 0}, {0.24f, 0.06f, 0.24f})}}},
    {PropKind::Antenna,
     {{narrowing(form(white), 0.7f), post({0.95f, 0.45f, 0.1f}, {0, 0.35f, 0}, {0.84f, 0.06f, 0.84f}),
       post({0.95f, 0.45f, 0.1f}, {0, -0.2f, 0}, {0.92f, 0.06f, 0.92f}),
       over(narrowing(post(steel, {0, 0.5f, 0}, {0.7f, 0.5f, 0.7f}), 3.4f)),
       over(post(iron, {0, 1, 0}, {2.1f, 0.04f, 2.1f})),
       over(lit(ball({1, 0.3f, 0.2f}, {0, 1.6f, 0}, {0.3f, 0.3f, 0.3f}), 1.5f))}}},
    {PropKind::Module,
     {{form(white), block({0.95f, 0.45f, 0.1f}, {0, -0.62f, 0}, {1.01f, 0.08f, 1.01f}),
       block(iron, {0, 0.32f, 0}, {0.62f, 0.25f, 1.005f}),
       lit(block({0.5f, 0.8f, 1}, {0, 0.32f, 0}, {0.55f, 0.17f, 1.01f}), 0.5f),
       block(iron, {0, 0.32f, 0}, {1.005f, 0.25f, 0.47f}),
       lit(block({0.5f, 0.8f, 1}, {0, 0.32f, 0}, {1.01f, 0.17f, 0.4f}), 0.5f),
       block(steel, {0, 0.95f, 0}, {0.9f, 0.08f, 0.85f})}}},
    {PropKind::MoonRock, {{hewn({0.52f, 0.52f, 0.53f})}}},
    {PropKind::Dust,
     {{narrowing(rough(post({0.66f, 0.66f, 0.66f}, {0, -0.93f, 0}, {0.9f, 0.07f, 0.9f}), 0.3f), 0.4f)}}},
    {PropKind::Rover,
     {{form(white, {0, 0.12f, 0}, {0.97f, 0.88f, 0.9f}), wheels(black, -0.58f, 0.42f), wheels(black, 0.58f, 0.42f),
       block(yellow, {0, 0.1f, 0}, {0.99f, 0.1f, 0.93f}), block(panel_blue, {0, 1, 0}, {0.7f, 0.05f, 0.75f})}}},

    {PropKind::GiantBud,
     {{form(pink), ball(petal, {0, 0.4f, 0}, {0.7f, 0.7f, 0.7f}),
       narrowing(post(petal, {0, 1.1f, 0}, {0.3f, 0.16f, 0.3f}), 0.05f),
       rough(ball(leaf, {0, -0.5f, 0}, {1.02f, 0.6f, 1.02f}), 0.1f)}}},
    {PropKind::FlowerStalk,
     {{narrowing(form({0.36f, 0.58f, 0.26f}), 0.7f),
       narrowing(post({0.3f, 0.5f, 0.22f}, {0, -0.95f, 0}, {1.22f, 0.05f, 1.22f}), 0.8f),
       over(narrowing(post(petal, {0, 0.25f, 0}, {1, 0.3f, 1}), 1.9f)),
       over(fronds(petal, {0, 0.35f, 0}, {3.6f, 0.35f, 3.6f}, 7, 0.23f)),
       over(fronds(pink, {0, 0.95f, 0}, {2, 0.3f, 2}, 6, 0.26f)),
       over(ball(yellow, {0, 1.2f, 0}, {0.7f, 0.4f, 0.7f}))}}},
    {PropKind::NectarJar,
     {{form({0.6f, 0.17f, 0.4f}), post(pink, {0, 0.9f, 0}, {1.04f, 0.1f, 1.04f}),
       post({0.3f, 0.46f, 0.25f}, {0, -0.8f, 0}, {1.02f, 0.2f, 1.02f}), drip(pink, {0.4f, 0.58f, 0.85f}, 0.36f),
       drip(pink, {-0.6f, 0.7f, 0.72f}, 0.24f), drip(pink, {-0.75f, 0.54f, -0.56f}, 0.4f),
       drip(pink, {0.5f, 0.68f, -0.78f}, 0.26f), drip(pink, {0.93f, 0.64f, 0.1f}, 0.3f)}}},
    {PropKind::FlyTrap,
     {{narrowing(form(leaf), 0.85f), over(rough(ball({0.5f, 0.72f, 0.26f}, {0, 0.35f, 0}, {1.7f, 0.9f, 1.4f}))),
       over(ball({0.85f, 0.16f, 0.22f}, {0.3f, 0.55f, 0}, {1.5f, 0.72f, 1.25f}))}}},
    {PropKind::ThornHedge,
     {{foliage(leaf), blossoms(pink, {-0.5f, 0, 0}, {0.5f, 1, 1}, 2), blossoms(petal, {0.5f, 0, 0}, {0.5f, 1, 1}, 2)}}},
    {PropKind::PodHouse,
     {{form({0.6f, 0.72f, 0.36f}, {0, -0.1f, 0}, {0.98f, 0.9f, 0.98f}),
       narrowing(post({0.78f, 0.4f, 0.5f}, {0, 1, 0}, {1.14f, 0.26f, 1.14f}), 0.1f),
       block({0.9f, 0.85f, 0.7f}, {0, -0.42f, 0}, {0.32f, 0.6f, 1}), block(bark, {0, -0.45f, 0}, {0.25f, 0.55f, 1.02f}),
       block({0.9f, 0.85f, 0.7f}, {0, 0.05f, 0}, {1, 0.2f, 0.3f}),
       lit(block({1, 0.85f, 0.5f}, {0, 0.05f, 0}, {1.02f, 0.14f, 0.22f}), 0.8f)}}},
    {PropKind::CatStatuette,  // a face on both sides
     {{form({0.86f, 0.7f, 0.42f}, {}, {0.97f, 1, 0.94f}),
       sided(narrowing(post({0.86f, 0.7f, 0.42f}, {-0.6f, 1.12f, 0}, {0.34f, 0.16f, 0.34f}), 0.1f), 4),
       sided(narrowing(post({0.86f, 0.7f, 0.42f}, {0.6f, 1.12f, 0}, {0.34f, 0.16f, 0.34f}), 0.1f), 4),
       lit(block(pink, {-0.42f, 0.45f, 0}, {0.15f, 0.09f, 0.96f}), 0.3f),
       lit(block(pink, {0.42f, 0.45f, 0}, {0.15f, 0.09f, 0.96f}), 0.3f),
       block({0.95f, 0.84f, 0.62f}, {0, 0.17f, 0}, {0.34f, 0.12f, 0.98f}),
       block({0.45f, 0.3f, 0.25f}, {0, 0.25f, 0}, {0.09f, 0.05f, 1}),
       block({0.95f, 0.84f, 0.62f}, {0, -0.93f, 0}, {0.72f, 0.07f, 1.04f})}}},
    {PropKind::FallenPetals,
     {{rough(post(pink, {-0.2f, -0.96f, 0.1f}, {0.4f, 0.04f, 0.3f}), 0.3f),
       rough(post(petal, {0.4f, -0.95f, -0.3f}, {0.3f, 0.04f, 0.35f}), 0.3f)}}},

    {PropKind::FloatingMonolith,
     {{form(glass), lit(block(quantum_light, {0, 0, 0}, {1.01f, 0.04f, 1.01f}), 1),
       block({0.3f, 0.2f, 0.55f}, {0, -0.85f, 0}, {0.99f, 0.14f, 1.01f})}}},
    {PropKind::QuantumColumn,
     {{form(pale_violet), lit(post(quantum_light, {0, 0.5f, 0}, {1.02f, 0.04f, 1.02f})),
       lit(post(quantum_light, {0, -0.5f, 0}, {1.02f, 0.04f, 1.02f}))}}},
    {PropKind::ShiftedArch,
     {{form(violet, {0, -0.35f, 0.04f}, {1, 0.65f, 0.96f}),
       block({0.55f, 0.45f, 0.85f}, {0.05f, 0.65f, -0.08f}, {0.97f, 0.35f, 0.95f}),
       lit(block(quantum_light, {0, 0.3f, 0}, {0.94f, 0.02f, 0.99f}))}}},
    {PropKind::SlitWall,
     {{form(glass), lit(block(quantum_light, {-0.3f, 0.1f, 0}, {0.035f, 0.7f, 1.02f})),
       lit(block(quantum_light, {0.3f, 0.1f, 0}, {0.035f, 0.7f, 1.02f}))}}},
    {PropKind::AtomModel,
     {{form({0.5f, 0.36f, 0.85f}), lit(post(quantum_light, {0, 0, 0}, {1.05f, 0.05f, 1.05f})),
       lit(ball(quantum_light, {0.85f, 0, 0.65f}, {0.13f, 0.13f, 0.13f})),
       lit(ball(quantum_light, {-0.98f, 0, -0.42f}, {0.13f, 0.13f, 0.13f}))}}},
    {PropKind::SplitCube,
     {{form(pale_violet, {-0.52f, 0, 0}, {0.48f, 1, 1}), form({0.4f, 0.3f, 0.7f}, {0.52f, 0, 0}, {0.48f, 1, 1}),
       lit(block(quantum_light, {0, 0, 0}, {0.06f, 0.95f, 0.95f}))}}},
    {PropKind::PhaseCover,
     {{form(pale_violet), lit(block(quantum_light, {0, 0.97f, 0}, {1.01f, 0.04f, 1.03f})),
       lit(block(quantum_light, {0, -0.9f, 0}, {1.01f, 0.03f, 1.03f}))}}},
    {PropKind::PointCloud,
     {{lit(ball(quantum_light, {0, -0.3f, 0.1f}, {0.08f, 0.08f, 0.08f})),
       lit(ball(quantum_light, {0.4f, 0, -0.3f}, {0.06f, 0.06f, 0.06f})),
       lit(ball(quantum_light, {-0.4f, 0.2f, 0.3f}, {0.07f, 0.07f, 0.07f}))}}},

    {PropKind::ServerRack,
     {{form(server), lit(block(led, {-0.4f, 0.45f, 0}, {0.3f, 0.025f, 1.01f})),
       lit(block(led, {-0.2f, 0.1f, 0}, {0.5f, 0.025f, 1.01f}), 0.6f),
       lit(block(led, {-0.4f, -0.25f, 0}, {0.3f, 0.025f, 1.01f})),
       block({0.3f, 0.42f, 0.43f}, {0, 0.94f, 0}, {1.01f, 0.07f, 1.02f})}}},
    {PropKind::Capacitor,
     {{form({0.2f, 0.5f, 0.5f}), post(steel, {0, 0.92f, 0}, {0.9f, 0.1f, 0.9f}),
       post(black, {0, -0.85f, 0}, {1.03f, 0.12f, 1.03f}), post(white, {0, 0.4f, 0}, {1.01f, 0.06f, 1.01f})}}},
    {PropKind::GiantChip,
     {{form(black, {}, {0.93f, 1, 0.93f}), block(steel, {0, -0.5f, 0}, {1, 0.3f, 1}),
       block({0.3f, 0.42f, 0.43f}, {0, 1, 0}, {0.55f, 0.04f, 0.55f}),
       lit(block(led, {-0.75f, 1, -0.75f}, {0.06f, 0.05f, 0.06f}))}}},
    {PropKind::FanCooler,
     {{form({0.24f, 0.32f, 0.34f}), disc(steel, 0.86f, 10), disc(black, 0.77f, 10), rotor(steel, 0.7f, 5),
       disc(black, 0.2f, 6)}}},
    {PropKind::Radiator,
     {{form({0.34f, 0.4f, 0.42f}, {}, {0.98f, 0.95f, 0.85f}), block(steel, {-0.7f, 0, 0}, {0.1f, 1, 1}),
       block(steel, {-0.23f, 0, 0}, {0.1f, 1, 1}), block(steel, {0.23f, 0, 0}, {0.1f, 1, 1}),
       block(steel, {0.7f, 0, 0}, {0.1f, 1, 1})}}},
    {PropKind::SolarArray,
     {{form(steel, {}, {1, 1, 0.94f}), block(panel_blue, {-0.5f, 0.05f, 0}, {0.44f, 0.86f, 1}),
       block(panel_blue, {0.5f, 0.05f, 0}, {0.44f, 0.86f, 1})}}},
    {PropKind::SolarTree,
     {{narrowing(form({0.25f, 0.29f, 0.32f}), 0.75f), lit(post(led, {0, 0.3f, 0}, {0.84f, 0.01f, 0.84f})),
       lit(post(led, {0, -0.3f, 0}, {0.93f, 0.01f, 0.93f})), over(post(steel, {0, 0.6f, 0}, {0.2f, 0.7f, 0.2f})),
       over(sided(post(steel, {0, 0.32f, 0}, {0.9f, 0.08f, 0.9f}), 6)),
       over(sided(post(solar_blue, {0, 0.45f, 0}, {2.5f, 0.06f, 2.5f}), 6)),
       over(sided(post(solar_blue, {0, 1.1f, 0}, {1.4f, 0.06f, 1.4f}), 6)),
       over(lit(ball(led, {0, 1.35f, 0}, {0.25f, 0.25f, 0.25f})))}}},
    {PropKind::WireCocoon,
     {{rough(form({0.3f, 0.4f, 0.42f}), 0.06f), post(copper, {0, 0.25f, 0}, {1, 0.08f, 1}),
       post(copper, {0, 0.6f, 0}, {0.84f, 0.04f, 0.84f}), post(black, {0, -0.25f, 0}, {1.01f, 0.08f, 1.01f}),
       lit(post(led, {0, 0, 0}, {1.03f, 0.015f, 1.03f}))}}},

    {PropKind::FuelAssembly,
     {{form(steel, {}, {0.92f, 1, 0.92f}), post(iron, {0, 0.9f, 0}, {1, 0.1f, 1}),
       post(iron, {0, -0.9f, 0}, {1, 0.1f, 1}), lit(post(rod_light, {0, 0.25f, 0}, {0.96f, 0.05f, 0.96f}), 0.8f),
       lit(post(rod_light, {0, -0.25f, 0}, {0.96f, 0.05f, 0.96f}), 0.8f)}}},
    {PropKind::RodFragment,
     {{form(iron), form(rod_light, {0.98f, 0, 0}, {0.03f, 0.7f, 0.7f}),
       form(yellow, {-0.5f, 0, 0}, {0.1f, 1.02f, 1.02f})}}},
    {PropKind::ControlConsole,
     {{form({0.72f, 0.72f, 0.62f}), lit(block({0.4f, 0.9f, 0.5f}, {-0.35f, 0.45f, 0}, {0.4f, 0.2f, 1.01f}), 0.4f),
       block(iron, {0, -0.8f, 0}, {0.98f, 0.2f, 1.02f}),
       lit(block({1, 0.3f, 0.2f}, {0.55f, 0.45f, 0}, {0.12f, 0.08f, 1.01f}))}}},
    {PropKind::ReactorLid,
     {{form({0.5f, 0.5f, 0.48f}), post(yellow, {0, 0.5f, 0}, {1.02f, 0.16f, 1.02f}),
       post(iron, {0, 0.98f, 0}, {0.7f, 0.08f, 0.7f}), post(steel, {0, 1.02f, 0}, {0.3f, 0.12f, 0.3f})}}},
    {PropKind::CoolantPump,
     {{form(lead_white, {}, {0.96f, 1, 0.92f}), block(iron, {0, -0.85f, 0}, {1, 0.15f, 1}),
       post(steel, {0, 0.95f, 0}, {0.5f, 0.1f, 0.6f}), block(yellow, {0, 0.3f, 0}, {0.98f, 0.07f, 0.94f})}}},
    {PropKind::PipeRun,
     {{form(lead_white, {}, {1, 0.9f, 0.9f}), form(steel, {-0.92f, 0, 0}, {0.06f, 1, 1}),
       form(yellow, {0, 0, 0}, {0.1f, 0.93f, 0.93f}), form(steel, {0.92f, 0, 0}, {0.06f, 1, 1})}}},
    {PropKind::Barrel,
     {{form(lead_white, {}, {0.98f, 1, 0.98f}), form(yellow, {0, 0.2f, 0}, {1, 0.36f, 1}),
       form(black, {0, -0.2f, 0}, {1.01f, 0.05f, 1.01f}), form(black, {0, 0.6f, 0}, {1.01f, 0.05f, 1.01f}),
       form(iron, {0, 0.96f, 0}, {0.9f, 0.06f, 0.9f})}}},
    {PropKind::LeadScreen,
     {{form({0.46f, 0.48f, 0.52f}), block(yellow, {0, 0.75f, 0}, {1.01f, 0.09f, 1.03f}),
       block(black, {0, 0.55f, 0}, {1.01f, 0.05f, 1.03f}), block(iron, {0, -0.9f, 0}, {1.02f, 0.1f, 1.06f})}}},

    // Their roofs begin inside the walls: from afar, the underside of eaves would look like a row of dots.
    {PropKind::DarkPylon,
     {{narrowing(form(night), 0.85f), lit(block(cold_light, {0, 0.1f, 0}, {0.1f, 0.75f, 0.96f})),
       block({0.26f, 0.23f, 0.36f}, {0, -0.9f, 0}, {1.03f, 0.1f, 1.03f}),
       sided(narrowing(post({0.26f, 0.23f, 0.36f}, {0, 1.13f, 0}, {1.18f, 0.15f, 1.18f}), 0.02f), 4)}}},
    {PropKind::AbodeObelisk,
     {{narrowing(form({0.3f, 0.27f, 0.4f}), 0.8f), block(night, {0, -0.88f, 0}, {1.04f, 0.12f, 1.04f}),
       lit(block(rose, {0, 0.55f, 0}, {0.9f, 0.03f, 0.9f})),
       sided(narrowing(post(night, {0, 1.15f, 0}, {1.11f, 0.17f, 1.11f}), 0.02f), 4)}}},
    {PropKind::StarBanner,
     {{form({0.24f, 0.21f, 0.31f}), block({0.56f, 0.53f, 0.63f}, {0, 0.92f, 0}, {1.03f, 0.05f, 1.1f}),
       block({0.62f, 0.27f, 0.38f}, {0, 0.05f, 0}, {0.76f, 0.74f, 1.03f}),
       lit(star(cold_light, {0, 0.2f, 0}, {0.5f, 0.36f, 1.05f}, 8), 0.3f)}}},
    {PropKind::ColdLightBowl,
     {{form({0.3f, 0.27f, 0.4f}), post(night, {0, 0.8f, 0}, {1.05f, 0.18f, 1.05f}),
       lit(post(cold_light, {0, 0.98f, 0}, {0.8f, 0.06f, 0.8f}), 1.5f)}}},
    {PropKind::HoodedStatue,
     {{sided(narrowing(form({0.4f, 0.36f, 0.52f}, {0, -0.25f, 0}, {1, 0.75f, 1}), 0.6f), 8),
       sided(narrowing(post({0.46f, 0.42f, 0.6f}, {0, 0.62f, 0}, {0.74f, 0.38f, 0.74f}), 0.25f), 8),
       block({0.46f, 0.42f, 0.6f}, {0, 0.52f, 0.36f}, {0.36f, 0.24f, 0.36f}),
       block(black, {0, 0.51f, 0.37f}, {0.27f, 0.17f, 0.36f}),
       lit(star(cold_light, {0, 0.52f, 0.74f}, {0.17f, 0.11f, 0.02f}, 4)),
       post(night, {0, -0.94f, 0}, {1.06f, 0.06f, 1.06f})}}},
    {PropKind::StarAltar,
     {{form({0.34f, 0.31f, 0.45f}), block({0.5f, 0.46f, 0.62f}, {0, 0.87f, 0}, {1.04f, 0.13f, 1.04f}),
       lit(star(cold_light, {0, -0.1f, 0}, {0.45f, 0.6f, 1.01f}, 8), 0.2f),
       lit(block(rose, {0, 1, 0}, {0.3f, 0.04f, 0.3f}))}}},
    {PropKind::NightOrb,
     {{form(night), lit(post(rose, {0, 0.1f, 0}, {1.04f, 0.035f, 1.04f})),
       lit(post(cold_light, {0, 0.6f, 0}, {0.85f, 0.012f, 0.85f}), 0.3f)}}},
    {PropKind::StarShards,
     {{lit(narrowing(post(cold_light, {0, -0.5f, 0}, {0.13f, 0.5f, 0.13f}), 0.1f), 0.6f),
       narrowing(post(night, {0.3f, -0.65f, 0.15f}, {0.2f, 0.35f, 0.2f}), 0.2f)}}},

    {PropKind::MazeWall,
     {{form(maze, {}, {0.99f, 1, 0.97f}), block({0.46f, 0.33f, 0.24f}, {0, -0.25f, 0}, {1, 0.75f, 1}),
       block({0.88f, 0.76f, 0.58f}, {0, 0.92f, 0}, {1.01f, 0.08f, 1.03f})}}},
    {PropKind::MazeArch,
     {{form(maze), block(minoan, {0, 0.7f, 0}, {1.01f, 0.08f, 1.02f}),
       block(black, {0, -0.25f, 0}, {0.4f, 0.75f, 1.01f})}}},
    {PropKind::MazeBrazier,
     {{narrowing(form(maze_dark, {}, {0.85f, 1, 0.85f}), 1.15f), post(iron, {0, 0.85f, 0}, {1.06f, 0.15f, 1.06f}),
       post(iron, {0, -0.95f, 0}, {1, 0.05f, 1}), flame({1, 0.32f, 0.06f}, {0, 0.85f, 0}, {0.42f, 0.85f, 0.42f}),
       flame({1, 0.32f, 0.06f}, {0.42f, 0.5f, 0.2f}, {0.27f, 0.5f, 0.27f}),
       flame({1, 0.32f, 0.06f}, {-0.36f, 0.45f, -0.3f}, {0.3f, 0.45f, 0.3f})}}},
    {PropKind::MazeColumn,
     {{narrowing(form(minoan, {}, {0.93f, 1, 0.93f}), 1.08f), form(black, {0, 0.86f, 0}, {1.03f, 0.14f, 1.03f}),
       form(maze, {0, -0.92f, 0}, {1.06f, 0.08f, 1.06f})}}},
    {PropKind::MazeAltar,
     {{form(maze), block(minoan, {0, 0.55f, 0}, {1.02f, 0.1f, 1.02f}),
       narrowing(block({0.9f, 0.84f, 0.72f}, {-0.75f, 1.1f, 0}, {0.14f, 0.28f, 0.5f}), 0.3f),
       narrowing(block({0.9f, 0.84f, 0.72f}, {0.75f, 1.1f, 0}, {0.14f, 0.28f, 0.5f}), 0.3f)}}},
    {PropKind::MazeLabrys,
     {{form({0.72f, 0.5f, 0.22f}), block(minoan, {0, 0, 0}, {0.1f, 1.01f, 1.04f}),
       block({0.9f, 0.72f, 0.36f}, {0, 0.35f, 0}, {1.01f, 0.3f, 1.02f})}}},
    {PropKind::MazeThread,
     {{rough(ball({0.85f, 0.3f, 0.2f}, {0, -0.75f, 0}, {0.25f, 0.25f, 0.25f})),
       post(minoan, {0.3f, -0.97f, 0.2f}, {0.4f, 0.02f, 0.04f})}}},
    {PropKind::MazeSkull,
     {{ball({0.88f, 0.83f, 0.72f}, {0, -0.65f, 0}, {0.35f, 0.35f, 0.42f}),
       narrowing(post({0.75f, 0.68f, 0.55f}, {-0.4f, -0.3f, 0}, {0.1f, 0.25f, 0.1f}), 0.1f),
       narrowing(post({0.75f, 0.68f, 0.55f}, {0.4f, -0.3f, 0}, {0.1f, 0.25f, 0.1f}), 0.1f)}}},

    {PropKind::BarrierEmitter,
     {{sided(post(black, {0, -0.05f, 0}, {0.5f, 0.95f, 0.5f}), 6),
       sided(post(iron, {0, -0.85f, 0}, {0.8f, 0.15f, 0.8f}), 6),
       sided(post(iron, {0, 0.82f, 0}, {0.7f, 0.12f, 0.7f}), 6),
       lit(sided(post(quantum_light, {0, 0, 0}, {0.56f, 0.5f, 0.56f}), 6)),
       sided(post(black, {0, 0, 0}, {0.6f, 0.12f, 0.6f}), 6),
       lit(sided(post(quantum_light, {0, 1, 0}, {0.4f, 0.08f, 0.4f}), 6))}}},
}};

constexpr std::array low_mushroom{narrowing(form(flesh, {0, -0.2f, 0}, {1, 0.8f, 1}), 0.9f),
                                  narrowing(post(cap, {0, 0.62f, 0}, {1, 0.2f, 1}), 0.97f),
                                  narrowing(post({0.9f, 0.66f, 0.22f}, {0, 0.91f, 0}, {0.96f, 0.1f, 0.96f}), 0.7f)};

constexpr PlainPart stacked(Vec3 at) { return sided(post(yellow, at, {0.49f, 0.99f, 0.49f}), 8); }

// The parts of things that also lie on their side or come in heaps, in those forms.
struct FormVariant {
    PropKind thing;
    kits::Form form;
    std::array<PlainPart, 8> parts;
};
constexpr std::array form_variants{
    FormVariant{PropKind::Coral,
                kits::Form::ball,
                {hewn(coral), tuft(pink, {0.2f, 0.95f, 0}, {0.5f, 0.3f, 0.5f}, 5, 0.14f),
                 tuft(light_sand, {-0.4f, 0.85f, 0.3f}, {0.35f, 0.25f, 0.35f}, 4, 0.14f)}},
    FormVariant{
        PropKind::Barrel,
        kits::Form::box,
        {stacked({-0.5f, 0, -0.5f}), stacked({-0.5f, 0, 0.5f}), stacked({0.5f, 0, -0.5f}), stacked({0.5f, 0, 0.5f}),
         PlainPart{Shape::belt, iron, {}, {0.97f, 0.03f, 0.97f}}, block(iron, {0, -0.97f, 0}, {1, 0.03f, 1})}},
    FormVariant{PropKind::PodHouse,
                kits::Form::log,
                {form({0.6f, 0.72f, 0.36f}, {}, {0.97f, 1, 1}), form({0.86f, 0.9f, 0.62f}, {}, {1, 0.84f, 0.84f}),
                 form({0.78f, 0.4f, 0.5f}, {-0.6f, 0, 0}, {0.06f, 1.03f, 1.03f}),
                 form({0.78f, 0.4f, 0.5f}, {0.6f, 0, 0}, {0.06f, 1.03f, 1.03f}),
                 lit(block({1, 0.85f, 0.5f}, {0, 0.1f, 0}, {0.22f, 0.22f, 1.09f}), 0.8f)}},
    FormVariant{
        PropKind::GiantRoot,
        kits::Form::log,
        {rough(form({0.54f, 0.42f, 0.31f}), 0.1f), form({0.7f, 0.56f, 0.4f}, {}, {1.01f, 0.7f, 0.7f}),
         post(cap, {-0.4f, 0.95f, 0.3f}, {0.12f, 0.08f, 0.3f}), post(cap, {0.3f, 0.98f, -0.1f}, {0.16f, 0.08f, 0.4f})}},
    FormVariant{PropKind::MazeColumn,
                kits::Form::log,
                {form(minoan, {}, {1, 0.86f, 0.86f}), form(black, {0.85f, 0, 0}, {0.15f, 1, 1}),
                 form(maze, {-0.93f, 0, 0}, {0.07f, 1, 1})}}};

constexpr bool in_order() {
    std::size_t number = 0;
    return std::ranges::all_of(built, [&](const Built& one) { return one.thing == static_cast<PropKind>(number++); });
}
static_assert(in_order());

}  // namespace

std::span<const PlainPart> plain_parts(PropKind thing, kits::Form form, bool low) {
    if (low && thing == PropKind::MushroomStem) return low_mushroom;
    const auto other = std::ranges::find_if(
        form_variants, [&](const FormVariant& each) { return each.thing == thing && each.form == form; });
    const auto& parts = other != form_variants.end() ? other->parts : built[thing].parts;
    return {parts.begin(), std::ranges::find(parts, Shape::none, &PlainPart::shape)};
}

}  // namespace qv_show::rooms
