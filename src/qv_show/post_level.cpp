#include "qv_show/post_level.hpp"

#include "engine/scene/drawing.hpp"

namespace qv_show {

std::optional<engine::render::Bloom> bloom_of(const engine::ecs::View& view, std::optional<PostLevel> asked) {
    const bool on_processor =
        view.get<engine::scene::Canvas>()->device->card().kind == engine::gpu::CardKind::processor;
    const PostLevel level = asked.value_or(on_processor ? PostLevel::low : PostLevel::high);
    if (level == PostLevel::off) return {};
    if (level == PostLevel::low) return engine::render::Bloom{.largest_side = 128};
    return engine::render::Bloom{};
}

}  // namespace qv_show
