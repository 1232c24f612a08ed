#pragma once

#include <expected>
#include <string>
#include <sys/types.h>
#include <system_error>
#include <vector>

namespace qv_base {

struct Child {
    std::vector<std::string> words;  // the program, found on PATH, and its arguments
    int input = -1;                  // a descriptor; -1: nothing to read
    bool quiet = false;              // its output is discarded
    bool own_session = false;        // it survives the end of ours
};

// A child inherits only descriptors 0 to 2: otherwise it would keep files open that our successor needs.
std::expected<pid_t, std::error_code> start_child(const Child& child);
int wait_for_child(pid_t process);  // returns its status, as waitpid reports it

}  // namespace qv_base
