#include "qv_game/cli/effects.hpp"

#include <algorithm>
#include <array>
#include <fmt/format.h>
#include <vector>

#include "qv_base/table.hpp"

namespace qv_game::cli {

namespace {

constexpr qv_base::Table<Effect, std::string_view> words_of_effects{{"hdr", "bloom", "msaa", "taa", "smaa", "fxaa",
                                                                     "ssao", "shadows", "contact-shadows", "fog",
                                                                     "envmap", "deferred", "ssr"}};
constexpr std::array<std::string_view, 3> words_of_levels{"off", "low", "high"};

std::string_view word_of(Effect effect) { return words_of_effects[effect]; }

struct Pair {
    Effect a, b;
    std::string_view reason;
};
constexpr std::string_view one_antialiasing = "сглаживание включается одним способом за раз";
constexpr Pair conflicts[] = {
    {Effect::msaa, Effect::taa, one_antialiasing},
    {Effect::msaa, Effect::smaa, one_antialiasing},
    {Effect::msaa, Effect::fxaa, one_antialiasing},
    {Effect::msaa, Effect::ssao, "SSAO движка работает только без MSAA"},
    {Effect::msaa, Effect::deferred, "отложенный рендер не поддерживает MSAA"},
    {Effect::taa, Effect::smaa, one_antialiasing},
    {Effect::taa, Effect::fxaa, one_antialiasing},
    {Effect::smaa, Effect::fxaa, one_antialiasing},
};

}  // namespace

bool is_level(const std::string& word) { return std::ranges::find(words_of_levels, word) != words_of_levels.end(); }

std::expected<EffectSet, std::string> named_effects(std::span<const std::string> words) {
    EffectSet set;
    for (const std::string& word : words) {
        auto found = std::ranges::find(words_of_effects, word);
        if (found != words_of_effects.end())
            set.add(static_cast<Effect>(found - words_of_effects.begin()));
        else if (word == "all")
            for (Effect effect : {Effect::hdr, Effect::bloom, Effect::taa, Effect::ssao, Effect::shadows,
                                  Effect::contact_shadows, Effect::fog, Effect::envmap, Effect::deferred, Effect::ssr})
                set.add(effect);
        else if (word != "none")
            return std::unexpected(
                fmt::format("неизвестный эффект «{}»; уровни: off, low, high; эффекты: all, none, {}", word,
                            fmt::join(words_of_effects, ", ")));
    }
    return set;
}

std::expected<EffectSet, std::string> read_effects(std::span<const std::string> words) {
    auto named = named_effects(words);
    if (!named) return named;
    EffectSet set = *named;
    if (set.has(Effect::bloom)) set.add(Effect::hdr);
    if (set.has(Effect::fog)) set.add(Effect::shadows);
    if (set.has(Effect::ssr)) set.add(Effect::deferred);
    for (const Pair& pair : conflicts)
        if (set.has(pair.a) && set.has(pair.b))
            return std::unexpected(
                fmt::format("эффекты {} и {} вместе не работают: {}", word_of(pair.a), word_of(pair.b), pair.reason));
    return set;
}

std::string text_of(EffectSet set) {
    std::vector<std::string_view> words;
    for (std::size_t i = 0; i < qv_base::count_of<Effect>(); ++i)
        if (const auto effect = static_cast<Effect>(i); set.has(effect)) words.push_back(word_of(effect));
    return words.empty() ? "none" : fmt::to_string(fmt::join(words, ","));
}

}  // namespace qv_game::cli
