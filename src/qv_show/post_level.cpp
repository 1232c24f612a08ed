#include "qv_show/post_level.hpp"

#include "engine/scene/drawing.hpp"
#include "qv_base/log.hpp"
#include "qv_base/table.hpp"

namespace qv_show {

namespace {

using engine::gpu::Format;

PostLevel level_of(const engine::gpu::Device& device, std::optional<PostLevel> asked) {
    const bool on_processor = device.card().kind == engine::gpu::CardKind::processor;
    return asked.value_or(on_processor ? PostLevel::low : PostLevel::high);
}

}  // namespace

std::optional<engine::render::Bloom> bloom_of(const engine::ecs::View& view, std::optional<PostLevel> asked) {
    const engine::gpu::Device& device = *view.get<engine::scene::Canvas>()->device;
    const PostLevel level = level_of(device, asked);
    if (level == PostLevel::off || !device.can_draw_into(Format::rg11b10f, 1)) return {};
    if (level == PostLevel::low) return engine::render::Bloom{.largest_side = 128};
    return engine::render::Bloom{};
}

void report_post_effects(const engine::gpu::Device& device, std::optional<PostLevel> asked) {
    constexpr qv_base::Log log{"qv_show::postfx"}, decision{"decision"};
    constexpr qv_base::Table<PostLevel, std::string_view> names{{"off", "low", "high"}};
    constexpr std::string_view curves[] = {"None", "Reinhard", "Aces", "AgX", "Filmic"};
    const std::string_view backend = engine::gpu::name_of(device.card().backend);
    const PostLevel level = level_of(device, asked);
    const std::string_view name = names[level];
    const bool takes_bloom = device.can_draw_into(Format::rg11b10f, 1);
    const std::string_view bloom = level != PostLevel::off && takes_bloom ? "on" : "off";
    if (!device.can_draw_into(Format::rgba16f, 2) || !device.can_draw_into(Format::depth32f, 2))
        log.info("postfx: the video card takes no MSAA 2x in the formats of the cameras ({}): 2x is drawn as 4x",
                 backend);
    const engine::render::Camera usual;
    log.info("postfx: level={} ({}) bloom={} tonemapping={} msaa=4", name,
             asked ? "asked for" : "chosen by the video card", bloom, curves[static_cast<std::size_t>(usual.tone)]);
    decision.info("postfx level={} bloom={}", name, bloom);
    if (level != PostLevel::off && !takes_bloom)
        log.warning("postfx: bloom stays off: the video card cannot render into its texture format Rg11b10Ufloat ({})",
                    backend);
}

}  // namespace qv_show
