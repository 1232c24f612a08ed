#include "qv_match/names.hpp"

#include <algorithm>
#include <array>
#include <bitset>
#include <fmt/format.h>
#include <optional>
#include <string_view>

#include "qv_base/hash.hpp"
#include "qv_base/invariant.hpp"
#include "qv_base/table.hpp"
#include "qv_base/text.hpp"
#include "qv_match/name_words.hpp"

namespace qv_match {
namespace {

using namespace name_words;
using qv_base::mix64;
using qv_base::splitmix_step;

enum class Shape : std::uint8_t { plain, tagged, numbered, pair, leet, prefixed, skeleton, doubled, titled };
enum class Case : std::uint8_t { upper, title, lower };

constexpr std::uint8_t none = 255;
constexpr std::uint8_t article = std::size(titles);  // instead of a title

template <class T>
struct Weighted {
    T item;
    std::uint8_t weight;
};

struct ShapeRules {
    std::uint8_t weight;
    std::array<std::uint8_t, 3> cases;         // weights by Case
    std::array<Weighted<char>, 3> separators;  // 0: the parts are joined
    std::uint8_t variants;                     // how many there are; `none` is one more
};
constexpr qv_base::Table<Shape, ShapeRules> shape_rules{{
    {15, {45, 35, 20}, {{{0, 1}}}, 0},
    {21, {65, 25, 10}, {{{0, 55}, {'_', 37}, {'.', 8}}}, std::size(tags)},
    {19, {50, 35, 15}, {{{0, 74}, {'_', 22}, {'-', 4}}}, std::size(numbers)},
    {13, {30, 55, 15}, {{{0, 80}, {'_', 20}}}, word_count},
    {8, {85, 0, 15}, {{{0, 1}}}, word_count},
    {6, {60, 30, 10}, {{{0, 1}}}, std::size(prefixes)},
    {6, {80, 0, 20}, {{{0, 1}}}, std::size(suffixes)},
    {5, {60, 30, 10}, {{{0, 85}, {'_', 15}}}, 0},
    {7, {20, 70, 10}, {{{0, 55}, {'_', 30}, {'.', 15}}}, article + 1},
}};
constexpr std::size_t shape_count = qv_base::count_of<Shape>();
const ShapeRules& rules_of(Shape shape) { return shape_rules[shape]; }

// What a name is made of. The variant is an index into the list that belongs to the shape: tags, second words …
struct Recipe {
    Case letters{};
    Shape shape{};
    std::uint8_t word = 0;
    std::uint8_t variant = none;
    char separator = 0;
};

// ---- Letters ----

constexpr bool is_digit(char c) { return c >= '0' && c <= '9'; }
using qv_base::lower;
constexpr char upper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; }

bool same_letters(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, [](char x, char y) { return lower(x) == lower(y); });
}

std::string styled(std::string_view word, Case letters) {
    std::string text;
    for (const char c : word) {
        const bool capital = letters == Case::upper || (letters == Case::title && text.empty());
        text += capital ? upper(c) : lower(c);
    }
    return text;
}

constexpr char digit_for(char letter) {
    switch (lower(letter)) {
        case 'a': return '4';
        case 'e': return '3';
        case 'i': return '1';
        case 'o': return '0';
        default: return 0;
    }
}

constexpr bool is_vowel(char c) { return std::string_view("aeiou").find(lower(c)) != std::string_view::npos; }

std::string skeleton_of(std::string_view word) {
    std::string bones;
    for (const char c : word)
        if ((bones.empty() || !is_vowel(c)) && bones.size() < 8) bones += c;
    return bones;
}

// ---- What may be a name ----

constexpr bool shares_language(const Word& a, const Word& b) { return a.languages & b.languages & pairing; }

bool go_together(std::uint8_t a, std::uint8_t b) {
    return a < word_count && b < word_count && a != b && words[a].text.size() + words[b].text.size() <= 10 &&
           shares_language(words[a], words[b]);
}

bool may_double(const Word& word) {
    return word.text.size() <= 4 && word.languages & pairing && lower(word.text.front()) != lower(word.text.back());
}

bool holds_any(std::string_view text, std::span<const std::string_view> parts) {
    return std::ranges::any_of(parts, [&](auto part) { return text.find(part) != std::string_view::npos; });
}

bool is_bad_number(std::string_view digits) {
    static constexpr std::string_view whole[] = {"14", "18", "28", "161", "228", "300", "322"};
    static constexpr std::string_view anywhere[] = {"88", "69"};
    static constexpr std::string_view in_three[] = {"666", "420", "007"};
    static constexpr std::string_view in_four[] = {"1312", "1488", "2077", "9000"};
    return std::ranges::find(whole, digits) != std::end(whole) || holds_any(digits, anywhere) ||
           holds_any(digits, in_three) || holds_any(digits, in_four);
}

