#include "qv_netplay/match_build.hpp"

#include <utility>

#include "qv_base/hash.hpp"

namespace qv_netplay {
namespace {

BuiltHost build(const qv_match::MatchSpec& spec, const qv_match::RuleSet& rules, std::uint64_t seed) {
    auto host = qv_match::Host::make(spec, rules);
    if (!host) return std::unexpected(std::move(host.error().text));
    host->name_seats(seed, {});
    return std::move(*host);
}

}  // namespace

MatchBuild::MatchBuild(const qv_match::MatchSpec& spec, const qv_match::RuleSet& rules, std::uint64_t seed,
                       Workers* workers) {
    InlineWorkers caller;
    result_ = (workers ? *workers : caller).make([=] { return build(spec, rules, seed); });
}

BuiltHost MatchBuild::take() {
    try {
        return result_.get();
    } catch (const std::exception&) {
        return std::unexpected("the build thread panicked");
    }
}

std::uint64_t name_seed(std::uint64_t start_time, std::uint64_t spec_seed) {
    constexpr std::uint64_t names = 0x4E414D45534F4653;
    const auto mix = [](std::uint64_t x) { return qv_base::mix64(x + qv_base::splitmix_step); };
    return mix(mix(start_time ^ names) ^ spec_seed);
}

}  // namespace qv_netplay
