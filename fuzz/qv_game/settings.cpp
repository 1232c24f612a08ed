#include "qv_game/settings/settings.hpp"

#include <cstdint>
#include <cstdlib>

// A settings file that somebody edited: if it can be read, every row of the settings page can show its value, and it
// stays the same when written and read again. Start with the file in a player's folder.
using namespace qv_game;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const auto settings = Settings::read({reinterpret_cast<const char*>(data), size});
    if (!settings) {
        if (settings.error().empty()) std::abort();
        return 0;
    }
    Levels levels = settings->now();
    for (std::size_t i = 0; i < value_row_count; ++i) {
        const auto row = static_cast<SettingsRow>(i);
        if (value_of(levels, row) >= value_texts(row).size()) std::abort();
    }
    quality_of(levels);
    frame_limit(levels);
    qv_match::looks().to_bytes(settings->looks);
    const std::string text = settings->text();
    const auto again = Settings::read(text);
    if (!again || again->text() != text) std::abort();
    return 0;
}
