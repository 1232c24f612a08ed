#pragma once

#include <string>
#include <vector>

#include "qv_show/screen_parts.hpp"

namespace qv_show {

// Everything on the network's pages that can be chosen.
enum class NetRow : std::uint16_t {
    rejoin,
    place,  // the online service, or the player's own network
    name,
    host,
    address,
    code,
    join,
    create,
    closed,  // rooms created here can be joined only by their code
    game,    // one of those found nearby
    nearby,  // leads to them
    room,    // one of a server's list
    more,    // of either list
    back,
    race,
    mode,
    teams,
    cube,
    bots,
    seed,
    start,
    leave,
};
// Elements of a row with a value that can be changed step by step.
inline constexpr std::size_t step_back = 1, step_forward = 2;

struct NetworkView {
    enum class Kind : std::uint8_t { heading, note, alarm, code, member, button, field, choice, places, check };
    struct Line {
        Kind kind{};
        std::string text{}, note{};
        parts::Entry value{};
        NetRow row{};
        std::size_t index = 0;
        parts::State state{};
        bool on = false;
        std::string button{};  // behind a field: its element is step_forward
        bool joined = false;   // shown next to the line before it
        bool second = false;   // of two places, `value` and `button`, the latter is chosen
        Vec4 colour{};         // of a member
    };
    std::string title, subtitle, hint;
    std::vector<Line> lines, beside;
    std::string back;  // shown above the lines; in a room only on a phone
    NetRow back_row = NetRow::back;
    parts::State back_state{};
};
void draw(engine::ui::Tree& tree, const NetworkView& view);

}  // namespace qv_show
