#include "qv_game/keys.hpp"

#include <algorithm>

#include "qv_base/invariant.hpp"

namespace qv_game {

namespace {

constexpr KeyName all[] = {
    // ---- the fight
    {"Look", {"the mouse", "the right stick", "a finger dragged on the screen"}},
    {"Move", {"WASD", "the left stick", "the joystick"}},
    {"Run", {"Shift", "the left stick at its edge", "the joystick at its ring"}},
    {"Jump", {"Space", "A", "the Jump button"}},
    {"Crouch", {"Ctrl", "B", "the Crouch button"}},
    {"Fire", {"the left button", "RT", "the fire button"}},
    {"Throw", {"the left button", "RT", "the fire button"}},
    {"Scope", {"the right button", "LT", "the Scope button"}},
    {"Strike", {"the middle button", "RB", "the Strike button"}},
    {"Reload", {"R", "X", "the Reload button"}},
    {"Grenade", {"G", "LB", "the grenade cell"}},
    {"Weapon", {"1 to 6", "◀ ▶", "a weapon slot"}},
    {"NextWeapon", {"the wheel", "▶", "a weapon slot"}},
    {"Ability", {"E", "Y", "the ability button"}},
    {"Ultimate", {"Q", "▲", "the ult key"}},
    {"Wave", {"T", "▼", "the hand button"}},
    {"View", {"V", "a press on the right stick", "the View button"}},
    {"Overview", {"Tab", "Back", "a double tap on the map"}},
    {"FrameRate", {"F2", no_key, no_key}},
    // ---- lessons, the end, and watching others
    {"Next", {"Enter", "A", "Next"}},
    {"Skip", {"N", "Back + A", "Skip"}},
    {"Again", {"Enter", "A", "Play again"}},
    {"Seed", {"S", no_key, no_key}},
    {"Watch", {"Mouse buttons, ←→", "◀▶", "a tap"}},
    {"Fast", {"F", "X", "×8"}},
    {"Leave", {"Esc", "Start", "the Back key"}},
    // ---- pages
    {"Rows", {"↑↓", "▲▼", no_key}},
    {"Sides", {"←→", "◀▶", no_key}},
    {"Enter", {"Enter", "A", "a tap"}},
    {"Close", {"Esc", "B", "the Back key"}},
    {"Capitals", {"Shift", no_key, no_key}},
    {"Erase", {"Backspace", no_key, no_key}},
    // Has no name: it marks hints that only make sense with a mouse and a keyboard.
    {"Desk", {"", no_key, no_key}},
};

const KeyName* find(std::string_view action) {
    const auto* found = std::ranges::find(all, action, &KeyName::action);
    return found == std::end(all) ? nullptr : found;
}

}  // namespace

std::span<const KeyName> key_names() { return all; }

std::string_view key_for(std::string_view action, Hands hands) {
    const KeyName* found = find(action);
    qv_base::invariant(found != nullptr, "what a key does has a name");
    return found->names[static_cast<std::size_t>(hands)];
}

std::string with_keys(std::string_view text, Hands hands,
                      const std::function<std::string_view(std::string_view)>& translated) {
    constexpr std::string_view mark = "{key:", between = " · ";
    if (text.find(mark) == text.npos) return std::string(text);
    std::string whole;
    for (std::size_t from = 0; from <= text.size();) {
        const std::size_t to = std::min(text.find(between, from), text.size());
        std::string hint(text.substr(from, to - from));
        from = to + between.size();
        bool can = true;
        for (std::size_t at = hint.find(mark); at != hint.npos; at = hint.find(mark, at)) {
            const std::size_t begin = at + mark.size(), end = hint.find('}', begin);
            // Texts also come from a server, which may write what it likes.
            const KeyName* key = end == hint.npos ? nullptr : find(std::string_view(hint).substr(begin, end - begin));
            if (key == nullptr) {
                at = begin;
                continue;
            }
            const std::string_view name = key->names[static_cast<std::size_t>(hands)];
            can = can && name != no_key;
            hint.replace(at, end + 1 - at, translated(name));
        }
        if (can) whole.append(whole.empty() ? "" : between).append(hint);
    }
    return whole;
}

}  // namespace qv_game
