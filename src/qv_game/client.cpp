#include "qv_game/client.hpp"

#include <cstdio>
#include <fmt/format.h>
#include <limits>
#include <random>
#include <tuple>

#include "brenic/program.hpp"
#include "engine/asset/library.hpp"
#include "engine/scene/drawing.hpp"
#include "qv_base/build.hpp"
#include "qv_base/log.hpp"
#include "qv_base/numbers.hpp"
#include "qv_base/program.hpp"
#include "qv_film/film.hpp"
#include "qv_game/cli/launch.hpp"
#include "qv_game/cli/parse.hpp"
#include "qv_game/film/frames.hpp"
#include "qv_game/frame.hpp"
#include "qv_game/net/session_step.hpp"
#include "qv_game/text_output.hpp"
#include "qv_game/words.hpp"
#include "qv_show/model_view.hpp"
#include "qv_show/post_level.hpp"
#include "qv_show/sky_view.hpp"
#include "qv_show/test_scene.hpp"

namespace qv_game {

namespace {

using cli::Effect;
using cli::Launch;
using engine::render::Smoothing;

constexpr qv_base::Log log{"qv_game"};

int stop(const cli::Stop& reason) {
    std::fputs(reason.text.c_str(), reason.exit_code == 0 ? stdout : stderr);
    return reason.exit_code;
}

brenic::backend::Option backend_of(const cli::Args& args) {
    if (!args.backend) return brenic::backend::Option::none;
    return *args.backend == cli::Backend::gl ? brenic::backend::Option::gl : brenic::backend::Option::vulkan;
}

brenic::ProgramSpec spec_of(const cli::Args& args, std::span<const char* const> arguments) {
    brenic::ProgramSpec spec{.title = "Quarvel",
                             .version = std::string(qv_base::build::version),
                             .name = "quarvel",
                             .window_name = "quarvel",
                             .settings_name = "quarvel",
                             .prefix = "QUARVEL",
                             .start_texts = {"Журнал запуска"},
                             .no_frame_text = [] { return say("start.no_frame"); },
                             .adapter = args.adapter.value_or(""),
                             .backend = backend_of(args),
                             .width = args.size.width,
                             .height = args.size.height};
    spec.arguments.assign(arguments.begin(), arguments.end());
    if (args.shot)
        spec.shot =
            brenic::shot::Options{.path = *args.shot,
                                  .frames = args.frames,
                                  .count = args.running ? 3U : 1U,
                                  .window = args.window,
                                  .timeout = std::chrono::seconds(qv_base::saturate<std::int32_t>(args.timeout)),
                                  .dump_schedule = args.dump_schedule,
                                  .dump_assets = args.dump_assets,
                                  .dump_entities = args.dump_entities};
    return spec;
}

// Drawing a film has no timeout.
void configure_film(brenic::ProgramSpec& spec, const cli::Launch& launch, const film::Frames& frames) {
    spec.shot = brenic::shot::Options{.frames = 2,
                                      .files = frames.files(),
                                      .timeout = std::chrono::seconds(std::numeric_limits<std::int32_t>::max())};
    if (launch.args.size_given) return;
    const qv_film::Film& film = *std::get<qv_film::FilmPtr>(launch.play()->scenario.script);
    std::tie(spec.width, spec.height) =
        frames.sheet ? std::pair(960U, 540U) : film.size.value_or(std::pair(1920U, 1080U));
}

qv_show::test_scene::Rules cube_rules(const Launch& launch, const cli::CubeView& cube) {
    cli::EffectSet effects;
    for (Effect usual : {Effect::hdr, Effect::bloom, Effect::msaa, Effect::shadows}) effects.add(usual);
    if (cube.effects) effects = *cube.effects;
    const cli::EffectSet requested = cli::named_effects(launch.args.fx).value_or(cli::EffectSet{});
    log.info("fx: requested={} enabled={} implied={}", cli::text_of(requested), cli::text_of(effects),
             cli::text_of({effects.bits & ~requested.bits}));
    return {.opposite_corner = launch.args.view == cli::CornerView::back,
            .turns = !launch.args.shot,
            .hdr = effects.has(Effect::hdr),
            .bloom = effects.has(Effect::bloom),
            .fog = effects.has(Effect::fog),
            .shadows = effects.has(Effect::shadows),
            .ambient_occlusion = effects.has(Effect::ssao),
            .contact_shadows = effects.has(Effect::contact_shadows),
            .mirrors = effects.has(Effect::ssr),
            .depth_prepass = effects.has(Effect::deferred),
            .light_from_sky = effects.has(Effect::envmap),
            .smoothing = effects.has(Effect::msaa)   ? Smoothing::msaa4
                         : effects.has(Effect::taa)  ? Smoothing::taa
                         : effects.has(Effect::fxaa) ? Smoothing::fxaa
                         : effects.has(Effect::smaa) ? Smoothing::smaa
                                                     : Smoothing::none};
}

qv_show::model_view::Rules model_rules(const Launch& launch) {
    const cli::Args& args = launch.args;
    using qv_show::model_view::Part;
    cli::FighterModel model = args.model.value_or(cli::FighterModel::humans);
    qv_show::model_view::Rules rules{.model = model == cli::FighterModel::spike
                                                  ? "models/spike/testbot.glb"
                                                  : fmt::format("models/fighters/{}.glb", cli::word_of(model)),
                                     .level = args.lod.value_or(0),
                                     .frozen_at = args.anim_time,
                                     .post = launch.level};
    if (args.shot && !rules.frozen_at) rules.frozen_at = 0;
    cli::Clip lower = args.clip.value_or(cli::Clip::run);
    std::optional<cli::Clip> upper = args.upper;
    if (lower == cli::Clip::run_fire) {
        lower = cli::Clip::run;
        upper = cli::Clip::fire;
    }
    if (args.blend)
        rules.clips = {{cli::clip_name(args.blend->first), 1 - args.blend->weight},
                       {cli::clip_name(args.blend->second), args.blend->weight}};
    else if (upper)
        rules.clips = {{cli::clip_name(lower), 1, Part::lower}, {cli::clip_name(*upper), 1, Part::upper}};
    else
        rules.clips = {{cli::clip_name(lower)}};
    cli::Clip trunk = upper.value_or(lower);
    if (args.blend) trunk = args.blend->weight < 0.5f ? args.blend->first : args.blend->second;
    if (const auto weapon = args.weapon ? args.weapon : cli::weapon_for(trunk)) rules.weapon = cli::model_file(*weapon);
    return rules;
}

qv_show::sky_view::Rules sky_rules(const Launch& launch) {
    using qv_show::sky_view::Sight;
    const cli::Args& args = launch.args;
    qv_show::sky_view::Rules rules{
        .match_seed = args.shot ? 1 : 1 + std::random_device()() % 65536, .post = launch.level, .moves = !args.shot};
    if (args.seed) rules.match_seed = *args.seed;
    if (args.sky_fov) rules.vertical_angle = engine::radians(*args.sky_fov);
    if (!args.look) return rules;
    if (const auto* object = std::get_if<cli::SkyObject>(&*args.look))
        rules.look = static_cast<Sight>(*object);
    else
        rules.look = std::get<qv_base::Vec3>(*args.look);
    return rules;
}

void build(engine::app::App& app, const Launch& launch) {
    // The viewers of --scene tick at a rate of their own.
    if (launch.play() == nullptr)
        app.world.need<engine::app::Clock>().step = engine::app::Nanoseconds{1'000'000'000 / 64};
    qv_show::report_post_effects(*app.world.get<engine::scene::Canvas>()->device, launch.level);
    if (launch.args.threads) app.world.need<engine::asset::Library>().use_threads(*launch.args.threads);
    if (launch.play() != nullptr) add_game(app, first_state(launch, qv_netplay::this_machine()));
    if (const auto* cube = std::get_if<cli::CubeView>(&launch.run))
        qv_show::test_scene::add_cube_scene(app, cube_rules(launch, *cube));
    if (std::holds_alternative<cli::ModelView>(launch.run))
        qv_show::model_view::add_model_view(app, model_rules(launch));
    if (std::holds_alternative<cli::SkyView>(launch.run)) qv_show::sky_view::add_sky_view(app, sky_rules(launch));
    if (launch.args.serial_update) log.info("shot: the systems of Update run one after another (--serial-update)");
}

}  // namespace

int run_client(std::span<const char* const> arguments) {
    qv_base::open_standard_files();
    auto args = cli::parse(arguments.subspan(arguments.empty() ? 0 : 1));
    if (!args) return stop(args.error());
    auto launch = cli::check_launch(std::move(*args));
    if (!launch) return stop(launch.error());
    if (auto code = write_text_output(*launch)) return *code;
    brenic::ProgramSpec spec = spec_of(launch->args, arguments);
    std::optional<film::Frames> frames = film::frames_of(*launch);
    if (frames) {
        if (!film::prepare(*frames)) return 1;
        configure_film(spec, *launch, *frames);
    }
    const int code = brenic::run_program(spec, [&](engine::app::App& app) { build(app, *launch); });
    if (!frames || code != 0) return code;
    const bool heard = !frames->sheet && !launch->args.mute;
    if (heard && !film::add_sound(*frames, *launch, brenic::assets_folder(spec) / "audio")) return 1;
    return film::join(*frames);
}

}  // namespace qv_game
