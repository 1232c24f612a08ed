#include "brenic/present_watch.hpp"

#include "engine/scene/drawing.hpp"
#include "qv_base/files.hpp"
#include "qv_base/log.hpp"

namespace brenic {

namespace {

using engine::ecs::View;
using engine::scene::Canvas;

constexpr qv_base::Log log{"brenic::present_watch"};
constexpr std::uint64_t most_misses = 600;

void remember(const std::optional<std::filesystem::path>& file, std::string_view backend) {
    if (!file) {
        log.warning("gfx: {} shows frames, but there is no settings directory to remember it in", backend);
        return;
    }
    std::error_code fault;
    std::filesystem::create_directories(file->parent_path(), fault);
    if (!fault) fault = qv_base::replace_file(*file, std::string(backend) + "\n");
    if (fault)
        log.warning("gfx: {} shows frames, but {} cannot be written: {}", backend, file->string(), fault.message());
    else
        log.info("gfx: {} shows frames; remembered in {}, the next launches start on it (--backend vulkan forgets it)",
                 backend, file->string());
}

void watch(const View& view) {
    if (view.get<PresentWatch>()->reported) return;
    const Canvas& canvas = *view.get<Canvas>();
    if (canvas.shown == 0) {
        if (canvas.missed_before_first < most_misses) return;
        view.write<PresentWatch>()->edit().gave_up = true;
        engine::app::ask_to_exit(view, 1);
        return;
    }
    PresentWatch& own = view.write<PresentWatch>()->edit();
    own.reported = true;
    if (canvas.missed_before_first != 0)
        log.info("gfx: the window got its first image after {} failed attempts", canvas.missed_before_first);
    if (own.remembers) remember(own.file, engine::gpu::name_of(canvas.device->card().backend));
}

}  // namespace

void add_present_watch(engine::app::App& app, std::optional<std::filesystem::path> file, bool remembers) {
    app.world.insert(PresentWatch{.file = std::move(file), .remembers = remembers});
    app.add<watch>(engine::app::Phase::last);
}

}  // namespace brenic
