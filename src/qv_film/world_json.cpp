#include <algorithm>
#include <cmath>
#include <fmt/format.h>

#include "qv_cube/cube.hpp"
#include "qv_cube/lit_rooms.hpp"
#include "qv_film/cue_text.hpp"
#include "qv_film/json_text.hpp"
#include "qv_film/output.hpp"
#include "qv_film/words.hpp"
#include "qv_film/world.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/site.hpp"

// A film's world as JSON, for programs.
namespace qv_film {
namespace {

using namespace qv_sim;
using sim::Fighter;

void put_mark(JsonText& json, std::string_view key, Tick tick) {
    json.object(key, [&] {
        json.put("t", static_cast<float>(milliseconds_of(tick)) / 1000);
        json.put("ms", milliseconds_of(tick));
        json.put("tick", tick);
    });
}

float seconds(Tick ticks) { return static_cast<float>(ticks) / 60; }

struct Moment {
    JsonText& json;
    const Playback& film;
    const sim::Sim& match = film.match();
    const FilmRun& run = film.run();
    arena::Site here = site(match);

    std::string_view face_of(Room room) const { return word_of(qv_cube::face_of(match.cube, room)); }

    // ---- Who is in it ----

    void put_place(Room room, Vec3 point, Vec3 facing) {
        const Vec3 at = arena::room_coords(here, room, point), look = arena::room_direction(here, room, facing);
        json.put("room", room);
        json.put("face", face_of(room));
        json.numbers("at", {at.x, at.y});
        json.put("up", to_hundredths(at.z));
        json.put("facing", to_hundredths(degrees_of({look.x, look.y})));
    }

    void put_gun(Weapon weapon, const sim::Rounds& rounds) {
        json.put("weapon", word_of(weapon));
        json.raw("rounds", fmt::format("[{}, {}]", rounds.loaded, rounds.reserve));
    }

    void put_grenade(const Fighter& fighter) {
        using enum sim::HandState;
        const auto& hand = fighter.hand;
        const bool flies = std::ranges::find(match.flying, fighter.number, &sim::Grenade::owner) != match.flying.end();
        const bool in_hand = hand.state != weapon_up && hand.state != raising;
        json.put("grenade", hand.is_live() ? std::optional("armed")
                            : in_hand      ? std::optional("in hand")
                            : flies        ? std::optional("air")
                                           : std::nullopt);
        json.put("grenades", fighter.grenades);
    }

    void put_actor(ActorIndex index) {
        const Fighter& fighter = match.fighters[run.fighters[index]];
        json.object("", [&] {
            json.put("name", film.run().film->actors[index].name);
            put_place(fighter.room, fighter.motion.position, fighter.motion.facing);
            json.object("moving", [&] {
                json.put("speed", to_hundredths(length(fighter.motion.velocity)));
                json.put("crouch", fighter.crouched);
            });
            json.put("health", static_cast<float>(fighter.health) / 100);
            json.put("stamina", fighter.stamina / config::stamina_per_point);
            json.put("ult", ultimate_percent(match, fighter));
            json.object("hands", [&] {
                const auto* gun = fighter.gun(fighter.in_hand);
                if (run.bare.has(fighter.number))
                    json.put("weapon", "none");
                else
                    put_gun(fighter.in_hand, gun ? gun->value_or(sim::Rounds{}) : sim::Rounds{});
                json.put("reload_left",
                         fighter.reload_left > 0 ? std::optional(seconds(fighter.reload_left)) : std::nullopt);
            });
            json.list("guns", [&] {
                for (std::size_t i = 0; i < fighter.guns.size(); ++i)
                    if (fighter.guns[i])
                        json.object("", [&] { put_gun(static_cast<Weapon>(i + 1), *fighter.guns[i]); });
            });
            json.put("winded", fighter.winded);
            json.object("ability", [&] {
                json.put("shield", fighter.shield.phase == sim::ShieldPhase::open);
                json.put("aura", fighter.held.on);
                json.put("ult_on", fighter.ultimate.until != 0);
                json.put("ult_left", seconds(qv_base::ticks_between(match.tick, fighter.ultimate.until)));
            });
            put_statue(fighter);
            put_grenade(fighter);
            json.put("kills", fighter.kills);
            json.put("alive", fighter.is_alive());
        });
    }

    void put_statue(const Fighter& fighter) {
        const auto& statues = match.laid->statues;
        const auto statue = std::ranges::find(statues, fighter.number, &sim::Statue::owner);
        if (statue == statues.end()) return;
        json.object("statue", [&] {
            json.put("weapon", word_of(statue->weapon));
            json.put("room", statue->room);
            json.numbers("at", {statue->place.x, statue->place.y});
            json.put("up", to_hundredths(statue->place.z));
        });
    }

