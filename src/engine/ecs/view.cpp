#include "engine/ecs/view.hpp"

namespace engine::ecs {

void Reader::apply(World& world) {
    // The list keeps its storage. A command that runs more readers has lists of theirs to fill, not this one.
    std::vector<Command> all = std::move(commands);
    for (Command& command : all) command(world);
    all.clear();
    if (commands.empty()) commands = std::move(all);
}

}  // namespace engine::ecs
