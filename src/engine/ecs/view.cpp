#include "engine/ecs/view.hpp"

namespace engine::ecs {

void Reader::apply(World& world) {
    // Keeps the list's storage. Commands may run other readers, but those fill lists of their own.
    std::vector<Command> all = std::move(commands);
    for (Command& command : all) command(world);
    all.clear();
    if (commands.empty()) commands = std::move(all);
}

}  // namespace engine::ecs
