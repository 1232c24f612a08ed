#pragma once

#include <cstdint>
#include <vector>

#include "qv_sim/sim/event.hpp"

// Which players a piece of news may reach: those who can't see or hear a thing must not get its bytes either.
namespace qv_netplay {

namespace sim = qv_sim::sim;

enum class ScopeKind : std::uint8_t {
    everyone,
    itself,         // the fighter alone, or with the other one
    fighter,        // everyone who sees the fighter
    pair,           // … or is the other one
    shot,           // … or sees the path of a bullet; they then also hear of its end
    heard,          // … or is near enough to hear it, but then learns only roughly where
    sighted,        // … or sees the point
    traced,         // … or sees the path, or is involved
    shot_end,       // … or saw the shot
    grenade_seen,   // everyone who knows the grenade, or sees the point
    grenade_trace,  // everyone who sees the fighter or the path; they then know the grenade
    grenade,        // everyone who knows the grenade
    near,           // everyone who sees the fighter, or is close to it
};

struct Segment {
    sim::Vec3 from, to;
};

struct Scope {
    ScopeKind kind = ScopeKind::everyone;
    sim::FighterId fighter = sim::no_fighter;
    sim::FighterId other = sim::no_fighter;
    std::uint32_t number = 0;  // of the shot or grenade
    sim::Vec3 point;
    std::vector<Segment> way;
    sim::FighterSet involved;
};

// The scope that follows from the event alone. Callers that know the match add the paths of bullets and grenades.
Scope scope_of(const sim::Event& event);

}  // namespace qv_netplay
