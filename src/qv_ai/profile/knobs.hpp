#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "qv_ai/profile/profile.hpp"

// The numbers of a profile, one by one: what each of them may be, and where to look for a better one.
namespace qv_ai::profile {

struct Range {
    float least = 0, most = 0;
};

enum class LowEnd : std::uint8_t { from, above };  // whether the least value itself is allowed
enum class Tuning : std::uint8_t { tuned, own };   // a level's own numbers make it what it is and are never tuned

struct Knob {
    std::string_view name;
    Range search;
    Range valid;
    LowEnd low = LowEnd::from;
    Tuning tuning = Tuning::tuned;
};
std::span<const Knob> knobs();
const Knob* knob_named(std::string_view name);

bool is_whole(const Knob& knob);
float get(const Profile& profile, const Knob& knob);
void set(Profile& profile, const Knob& knob, float value);

// What is wrong, and where in the document: "modes.dm.hard.aim_drift".
struct Fault {
    std::string place;
    std::string message;

    friend bool operator==(const Fault&, const Fault&) = default;
};

// The first number out of its range or at odds with another one.
std::optional<Fault> check(const Profile& profile);
std::optional<Fault> check(const PairNumbers& pair);

}  // namespace qv_ai::profile