    void put_guardian(GuardianIndex index) {
        const auto& all = match.guardians->all;
        const auto guardian = std::ranges::find(all, run.guardians[index], &sim::Guardian::number);
        json.object("", [&] {
            json.put("name", run.film->guardians[index].name);
            if (guardian != all.end()) {
                put_place(guardian->room, guardian->motion.position, guardian->motion.facing);
                json.put("health", static_cast<float>(guardian->health) / 100);
                json.put("charge", seconds(guardian->beam_charge));
            }
            json.put("alive", guardian != all.end());
        });
    }

    // ---- The camera and the Cube ----

    bool in_frame(const Camera& camera, Vec3 point) const {
        constexpr float half_width = 1.03f, half_height = 0.58f;  // tangents; 16:9, 60° vertically
        const auto ahead = geom::normalised(camera.look - camera.eye);
        if (!ahead) return false;
        const Vec3 right = geom::frame_basis(camera.up, *ahead).side, up = cross(right, *ahead);
        const Vec3 way = point - camera.eye;
        const float depth = dot(way, *ahead);
        return depth > 0 && std::abs(dot(way, right)) <= half_width * depth &&
               std::abs(dot(way, up)) <= half_height * depth &&
               arena::line_clear(here, arena::For::Sight, camera.eye, point);
    }

    void put_camera() {
        const float time = seconds(match.tick);
        const auto& shot = run.film->shots[run.shot_at(time)];
        const Camera camera = run.camera(match, time);
        json.object("camera", [&] {
            json.put("room", shot.room);
            json.numbers("at", {camera.eye.x, camera.eye.y, camera.eye.z});
            json.numbers("look", {camera.look.x, camera.look.y, camera.look.z});
            const auto* actor = std::get_if<ActorIndex>(&shot.look);
            json.put("watching", shot.eyes ? "eyes"
                                 : actor   ? std::string_view(run.film->actors[*actor].name)
                                           : "point");
            json.put("ride", shot.ride);
            json.list("in_frame", [&] {
                for (ActorIndex i = 0; i < run.fighters.size(); ++i) {
                    const auto& fighter = match.fighters[run.fighters[i]];
                    const Vec3 point = fighter.motion.position + fighter.motion.up * aim_height;
                    if (fighter.is_alive() && in_frame(camera, point)) json.put("", run.film->actors[i].name);
                }
            });
            json.put("lit", match.lit.has(shot.room));
        });
    }

    void put_cube() {
        json.object("cube", [&] {
            json.list("faces", [&] {
                for (const auto face : qv_cube::all_faces)
                    json.object("", [&] {
                        json.put("face", word_of(face));
                        json.raw("rooms", rooms_text(qv_cube::rooms_on_face(match.cube, face)));
                    });
            });
            json.raw("dark", rooms_text(qv_cube::all_rooms(match.cube.size) - match.lit));
            json.list("turns", [&] {
                for (const auto& [order, twist] : run.turns) put_turn(*order, twist);
            });
        });
    }

    std::string rooms_text(const qv_cube::RoomSet& rooms) const {
        std::string text;
        for (const auto room : rooms) text += fmt::format("{}{}", text.empty() ? "" : ", ", room);
        return '[' + text + ']';
    }

    void put_turn(const CubeTurn& order, const sim::Twist& twist) {
        const auto* face = std::get_if<qv_cube::Face>(&order.face);
        const Tick now = match.tick;
        json.object("", [&] {
            json.put("face", face ? std::string(word_of(*face)) : fmt::format("room {}", std::get<Room>(order.face)));
            json.put("depth", order.depth);
            json.put("way", order.clockwise ? "cw" : "ccw");
            json.put("stage", now < twist.warn     ? "ordered"
                              : now < twist.seal   ? "warning"
                              : now < twist.commit ? "turning"
                                                   : "turned");
            json.put("done", now >= twist.commit);
            put_mark(json, "warning", twist.warn);
            put_mark(json, "start", twist.seal);
            put_mark(json, "end", twist.commit);
        });
    }

    // ---- What flies, lies and has happened ----

    void put_happened(std::string_view key, bool warnings) {
        json.list(key, [&] {
            for (const Happening& it : film.happened) {
                if ((it.event == "warning") != warnings) continue;
                json.object("", [&] {
                    if (!warnings) json.put("event", it.event);
                    if (!it.who.empty()) json.put("who", it.who);
                    if (!it.by.empty()) json.put("by", it.by);
                    if (!it.weapon.empty()) json.put("weapon", it.weapon);
                    if (it.damage) json.put("damage", *it.damage);
                    if (it.rounds) json.put("rounds", *it.rounds);
                    if (!it.sound.empty()) json.put("sound", it.sound);
                    if (warnings) json.put("text", it.line);
                    json.put("t", static_cast<float>(milliseconds_of(it.tick)) / 1000);
                    json.put("ms", milliseconds_of(it.tick));
                    json.put("tick", it.tick);
                });
            }
        });
    }

