#pragma once

#include <cstdint>

namespace qv_show {

// What an entity of a match is counted as. Entities without this component take the kind of their nearest ancestor that
// has it; below a fighter, they are a `fighter_part`.
enum class CensusKind : std::uint8_t {
    room_root,
    floor,
    wall,
    room_thing,
    lamp,
    haze,
    pivot,
    turn_face,
    fighter,
    fighter_part,
    item,
    decoy,
    turret,
    guardian,
    pool,
    veil,
    sky,
    camera,
    mark,
    ui,
    scene,
    untagged
};

}  // namespace qv_show
