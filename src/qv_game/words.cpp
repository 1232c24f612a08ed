#include "qv_game/words.hpp"

#include <algorithm>
#include <atomic>
#include <map>
#include <unordered_map>
#include <vector>

#include "qv_base/log.hpp"
#include "qv_base/ron/read.hpp"

namespace qv_game {

std::string_view embedded_words(std::string_view path);

namespace {

constexpr qv_base::Log log{"qv_game::words"};

std::atomic<Language> chosen{Language::english};
std::atomic<Hands> hands{Hands::keys};

struct Hash {
    using is_transparent = void;
    std::size_t operator()(std::string_view key) const { return std::hash<std::string_view>{}(key); }
};
using Table = std::unordered_map<std::string, std::string, Hash, std::equal_to<>>;

Table read_table(std::string_view language) {
    auto read = qv_base::ron::read<std::map<std::string, std::string>>(embedded_words(fmt::format("{}.ron", language)));
    if (!read) {
        log.error("lang: assets/lang/{}.ron does not read: {}", language, to_string(read.error()));
        return {};
    }
    return {std::make_move_iterator(read->begin()), std::make_move_iterator(read->end())};
}

std::string_view in_table(const Table& table, std::string_view key, std::string_view otherwise) {
    const auto found = table.find(key);
    return found == table.end() ? otherwise : found->second;
}

// The same texts for each kind of hands.
using Tables = std::array<Table, hands_count>;
Tables read_tables(std::string_view language) {
    const Table read = read_table(language);
    const auto translated = [&](std::string_view name) { return in_table(read, fmt::format("key.{}", name), name); };
    Tables tables;
    for (std::size_t number = 0; number < hands_count; ++number)
        for (const auto& [key, text] : read)
            tables[number][key] = with_keys(text, static_cast<Hands>(number), translated);
    return tables;
}

const std::string* find(Language language, std::string_view key) {
    static const std::array<Tables, 2> tables{read_tables("en"), read_tables("ru")};
    const Table& table = tables[static_cast<std::size_t>(language)][static_cast<std::size_t>(hands.load())];
    const auto found = table.find(key);
    return found == table.end() ? nullptr : &found->second;
}

std::string_view translated_key(std::string_view name) {
    const std::string* found = find(chosen, fmt::format("key.{}", name));
    return found ? std::string_view(*found) : name;
}

std::string replaced(std::string_view text, std::string_view mark, std::span<const std::string> values) {
    std::string result;
    for (std::size_t at = text.find(mark); at != text.npos; at = text.find(mark)) {
        result += text.substr(0, at);
        if (!values.empty()) {
            result += values.front();
            values = values.subspan(1);
        }
        text.remove_prefix(at + mark.size());
    }
    return result.append(text);
}

}  // namespace

void set_language(Language language) { chosen = language; }
Language current_language() { return chosen; }
void set_hands(Hands now) { hands = now; }
Hands current_hands() { return hands; }

std::string_view words(std::string_view key) {
    const std::string* found = find(chosen, key);
    if (!found) found = find(Language::english, key);
    return found ? std::string_view(*found) : key;
}

std::string filled(std::string_view text, std::span<const std::string> values) { return replaced(text, "{}", values); }

std::string_view named(std::string_view kind, std::string_view name) {
    if (chosen == Language::english) return name;
    const std::string* found = find(chosen, fmt::format("{}.{}", kind, name));
    return found ? std::string_view(*found) : name;
}

std::string decimal_text(double value, int places) {
    std::string text = fmt::format("{:.{}f}", value, places);
    if (chosen == Language::russian) std::ranges::replace(text, '.', ',');
    return text;
}

std::string_view key_for(std::string_view action) { return translated_key(key_for(action, hands)); }

std::string translate(std::string_view english) {
    if (chosen == Language::english) return with_keys(english, hands, translated_key);
    // The table knows the text with {n} for each number.
    constexpr std::string_view digits = "0123456789";
    std::string key = "sim:";
    std::vector<std::string> numbers;
    for (std::size_t at = 0; at < english.size();) {
        const std::size_t number = std::min(english.find_first_of(digits, at), english.size());
        const std::size_t end = std::min(english.find_first_not_of(digits, number), english.size());
        key += english.substr(at, number - at);
        if (end > number) {
            numbers.emplace_back(english.substr(number, end - number));
            key += "{n}";
        }
        at = end;
    }
    const std::string* found = find(chosen, key);
    return found ? replaced(*found, "{n}", numbers) : with_keys(english, hands, translated_key);
}

}  // namespace qv_game
