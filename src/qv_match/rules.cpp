#include "qv_match/rules.hpp"

#include <algorithm>

#include "qv_base/codec.hpp"
#include "qv_base/hash.hpp"
#include "qv_base/invariant.hpp"
#include "qv_base/ron/read.hpp"
#include "qv_match/digest_forms.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/traits.hpp"

namespace qv_match {
namespace {

// Each layer continues the hash of the one below it.
std::uint64_t layer(std::uint64_t below, const qv_base::Bytes& bytes) {
    qv_base::Fnv1a hash{below};
    hash.bytes(bytes);
    return hash.value;
}

std::string_view bots_key_of(const Config& config, GameMode mode) {
    return qv_sim::config::is_known(mode) ? config.modes.bots_key(mode) : std::string_view{};
}

// The levels made for this game mode, if there are any.
void write_bots(qv_base::Bytes& bytes, const qv_ai::profile::Profiles::ByGame& by_game, std::string_view key) {
    if (const auto own = by_game.find(key); own != by_game.end()) qv_base::encode(bytes, own->second);
}

struct Genesis {
    float seconds = 0;
};
QV_RECORD(Genesis, seconds)

}  // namespace

RuleSet RuleSet::of(std::shared_ptr<const Config> config, const qv_ai::profile::Profiles& bots) {
    RuleSet rules{.config = std::move(config), .bots = &bots};
    qv_base::Bytes bytes;
    write_shared_rules(bytes, *rules.config);
    qv_base::encode(bytes, bots.base);
    rules.fingerprint = layer(qv_base::Fnv1a{}.value, bytes);
    return rules;
}

const RuleSet& RuleSet::shared() {
    static const RuleSet rules = of(qv_sim::config::shared());
    return rules;
}

std::uint64_t RuleSet::mode_fingerprint(GameMode mode) const {
    qv_base::Bytes bytes;
    write_mode_rules(bytes, *config, mode);
    write_bots(bytes, bots->modes, bots_key_of(*config, mode));
    return layer(fingerprint, bytes);
}

std::uint64_t RuleSet::size_fingerprint(GameMode mode, std::uint8_t size) const {
    const auto below = mode_fingerprint(mode);
    if (size == 2) return below;
    qv_base::Bytes bytes;
    write_size_rules(bytes, *config, size);
    if (const auto own = bots->sizes.find(size); own != bots->sizes.end())
        write_bots(bytes, own->second, bots_key_of(*config, mode));
    return layer(below, bytes);
}

std::uint64_t RuleSet::settings_fingerprint(GameMode mode, std::uint8_t size, std::uint8_t team_size) const {
    const auto below = size_fingerprint(mode, size);
    if (team_size < 2) return below;
    qv_base::Bytes bytes{team_size};
    if (mode == GameMode::BattleRoyale) qv_base::encode(bytes, config->modes.battle_royale.fallen);
    return layer(below, bytes);
}

const qv_ai::profile::Levels& RuleSet::levels(GameMode mode, std::uint8_t size) const {
    return bots->levels_for(bots_key_of(*config, mode), size);
}

float genesis_seconds() {
    static const float seconds = [] {
        const auto read = qv_base::ron::read<Genesis>(qv_sim::config::embedded_document("genesis.ron"));
        qv_base::invariant(read.has_value(), "assets/config/genesis.ron parses");
        return read->seconds;
    }();
    return seconds;
}

}  // namespace qv_match