    void put_things() {
        json.list("helpers", [&] {
            for (const auto& helper : match.laid->helpers)
                json.object("", [&] {
                    json.put("kind", helper.kind == sim::HelperKind::copy ? "copy" : "agent");
                    json.put("by", film.name_of(helper.owner));
                    json.put("since", seconds(film.helpers_since.at(helper.number)));
                    put_place(helper.room, helper.motion.position, helper.motion.facing);
                });
        });
        put_happened("warnings", true);
        json.list("bullets", [&] {
            for (const auto& bullet : match.bullets)
                json.object("", [&] {
                    json.put("by", film.name_of(bullet.shooter));
                    json.put("weapon", word_of(bullet.weapon));
                    json.numbers("at", {bullet.position.x, bullet.position.y, bullet.position.z});
                    json.put("flown", to_hundredths(bullet.flown));
                });
        });
        json.list("items", [&] {
            for (const auto& item : match.items)
                json.object("", [&] {
                    const Room room = arena::room_under(here, item.point);
                    const Vec3 at = arena::room_coords(here, room, item.point);
                    json.put("item", item_words[item.kind]);
                    json.put("room", room);
                    json.numbers("at", {at.x, at.y});
                    json.put("rounds", item.amount);
                });
        });
    }

    void put_cues() {
        const auto due = std::ranges::equal_range(run.film->entries, match.tick, {}, &Entry::tick);
        if (due.empty()) return;
        json.list("cues", [&] {
            for (const Entry& entry : due) json.put("", cue_text(*run.film, entry));
        });
    }

    void put() {
        json.object("", [&] {
            json.put("t", static_cast<float>(milliseconds_of(match.tick)) / 1000);
            json.put("ms", milliseconds_of(match.tick));
            json.put("tick", match.tick);
            put_cues();
            json.list("actors", [&] {
                for (ActorIndex i = 0; i < run.fighters.size(); ++i) put_actor(i);
            });
            json.list("guardians", [&] {
                for (GuardianIndex i = 0; i < run.guardians.size(); ++i) put_guardian(i);
            });
            put_camera();
            put_cube();
            put_happened("events", false);
            put_things();
        });
    }
};

void put_head(JsonText& json, const Playback& playback, Part shown, Tick step) {
    const Film& film = *playback.run().film;
    json.put("film", film.name);
    json.object("world", [&] {
        json.put("cube", film.edge);
        json.put("seed", film.seed);
        json.list("faces", [&] {
            for (const Race race : film.faces) json.put("", word_of(race));
        });
        if (!film.dress.empty())
            json.list("dress", [&] {
                for (const auto& [room, race] : film.dress)
                    json.raw("", fmt::format("[{}, \"{}\"]", room, word_of(race)));
            });
    });
    json.list("actors", [&] {
        for (ActorIndex i = 0; i < film.actors.size(); ++i)
            json.object("", [&] {
                json.put("name", film.actors[i].name);
                json.put("seat", i);
                json.put("fighter", playback.run().fighters[i]);
            });
    });
    json.list("guardians", [&] {
        for (const auto number : playback.run().guardians) json.put("", number);
    });
    json.put("coordinates",
             "room + [u, v, h]: metres along the two sides of the floor of the room from its corner, and the height "
             "above it; facing: degrees from +u towards +v; health and stamina: points; ult: percent");
    put_mark(json, "from", shown.from);
    put_mark(json, "to", shown.to);
    put_mark(json, "length", film.ticks);
    json.put("step", seconds(step));
}

}  // namespace

Output world(const FilmPtr& film, const qv_match::RuleSet& rules, Part shown, float step,
             std::optional<std::uint32_t> moment) {
    auto playback = Playback::of(film, rules);
    if (!playback) return {playback.error() + '\n', 1};
    if (moment) shown = {0, std::min(film->ticks, ticks_of_milliseconds(*moment))};
    const Tick interval = std::max<Tick>(ticks_of(step), 1);

    JsonText json;
    json.object("", [&] {
        put_head(json, *playback, shown, interval);
        json.list("moments", [&] {
            for (Tick now = 0; now <= shown.to; ++now) {
                const bool ordered = std::ranges::binary_search(film->entries, now, {}, &Entry::tick);
                const bool stops = moment ? now == shown.to
                                          : now >= shown.from && (ordered || now % interval == 0 || now == shown.from ||
                                                                  now == shown.to);
                if (now == shown.to && now == film->ticks) playback->finish();
                if (stops) Moment{json, *playback}.put();
                if (stops || now < shown.from) playback->happened.clear();
                if (now < shown.to) playback->step();
            }
        });
    });
    return {std::move(json.text) + '\n'};
}

}  // namespace qv_film
