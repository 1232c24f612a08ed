#pragma once

#include <expected>
#include <string>
#include <sys/types.h>
#include <system_error>
#include <vector>

namespace qv_base {

struct Child {
    std::vector<std::string> words;  // the program, found on PATH, and its arguments
    int input = -1;                  // a descriptor; none: nothing to read
    bool quiet = false;              // what it says goes nowhere
    bool own_session = false;        // what ends ours does not end it
};

// A child gets descriptors 0 to 2 alone: it would keep files open that our own successor wants.
std::expected<pid_t, std::error_code> start_child(const Child& child);
int wait_for_child(pid_t process);  // until it ends; its status, as waitpid tells it

}  // namespace qv_base
