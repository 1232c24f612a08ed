#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "engine/math.hpp"
#include "qv_show/kits/kit.hpp"
#include "qv_sim/config/layouts.hpp"

// What things are built of when no models are drawn: a few simple shapes each, in colours that make them easy to
// recognise.
namespace qv_show::rooms {

using engine::Vec3;

struct PlainPart {
    enum class Shape : std::uint8_t {
        none,
        form,     // the thing's collision shape
        hewn,     // the same, cut from rock
        crystal,  // one prism, or several side by side that fill a box; `top`: width of their tips
        block,
        belt,  // wrapped tightly around four eight-sided posts
        post,
        ball,
        fronds,    // leaves all around that rise, then droop
        tuft,      // upright leaves all around
        foliage,   // leaves that fill a box
        blossoms,  // flowers on foliage
        flame,
        heat,    // a block or a disc, dark red at its foot
        star,    // flat, on two faces
        disc,    // the same, always round
        rotor,   // blades with gaps as wide as the blades
        wheels,  // one on each face
    };

    Shape shape{};
    Vec3 colour;             // sRGB
    Vec3 at, size{1, 1, 1};  // its middle and half size, in half sizes of the thing: y goes from -1, the floor, to 1
    float top = 1;           // width of its upper end, as a share of its foot; for leaves, as a share of their length
    float rough = 0;         // how far its corners move at random, as a share of its half size
    float glow = 0;          // shines by itself, this much brighter than its colour
    std::uint8_t sides = 0;  // of round shapes, or the number of leaves; 0: chosen by size
    bool crown = false;      // on top of the thing, measured in half its thinner side
};

// `low`: a fighter can see over it, so it has no wide cap, which would block the view but not shots.
std::span<const PlainPart> plain_parts(qv_sim::config::PropKind thing, kits::Form form = kits::Form::box,
                                       bool low = false);

}  // namespace qv_show::rooms
