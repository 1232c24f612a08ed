#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/asset/handle.hpp"
#include "engine/asset/image.hpp"
#include "engine/gpu/plugged_in.hpp"
#include "qv_film/scenario.hpp"
#include "qv_game/menu/network/net_game.hpp"
#include "qv_game/settings/settings.hpp"
#include "qv_netplay/machine.hpp"
#include "qv_sim/config/traits.hpp"

namespace qv_game {

using qv_film::GameMode;

// What the pages share: what the player has chosen so far.
struct Choices {
    Settings settings;
    std::shared_ptr<qv_netplay::Machine> machine = qv_netplay::this_machine();
    std::optional<std::filesystem::path> folder;  // of the settings; if none, nothing is saved
    std::shared_ptr<const qv_match::RuleSet> rules;

    std::vector<GameMode> modes = modes_with(&qv_sim::config::GameTraits::multiplayer);
    std::uint8_t cube = 0;  // 0 is 2×2×2
    std::uint8_t mode = 0;  // among `modes`
    bool duo = false;
    std::uint8_t bots = 1;  // easy, normal, hard
    std::optional<Race> hero;
    std::string seed;
    bool seed_is_random = false;  // the next digit typed replaces it

    NetGame net;

    bool fingers = false;  // a phone's pages have texts of their own

    std::string card;                                     // name and backend of the graphics card in use
    std::optional<engine::gpu::InstalledCard> idle_card;  // plugged in, but a processor draws instead

    // Pictures under assets/, loaded once; an empty handle if there is no such file.
    std::function<engine::asset::Handle<engine::asset::Image>(const std::string& path)> picture =
        [](const std::string&) { return engine::asset::Handle<engine::asset::Image>(); };

    void keep();  // saves the settings
    void keep_name();
    void randomize_seed();
    std::uint64_t random_seed() const { return 1 + machine->random() % 65536; }
    std::optional<std::uint64_t> typed_seed() const;
    qv_film::Scenario scenario(GameMode mode) const;  // with the chosen hero
};

// Appends a character to a name, if names may have it there.
bool add_to_name(std::string& name, char32_t letter);

}  // namespace qv_game
