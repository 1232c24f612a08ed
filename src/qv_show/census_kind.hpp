#pragma once

#include <cstdint>

namespace qv_show {

// What an entity of a match is counted as. A component of whatever begins something; what lies below belongs to it.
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
