#pragma once

#include <iosfwd>
#include <memory>
#include <string>
#include <vector>

namespace qv_server {

// Lines typed while the server runs. A detached thread reads them, so that nobody has to wait for it. If they come
// faster than the server takes them, the thread waits: so they can use up neither the memory nor the server's time.
class Console {
  public:
    void start(std::istream& input);
    // The next lines, without white space around them. An empty one is the end of the input.
    std::vector<std::string> take();

  private:
    struct Lines;
    std::shared_ptr<Lines> lines_;
};

}  // namespace qv_server
