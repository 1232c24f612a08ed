#include "qv_sim/nav/walk.hpp"

namespace qv_sim::nav {

std::vector<bool> reachable_cells(const Grid& grid, Vec2 from, std::optional<config::ZoneKind> without) {
    const std::uint8_t avoided = without ? static_cast<std::uint8_t>(static_cast<int>(*without) + 1) : 0;
    const auto open = [&](const Cell& cell) { return cell.free && (avoided == 0 || cell.zone != avoided); };
    std::vector<bool> reached(grid.cells.size());
    std::vector<std::size_t> next;
    const auto reach = [&](std::size_t cell) {
        if (reached[cell] || !open(grid.cells[cell])) return;
        reached[cell] = true;
        next.push_back(cell);
    };
    reach(cell_under(grid, from));
    const auto side = static_cast<std::size_t>(grid.side);
    while (!next.empty()) {
        const std::size_t cell = next.back();
        next.pop_back();
        if (cell % side > 0) reach(cell - 1);
        if (cell % side + 1 < side) reach(cell + 1);
        if (cell >= side) reach(cell - side);
        if (cell + side < reached.size()) reach(cell + side);
    }
    return reached;
}

bool reaches(const Grid& grid, const std::vector<bool>& reachable, Vec2 point) {
    return reachable[cell_under(grid, point)];
}

bool reaches_exit(const Grid& grid, const std::vector<bool>& reachable, const map::Wall& wall, map::RoomSide side) {
    const int across = map::is_far(side) ? grid.side - 1 : 0;
    for (int along = 0; along < grid.side; ++along) {
        const float place = (static_cast<float>(along) + 0.5f) * cell_size;
        if (place < wall.gate_from || place > wall.gate_to) continue;
        const int column = map::across(side) == 0 ? across : along, row = map::across(side) == 0 ? along : across;
        if (reachable[static_cast<std::size_t>(row * grid.side + column)]) return true;
    }
    return false;
}

std::string_view exit_name(const map::Wall& wall, map::RoomSide side) {
    const bool ridge = wall.border == qv_cube::Border::ridge;
    switch (side) {
        case map::RoomSide::u_start: return "ворота u = 0";
        case map::RoomSide::v_start: return "ворота v = 0";
        case map::RoomSide::u_end: return ridge ? "ворота ограждения гребня u = flat" : "ворота u = flat";
        case map::RoomSide::v_end: return ridge ? "ворота ограждения гребня v = flat" : "ворота v = flat";
    }
    return {};
}

}  // namespace qv_sim::nav
