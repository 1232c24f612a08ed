#include "engine/gpu/kept_pipelines.hpp"

#include <fmt/core.h>

#include "qv_base/build.hpp"
#include "qv_base/files.hpp"
#include "qv_base/hash.hpp"

namespace engine::gpu {

namespace {

using qv_base::ByteReader;
using qv_base::Bytes;
using qv_base::ByteWriter;

std::uint64_t hash_of(std::span<const std::uint8_t> bytes) {
    qv_base::Fnv1a hash;
    hash.bytes(bytes);
    return hash.value;
}
std::span<const std::uint8_t> bytes_of(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

}  // namespace

KeptPipelines::KeptPipelines(const std::filesystem::path& folder, const Card& card) {
    if (folder.empty()) return;
    file_ = folder / fmt::format("pipelines-{}", name_of(card.backend));
    driver_ = hash_of(bytes_of(card.name + card.driver + card.driver_info + std::string(qv_base::build::version)));
    const auto file = qv_base::read_file(file_);
    if (!file) return;
    ByteReader head(bytes_of(*file));
    const auto driver = head.fixed<std::uint64_t>(), sum = head.fixed<std::uint64_t>();
    // Drivers trust these bytes, so a damaged file must be ignored.
    if (!head.ok() || driver != driver_ || sum != hash_of(head.rest())) return;
    while (head.ok() && !head.rest().empty()) {
        const auto key = head.fixed<std::uint64_t>();
        const auto format = head.fixed<std::uint32_t>();
        const auto bytes = head.take(head.varint<std::size_t>());
        made_[key] = {format, {bytes.begin(), bytes.end()}};
    }
}

const KeptPipelines::Made* KeptPipelines::find(std::uint64_t key) const {
    const auto found = made_.find(key);
    return found == made_.end() ? nullptr : &found->second;
}

void KeptPipelines::put(std::uint64_t key, Made made) {
    if (file_.empty()) return;
    made_[key] = std::move(made);
    changed_ = true;
}

void KeptPipelines::save() {
    if (!changed_) return;
    changed_ = false;
    Bytes all, file;
    ByteWriter writer{all};
    for (const auto& [key, made] : made_) {
        writer.fixed(key);
        writer.fixed(made.format);
        writer.varint(made.bytes.size());
        writer.raw(made.bytes.data(), made.bytes.size());
    }
    ByteWriter head{file};
    head.fixed(driver_);
    head.fixed(hash_of(all));
    head.raw(all.data(), all.size());
    saving_ = {};  // waits for the previous save
    saving_ = std::async(std::launch::async, [path = file_, file = std::move(file)] {
        std::error_code ignored;
        std::filesystem::create_directories(path.parent_path(), ignored);
        (void)qv_base::replace_file(path, {reinterpret_cast<const char*>(file.data()), file.size()});
    });
}

}  // namespace engine::gpu
