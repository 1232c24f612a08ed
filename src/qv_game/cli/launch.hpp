#pragma once

#include <expected>
#include <memory>
#include <optional>
#include <string>
#include <variant>

#include "qv_film/scenario.hpp"
#include "qv_game/cli/args.hpp"
#include "qv_game/cli/effects.hpp"
#include "qv_game/cli/parse.hpp"
#include "qv_match/rules.hpp"
#include "qv_show/post_level.hpp"
#include "qv_show/poster/cover.hpp"

namespace qv_game::cli {

// A match, or the menu before it.
struct Play {
    qv_film::Scenario scenario;
    bool menu = false;                            // begins with the menu
    bool unattended = false;                      // nobody sits at this machine: no input, no settings, no sound
    float pace = 1;                               // ticks a frame of an unattended match; 0: one moment of it
    bool seeded = false;                          // the seed was typed, so the next match takes the one after it
    std::optional<qv_show::poster::Cover> cover;  // drawn in front of the match
};
struct CubeView {
    std::optional<EffectSet> effects;  // if --fx was given
};
struct ModelView {};
struct SkyView {};

// The checked form of the command line.
struct Launch {
    Args args;
    std::shared_ptr<const qv_match::RuleSet> rules;  // of --config
    std::optional<qv_show::PostLevel> level;         // if --fx was given
    std::variant<Play, CubeView, ModelView, SkyView> run;

    const Play* play() const { return std::get_if<Play>(&run); }
};

// Checks what the options mean together. Nothing has been opened yet.
std::expected<Launch, Stop> check_launch(Args args);

}  // namespace qv_game::cli
