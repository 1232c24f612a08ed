#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <expected>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct SDL_Window;

// One graphics card, through Vulkan or OpenGL. Nothing above this layer asks which, except to report it.
//
// Both count rows from the top: row 0 of a picture is its top row, y = -1 is the top of a target, depth runs from 0 to
// 1 and 1 is near. A texture that a pass has drawn into may be read by the next pass.
namespace engine::gpu {

enum class Backend : std::uint8_t { vulkan, opengl };
std::string_view name_of(Backend backend);

enum class CardKind : std::uint8_t { other, integrated, discrete, virtual_card, processor };
std::string_view name_of(CardKind kind);

// What the program runs on.
struct Card {
    std::string name{}, driver{}, driver_info{};
    Backend backend = Backend::vulkan;
    CardKind kind = CardKind::other;
    std::uint64_t memory = 0;  // bytes in its largest local heap; 0: unknown
    bool compute = false;
    std::uint32_t storage_textures_per_stage = 0;
    std::uint32_t max_texture_2d = 0;
};

// The card or its driver failed while the program ran; the text is for the player.
struct DeviceLost : std::runtime_error {
    using std::runtime_error::runtime_error;
};

enum class Format : std::uint8_t { none, r8, rgba8, rgba8_srgb, rg11b10f, rgba16f, depth32f };
std::size_t bytes_per_pixel(Format format);

// Buffers, textures, samplers, shaders and pipelines are reference-counted. What the card still uses is destroyed only
// when it is done.
struct BufferObject {
    virtual ~BufferObject() = default;
    std::size_t size = 0;
};
using Buffer = std::shared_ptr<const BufferObject>;

struct TextureShape {
    Format format = Format::rgba8;
    std::uint32_t width = 1, height = 1;
    std::uint32_t mips = 1;
    std::uint32_t samples = 1;
    bool cube = false;    // six square faces: +X, -X, +Y, -Y, +Z, -Z
    bool target = false;  // passes draw into it

    friend bool operator==(const TextureShape&, const TextureShape&) = default;
};
// The bytes of all faces and mips: face after face, each from its largest mip to its smallest.
std::size_t bytes_of(const TextureShape& shape);

struct TextureObject {
    virtual ~TextureObject() = default;
    TextureShape shape{};
};
using Texture = std::shared_ptr<const TextureObject>;

enum class Wrap : std::uint8_t { repeat, clamp };
struct SamplerRules {
    bool smooth = true;  // blends the nearest texels and mips
    bool mips = true;    // false: only the largest, which spares software cards much arithmetic
    Wrap wrap = Wrap::repeat;
    float anisotropy = 1;
    bool compares_depth = false;  // gives the share of texels that lie farther than the reference

    friend bool operator==(const SamplerRules&, const SamplerRules&) = default;
};
struct SamplerObject {
    virtual ~SamplerObject() = default;
};
using Sampler = std::shared_ptr<const SamplerObject>;

// A part of a buffer. What `Device::stage` returns is valid until the frame is submitted.
struct BufferRange {
    const BufferObject* buffer = nullptr;
    std::size_t offset = 0, size = 0;
};

// Shaders read two groups of bindings: 0 changes with the view, 1 with the material. A binding's number says what it
// holds, and is unique across both groups.
inline constexpr std::uint32_t view_uniforms = 0, view_uniform_count = 4;
inline constexpr std::uint32_t view_textures = 4, view_texture_count = 6;
inline constexpr std::uint32_t material_uniforms = 10, material_uniform_count = 2;
inline constexpr std::uint32_t material_textures = 12, material_texture_count = 8;
inline constexpr std::uint32_t binding_count = 20;

struct Binding {
    std::uint32_t number = 0;
    BufferRange uniforms{};
    Texture texture{};
    Sampler sampler{};
};
struct GroupObject {
    virtual ~GroupObject() = default;
};
using Group = std::shared_ptr<const GroupObject>;

// ---- pipelines

enum class Attribute : std::uint8_t { f32x2, f32x3, f32x4, u16x4, u32x4 };
struct VertexInput {
    std::uint32_t location = 0;
    Attribute attribute = Attribute::f32x3;
    std::uint32_t stream = 0;  // the vertex buffer it is read from
    std::uint32_t offset = 0;  // in one element of the stream
    bool per_instance = false;
};

enum class Primitive : std::uint8_t { triangles, lines };
enum class Cull : std::uint8_t { none, back, front };
enum class Depth : std::uint8_t { none, always, nearer, nearer_or_equal };
enum class Blend : std::uint8_t { none, alpha, add, premultiplied };
inline constexpr std::size_t most_streams = 12;

struct PipelineRules {
    std::string vertex{}, fragment{};  // names in the table of shaders; without a fragment shader only depth is drawn
    std::vector<VertexInput> inputs{};
    std::vector<std::pair<std::uint32_t, std::int32_t>> constants{};  // constant_id of an int, and its value
    Primitive primitive = Primitive::triangles;
    Cull cull = Cull::back;  // front faces are counter-clockwise on screen
    Depth depth = Depth::nearer;
    bool writes_depth = true, writes_colour = true;
    float depth_bias = 0, depth_slope_bias = 0;  // positive: towards the eye
    Blend blend = Blend::none;
    Format colour = Format::none, depth_format = Format::none;
    std::uint32_t samples = 1;
};
struct PipelineObject {
    virtual ~PipelineObject() = default;
    // Must be true before the pipeline is set.
    virtual bool ready() const = 0;
};
using Pipeline = std::shared_ptr<const PipelineObject>;

// ---- passes

enum class Load : std::uint8_t { clear, keep, forget };
struct ColourTarget {
    Texture texture{};
    Load load = Load::clear;
    std::array<float, 4> clear{};
    bool store = true;
    Texture resolve{};  // gets the averaged samples when the pass ends
};
struct DepthTarget {
    Texture texture{};
    Load load = Load::clear;
    float clear = 0;
    bool store = true;
};
struct Pass {
    std::string_view name{};
    std::optional<ColourTarget> colour{};
    std::optional<DepthTarget> depth{};
};

struct Area {
    std::uint32_t x = 0, y = 0, width = 0, height = 0;
};

struct VertexStream {
    BufferRange range{};
    std::uint32_t stride = 0;  // 0: every vertex reads the same element
};

struct Draw {
    std::uint32_t count = 0;  // indices, or vertices without an index buffer
    std::uint32_t first = 0;
    std::uint32_t instances = 1, first_instance = 0;
};

// All functions must be called from the thread that opened the device.
class Device {
  public:
    virtual ~Device() = default;

