#pragma once

#include <array>
#include <chrono>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "qv_show/rooms/floor/ground_pictures.hpp"
#include "qv_show/rooms/lamps/dimming.hpp"
#include "qv_show/rooms/reach.hpp"
#include "qv_show/rooms/things/wardrobe.hpp"
#include "qv_show/scene.hpp"

// What the views of a battle's rooms keep from frame to frame.
namespace qv_show::rooms {

using engine::asset::Mesh;
using engine::ecs::Entity;
using engine::scene::Material;
using qv_cube::Room;
using qv_sim::arena::Arena;

struct RoomLamp {
    float lumens = 0;  // while the room is lit
    bool casts_shadows = false;
    bool in_dark = false;  // it shines only while the others are out
};
struct Haze {  // the haze in a dark room, or the gleam at its gates
    Room room = 0;
};
struct BlockView {
    qv_cube::Block block = 0;
};
struct Living {
    Handle<Material> material;
};
struct TrackView {
    std::uint8_t quarter = 0;
    bool wires = false;  // false: the plate beneath them
};

struct BiomeGround {
    Handle<Material> solid, fading;
    Vec3 average;        // of its texture
    bool shown = false;  // the textures are in use
};

// Resource: the grounds painted since the program started, by number.
struct PaintedGrounds {
    struct One {
        Handle<GroundTextures> pending;
        engine::Vec3 average;
        Handle<engine::asset::Image> colours, normals;
    };
    std::array<One, ground_count> all;
    std::size_t asked = 0, bytes = 0;  // since the last report in the log
    std::chrono::steady_clock::time_point since;
};

// What rooms were built of, for the log.
struct BuildStats {
    std::size_t rooms = 0, entities = 0, of_structure = 0;
    std::size_t by_models = 0, parts = 0, triangles = 0, by_primitives = 0;  // things
    std::set<const void*> for_things, for_structure;                         // materials
    std::chrono::steady_clock::duration structure{};                         // grounds and walls

    std::size_t things() const { return by_models + by_primitives; }
};

inline double milliseconds(std::chrono::steady_clock::duration time) {
    return std::chrono::duration<double, std::milli>(time).count();
}

struct Sketch {
    Entity root;
    Handle<Mesh> body;
};

// Component of the match's root entity.
struct RoomViews {
    std::shared_ptr<const Arena> arena;
    Quality quality;
    std::vector<Entity> blocks;
    std::vector<Entity> built;                              // by room; none: not built
    std::vector<Sketch> afar;                               // by room: as seen from outside
    std::vector<std::vector<Handle<Mesh>>> pending_meshes;  // by room: meshes of `built` that are still being made
    std::array<BiomeGround, ground_count> grounds;
    std::array<Handle<Material>, qv_sim::config::biome_count> strips, rims, lines;  // lights of walls, gates and lamps
    Handle<Material> metal, rings, bare, glow, painted, haze, gleam, shade, fixture;
    Handle<Mesh> ring, line, lens;  // of every room's lamp
    Handle<Mesh> ball;              // replaces them with `Quality::old_light`
    Wanted wanted;
    std::optional<Wardrobe> wardrobe;
    Dimming dimming;
    std::optional<Move> cut;
    std::vector<Room> shadowed;    // whose lamps cast shadows
    bool shadows_outdated = true;  // rooms were built since shadows were assigned
    bool all_at_once = true;
    bool is_loaded = false;  // what was built first has loaded
    BuildStats build_stats;  // in this frame

    bool shows(std::size_t room) const { return built[room] != Entity{} || afar[room].root != Entity{}; }
};

}  // namespace qv_show::rooms
