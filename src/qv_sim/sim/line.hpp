#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "qv_base/numbers.hpp"
#include "qv_sim/sim/ids.hpp"

namespace qv_sim::sim {

enum class AudienceKind : std::uint8_t {
    everyone,  // spectators included
    fighter,
    out_of_play,
    out_of_play_for,  // for at least `ticks`
    in_the_dark,
    set,
};

// Who reads a line. Fields that a kind does not use keep their default, so equal audiences compare equal.
struct Audience {
    AudienceKind kind = AudienceKind::everyone;
    FighterId fighter = no_fighter;
    Tick ticks = 0;
    FighterSet set;

    friend constexpr bool operator==(const Audience&, const Audience&) = default;
};

// What a screen puts in place of a "{}".
enum class LiveKind : std::uint8_t {
    time_left,  // until tick `value`
    time_run,
    alive,
    fighters,
    own_kills,
    most_kills,
    own_return,
    name,  // of the fighter `who`
};

struct LiveNumber {
    LiveKind kind = LiveKind::time_left;
    std::uint8_t who = 0;
    std::uint32_t value = 0;

    friend constexpr bool operator==(LiveNumber, LiveNumber) = default;
};

// A fighter sees at most one line per slot.
enum class LineSlot : std::uint8_t {
    banner,
    standing,  // how many are left, who leads
    phase,
    darkness,
    own_return,
    end,
    mode,
    alert,
    lesson,
};

enum class LineStyle : std::uint8_t { plain, warning, turning, sudden_death };

inline constexpr std::size_t line_text_limit = 64;
inline constexpr std::size_t line_number_limit = 3;

// A short text that some fighters read in one slot of the screen, from one tick to another. It owns no memory, so that
// events can carry it.
struct Line {
    LineSlot slot = LineSlot::banner;
    LineStyle style = LineStyle::plain;
    std::uint8_t number_count = 0;
    std::uint8_t text_length = 0;
    std::array<char, line_text_limit> characters{};  // zeros after the text
    std::array<LiveNumber, line_number_limit> numbers{};
    Tick from = 0;
    Tick until = qv_base::never;
    Audience audience;

    constexpr std::string_view text() const { return {characters.data(), text_length}; }

    friend constexpr bool operator==(const Line&, const Line&) = default;
};

}  // namespace qv_sim::sim
