#pragma once

#include "engine/asset/handle.hpp"
#include "engine/asset/image.hpp"

namespace qv_show {

// Small white pictures that the head-up display tints. They are painted, not loaded.
struct HudImages {
    using Picture = engine::asset::Handle<engine::asset::Image>;
    Picture band;       // an arc of a circle, thickest in its middle
    Picture cartridge;  // one that glows
    Picture splat;      // with a soft, uneven edge
    Picture edges;      // of the whole screen; clear inside
    Picture wash;       // the same, but it reaches further in and is softer
    Picture arrow;      // points up
    Picture dark_sign;  // a disc that a shadow half covers
    Picture mate;       // points down; its tip is in the middle
    Picture veil;       // fades to the right
};
HudImages paint_hud_images();

// How far the band lies from the middle of its circle, in units of a picture 120 wide.
inline constexpr float band_radius = 118;

}  // namespace qv_show
