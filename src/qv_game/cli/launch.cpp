#include "qv_game/cli/launch.hpp"

#include <algorithm>
#include <fmt/format.h>

namespace qv_game::cli {

namespace {

std::string read_fx(Launch& launch) {
    const std::vector<std::string>& words = launch.args.fx;
    auto levels = std::ranges::count_if(words, is_level);
    // A word that is neither is told before the scene's own rules.
    std::vector<std::string> effects;
    std::ranges::copy_if(words, std::back_inserter(effects), [](const std::string& word) { return !is_level(word); });
    auto set = read_effects(effects);
    if (!set) return set.error();
    if (launch.args.scene == Scene::cube) {
        if (levels > 0)
            return "--fx: уровни off, low и high — для сцен match, model и sky; сцене cube нужен список эффектов";
        launch.effects = *set;
        return {};
    }
    if (!effects.empty())
        return "--fx: список эффектов — только для сцены cube; сцены match, model и sky принимают уровень off, low или "
               "high";
    if (levels > 1) return "--fx: назван больше чем один уровень";
    using qv_show::PostLevel;
    launch.level = words[0] == "off" ? PostLevel::off : words[0] == "low" ? PostLevel::low : PostLevel::high;
    return {};
}

std::string check_model_options(const Args& a) {
    const std::pair<const char*, bool> given[] = {
        {"--model", a.model.has_value()}, {"--lod", a.lod.has_value()},     {"--clip", a.clip.has_value()},
        {"--upper", a.upper.has_value()}, {"--blend", a.blend.has_value()}, {"--anim-time", a.anim_time.has_value()}};
    for (auto [name, is_given] : given)
        if (is_given && a.scene != Scene::model) return fmt::format("{} действует только со --scene model", name);
    if (!a.upper) return {};
    if (a.clip == Clip::run_fire) return "--clip run-fire уже складывает два клипа; --upper к нему не добавить";
    if (a.upper == a.clip.value_or(Clip::run))
        return fmt::format("--upper {} совпадает с --clip: верх и низ из одного клипа", word_of(*a.upper));
    return {};
}

std::string check_sky_options(const Args& a) {
    if (a.scene == Scene::sky || (!a.look && !a.sky_fov)) return {};
    return fmt::format("{} действует только со --scene sky", a.look ? "--look" : "--sky-fov");
}

}  // namespace

std::expected<Launch, std::string> check_launch(Args args) {
    Launch launch{.args = std::move(args)};
    const Args& a = launch.args;
    if (!a.fx.empty())
        if (std::string fault = read_fx(launch); !fault.empty()) return std::unexpected(fault);
    if (a.shot && !a.shot->string().ends_with(".png"))
        return std::unexpected(fmt::format(
            "--shot: кадр сохраняется только в PNG, а имя файла «{}» не оканчивается на .png", a.shot->string()));
    if (a.adapter && a.adapter->empty()) return std::unexpected("--adapter: пустое имя видеокарты");
    if (a.backend == Backend::dx12)
        return std::unexpected("--backend dx12: DirectX 12 есть только под Windows; здесь — vulkan или gl");
    if (std::string fault = check_model_options(a); !fault.empty()) return std::unexpected(fault);
    if (std::string fault = check_sky_options(a); !fault.empty()) return std::unexpected(fault);
    return launch;
}

}  // namespace qv_game::cli
