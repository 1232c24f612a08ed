#pragma once

#include "qv_base/bytes.hpp"
#include "qv_sim/config/config.hpp"

// Writes the numbers of a configuration as bytes for fingerprints. They are never read back.
namespace qv_match {

// The rules that all matches share, without those of single game modes or sizes of the Cube.
void write_shared_rules(qv_base::Bytes& bytes, const qv_sim::config::Config& config);

// The biomes without a face on the Cube, and the races at home in them.
void write_off_face_rules(qv_base::Bytes& bytes, const qv_sim::config::Config& config);

// The rules of one game mode, and those that one size of the Cube adds to them.
void write_mode_rules(qv_base::Bytes& bytes, const qv_sim::config::Config& config, qv_sim::config::GameMode mode);
void write_size_rules(qv_base::Bytes& bytes, const qv_sim::config::Config& config, std::uint8_t size);

}  // namespace qv_match
