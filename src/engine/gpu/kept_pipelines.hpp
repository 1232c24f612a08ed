#pragma once

#include <cstdint>
#include <filesystem>
#include <future>
#include <map>

#include "engine/gpu/gpu.hpp"
#include "qv_base/bytes.hpp"

namespace engine::gpu {

// What a driver has made of pipelines, kept from one start of the program to the next. Another card, driver or version
// of the program begins anew, or the file would keep all shaders that there ever were.
class KeptPipelines {
  public:
    struct Made {
        std::uint32_t format = 0;  // in the driver's own numbers
        qv_base::Bytes bytes;
    };

    // Without a folder nothing is kept.
    KeptPipelines(const std::filesystem::path& folder, const Card& card);

    const Made* find(std::uint64_t key) const;
    void put(std::uint64_t key, Made made);
    // Writes the file if anything is new. What can't be written will be made again.
    void save();

  private:
    std::filesystem::path file_;
    std::uint64_t driver_ = 0;
    std::map<std::uint64_t, Made> made_;
    bool changed_ = false;
    std::future<void> saving_;  // beside the frame, which would wait for the disk
};

}  // namespace engine::gpu
