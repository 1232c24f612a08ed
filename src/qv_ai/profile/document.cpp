#include "qv_ai/profile/document.hpp"

#include <array>
#include <fmt/format.h>
#include <functional>
#include <limits>

#include "qv_base/invariant.hpp"
#include "qv_base/ron/read.hpp"
#include "qv_base/ron/value.hpp"
#include "qv_base/text.hpp"
#include "qv_cube/cube.hpp"

namespace qv_ai::profile {

// ---- The document as it is written ----

struct PairCaution {
    float raise_retreat_health = 25, raise_calm = 2;
};
QV_RECORD(PairCaution, raise_retreat_health, raise_calm)

struct PairSection {
    std::uint32_t pair_reach = 1;
    float pair_near = 8, pair_gap = 3, raise_finish = 1.5f, raise_return = 6, crawl_cover = 5, crawl_comes = 1;
    PairCaution easy, normal, hard;
};
QV_RECORD(PairSection, pair_reach, pair_near, pair_gap, raise_finish, raise_return, crawl_cover, crawl_comes, easy,
          normal, hard)

// Only the numbers that differ from the profile underneath.
struct Overrides {
    qv_base::ron::Value easy, normal, hard;
};
QV_RECORD(Overrides, (easy), (normal), (hard))

struct BotsFile {
    float memory = 0;
    Profile easy, normal, hard;
    PairSection duo;
    std::map<std::string, Overrides> modes;
    std::map<std::uint8_t, std::map<std::string, Overrides>> sizes;
};
QV_RECORD(BotsFile, memory, easy, normal, hard, (duo), (modes), (sizes))

namespace {

using qv_base::number_text;
using qv_base::ron::Value;
using MaybeFault = std::optional<Fault>;

template <class Of, class Part>
struct Level {
    std::string_view name;
    Part Of::*part;
};
template <class Of, class Part>
constexpr std::array<Level<Of, Part>, 3> levels_of = {
    {{"easy", &Of::easy}, {"normal", &Of::normal}, {"hard", &Of::hard}}};
constexpr auto& profiles_of = levels_of<Levels, Profile>;

Fault prefix_fault(std::string_view section, Fault fault) {
    fault.place = fault.place.empty() ? std::string(section) : fmt::format("{}.{}", section, fault.place);
    return fault;
}

PairNumbers pair_of(const PairSection& duo, const PairCaution& caution) {
    return {duo.pair_reach,     duo.pair_near,    duo.pair_gap,
            duo.raise_finish,   duo.raise_return, caution.raise_retreat_health,
            caution.raise_calm, duo.crawl_cover,  duo.crawl_comes};
}

// Pair numbers have a section of their own, where each level sets only two of them.
MaybeFault set_pair_numbers(const PairSection& duo, Levels& levels) {
    for (std::size_t i = 0; i < profiles_of.size(); ++i) {
        const auto& [name, caution] = levels_of<PairSection, PairCaution>[i];
        auto& pair = (levels.*profiles_of[i].part).duo;
        pair = pair_of(duo, duo.*caution);
        auto fault = check(pair);
        if (!fault) continue;
        const bool of_level = fault->place == "raise_retreat_health" || fault->place == "raise_calm";
        return prefix_fault("duo", of_level ? prefix_fault(name, std::move(*fault)) : std::move(*fault));
    }
    return std::nullopt;
}

// The number that a document gives for a knob, or why it can't be one.
std::expected<float, std::string> number_for(const Knob& knob, const Value& value) {
    const auto* whole = std::get_if<std::uint64_t>(&value.is);
    const auto* negative = std::get_if<std::int64_t>(&value.is);
    const auto* real = std::get_if<double>(&value.is);
    if (is_whole(knob)) {
        if (!whole) return std::unexpected("expected a whole number from 0 on");
        if (*whole > std::numeric_limits<std::uint32_t>::max())
            return std::unexpected(fmt::format("{} is too large a number", *whole));
        return static_cast<float>(*whole);
    }
    if (whole) return static_cast<float>(*whole);
    if (negative) return static_cast<float>(*negative);
    if (real) return static_cast<float>(*real);
    return std::unexpected("expected a number");
}

MaybeFault override_number(Profile& profile, std::string_view name, const Value& value) {
    const Knob* knob = knob_named(name);
    if (name == "memory") return Fault{std::string(name), "the memory span is one for every level and game type"};
    if (!knob) return Fault{std::string(name), "no such field in a profile"};
    const auto number = number_for(*knob, value);
    if (!number) return Fault{std::string(name), number.error()};
    set(profile, *knob, *number);
    return std::nullopt;
}

MaybeFault override_profile(Profile& profile, const Value& partial) {
    const auto* list = std::get_if<Value::List>(&partial.is);
    if (std::holds_alternative<std::monostate>(partial.is) || (list && list->empty())) return std::nullopt;
    const auto* entries = std::get_if<Value::Entries>(&partial.is);
    if (!entries) return Fault{"", "must list fields of a profile: (field: number, ...)"};
    for (const auto& [name, value] : *entries)
        if (auto fault = override_number(profile, name, value)) return fault;
    return std::nullopt;
}

// Lays the overrides of every game mode over what `underneath` finds for it.
MaybeFault derive(const std::map<std::string, Overrides>& games,
                  const std::function<const Levels&(std::string_view)>& underneath, Profiles::ByGame& into) {
    for (const auto& [game, overrides] : games) {
        Levels levels = underneath(game);
        for (std::size_t i = 0; i < profiles_of.size(); ++i) {
            const auto& [name, partial] = levels_of<Overrides, Value>[i];
            if (auto fault = override_profile(levels.*profiles_of[i].part, overrides.*partial))
                return prefix_fault(game, prefix_fault(name, std::move(*fault)));
        }
        into.emplace(game, std::move(levels));
    }
    return std::nullopt;
}

MaybeFault check_edge(int edge) {
    if (edge < qv_cube::min_size || edge > qv_cube::max_size)
        return Fault{"", fmt::format("no map with a Cube of edge {}: the edge is from {} to {} blocks", edge,
                                     qv_cube::min_size, qv_cube::max_size)};
    if (edge == qv_cube::min_size) return Fault{"", "the base profiles and `modes` are those of the Cube 2×2×2"};
    return std::nullopt;
}

MaybeFault derive_all(const BotsFile& file, Profiles& profiles) {
    const auto base = [&](std::string_view) -> const Levels& { return profiles.base; };
    if (auto fault = derive(file.modes, base, profiles.modes)) return prefix_fault("modes", std::move(*fault));
    const auto of_game = [&](std::string_view game) -> const Levels& { return profiles.levels_for(game, 0); };
    for (const auto& [edge, games] : file.sizes) {
        auto fault = check_edge(edge);
        if (!fault) fault = derive(games, of_game, profiles.sizes[edge]);
        if (fault) return prefix_fault("sizes", prefix_fault(std::to_string(edge), std::move(*fault)));
    }
    return std::nullopt;
}

MaybeFault check(const Profiles& profiles) {
    for (const auto& [name, level] : profiles_of) {
        if (auto fault = check(profiles.base.*level)) return prefix_fault(name, std::move(*fault));
        const auto check_games = [&](const Profiles::ByGame& games) -> MaybeFault {
            for (const auto& [game, levels] : games)
                if (auto fault = check(levels.*level)) return prefix_fault(game, prefix_fault(name, std::move(*fault)));
            return std::nullopt;
        };
        if (auto fault = check_games(profiles.modes)) return prefix_fault("modes", std::move(*fault));
        for (const auto& [edge, games] : profiles.sizes)
            if (auto fault = check_games(games))
                return prefix_fault("sizes", prefix_fault(std::to_string(edge), std::move(*fault)));
    }
    return std::nullopt;
}

MaybeFault build_profiles(const BotsFile& file, Profiles& profiles) {
    profiles.base = {file.memory, file.easy, file.normal, file.hard};
    if (auto fault = set_pair_numbers(file.duo, profiles.base)) return fault;
    if (!(file.memory > 0 && file.memory <= 60))
        return Fault{"memory", fmt::format("must lie in (0, 60] seconds, got {}", number_text(file.memory))};
    if (auto fault = check(profiles)) return fault;
    if (auto fault = derive_all(file, profiles)) return fault;
    return check(profiles);
}

}  // namespace

const Levels& Profiles::levels_for(std::string_view game, std::uint8_t edge) const {
    if (const auto size = sizes.find(edge); size != sizes.end())
        if (const auto levels = size->second.find(game); levels != size->second.end()) return levels->second;
    const auto levels = modes.find(game);
    return levels == modes.end() ? base : levels->second;
}

std::expected<Profiles, Fault> read(std::string_view text) {
    const auto file = qv_base::ron::read<BotsFile>(text);
    if (!file) return std::unexpected(Fault{"", to_string(file.error())});
    Profiles profiles;
    if (auto fault = build_profiles(*file, profiles)) return std::unexpected(std::move(*fault));
    return profiles;
}

const Profiles& embedded() {
    static const Profiles profiles = [] {
        auto read_in = read(embedded_document("bots.ron"));
        if (!read_in)
            qv_base::invariant_broken(
                fmt::format("the embedded bots.ron is valid: {}: {}", read_in.error().place, read_in.error().message));
        return std::move(*read_in);
    }();
    return profiles;
}

}  // namespace qv_ai::profile
