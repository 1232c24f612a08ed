#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "qv_cube/move.hpp"
#include "qv_game/request.hpp"
#include "qv_show/screen_parts.hpp"
#include "qv_sim/config/kinds.hpp"

// A player's input on a page, and the page's reply.
namespace qv_game {

enum class Act : std::uint8_t { up, down, left, right, type, erase, clear, enter, look, back, point, click };

struct Action {  // by key, pad, pointer or finger
    Act act = Act::enter;
    char32_t letter = 0;
    qv_show::Element at{};  // the element pointed at
    float share = 0;        // where along it, for sliders
};

struct Reply {
    std::string_view sound{};
    std::vector<Request> requests{};
    std::optional<qv_sim::config::Ability> ability{};  // both for the next tick
    std::optional<qv_cube::Move> twist{};
    qv_show::Page opens{};  // a page over this one
    bool closes = false;    // this page, and what it opens takes its place
};

inline constexpr std::string_view move_sound = "ui_move", select_sound = "ui_select", digit_sound = "ui_digit",
                                  error_sound = "ui_error", back_sound = "ui_back";

// Steps through `count` things and wraps around.
constexpr int stepped(int at, int by, int count) { return (at + by + count) % count; }

// -1 for up and left, 1 for down and right.
constexpr int way_of(Act act) { return act == Act::up || act == Act::left ? -1 : 1; }

}  // namespace qv_game
