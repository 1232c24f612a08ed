#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <expected>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "qv_base/bytes.hpp"
#include "qv_base/fields.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/ids.hpp"

// What players may change in the look of their fighters. No rule of a match depends on it.
namespace qv_match {

using qv_sim::config::Race;

inline constexpr std::size_t most_look_slots = 8;  // of all races together; the network sends a byte for each

// What a fighter wears: for each slot of its race, the number of a variant. Any other number means the usual one.
struct Look {
    static constexpr std::uint8_t usual = 255;
    std::array<std::uint8_t, most_look_slots> variants = {usual, usual, usual, usual, usual, usual, usual, usual};

    friend bool operator==(const Look&, const Look&) = default;
};

// The colour of a sword's blade, drawn for each fighter of a match.
enum class Blade : std::uint8_t { green, red, purple, yellow, blue };
QV_NAMES(Blade, "Green", "Red", "Purple", "Yellow", "Blue")
Blade blade_of(std::uint64_t seed, qv_sim::sim::FighterId fighter);

// What a player chose, race by race: variants by slot, both by name. Usual variants are left out.
using ChosenLooks = std::map<Race, std::map<std::string, std::string>>;

struct LookTitle {
    std::string en;
    std::string ru;
};
QV_LENIENT(LookTitle, en, ru)

struct LookVariant {
    std::string name;
    std::string node;  // of the race's model
    LookTitle title;
    std::optional<std::string> avatar;  // a picture under assets/
};
QV_LENIENT(LookVariant, name, node, title, avatar)

struct LookSlot {
    std::string name;
    LookTitle title;
    std::string usual;
    std::vector<LookVariant> variants;

    std::size_t usual_variant() const;
    std::size_t variant_of(const Look& look, std::size_t slot) const { return variant_of(look.variants[slot]); }
    std::size_t variant_of(std::uint8_t number) const;
};
QV_LENIENT(LookSlot, name, title, usual, variants)

struct RaceLooks {
    Race race{};
    std::vector<LookSlot> slots;
};
QV_LENIENT(RaceLooks, race, slots)

struct LookCatalog {
    std::vector<RaceLooks> races;

    static std::expected<LookCatalog, std::string> read(std::string_view text);

    std::span<const LookSlot> slots_of(Race race) const;

    Look look_of(const ChosenLooks& chosen, Race race) const;
    Look draw(Race race, std::uint64_t seed, qv_sim::sim::FighterId fighter) const;  // at random, for a bot
    // By name, as in films. The error is a text for people.
    std::expected<void, std::string> put_on(Look& look, Race race, std::string_view slot,
                                            std::string_view variant) const;

    // Chooses the next variant of a slot, or with -1 the previous one.
    void pick(ChosenLooks& chosen, Race race, std::size_t slot, int step) const;

    // As sent over the network: a byte for each slot of all races, up to the last one that the player changed.
    qv_base::Bytes to_bytes(const ChosenLooks& chosen) const;
    ChosenLooks from_bytes(std::span<const std::uint8_t> bytes) const;

    // The nodes of the race's model that are not shown.
    std::vector<std::string> hidden_nodes(const Look& look, Race race) const;
    std::optional<std::string> avatar_of(const Look& look, Race race) const;
    // "face=succulent"; empty when everything is as usual.
    std::string text_of(const Look& look, Race race) const;
};
QV_LENIENT(LookCatalog, races)

// The one that is built into the programs.
const LookCatalog& looks();

}  // namespace qv_match