    virtual const Card& card() const = 0;
    // Whether passes can draw into the format with that many samples.
    virtual bool can_draw_into(Format format, std::uint32_t samples) const = 0;

    virtual Buffer make_buffer(std::span<const std::byte> bytes) = 0;
    // Without pixels the texture starts undefined.
    virtual Texture make_texture(const TextureShape& shape, std::span<const std::byte> pixels = {}) = 0;
    // Overwrites a part of a texture without mips, row by row. At most once a frame for each place, and before the
    // passes that read it.
    virtual void write(const Texture& texture, const Area& part, std::span<const std::byte> pixels) = 0;
    virtual Sampler make_sampler(const SamplerRules& rules) = 0;
    virtual Pipeline make_pipeline(const PipelineRules& rules) = 0;
    // The same in the background, if the driver supports that: it is ready some frames later.
    virtual Pipeline begin_pipeline(const PipelineRules& rules) = 0;
    // Caches the compiled pipelines on disk for the next start. Also happens when the device is destroyed.
    virtual void save_pipelines() = 0;
    // `index` is 0 or 1. Bindings that are left out read as zeros or a white 2D texture.
    virtual Group make_group(std::uint32_t index, std::span<const Binding> bindings) = 0;

    // Copies bytes to where the card reads them during this frame: uniforms, vertices, indices.
    virtual BufferRange stage(std::span<const std::byte> bytes) = 0;

    virtual void begin(const Pass& pass) = 0;
    virtual void set_viewport(const Area& area) = 0;  // the whole target by default
    virtual void set_scissor(const Area& area) = 0;   // until the next `set_viewport`, nothing is drawn outside
    virtual void set(const Pipeline& pipeline) = 0;
    virtual void set(std::uint32_t index, const Group& group) = 0;
    // The pipeline's vertex streams from number `first` on.
    virtual void set_vertices(std::uint32_t first, std::span<const VertexStream> streams) = 0;
    virtual void set_indices(const BufferRange& indices) = 0;  // 32 bits each
    virtual void draw(const Draw& draw) = 0;                   // without an index buffer
    virtual void draw_indexed(const Draw& draw) = 0;
    virtual void end() = 0;

    // Submits the frame to the card. With a window and a picture, the picture is scaled to fill the window. False when
    // the window had no image to draw into, for example because it is minimised.
    virtual bool submit(const Texture& shown = {}) = 0;
    virtual void set_vsync(bool on) = 0;

    // Submits what is pending, waits for the card and returns the picture's pixels, row by row from the top.
    virtual std::vector<std::byte> read(const Texture& texture) = 0;
    virtual void wait() = 0;
};

struct DeviceOptions {
    std::optional<Backend> backend{};  // none: Vulkan or, without a window, OpenGL if that can't start
    std::string card{};                // part of its name, ignoring case
    SDL_Window* window = nullptr;      // made with `window_flags`
    bool vsync = true;
    std::filesystem::path kept{};  // the folder that caches compiled pipelines for the next start; empty: none
    bool checks = false;           // the driver's own checks; what they find is logged as errors and counted
};

std::uint64_t window_flags(Backend backend);

// The error is a text for the player.
std::expected<std::unique_ptr<Device>, std::string> open(const DeviceOptions& wish);

// What the driver's checks have found since the program started.
std::uint64_t validation_error_count();

template <class T>
std::span<const std::byte> bytes_of(const std::vector<T>& items) {
    return std::as_bytes(std::span(items));
}
template <class T>
std::span<const std::byte> bytes_of_value(const T& value) {
    return std::as_bytes(std::span(&value, 1));
}

}  // namespace engine::gpu
