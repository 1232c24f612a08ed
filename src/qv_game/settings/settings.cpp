#include "qv_game/settings/settings.hpp"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>
#include <system_error>
#include <tuple>
#include <utility>

#include "qv_base/files.hpp"
#include "qv_base/log.hpp"
#include "qv_base/ron/read.hpp"
#include "qv_base/ron/write.hpp"
#include "qv_base/text.hpp"
#include "qv_match/names.hpp"

namespace qv_game {

// ---- the document, section by section; everything may be left out

enum class WindowMode : std::uint8_t { windowed, borderless, fullscreen };
QV_NAMES(WindowMode, "Windowed", "Borderless", "Fullscreen")
enum class AntiAliasWord : std::uint8_t { off, fxaa, msaa2, msaa4 };
QV_NAMES(AntiAliasWord, "Off", "Fxaa", "Msaa2", "Msaa4")
enum class Post : std::uint8_t { off, light, full };
QV_NAMES(Post, "Off", "Light", "Full")
enum class Lighting : std::uint8_t { simple, dynamic };
QV_NAMES(Lighting, "Simple", "Dynamic")
enum class Shadows : std::uint8_t { off, low, high };
QV_NAMES(Shadows, "Off", "Low", "High")
enum class Surfaces : std::uint8_t { simple, shaders };
QV_NAMES(Surfaces, "Simple", "Shaders")
enum class Camera : std::uint8_t { third_person, first_person };
QV_NAMES(Camera, "ThirdPerson", "FirstPerson")
QV_NAMES(Language, "English", "Russian")
enum class NetPlace : std::uint8_t { internet, own };
QV_NAMES(NetPlace, "Internet", "Own")

struct GraphicsFile {
    std::optional<WindowMode> window;
    std::optional<std::string> frames;
    std::optional<std::uint32_t> fov;
    std::optional<AntiAliasWord> anti_aliasing;
    std::optional<Post> post_processing;
    std::optional<Lighting> lighting;
    std::optional<Shadows> shadows;
    std::optional<Surfaces> surfaces;
    std::optional<bool> fog, show_fps;
};
QV_LENIENT(GraphicsFile, window, frames, fov, anti_aliasing, post_processing, lighting, shadows, surfaces, fog,
           show_fps)

struct GameFile {
    std::optional<Camera> camera;
    std::optional<bool> new_seed_after_match;
    std::optional<Race> hero;
    std::optional<float> look_sensitivity;
    std::optional<Language> language;
    std::optional<NetPlace> network;
};
QV_LENIENT(GameFile, camera, new_seed_after_match, (hero), look_sensitivity, (language), network)

struct Start {
    std::int16_t distance = 0;
};
QV_TUPLE(Start, distance)
struct Middle {
    std::int16_t distance = 0;
};
QV_TUPLE(Middle, distance)
struct End {
    std::int16_t distance = 0;
};
QV_TUPLE(End, distance)
using AlongFile = std::variant<Start, Middle, End>;
QV_VARIANT(AlongFile)

struct Place {
    AlongFile x, y;
    std::uint8_t size = 100;
};
QV_LENIENT(Place, x, y, size)

struct ArrangementFile {
    std::optional<Place> joystick, fire, left_fire, jump, crouch, reload, strike, scope, ability, ultimate, grenade,
        weapons, map, view, wave;
};
QV_LENIENT(ArrangementFile, joystick, fire, left_fire, jump, crouch, reload, strike, scope, ability, ultimate, grenade,
           weapons, map, view, wave)

struct TouchFile {
    std::optional<std::uint8_t> chosen;
    std::optional<ArrangementFile> layout_1, layout_2, layout_3;
};
QV_LENIENT(TouchFile, chosen, layout_1, layout_2, layout_3)

struct File {
    std::optional<std::uint32_t> version;
    std::optional<GraphicsFile> graphics;
    std::optional<GameFile> game;
    std::optional<TouchFile> touch;
    std::optional<qv_match::ChosenLooks> looks;
    std::optional<TutorialProgress> tutorial;
};
QV_LENIENT(File, version, graphics, game, (touch), (looks), (tutorial))

namespace {

constexpr qv_base::Log log{"qv_game::settings"};
constexpr std::array<std::string_view, 6> frame_words{"off", "vsync", "100", "75", "60", "30"};

// For booleans, 0 is yes and 1 is no.
template <class Word>
std::uint8_t number(const std::optional<Word>& word, std::uint8_t otherwise) {
    if (!word) return otherwise;
    if constexpr (std::is_same_v<Word, bool>) return *word ? 0 : 1;
    return static_cast<std::uint8_t>(*word);
}
template <class Word>
void put(std::optional<Word>& word, std::uint8_t number) {
    if constexpr (std::is_same_v<Word, bool>)
        word = number == 0;
    else
        word = static_cast<Word>(number);
}

// Pairs levels with their words in the file.
constexpr std::tuple level_words{std::pair{&Levels::window, &GraphicsFile::window},
                                 std::pair{&Levels::smoothing, &GraphicsFile::anti_aliasing},
                                 std::pair{&Levels::post, &GraphicsFile::post_processing},
                                 std::pair{&Levels::lighting, &GraphicsFile::lighting},
                                 std::pair{&Levels::shadows, &GraphicsFile::shadows},
                                 std::pair{&Levels::surfaces, &GraphicsFile::surfaces},
                                 std::pair{&Levels::fog, &GraphicsFile::fog},
                                 std::pair{&Levels::show_fps, &GraphicsFile::show_fps}};
// levels_of and Settings::text convert the others: frames, fov, camera, sensitivity and language.
constexpr std::size_t other_words = 5;
static_assert(std::tuple_size_v<decltype(level_words)> + other_words == sizeof(Levels),
              "a new level needs its word in the settings file");

void each_word(auto each) {
    std::apply([&](const auto&... pair) { (each(pair.first, pair.second), ...); }, level_words);
}

Levels levels_of(const GraphicsFile& picture, const GameFile& game) {
    Levels levels;
    each_word([&](auto level, auto word) { levels.*level = number(picture.*word, levels.*level); });
    const std::uint32_t degrees = picture.fov.value_or(70);
    if (degrees == 60 || degrees == 80 || degrees == 90) levels.fov = static_cast<std::uint8_t>((degrees - 60) / 10);
    const auto word = std::ranges::find(frame_words, qv_base::trimmed(picture.frames.value_or("")));
    if (word != frame_words.end()) levels.frames = static_cast<std::uint8_t>(word - frame_words.begin());
    levels.camera = number(game.camera, levels.camera);
    levels.language = number(game.language, levels.language);
    if (const float speed = game.look_sensitivity.value_or(1); std::isfinite(speed))
        levels.sensitivity = static_cast<std::uint8_t>(std::round(std::clamp(speed * 20, 10.0f, 40.0f)) - 10);
    return levels;
}

GraphicsFile picture_file(const Levels& levels) {
    GraphicsFile picture{.frames = std::string(frame_words[levels.frames]), .fov = 60 + 10U * levels.fov};
    each_word([&](auto level, auto word) { put(picture.*word, levels.*level); });
    return picture;
}

constexpr std::array places{&ArrangementFile::joystick, &ArrangementFile::fire,    &ArrangementFile::left_fire,
                            &ArrangementFile::jump,     &ArrangementFile::crouch,  &ArrangementFile::reload,
                            &ArrangementFile::strike,   &ArrangementFile::scope,   &ArrangementFile::ability,
                            &ArrangementFile::ultimate, &ArrangementFile::grenade, &ArrangementFile::weapons,
                            &ArrangementFile::map,      &ArrangementFile::view,    &ArrangementFile::wave};
static_assert(places.size() == touch_button_count);

Along along_of(const AlongFile& file) {
    return std::visit([&](const auto& end) { return Along{static_cast<Anchor>(file.index()), end.distance}; }, file);
}
AlongFile along_file(const Along& along) {
    if (along.from == Anchor::start) return Start{along.distance};
    if (along.from == Anchor::middle) return Middle{along.distance};
    return End{along.distance};
}

std::optional<Arrangement> arrangement_of(const std::optional<ArrangementFile>& file) {
    if (!file) return {};
    Arrangement arrangement = built_in_arrangement;
    for (std::size_t i = 0; i < places.size(); ++i)
        if (const auto& place = (*file).*places[i])
            arrangement[i] = {along_of(place->x), along_of(place->y), place->size};
    return arrangement;
}
std::optional<ArrangementFile> arrangement_file(const std::optional<Arrangement>& arrangement) {
    if (!arrangement) return {};
    ArrangementFile file;
    for (std::size_t i = 0; i < places.size(); ++i) {
        const TouchPlace& place = (*arrangement)[i];
        file.*places[i] = Place{along_file(place.x), along_file(place.y), place.size};
    }
    return file;
}

TouchChoice touch_of(const TouchFile& file) {
    const std::uint8_t chosen = file.chosen.value_or(0);
    return {.chosen = chosen < 4 ? chosen : std::uint8_t{0},
            .own = {arrangement_of(file.layout_1), arrangement_of(file.layout_2), arrangement_of(file.layout_3)}};
}

Language system_language() {
    static const Language language = [] {
        for (const char* name : {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"}) {
            const char* value = std::getenv(name);
            if (value == nullptr) continue;
            // LANGUAGE may hold several, the best one first.
            std::string_view best = value;
            best.remove_prefix(std::min(best.find_first_not_of(':'), best.size()));
            const std::string text = qv_base::lowered(qv_base::trimmed(best.substr(0, best.find(':'))));
            if (text.empty()) continue;
            const bool russian =
                text == "ru" || text.starts_with("ru_") || text.starts_with("ru-") || text.starts_with("ru.");
            return russian ? Language::russian : Language::english;
        }
        return Language::english;
    }();
    return language;
}

// Repairs what editors leave behind: a byte order mark, a character of another encoding.
std::string mended(std::string text) {
    constexpr std::string_view byte_order_mark = "\uFEFF";
    if (text.starts_with(byte_order_mark)) text.erase(0, byte_order_mark.size());
    for (std::size_t read = 0; const auto fault = qv_base::utf8_fault(std::string_view(text).substr(read));)
        text[read += *fault] = '?';
    return text;
}

std::error_code write(const std::filesystem::path& path, std::string_view text) {
    std::error_code fault;
    std::filesystem::create_directories(path.parent_path(), fault);
    return fault ? fault : qv_base::replace_file(path, text);
}

}  // namespace

Levels Settings::now() const {
    Levels levels_now = levels.value_or(usual());
    for (std::size_t i = 0; i < typed.size(); ++i)
        if (typed[i]) qv_game::choose(levels_now, static_cast<SettingsRow>(i), *typed[i]);
    return levels_now;
}

bool Settings::choose(SettingsRow row, std::uint8_t value) {
    auto& typed_preset = typed[static_cast<std::size_t>(SettingsRow::preset)];
    const bool of_preset = row == SettingsRow::preset || is_set_by_presets(row);
    Levels chosen = levels.value_or(usual());
    if (typed_preset && of_preset) qv_game::choose(chosen, SettingsRow::preset, *typed_preset);
    if (!qv_game::choose(chosen, row, value)) return false;
    levels = chosen;
    if (of_preset) typed_preset.reset();
    typed[static_cast<std::size_t>(row)].reset();
    if (row == SettingsRow::preset)
        for (std::size_t i = 0; i < typed.size(); ++i)
            if (is_set_by_presets(static_cast<SettingsRow>(i))) typed[i].reset();
    return true;
}

Language Settings::language() const {
    const Levels levels_now = now();
    return levels_now.language > 1 ? system_language() : static_cast<Language>(levels_now.language);
}

std::expected<Settings, std::string> Settings::read(std::string_view text) {
    // A player who edits the file by hand may remove its first line.
    auto read = qv_base::ron::read<File>("#![enable(implicit_some)]" + std::string(text));
    if (!read) return std::unexpected(to_string(read.error()));
    const GameFile game = read->game.value_or(GameFile{});
    Settings settings;
    settings.levels = levels_of(read->graphics.value_or(GraphicsFile{}), game);
    settings.new_seed_after_match = game.new_seed_after_match.value_or(true);
    settings.own_network = game.network == NetPlace::own;
    settings.hero = game.hero;
    settings.touch = touch_of(read->touch.value_or(TouchFile{}));
    settings.looks = read->looks.value_or(qv_match::ChosenLooks{});
    settings.tutorial = read->tutorial;
    return settings;
}

std::string Settings::text() const {
    const Levels levels_now = levels.value_or(usual());
    File file{.version = 1, .graphics = picture_file(levels_now)};
    file.game = GameFile{.camera = static_cast<Camera>(levels_now.camera),
                         .new_seed_after_match = new_seed_after_match,
                         .hero = hero,
                         .look_sensitivity = look_speed(levels_now),
                         .network = own_network ? NetPlace::own : NetPlace::internet};
    if (levels_now.language < 2) file.game->language = static_cast<Language>(levels_now.language);
    if (const TouchChoice& kept = kept_touch ? *kept_touch : touch; kept != TouchChoice{})
        file.touch = TouchFile{kept.chosen, arrangement_file(kept.own[0]), arrangement_file(kept.own[1]),
                               arrangement_file(kept.own[2])};
    if (!looks.empty()) file.looks = looks;
    file.tutorial = tutorial;
    return qv_base::ron::write(file);
}

Settings load_settings(const std::filesystem::path& folder) {
    const std::filesystem::path path = folder / "settings.ron";
    Settings settings;
    const auto text = qv_base::read_file(path);
    if (text) {
        if (auto read = Settings::read(mended(*text))) {
            settings = std::move(*read);
            log.info("settings: read from {}", path.string());
        } else {
            // One wrong word must not cost a player all choices.
            std::error_code fault;
            std::filesystem::rename(path, folder / "settings-unread.ron", fault);
            log.warning(
                "settings: {} is not a file of settings this build reads ({}); the defaults are used, and the old file "
                "is kept as settings-unread.ron",
                path.string(), read.error());
        }
    } else if (text.error() == std::errc::no_such_file_or_directory) {
        log.info("settings: none yet in {}", path.string());
    } else {
        log.warning(
            "settings: {} cannot be read ({}); the defaults are used, and the file is written anew at the first change",
            path.string(), text.error().message());
    }
    const std::string name = qv_base::read_text_file(folder / "player-name").value_or("");
    settings.name = qv_match::clean_name(std::string_view(name).substr(0, name.find('\n')));
    return settings;
}

void save_settings(const std::filesystem::path& folder, const Settings& settings) {
    const auto path = folder / "settings.ron";
    if (const auto fault = write(path, settings.text()))
        log.warning("settings: not kept in {}: {}", path.string(), fault.message());
    else
        log.info("settings: kept in {}", path.string());
}

void save_name(const std::filesystem::path& folder, const std::string& name) {
    const auto path = folder / "player-name";
    if (const auto fault = write(path, qv_match::clean_name(name) + "\n"))
        log.warning("menu: the name cannot be kept in {}: {}", path.string(), fault.message());
}

}  // namespace qv_game
