#include "qv_game/quality.hpp"

namespace qv_game {

using engine::render::Smoothing;
using qv_show::Quality;

Quality quality_of(cli::Preset preset) {
    using Post = Quality::Post;
    using Shadows = Quality::Shadows;
    switch (preset) {
        case cli::Preset::low:
            return {.smoothing = Smoothing::none, .post = Post::light, .shadows = Shadows::off, .living = false};
        case cli::Preset::medium: return {.smoothing = Smoothing::fxaa, .post = Post::light, .shadows = Shadows::off};
        case cli::Preset::high: return {.smoothing = Smoothing::fxaa, .shadows = Shadows::low};
        case cli::Preset::ultra: break;
    }
    return {};
}

cli::Preset preset_for(const engine::gpu::Card& card) {
    return card.kind == engine::gpu::CardKind::processor ? cli::Preset::low : cli::Preset::ultra;
}

void spare_card(const engine::gpu::Card& card, Quality& quality) {
    if (card.kind != engine::gpu::CardKind::processor) return;
    quality.full_effects = quality.detailed_floors = quality.prop_models = false;
}

void obey(const cli::Args& args, Quality& quality) {
    if (args.fog) quality.fog = *args.fog == cli::OnOff::on;
    if (args.old_surfaces) quality.living = false;
    if (args.surfaces) quality.living = *args.surfaces == cli::Surfaces::shader;
    if (args.grounds) quality.detailed_floors = *args.grounds == cli::Grounds::detailed;
    if (args.props) quality.prop_models = *args.props == cli::Props::models;
    if (args.effects) quality.full_effects = *args.effects == cli::Effects::full;
    quality.old_light = args.old_light;
    quality.wide_light = args.wide_light;
    quality.capsules = args.capsules;
    quality.forms = args.show_forms;
}

}  // namespace qv_game
