#pragma once

#include <cstdint>
#include <filesystem>
#include <future>
#include <map>

#include "engine/gpu/gpu.hpp"
#include "qv_base/bytes.hpp"

namespace engine::gpu {

// Compiled pipelines, cached on disk for the next start. Another card, driver or version of the program starts an empty
// cache, or old shaders would pile up in it.
class KeptPipelines {
  public:
    struct Made {
        std::uint32_t format = 0;  // the driver's own format number
        qv_base::Bytes bytes;
    };

    // Without a folder nothing is kept.
    KeptPipelines(const std::filesystem::path& folder, const Card& card);

    const Made* find(std::uint64_t key) const;
    void put(std::uint64_t key, Made made);
    // Writes the file if anything is new. After an error the pipelines are simply compiled again next time.
    void save();

  private:
    std::filesystem::path file_;
    std::uint64_t driver_ = 0;
    std::map<std::uint64_t, Made> made_;
    bool changed_ = false;
    std::future<void> saving_;  // in the background: the frame mustn't wait for the disk
};

}  // namespace engine::gpu