// Checks the letters without the digits, and again with the digits read as the letters that they resemble.
bool is_decent(std::string_view name) {
    std::string letters, reading, digits;
    for (const char c : name) {
        if (is_digit(c)) {
            digits += c;
            constexpr std::string_view read_as = "oi ea     ";
            if (const char letter = read_as[static_cast<std::size_t>(c - '0')]; letter != ' ') reading += letter;
            continue;
        }
        if (is_bad_number(digits)) return false;
        digits.clear();
        if (lower(c) < 'a' || lower(c) > 'z') continue;
        letters += lower(c);
        reading += lower(c);
    }
    return !is_bad_number(digits) && !holds_any(letters, banned_fragments) && !holds_any(reading, banned_fragments);
}

// ---- The shapes ----

using Text = std::optional<std::string>;

Text join(std::string first, char separator, std::string_view second) {
    if (separator) first += separator;
    return first.append(second);
}

Text tagged(const Recipe& recipe, const Word& word) {
    if (recipe.variant >= std::size(tags)) return {};
    const auto& [tag, kind] = tags[recipe.variant];
    if (recipe.separator == '.' && kind != TagKind::file) return {};
    const bool stays = kind == TagKind::version && recipe.letters == Case::title;
    return join(styled(word.text, recipe.letters), recipe.separator, stays ? tag : styled(tag, recipe.letters));
}

Text leet(const Recipe& recipe, const Word& word) {
    std::string letters{word.text}, text;
    if (recipe.variant != none) {
        if (!go_together(recipe.word, recipe.variant)) return {};
        letters += words[recipe.variant].text;
    }
    std::size_t digits = 0;
    for (const char c : letters) {
        const char digit = digit_for(c);
        digits += digit != 0;
        text += digit ? digit : recipe.letters == Case::lower ? lower(c) : upper(c);
    }
    if (digits < 1 || digits > 2 || text.size() < digits * 2) return {};
    return text;
}

Text prefixed(const Recipe& recipe, const Word& word) {
    if (recipe.variant >= std::size(prefixes)) return {};
    const auto prefix = prefixes[recipe.variant];
    if (prefix.ends_with('x') && lower(word.text.front()) == 'x') return {};
    return std::string(prefix) + styled(word.text, recipe.letters);
}

// A skeleton belongs to the first word that has it.
Text skeleton(const Recipe& recipe, const Word& word) {
    const auto bones = skeleton_of(word.text);
    const auto is_bones = [&](std::string_view other) { return same_letters(other, bones); };
    if (bones.size() < 3 || bones.size() == word.text.size()) return {};
    if (std::ranges::any_of(banned_skeletons, is_bones) || std::ranges::any_of(words, is_bones, &Word::text)) return {};
    if (std::ranges::any_of(std::span(words).first(recipe.word),
                            [&](const Word& other) { return is_bones(skeleton_of(other.text)); }))
        return {};
    const auto text = styled(bones, recipe.letters == Case::lower ? Case::lower : Case::upper);
    return recipe.variant == none ? text : text + std::string(suffixes[recipe.variant]);
}

Text titled(const Recipe& recipe, const Word& word) {
    if (recipe.variant > article) return {};
    const bool has_title = recipe.variant < article;
    const auto title = has_title ? titles[recipe.variant].text : word.article;
    if (title.empty() || (recipe.separator == '.' && !(has_title && titles[recipe.variant].dotted))) return {};
    return join(styled(title, recipe.letters), recipe.separator, styled(word.text, recipe.letters));
}

Text shaped(const Recipe& recipe) {
    const Word& word = words[recipe.word];
    const auto text = styled(word.text, recipe.letters);
    switch (recipe.shape) {
        case Shape::plain: return text;
        case Shape::tagged: return tagged(recipe, word);
        case Shape::numbered:
            if (recipe.variant >= std::size(numbers)) return {};
            return join(text, recipe.separator, numbers[recipe.variant]);
        case Shape::pair:
            if (!go_together(recipe.word, recipe.variant)) return {};
            return join(text, recipe.separator, styled(words[recipe.variant].text, recipe.letters));
        case Shape::leet: return leet(recipe, word);
        case Shape::prefixed: return prefixed(recipe, word);
        case Shape::skeleton: return skeleton(recipe, word);
        case Shape::doubled: return may_double(word) ? join(text, recipe.separator, text) : Text{};
        case Shape::titled: return titled(recipe, word);
    }
    return {};
}

Text build(const Recipe& recipe) {
    auto name = shaped(recipe);
    if (!name || name->size() < 3 || name->size() > 12 || !is_decent(*name)) return {};
    return name;
}

