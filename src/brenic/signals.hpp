#pragma once

namespace brenic::signals {

// Who asks a program to end, as a terminal does or a computer that is shut down, lets it take its leave: it finishes
// the frame and what it writes, and says goodbye to other players. Who asks twice does not want to wait.
void listen();
bool asked_to_end();

}  // namespace brenic::signals
