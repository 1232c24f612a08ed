#pragma once

#include <filesystem>
#include <stdexcept>
#include <stdlib.h>
#include <string>

// A new folder for one test, removed with it. Tests run in parallel, even several runs of all of them, so every name is
// unique.
class OwnFolder {
  public:
    OwnFolder() {
        std::string name = std::filesystem::temp_directory_path() / "quarvel-test-XXXXXX";
        if (!mkdtemp(name.data())) throw std::runtime_error("no folder " + name);
        path = name;
    }
    OwnFolder(const OwnFolder&) = delete;
    ~OwnFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
    }

    std::filesystem::path path;
};
