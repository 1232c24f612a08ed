#include "qv_game/film/frames.hpp"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <string>
#include <sys/wait.h>

#include "qv_base/children.hpp"
#include "qv_film/film.hpp"
#include "qv_film/playback.hpp"
#include "qv_film/sounds.hpp"
#include "qv_game/sound/track.hpp"

namespace qv_game::film {

namespace {

using std::chrono::nanoseconds;
using Words = std::vector<std::string>;

std::string name_of(std::size_t frame) { return fmt::format("frame_{:05}.png", frame); }

bool is_frame(const std::string& name) {
    constexpr std::string_view before = "frame_", after = ".png";
    if (!name.starts_with(before) || !name.ends_with(after) || name.size() <= before.size() + after.size())
        return false;
    const std::string_view number =
        std::string_view(name).substr(before.size(), name.size() - before.size() - after.size());
    return std::ranges::all_of(number, [](char c) { return c >= '0' && c <= '9'; });
}

// Makes ffmpeg take any path as a file, and only our own number as a pattern.
std::string pattern_of(const Frames& frames) {
    std::string folder;
    for (const char c : frames.folder.string()) folder.append(c == '%' ? "%%" : std::string(1, c));
    return "file:" + folder + "/frame_%05d.png";
}

Words video(const Frames& frames) {
    Words words{"ffmpeg",     "-y",
                "-loglevel",  "error",
                "-framerate", fmt::format("{}/{}", frames.rate, frames.step),
                "-i",         pattern_of(frames)};
    if (frames.sound)
        words.insert(words.end(), {"-i", "file:" + frames.sound->string(), "-c:a", "aac", "-b:a", "192k"});
    words.insert(words.end(), {"-vf", "pad=ceil(iw/2)*2:ceil(ih/2)*2", "-c:v", "libx264", "-pix_fmt", "yuv420p", "-crf",
                               "18", "file:" + (frames.folder / "film.mp4").string()});
    return words;
}

// Each with its time below.
Words contact_sheet(const Frames& frames) {
    const auto tiles = static_cast<double>(frames.count());
    const int columns = static_cast<int>(std::ceil(std::sqrt(tiles)));
    const int rows = static_cast<int>(std::ceil(tiles / columns)), width = 1920 / columns / 2 * 2;
    const std::string time = fmt::format("min({}+n*{}*1000/{}\\,{})", qv_film::milliseconds_of(frames.from),
                                         frames.step, frames.rate, qv_film::milliseconds_of(frames.to));
    const std::string filter = fmt::format(
        "scale={}:-2,pad=iw:ih+30:0:0:black,drawtext=text='%{{eif\\:{}/1000\\:d}}.%{{eif\\:mod({}\\,1000)\\:d\\:3}} "
        "с':fontcolor=white:fontsize=20:x=(w-text_w)/2:y=h-25,tile={}x{}:padding=4:color=black",
        width, time, time, columns, rows);
    return {"ffmpeg",    "-y", "-loglevel",        "error", "-framerate",
            "1",         "-i", pattern_of(frames), "-vf",   filter,
            "-frames:v", "1",  "-update",          "1",     "file:" + frames.sheet->string()};
}

std::string quoted(const std::string& word) {
    if (word.find_first_not_of("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-_./:+,=") ==
        std::string::npos)
        return word;
    std::string out = "'";
    for (const char c : word) out.append(c == '\'' ? "'\\''" : std::string(1, c));
    return out + "'";
}

int complain(const std::string& text) {
    std::fputs(text.c_str(), stderr);
    return 1;
}

}  // namespace

std::size_t Frames::count() const {
    const auto length = static_cast<std::uint64_t>(to - from) * rate;
    return static_cast<std::size_t>((length + 60ULL * step - 1) / (60ULL * step)) + 1;
}

nanoseconds Frames::time(std::size_t frame) const {
    constexpr std::int64_t second = 1'000'000'000;
    const auto at = static_cast<std::int64_t>(frame) * step * (second / 1000) / rate * 1000 +
                    static_cast<std::int64_t>(frame) * step * (second / 1000) % rate * 1000 / rate;
    return nanoseconds(std::min(at, static_cast<std::int64_t>(to - from) * second / 60));
}

std::vector<std::filesystem::path> Frames::files() const {
    std::vector<std::filesystem::path> all;
    for (std::size_t i = 0; i < count(); ++i) all.push_back(folder / name_of(i));
    return all;
}

std::optional<Frames> frames_of(const cli::Launch& launch) {
    const cli::Args& args = launch.args;
    if (!args.film_frames && !args.film_sheet) return {};
    const qv_film::Film& film = *std::get<qv_film::FilmPtr>(launch.play()->scenario.script);
    const auto part = *shown_part(film, args.film_from, args.film_to);
    Frames frames{.from = part.from, .to = part.to};
    if (args.film_frames) {
        frames.folder = *args.film_frames;
        frames.rate = args.film_fps.value_or(film.fps.value_or(60));
        return frames;
    }
    frames.sheet = args.film_sheet;
    frames.folder = args.film_sheet->parent_path() / (args.film_sheet->stem().string() + ".frames");
    frames.rate = 1000;
    frames.step = args.film_sheet_step.value_or(500);
    return frames;
}

bool prepare(const Frames& frames) {
    std::error_code fault;
    std::filesystem::create_directories(frames.folder, fault);
    std::vector<std::filesystem::path> old;
    for (std::filesystem::directory_iterator entry(frames.folder, fault), end; !fault && entry != end;
         entry.increment(fault))
        if (is_frame(entry->path().filename().string())) old.push_back(entry->path());
    for (const std::filesystem::path& path : old)
        if (!fault) std::filesystem::remove(path, fault);
    if (fault) complain(fmt::format("{}: {}\n", frames.folder.string(), fault.message()));
    return !fault;
}

bool add_sound(Frames& frames, const cli::Launch& launch, const std::filesystem::path& sounds) {
    sound::Volumes volumes;
    volumes.master = launch.args.volume.value_or(volumes.master);
    const sound::Listening what{launch.play()->scenario, *launch.rules, frames.to, volumes};
    if (launch.args.audio_log)
        std::fputs(sound::journal(what, sound::load_manifest(sounds, 60, qv_film::sound_names())).text.c_str(), stdout);
    const auto track = sound::make_track(what, sounds);
    if (!track) return complain(fmt::format("film: {}\n", track.error())) == 0;
    const std::size_t before = std::min(track->stereo.size(), frames.from * sound::samples_a_tick);
    frames.sound = frames.folder / "film.wav";
    const auto fault = sound::write_wave(*frames.sound, std::span(track->stereo).subspan(before));
    if (fault) complain(fmt::format("{}: {}\n", frames.sound->string(), fault.message()));
    return !fault;
}

int join(const Frames& frames) {
    std::fputs(fmt::format("film: {} frames in {}\n", frames.count(), frames.folder.string()).c_str(), stdout);
    const Words command = frames.sheet ? contact_sheet(frames) : video(frames);
    const auto process = qv_base::start_child({.words = command});
    if (!process) {
        if (process.error() != std::errc::no_such_file_or_directory)
            return complain(fmt::format("film: ffmpeg did not start: {}\n", process.error().message()));
        Words shown;
        for (const std::string& word : command) shown.push_back(quoted(word));
        std::fputs(fmt::format("film: no ffmpeg; it is made by\n{}\n", fmt::join(shown, " ")).c_str(), stdout);
        return 1;
    }
    const int status = qv_base::wait_for_child(*process);
    if (!WIFEXITED(status) || WEXITSTATUS(status) != 0)
        return complain(fmt::format("film: ffmpeg ended with {}\n", WIFEXITED(status) ? WEXITSTATUS(status) : status));
    const std::filesystem::path made = frames.sheet ? *frames.sheet : frames.folder / "film.mp4";
    std::fputs(fmt::format("film: {}\n", made.string()).c_str(), stdout);
    return 0;
}

}  // namespace qv_game::film
