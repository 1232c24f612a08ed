#include "qv_netplay/server_lines.hpp"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "qv_base/table.hpp"
#include "qv_sim/sim/event.hpp"

namespace qv_netplay {
namespace {

std::string outcome(const MatchEnded& it) {
    if (!it.finished) return "прерван";
    if (!it.winner) return "ничья";
    if (it.winner_name.empty()) return fmt::format("победа места {}", *it.winner);
    return fmt::format("победа места {} ({})", *it.winner, it.winner_name);
}

struct Line {
    std::string operator()(const ClientConnected& it) const {
        return fmt::format("подключился {}", to_text(it.address));
    }
    std::string operator()(const ClientLeft& it) const {
        constexpr qv_base::Table<qv_net::ByeReason, std::string_view> reasons{
            {"Left", "Timeout", "Shutdown", "Replaced"}};
        return fmt::format("ушёл {} ({})", to_text(it.address), reasons[it.reason]);
    }
    std::string operator()(const RoomCreated& it) const {
        auto line = fmt::format("комната {} создана ({})", it.room,
                                it.listed ? "открытая, в списке" : "закрытая, вход по коду");
        if (!it.owner.empty()) line += fmt::format(", хозяин {}", it.owner);
        return line;
    }
    std::string operator()(const OwnerChanged& it) const {
        return fmt::format("комната {}: хозяин — место {}", it.room, it.owner);
    }
    std::string operator()(const PlayerCount& it) const {
        return fmt::format("комната {}: игроков {}", it.room, it.players);
    }
    std::string operator()(const RoomClosed& it) const { return fmt::format("комната {} закрыта", it.room); }
    std::string operator()(const MatchStarted& it) const {
        auto line = fmt::format(
            "бой начат: комната {}, тип {}, Куб {}×{}×{}, зерно {}, игроков {}, ботов {}, опережение на старте {}",
            it.room, it.mode, it.cube, it.cube, it.cube, it.seed, it.players, it.bots, it.lead);
        if (!it.names.empty()) line += fmt::format(", игроки: {}", fmt::join(it.names, ", "));
        return line;
    }
    std::string operator()(const MatchEnded& it) const {
        return fmt::format(
            "бой окончен: комната {}, зерно {}, игроков {}, ботов {}, передано ботам {}, возвращено {}, тактов {}, "
            "итог: {}, хеш {:016x}",
            it.room, it.seed, it.players, it.bots, it.to_bots, it.returned, it.ticks, outcome(it), it.digest);
    }
    std::string operator()(const Unplayable& it) const {
        return fmt::format("комната {}: так не сыграть ({}) — старт будет отклонён", it.room, it.reason);
    }
    std::string operator()(const StartRefused& it) const {
        return fmt::format("комната {}: старт отклонён: {}", it.room, it.reason);
    }
    std::string operator()(const SeatToBot& it) const {
        return fmt::format("комната {}: место {} с такта {} ведёт бот", it.room, it.seat, it.tick);
    }
    std::string operator()(const SeatBack& it) const {
        if (!it.from_bot)
            return fmt::format("комната {}: игрок места {} вернулся ({}) без смены пилота", it.room, it.seat,
                               to_text(it.player));
        return fmt::format("комната {}: игрок места {} вернулся ({}), снова ведёт его с такта {}", it.room, it.seat,
                           to_text(it.player), *it.from_bot);
    }
};

}  // namespace

std::string line_of(const ServerEvent& event) { return std::visit(Line{}, event); }

}  // namespace qv_netplay
