#pragma once

#include <array>
#include <span>
#include <vector>

#include "qv_show/hud/hud.hpp"
#include "qv_show/scene.hpp"

// Who or what hurts the viewed fighter, and from where.
namespace qv_game {

using namespace qv_show;

std::vector<HurtArrow> arrows_of(const Scene& scene, std::span<const TimedEvent> log);

// The harm of the last moments, which decays with time.
struct Harm {
    Vec3 directed;  // sum of the directions towards its sources, weighted by the harm
    float directed_points = 0, undirected_points = 0;
    Tick last = 0;

    void add(Tick tick, std::optional<Vec3> direction, float points);
    // None if it came from all sides.
    std::optional<Vec3> direction() const;
};
Harm harm_of(const Scene& scene, std::span<const TimedEvent> log);

// How strongly each spot along the edges of the picture lights up; the bearing is clockwise from ahead.
std::array<float, flash_count> flashes(float points, std::optional<float> bearing);
std::array<float, flash_count> flashes_of(const Scene& scene, std::span<const TimedEvent> log);

// How strongly the first-person view is washed out after going through a wall. It hides that the picture jumps.
float wall_wash(const Scene& scene, std::span<const TimedEvent> log);

}  // namespace qv_game
