#include "engine/scene/model.hpp"

#include <cstdint>

#include "engine/asset/gltf.hpp"
#include "engine/scene/animation.hpp"

// Whatever a file contains, reading it ends in an error or in a model that can be animated.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    auto model = engine::asset::read_model({data, size});
    if (!model) return 0;
    std::vector<engine::Transform> places;
    for (std::uint32_t clip = 0; clip < model->clips.size(); ++clip)
        for (float time : {-1.0f, 0.3f, 1e9f}) engine::scene::pose(*model, {{.clip = clip, .time = time}}, {}, places);
    engine::scene::make_model(std::move(*model));
    return 0;
}
