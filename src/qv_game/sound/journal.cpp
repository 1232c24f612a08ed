#include "qv_game/sound/journal.hpp"

#include <fmt/format.h>

#include "qv_film/scenario.hpp"
#include "qv_game/battle/watching.hpp"
#include "qv_game/film/scenery.hpp"
#include "qv_game/sound/ears.hpp"
#include "qv_show/happened.hpp"

namespace qv_game::sound {

std::expected<FighterId, std::string> listen(const Listening& what, Model& model, const EachTick& each) {
    auto started = qv_film::start(what.scenario, what.rules);
    if (!started) return std::unexpected(std::move(started.error()));
    qv_match::Host& host = started->host;
    const FighterId player = host.seat_fighters[started->player];
    const qv_film::FilmRun* film = started->film.get();
    std::vector<Order> orders;
    qv_show::TapeFrame frame;
    Watching watching;
    std::vector<TimedEvent> log;
    const auto hear = [&] {
        capture(host.sim, host.events, frame);
        for (const Event& event : host.events) log.push_back({host.sim.tick, event});
        if (film == nullptr) watch(watching, host.sim, log, player, {});
        const FighterId viewed = watching.fighter.value_or(player);
        const auto ears = [&] {
            if (film == nullptr) return ears_of(frame, viewed);
            const float seconds = static_cast<float>(host.sim.tick) / 60;
            return ears_of(frame, film->camera(host.sim, seconds, scenery_of(frame, *host.sim.arena)));
        };
        model.step({.sim = host.sim,
                    .frame = frame,
                    .events = host.events,
                    .player = player,
                    .viewed = viewed,
                    .ears = ears(),
                    .film = film != nullptr ? film->film.get() : nullptr},
                   orders);
        each(orders);
        orders.clear();
    };
    hear();
    while (!host.sim.results && (!what.until || host.sim.tick < *what.until)) {
        host.step();
        hear();
    }
    return player;
}

qv_film::Output journal(const Listening& what, std::vector<Sound> sounds) {
    const std::size_t count = sounds.size();
    Model model(std::move(sounds), what.volumes, what.scenario.seed, true);
    std::string text;
    const auto write = [&] {
        for (const std::string& line : model.take_lines()) text += line + "\n";
    };
    const auto player = listen(what, model, [&](std::span<const Order>) { write(); });
    if (!player) return {player.error() + "\n", 1};
    model.log_summary();
    write();
    return {fmt::format("audio: seed {}, player fighter {}, {} sounds\n{}", what.scenario.seed, *player, count, text),
            0};
}

}  // namespace qv_game::sound