// ---- The draw ----

struct Draws {
    std::uint64_t state = 0;

    std::size_t below(std::size_t n) {
        state += splitmix_step;
        return mix64(state) % n;
    }
    template <class Weights>
    std::size_t weighted(const Weights& weights) {
        std::size_t total = 0;
        for (const auto weight : weights) total += weight;
        std::size_t left = below(total), i = 0;
        for (; left >= weights[i]; ++i) left -= weights[i];
        return i;
    }
};

using WordSet = std::bitset<word_count>;

struct Accepted {
    std::vector<std::string> names;  // all that this call has drawn
    std::vector<std::string> taken;  // those that may not occur again
    WordSet used;
    std::array<std::size_t, shape_count> by_shape{};

    bool has(std::string_view name) const {
        return std::ranges::any_of(taken, [&](const auto& other) { return same_letters(other, name); });
    }
    void add(const Recipe& recipe, std::string name) {
        taken.push_back(name);
        names.push_back(std::move(name));
        used.set(recipe.word);
        if ((recipe.shape == Shape::pair || recipe.shape == Shape::leet) && recipe.variant != none)
            used.set(recipe.variant);
        ++by_shape[static_cast<std::size_t>(recipe.shape)];
    }
    // How many names may have this shape, so that they vary even when there are few.
    std::size_t name_limit(Shape shape) const {
        const std::size_t n = taken.size();
        return n < 5 ? 1 : rules_of(shape).weight * (3 * n + 3) / 200 + 1;
    }
};

template <class Fits>
std::vector<std::uint8_t> words_that(Fits fits) {
    std::vector<std::uint8_t> found;
    for (std::size_t i = 0; i < word_count; ++i)
        if (fits(static_cast<std::uint8_t>(i))) found.push_back(static_cast<std::uint8_t>(i));
    return found;
}

struct SeatDraw {
    Draws draws;
    const Accepted& accepted;
    bool strict = true;  // no word twice

    bool is_free(std::uint8_t word) const { return !strict || !accepted.used[word]; }

    std::optional<std::uint8_t> word(Shape shape) {
        const auto eligible = words_that([&](std::uint8_t i) {
            if (shape == Shape::pair && !(words[i].languages & pairing)) return false;
            if (shape == Shape::doubled && !may_double(words[i])) return false;
            return is_free(i);
        });
        const bool favourite = draws.below(100) <= 24;
        const auto short_list =
            static_cast<std::size_t>(std::ranges::count_if(eligible, [](std::uint8_t i) { return i < favourites; }));
        if (favourite && short_list > 0) return eligible[draws.below(short_list)];
        if (eligible.empty()) return {};
        return eligible[draws.below(eligible.size())];
    }

    std::uint8_t second_word(std::uint8_t first) {
        const auto eligible = words_that([&](std::uint8_t i) { return go_together(first, i) && is_free(i); });
        return eligible.empty() ? none : eligible[draws.below(eligible.size())];
    }

    std::uint8_t from(std::size_t count) { return static_cast<std::uint8_t>(draws.below(count)); }

    void title(Recipe& recipe) {
        if (!words[recipe.word].article.empty() && draws.below(3) == 0) {
            recipe.variant = article;
        } else {
            recipe.variant = from(std::size(titles));
        }
        const bool dotted = recipe.variant != article && titles[recipe.variant].dotted;
        if (recipe.separator == '.' && !dotted) recipe.separator = '_';
        if (!recipe.separator && recipe.letters != Case::title) recipe.separator = '_';
    }

    void variant(Recipe& recipe) {
        switch (recipe.shape) {
            case Shape::plain:
            case Shape::doubled: return;
            case Shape::tagged:
                recipe.variant = from(std::size(tags));
                if (recipe.separator == '.' && tags[recipe.variant].kind != TagKind::file) recipe.separator = '_';
                return;
            case Shape::numbered: recipe.variant = from(std::size(numbers)); return;
            case Shape::pair: recipe.variant = second_word(recipe.word); return;
            case Shape::leet:
                if (draws.below(6) == 0) recipe.variant = second_word(recipe.word);
                return;
            case Shape::prefixed: recipe.variant = from(std::size(prefixes)); return;
            case Shape::skeleton:
                if (draws.below(5) < 2) recipe.variant = from(std::size(suffixes));
                return;
            case Shape::titled: title(recipe); return;
        }
    }

    std::optional<Recipe> recipe(Shape shape) {
        const auto first = word(shape);
        if (!first) return {};
        const ShapeRules& rules = rules_of(shape);
        Recipe drawn{.shape = shape, .word = *first};
        drawn.letters = static_cast<Case>(draws.weighted(rules.cases));
        std::array<std::uint8_t, 3> weights{};
        std::ranges::transform(rules.separators, weights.begin(), &Weighted<char>::weight);
        drawn.separator = rules.separators[draws.weighted(weights)].item;
        variant(drawn);
        return drawn;
    }
};

