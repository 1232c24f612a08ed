#include <fmt/format.h>
#include <fmt/ranges.h>

#include "qv_film/output.hpp"
#include "qv_film/playback.hpp"
#include "qv_film/stage/run.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/mode/programme.hpp"

// What a match will do by itself, known from its seed alone.
namespace qv_film {
namespace {

using namespace qv_sim;

std::string clock(Tick tick) { return fmt::format("{}:{:02}", tick / 3600, tick / 60 % 60); }

struct Timeline {
    const sim::MatchSetup& setup;
    const mode::Mode mode = mode::make_mode(setup);
    const mode::Plan& plan = mode.plan;
    std::string text{};

    template <class... Args>
    void line(fmt::format_string<Args...> format, Args&&... args) {
        text += fmt::format(format, std::forward<Args>(args)...) + '\n';
    }

    std::string victory() const {
        const auto& traits = qv_sim::config::traits_of(setup.mode);
        if (traits.last_one_wins) return "последний в строю";
        if (traits.by_kills) return fmt::format("первым набрал {} убийств", setup.config->modes.deathmatch.kills);
        return "нет: время";
    }

    void start() {
        const Tick fight = plan.scramble_end;
        if (mode.drive.at_random && mode.drive.quick_count > 0)
            line(
                "Зерно {}: на старте случайные повороты: {} по {} тактов (такты 0…{}), бойцы в стазисе; бой с такта {} "
                "({})",
                setup.seed, mode.drive.quick_count, mode.drive.quick_ticks, fight, fight, clock(fight));
        else if (!plan.scramble.empty())
            line("Зерно {}: перемешивание из {} ходов, бой с такта {} ({})", setup.seed, plan.scramble.size(), fight,
                 clock(fight));
        else
            line("Зерно {}: Куб стоит — ни перемешивания, ни поворотов; бой с такта {} ({})", setup.seed, fight,
                 clock(fight));
    }

    void twists() {
        for (std::size_t i = 0; i < plan.solve.size(); ++i) {
            const auto& twist = plan.solve[i];
            line("  поворот боя {}: {}  объявлен {:>5}  предупреждение {:>5}  вращение {:>5}…{:>5}  ({}…{})", i + 1,
                 qv_cube::move_name(setup.size, twist.move), twist.announce, twist.warn, twist.seal, twist.commit,
                 clock(twist.seal), clock(twist.commit));
        }
        if (!plan.solve.empty()) line("Куб собран на такте {} ({})", plan.solved_at, clock(plan.solved_at));
        const auto& drive = mode.drive;
        if (!drive.at_random) return;
        const Tick first = plan.scramble_end, seal = first + drive.lead - drive.rotation;
        line("  поворот боя 1: ??  объявлен {:>5}  предупреждение {:>5}  вращение {:>5}…{:>5}  ({}…{})", first,
             seal - drive.warning, seal, seal + drive.rotation, clock(seal), clock(seal + drive.rotation));
        line("  дальше — по повороту каждые {} тактов ({} с), пока поворот объявляется до такта {}", drive.lead,
             drive.lead / 60, drive.end);
        line("  слои и стороны решаются в матче, по зерну (R-MODE-08)");
    }

    void darkness() {
        if (!plan.darkness) return line("Комнаты не гаснут");
        for (const auto& blackout : plan.blackouts) {
            std::vector<int> rooms(blackout.rooms.begin(), blackout.rooms.end());
            line("  затемнение {}: мигание {:>5}  гаснут {:>5} ({})  комнаты {}", blackout.step, blackout.flicker,
                 blackout.at, clock(blackout.at), fmt::join(rooms, ", "));
        }
        const auto biomes = map::room_biomes(setup.size, map::random_faces(setup.config->races, {}, setup.seed));
        line("Финальная комната {} ({}) с такта {} ({})", plan.final_room, qv_base::name_of(biomes[plan.final_room]),
             plan.final_at, clock(plan.final_at));
        line("Внезапная смерть с такта {} ({}), матч окончен не позже такта {} ({})", plan.sudden_at,
             clock(plan.sudden_at), plan.sudden_end, clock(plan.sudden_end));
    }

    std::string write() {
        const auto& modes = setup.config->modes;
        line("Тип игры {} ({}): победа — {}", modes.key(setup.mode), modes.name(setup.mode), victory());
        start();
        twists();
        darkness();
        if (qv_sim::config::traits_of(setup.mode).by_kills) {
            const Tick end = plan.scramble_end + modes.deathmatch.time_limit;
            line("Матч окончен не позже такта {} ({}): предел времени", end, clock(end));
        }
        return std::move(text);
    }
};

}  // namespace

Output timeline(const Scenario& scenario, const qv_match::RuleSet& rules) {
    const sim::MatchSetup setup{
        .config = rules.config, .seed = scenario.seed, .size = scenario.size, .mode = scenario.mode};
    return {Timeline{setup}.write()};
}

Output match_events(const Scenario& scenario, const qv_match::RuleSet& rules, std::optional<Tick> until) {
    auto playback = Playback::of(scenario, rules);
    if (!playback) return {playback.error() + '\n', 1};
    if (const auto& stage = playback->started.stage; stage && until) {  // its ticks count from when it is set up
        while (!stage->plan && stage->fault.empty() && !playback->match().results) playback->step();
        if (stage->plan) *until += stage->plan->staged_at;
    }
    while (playback->match().tick < until.value_or(qv_base::never) && !playback->match().results) playback->step();
    playback->finish();
    std::string text;
    for (const Happening& happening : playback->happened)
        text += fmt::format("{:>8} с  такт {:>5}  {}\n", seconds_text(happening.tick), happening.tick, happening.line);
    return {std::move(text)};
}

}  // namespace qv_film
