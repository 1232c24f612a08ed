#include "brenic/signals.hpp"

#include <csignal>
#include <initializer_list>

namespace brenic::signals {

namespace {

volatile std::sig_atomic_t asked = 0;

void set_handler(int signal, int flags, void (*handler)(int)) {
    struct sigaction before {};
    struct sigaction now {};
    now.sa_handler = handler;
    now.sa_flags = SA_RESTART | flags;
    ::sigaction(signal, nullptr, &before);
    if (before.sa_handler != SIG_IGN) ::sigaction(signal, &now, nullptr);
}

}  // namespace

void listen() {
    asked = 0;
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) set_handler(signal, SA_RESETHAND, [](int) { asked = 1; });
    // Whatever reads our output, or the update server, may close its end first. An empty handler, because programs that
    // this one starts would inherit an ignored signal.
    set_handler(SIGPIPE, 0, [](int) {});
}

bool asked_to_end() { return asked != 0; }

}  // namespace brenic::signals