bool draw_name(SeatDraw& seat, Accepted& accepted) {
    std::array<std::uint8_t, shape_count> weights{};
    std::ranges::transform(shape_rules, weights.begin(), &ShapeRules::weight);
    for (const bool strict : {true, false}) {
        seat.strict = strict;
        for (int attempt = 0; attempt < 32; ++attempt) {
            const auto shape = static_cast<Shape>(seat.draws.weighted(weights));
            if (strict && accepted.by_shape[static_cast<std::size_t>(shape)] >= accepted.name_limit(shape)) continue;
            for (int tries = 0; tries < 16; ++tries) {
                const auto recipe = seat.recipe(shape);
                if (!recipe) break;
                auto name = build(*recipe);
                if (!name || accepted.has(*name)) continue;
                accepted.add(*recipe, std::move(*name));
                return true;
            }
        }
    }
    return false;
}

// If no random draw succeeds: the first free name of all possible ones.
bool take_first(Accepted& accepted) {
    for (std::size_t shape = 0; shape < shape_count; ++shape) {
        const ShapeRules& rules = shape_rules[static_cast<Shape>(shape)];
        const bool also_none = static_cast<Shape>(shape) != Shape::titled;
        for (std::size_t word = 0; word < word_count; ++word)
            for (std::size_t variant = 0; variant < rules.variants + std::size_t{also_none}; ++variant)
                for (const auto& [separator, weight] : rules.separators) {
                    if (weight == 0) continue;
                    const Recipe recipe{.shape = static_cast<Shape>(shape),
                                        .word = static_cast<std::uint8_t>(word),
                                        .variant = variant < rules.variants ? static_cast<std::uint8_t>(variant) : none,
                                        .separator = separator};
                    auto name = build(recipe);
                    if (!name || accepted.has(*name)) continue;
                    accepted.add(recipe, std::move(*name));
                    return true;
                }
    }
    return false;
}

}  // namespace

std::string clean_name(std::string_view text) {
    std::string name;
    for (const char c : text) {
        const bool stays = is_digit(c) || (lower(c) >= 'a' && lower(c) <= 'z') || c == '-' || c == '.' || c == '_' ||
                           (c == ' ' && !name.empty() && name.back() != ' ');
        if (stays && name.size() == longest_name) break;
        if (stays) name += c;
    }
    if (name.ends_with(' ')) name.pop_back();
    return name;
}

std::string unique_name(std::string_view wanted, std::span<const std::string> taken) {
    const auto is_taken = [&](std::string_view name) {
        return std::ranges::any_of(taken, [&](const auto& other) { return same_letters(other, name); });
    };
    std::string name{wanted};
    for (int number = 2; !wanted.empty() && is_taken(name); ++number) {
        const auto digits = std::to_string(number);
        const auto cut = wanted.substr(0, longest_name - digits.size());
        const auto stem = qv_base::utf8_fault(cut) ? wanted : cut;
        name = std::string(qv_base::trimmed(stem)) + digits;
    }
    return name;
}

std::vector<std::string> draw_bot_names(std::uint64_t seed, std::size_t count) {
    constexpr std::uint64_t name_stream = 0x4E414D4553454154, seat_stream = 0xD6E8FEB86659FD93;
    const std::uint64_t base = mix64((seed ^ name_stream) + splitmix_step);
    Accepted accepted;
    for (std::uint64_t i = 0; i < count; ++i) {
        SeatDraw seat{{mix64(((i * seat_stream) ^ base) + splitmix_step)}, accepted};
        if (draw_name(seat, accepted) || take_first(accepted)) continue;
        accepted = {.names = std::move(accepted.names)};
        qv_base::invariant(take_first(accepted), "there are names");
    }
    return std::move(accepted.names);
}

std::vector<std::string> seat_names(std::vector<std::string> drawn,
                                    std::span<const std::pair<SeatNumber, std::string>> chosen) {
    std::vector<std::string_view> wanted(drawn.size());
    for (const auto& [seat, name] : chosen)
        if (seat < wanted.size() && !name.empty()) wanted[seat] = name;

    std::vector<std::string> names = std::move(drawn);
    for (std::size_t i = 0; i < names.size(); ++i)
        if (!wanted[i].empty()) names[i].clear();
    for (std::size_t i = 0; i < names.size(); ++i)
        if (!wanted[i].empty()) names[i] = unique_name(wanted[i], names);
    return names;
}

}  // namespace qv_match
