#pragma once

#include "engine/gpu/gpu.hpp"
#include "qv_game/cli/args.hpp"
#include "qv_show/quality.hpp"

namespace qv_game {

// The quality that a preset stands for.
qv_show::Quality quality_of(cli::Preset preset);

// What the card can do well, and what the command line asks for in this run alone.
cli::Preset preset_for(const engine::gpu::Card& card);
void spare_card(const engine::gpu::Card& card, qv_show::Quality& quality);
void obey(const cli::Args& args, qv_show::Quality& quality);

}  // namespace qv_game
