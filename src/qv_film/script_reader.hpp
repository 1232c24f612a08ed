#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "qv_film/film.hpp"
#include "qv_film/node.hpp"
#include "qv_film/things.hpp"
#include "qv_match/rules.hpp"
#include "qv_sim/config/config.hpp"

namespace qv_film {

// Reads a film from its text. Mistakes are thrown as a Fault; readers of lists keep it and go on.
struct ScriptReader {
    const qv_match::RuleSet& rules;
    const qv_sim::config::Config& config = *rules.config;
    Film film{};
    std::vector<Fault> faults{};
    std::vector<ThingKind> things = thing_kinds(config);
    CameraShot camera{};  // as the entries so far leave it

    // Keeps a fault that `read` throws, so that it costs only this record.
    template <class Read>
    void keep(Read read) {
        try {
            read();
        } catch (Fault& fault) {
            faults.push_back(std::move(fault));
        }
    }

    // ---- Values that several records share ----

    std::optional<Room> known_room(const Node& node) const;
    Room room(const Node& node) const;
    std::optional<Room> room_in(const Node& record) const;
    static Vec3 point(const Node& node, float height);
    static Vec3 floor_point(const Node& node);
    void require_on_floor(const Node& node, Vec3 at) const;
    static Race race(const Node& node);
    static Weapon weapon(const Node& node);
    template <class List>
    static std::optional<std::size_t> named(const List& list, std::string_view name) {
        const auto found = std::ranges::find(list, name, &List::value_type::name);
        return found == list.end() ? std::nullopt : std::optional(static_cast<std::size_t>(found - list.begin()));
    }
    template <class List>
    static std::string names_of(const List& list) {
        std::vector<std::string_view> names;
        for (const auto& entry : list) names.push_back(entry.name);
        return joined(names);
    }
    ActorIndex actor(const Node& node) const;
    Target target(const Node& node, std::optional<Room> in) const;
    static std::optional<std::uint8_t> percent(const Node& record, std::string_view key);
    static Gauges gauges(const Node& record);

    // ---- The head and the world ----

    void read_head(const Node& node);
    static std::pair<std::uint32_t, std::uint32_t> read_size(const Node& node);
    void read_world(const Node& node);
    void read_faces(const Node& node);
    // Names come first, because records refer to each other.
    void read_names(const Node& world);
    void read_dress(const Node& node);
    void read_room(const Node& node);
    void read_things(const Node& node, RoomSetting& setting) const;
    Thing read_thing(const Node& node) const;
    template <class Who>
    void read_placement(const Node& node, Who& who) const;
    void read_actor(const Node& node, ActorIndex index);
    void read_weapons(const Node& node, Actor& actor) const;
    static void read_wear(const Node& node, Actor& actor);
    void read_guardian(const Node& node, GuardianActor& guardian) const;
    void read_item(const Node& node);
    void check_races(const std::vector<Node>& actors) const;

    // ---- What happens ----

    void read_opening(const Node& node);
    static float over(const Node& node);
    CameraShot read_shot(const Node& node, float time);
    static Words given(Words keys);
    void read_entry(const Node& node);
    ActorOrder read_order(const Node& node, ActorIndex who) const;
    GuardianOrder read_guardian_order(const Node& node, GuardianIndex who) const;
    SoundCue read_sound(const Node& node, float left) const;
    CubeTurn read_turn(const Node& node) const;

    void read(const Node& document);
};

}  // namespace qv_film
