#pragma once

#include <optional>
#include <string>
#include <vector>

#include "qv_cube/graph.hpp"
#include "qv_film/film.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_film {

// How an actor gets to a place on the floor, through gates and over the edges of the Cube.
struct Walk {
    Walk(Room into, Vec2 point, bool run) : room(into), to(point), runs(run) {}

    Room room = 0;
    Vec2 to;
    bool runs = false;

    enum class End : std::uint8_t { arrived, no_way, stuck };
    // The direction to walk in; none once the walk has ended (see `end`).
    std::optional<Vec3> step(const qv_sim::sim::Sim& sim, const qv_sim::sim::Fighter& fighter);
    std::optional<End> end;
    Vec3 ahead;      // where it looks meanwhile
    float left = 0;  // metres, as far as the way is known

    bool told_winded = false;

  private:
    struct Point {
        Room room = 0;
        Vec2 at;
    };
    bool plan(const qv_sim::sim::Sim& sim, const qv_sim::sim::Fighter& fighter);

    std::vector<Point> way_;
    std::size_t rooms_left_ = 0;
    Room planned_in_ = qv_cube::no_room;
    qv_cube::Cube planned_on_;
    float best_ = 0;
    Tick progress_at_ = 0, aside_until_ = 0;
    int yields_ = 0;  // how often it stepped aside
};

}  // namespace qv_film
