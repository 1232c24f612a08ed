#include <gtest/gtest.h>

#include "engine/ecs/view.hpp"

namespace engine::ecs {
namespace {

struct Place {
    int x = 0;
    friend bool operator==(const Place&, const Place&) = default;
};
struct Name {
    std::string text;
};
struct Tag {};

template <class... Terms>
std::vector<Entity> found(const View& view) {
    std::vector<Entity> all;
    view.each<Terms...>([&](Entity entity, auto&&...) { all.push_back(entity); });
    return all;
}
using List = std::vector<Entity>;

TEST(Changes, EachReaderSeesWhatIsNewSinceItsOwnLastLook) {
    World world;
    Reader a, b;
    Entity one = world.spawn(Place{1}), two = world.spawn(Place{2});

    EXPECT_EQ(found<Added<Place>>(View(world, a)), (List{one, two})) << "a first look sees everything as new";
    EXPECT_EQ(found<Added<Place>>(View(world, a)), List{});

    world.edit<Place>(two)->x = 3;
    EXPECT_EQ(found<Changed<Place>>(View(world, a)), List{two});
    EXPECT_EQ(found<Added<Place>>(View(world, a)), List{});
    EXPECT_EQ(found<Changed<Place>>(View(world, b)), (List{one, two})) << "b has not looked yet";

    // What a reader writes itself is new only to the others.
    View(world, a).write<Place>(one)->edit().x = 4;
    EXPECT_EQ(found<Changed<Place>>(View(world, a)), List{});
    EXPECT_EQ(found<Changed<Place>>(View(world, b)), List{one});
}

TEST(Changes, NeitherReadingNorWritingTheSameMarksAnything) {
    World world;
    Reader writer, reader;
    Entity one = world.spawn(Place{1});
    View(world, reader);

    View(world, writer).each<Write<Place>>([](Write<Place> place) {
        EXPECT_EQ(place->x, 1);
        place.set({1});
        place.unmarked().x = 1;
    });
    EXPECT_EQ(found<Changed<Place>>(View(world, reader)), List{});
    View(world, writer).each<Write<Place>>([](Write<Place> place) { place.set({2}); });
    EXPECT_EQ(found<Changed<Place>>(View(world, reader)), List{one});
}

TEST(Changes, ResourcesHaveThemToo) {
    World world;
    Reader a, b;
    world.insert(Place{1});
    EXPECT_TRUE(View(world, a).added<Place>());
    EXPECT_FALSE(View(world, a).changed<Place>());
    View(world, b).write<Place>()->set({1});
    EXPECT_FALSE(View(world, a).changed<Place>());
    View(world, b).write<Place>()->set({2});
    View look(world, a);
    EXPECT_TRUE(look.changed<Place>());
    EXPECT_FALSE(look.added<Place>());
    EXPECT_EQ(look.get<Place>()->x, 2);
    EXPECT_EQ(look.get<Name>(), nullptr);
}

TEST(Walk, TermsChooseAndOrderIsTheIndexOrder) {
    World world;
    std::vector<Entity> all;
    for (int i = 0; i < 200; ++i) all.push_back(world.spawn(Place{i}));
    for (std::size_t i : {150, 3, 70}) world.put(all[i], Tag{});
    for (std::size_t i : {70, 5}) world.put(all[i], Name{"n"});

    Reader reader;
    View view(world, reader);
    EXPECT_EQ((found<Place, With<Tag>>(view)), (List{all[3], all[70], all[150]}));
    EXPECT_EQ((found<Tag, Without<Name>>(view)), (List{all[3], all[150]}));
    EXPECT_EQ((view.first<Place, With<Name>>()), all[5]);
    EXPECT_EQ((view.count<Without<Tag>>()), 197U);
    int named = 0;
    view.each<With<Tag>, Maybe<Name>>([&](const Name* name) { named += name != nullptr; });
    EXPECT_EQ(named, 1);
}

TEST(Entities, AnOldIdNeverRefersToANewEntity) {
    World world;
    Entity old = world.spawn(Place{1});
    world.despawn(old);
    Entity young = world.spawn(Name{"new"});
    EXPECT_EQ(young.index, old.index);
    EXPECT_FALSE(world.exists(old));
    EXPECT_EQ(world.get<Name>(old), nullptr);
    EXPECT_EQ(world.get<Place>(young), nullptr) << "nothing of the old entity is left";
    world.despawn(old);
    EXPECT_TRUE(world.exists(young));
}

TEST(Entities, AComponentStaysWhereItIs) {
    World world;
    Entity first = world.spawn(Name{"first"});
    const Name* at = world.get<Name>(first);
    for (int i = 0; i < 1000; ++i) world.spawn(Name{"more"});
    EXPECT_EQ(world.get<Name>(first), at);
}

TEST(Children, KeepTheirOrderAndEndWithTheirParent) {
    World world;
    Entity root = world.spawn(), a = world.spawn(), b = world.spawn(), c = world.spawn(), below = world.spawn();
    for (Entity child : {a, b, c}) world.adopt(root, child);
    world.adopt(b, below);
    world.adopt(root, a);
    auto children = world.children(root);
    EXPECT_EQ(List(children.begin(), children.end()), (List{b, c, a}));
    EXPECT_THROW(world.adopt(below, root), qv_base::InvariantBroken);

    world.despawn(c);
    EXPECT_EQ(world.children(root).size(), 2U);
    world.adopt({}, a);
    world.despawn(root);
    EXPECT_EQ(world.entities(), List{a});
    EXPECT_EQ(world.parent(a), Entity{});
}

TEST(Hooks, RunAfterAComponentCameAndBeforeItGoes) {
    World world;
    std::vector<std::string> heard;
    world.on_add<Name>([&](World& w, Entity e) { heard.push_back("+" + w.get<Name>(e)->text); });
    world.on_remove<Name>([&](World& w, Entity e) { heard.push_back("-" + w.get<Name>(e)->text); });
    Entity root = world.spawn(Name{"a"});
    world.put(root, Name{"b"});
    Entity child = world.spawn(Name{"c"});
    world.adopt(root, child);
    world.remove<Name>(root);
    world.despawn(root);
    EXPECT_EQ(heard, (std::vector<std::string>{"+a", "+c", "-b", "-c"}));
}

TEST(Commands, WaitAndKeepTheirOrder) {
    World world;
    Reader reader;
    View view(world, reader);
    Entity root = view.spawn(Place{1});
    Entity child = view.spawn_child(root, Place{2}, Name{"child"});
    view.put(root, Place{5});
    view.put(root, Place{6});
    view.insert(Name{"resource"});
    EXPECT_FALSE(world.exists(root));

    reader.apply(world);
    EXPECT_EQ(world.get<Place>(root)->x, 6);
    EXPECT_EQ(world.parent(child), root);
    EXPECT_EQ(world.get<Name>()->text, "resource");

    view.despawn(root);
    view.put(child, Place{7});
    view.remove<Place, Name>(child);
    view.despawn(child);
    reader.apply(world);
    EXPECT_EQ(world.size(), 0U);
    reader.apply(world);
}

TEST(Walk, NothingIsAddedOrRemovedMeanwhile) {
    World world;
    world.spawn(Place{1});
    Reader reader;
    View view(world, reader);
    EXPECT_THROW(view.each<Place>([&](const Place&) { world.spawn(Place{2}); }), qv_base::InvariantBroken);
    world.spawn(Place{3});
}

TEST(TypeNames, LeaveOutNamespacesAndKeepOuterTypes) {
    struct Case {
        const char *full, *shorter;
    };
    for (Case c : {Case{"engine::ecs::Place", "Place"}, Case{"a::Shape::Round", "Shape::Round"},
                   Case{"std::vector<a::b::Cat, c::Dog>", "vector<Cat, Dog>"},
                   Case{"x::(anonymous namespace)::Tag", "Tag"}, Case{"unsigned long", "unsigned long"}})
        EXPECT_EQ(short_name(c.full), c.shorter);
    EXPECT_EQ(short_type_name(typeid(Tag)), "Tag");
}

}  // namespace
}  // namespace engine::ecs
