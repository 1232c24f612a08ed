#pragma once

namespace brenic::signals {

// On the first SIGTERM, SIGINT or SIGHUP the program shuts down cleanly: it finishes the frame and its files, and tells
// other players that it leaves. The same signal again kills it.
void listen();
bool asked_to_end();

}  // namespace brenic::signals
