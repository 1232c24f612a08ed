#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "engine/math.hpp"
#include "qv_show/kits/kit.hpp"
#include "qv_sim/config/layouts.hpp"

// What things are built of where no models are drawn: a handful of simple bodies each, in colours that tell at a glance
// what stands there.
namespace qv_show::rooms {

using engine::Vec3;

struct PlainPart {
    enum class Shape : std::uint8_t {
        none,
        form,     // the body that one bumps into
        hewn,     // the same, cut from rock
        crystal,  // prisms side by side that fill a box, or one; `top` is how broad their tips are
        block,
        belt,  // taut round four posts of eight sides
        post,
        ball,
        fronds,    // leaves all round that rise, then hang
        tuft,      // leaves all round that stand
        foliage,   // leaves that fill a box
        blossoms,  // flowers on it
        flame,
        heat,    // a block or a disc, dark red at its foot
        star,    // flat, on two faces
        disc,    // the same, always round
        rotor,   // a disc in blades as far apart as they are wide
        wheels,  // one on each face
    };

    Shape shape{};
    Vec3 colour;             // sRGB
    Vec3 at, size{1, 1, 1};  // its middle and half size, in half sizes of the thing: y goes from -1, the floor, to 1
    float top = 1;    // how wide it is at its upper end, as a share of its foot; leaves: as a share of their length
    float rough = 0;  // how far its corners stray, as a share of its half size
    float glow = 0;   // shines by itself, this much brighter than its colour
    std::uint8_t sides = 0;  // of what is round, or how many leaves; 0: as many as its size asks for
    bool crown = false;      // over the thing, in halves of its thinner side
};

// `low`: a fighter looks over it, so it carries no wide cap that would stop eyes and no shots.
std::span<const PlainPart> plain_parts(qv_sim::config::PropKind thing, kits::Form form = kits::Form::box,
                                       bool low = false);

}  // namespace qv_show::rooms
