#include <algorithm>
#include <cstring>
#include <epoxy/gl.h>
#include <fmt/core.h>

#include "engine/gpu/backends.hpp"
#include "engine/gpu/kept_pipelines.hpp"
#include "engine/gpu/opengl_context.hpp"
#include "engine/gpu/shaders.hpp"
#include "engine/gpu/staging.hpp"
#include "engine/gpu/unbound.hpp"
#include "qv_base/hash.hpp"
#include "qv_base/invariant.hpp"
#include "qv_base/log.hpp"
#include "qv_base/table.hpp"

namespace engine::gpu {

namespace {

constexpr qv_base::Log log{"engine::gpu"};

// An object that outlives its device has lost its context: OpenGL has freed it already.
using Alive = std::shared_ptr<const bool>;

struct GlBuffer : BufferObject {
    Alive alive;
    GLuint id = 0;

    GlBuffer(Alive device, std::size_t bytes, const void* content, GLbitfield flags) : alive(std::move(device)) {
        size = bytes;
        glCreateBuffers(1, &id);
        glNamedBufferStorage(id, static_cast<GLsizeiptr>(std::max<std::size_t>(bytes, 4)), content, flags);
    }
    ~GlBuffer() override {
        if (*alive) glDeleteBuffers(1, &id);
    }
};

struct GlTexture : TextureObject {
    Alive alive;
    GLuint id = 0;

    ~GlTexture() override {
        if (*alive) glDeleteTextures(1, &id);
    }
};

struct GlSampler : SamplerObject {
    Alive alive;
    GLuint id = 0;

    ~GlSampler() override {
        if (*alive) glDeleteSamplers(1, &id);
    }
};

struct GlPipeline : PipelineObject {
    Alive alive;
    GLuint program = 0, vertex_array = 0;
    std::uint32_t streams = 0;
    PipelineRules rules;
    std::uint64_t key = 0;        // of its shaders' text
    mutable bool linked = false;  // and checked

    bool ready() const override;

    ~GlPipeline() override {
        if (!*alive) return;
        glDeleteProgram(program);
        glDeleteVertexArrays(1, &vertex_array);
    }
};

struct GlGroup : GroupObject {
    std::vector<Binding> bindings;
};

const GlBuffer& own(const BufferObject& buffer) { return static_cast<const GlBuffer&>(buffer); }
const GlTexture& own(const Texture& texture) { return static_cast<const GlTexture&>(*texture); }
const GlSampler& own(const Sampler& sampler) { return static_cast<const GlSampler&>(*sampler); }
const GlPipeline& own(const Pipeline& pipeline) { return static_cast<const GlPipeline&>(*pipeline); }
const GlGroup& own(const Group& group) { return static_cast<const GlGroup&>(*group); }

struct GlFormat {
    GLenum internal, layout, type;
};
GlFormat gl_format(Format format) {
    constexpr qv_base::Table<Format, GlFormat> formats{{{},
                                                        {GL_R8, GL_RED, GL_UNSIGNED_BYTE},
                                                        {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE},
                                                        {GL_SRGB8_ALPHA8, GL_RGBA, GL_UNSIGNED_BYTE},
                                                        {GL_R11F_G11F_B10F, GL_RGB, GL_UNSIGNED_INT_10F_11F_11F_REV},
                                                        {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT},
                                                        {GL_DEPTH_COMPONENT32F, GL_DEPTH_COMPONENT, GL_FLOAT}}};
    return formats[format];
}

GLint whole(std::uint32_t number) { return static_cast<GLint>(number); }

void GLAPIENTRY report_validation_error(GLenum, GLenum, GLuint, GLenum, GLsizei, const GLchar* message, const void*) {
    count_validation_error();
    log.error("gfx: {}", message);
}

// ---- shaders

// The translated GLSL reads constants from macros; they must follow its first line, #version.
std::string with_constants(std::string_view text,
                           const std::vector<std::pair<std::uint32_t, std::int32_t>>& constants) {
    const std::size_t first_line = text.find('\n') + 1;
    std::string out(text.substr(0, first_line));
    for (const auto& [id, value] : constants) out += fmt::format("#define SPIRV_CROSS_CONSTANT_ID_{} {}\n", id, value);
    return out.append(text.substr(first_line));
}

GLuint compile(GLuint program, GLenum stage, std::string_view name, const PipelineRules& rules) {
    if (name.empty()) return 0;
    const std::string text = with_constants(find_shader(name).glsl, rules.constants);
    const char* start = text.c_str();
    const GLuint shader = glCreateShader(stage);
    glShaderSource(shader, 1, &start, nullptr);
    glCompileShader(shader);
    glAttachShader(program, shader);
    return shader;
}

// Doesn't ask for the result, so that drivers can compile in the background.
GLuint begin_program(const PipelineRules& rules) {
    const GLuint program = glCreateProgram();
    const GLuint shaders[] = {compile(program, GL_VERTEX_SHADER, rules.vertex, rules),
                              compile(program, GL_FRAGMENT_SHADER, rules.fragment, rules)};
    glProgramParameteri(program, GL_PROGRAM_BINARY_RETRIEVABLE_HINT, GL_TRUE);
    glLinkProgram(program);
    // Attached shaders live until the program is deleted.
    for (GLuint shader : shaders)
        if (shader) glDeleteShader(shader);
    return program;
}

bool is_linked(GLuint program) {
    GLint good = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &good);
    return good != 0;
}

void check_program(GLuint program, const PipelineRules& rules) {
    if (is_linked(program)) return;
    std::array<GLuint, 2> shaders{};
    GLsizei count = 0;
    glGetAttachedShaders(program, 2, &count, shaders.data());
    std::string words;
    char text[2000] = {};
    for (GLsizei i = 0; i < count; ++i) {
        glGetShaderInfoLog(shaders[static_cast<std::size_t>(i)], sizeof text, nullptr, text);
        words += text;
    }
    glGetProgramInfoLog(program, sizeof text, nullptr, text);
    throw DeviceLost(fmt::format("The graphics driver refuses the shaders {} and {}: {}{}", rules.vertex,
                                 rules.fragment, words, text));
}

std::uint64_t key_of(const PipelineRules& rules) {
    qv_base::Fnv1a hash;
    const auto feed = [&](std::string_view text) {
        hash.bytes({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
    };
    for (const std::string& name : {rules.vertex, rules.fragment})
        if (!name.empty()) feed(with_constants(find_shader(name).glsl, rules.constants));
    return hash.value;
}

bool GlPipeline::ready() const {
    if (linked) return true;
    GLint done = GL_TRUE;
    if (epoxy_has_gl_extension("GL_KHR_parallel_shader_compile"))
        glGetProgramiv(program, GL_COMPLETION_STATUS_KHR, &done);
    if (!done) return false;
    check_program(program, rules);
    return linked = true;
}

GLuint make_vertex_array(const std::vector<VertexInput>& inputs) {
    struct Kind {
        GLint count;
        GLenum type;
    };
    constexpr qv_base::Table<Attribute, Kind> kinds{
        {{2, GL_FLOAT}, {3, GL_FLOAT}, {4, GL_FLOAT}, {4, GL_UNSIGNED_SHORT}, {4, GL_UNSIGNED_INT}}};
    GLuint vertex_array = 0;
    glCreateVertexArrays(1, &vertex_array);
    for (const VertexInput& input : inputs) {
        const Kind kind = kinds[input.attribute];
        glEnableVertexArrayAttrib(vertex_array, input.location);
        if (kind.type == GL_FLOAT)
            glVertexArrayAttribFormat(vertex_array, input.location, kind.count, kind.type, GL_FALSE, input.offset);
        else
            glVertexArrayAttribIFormat(vertex_array, input.location, kind.count, kind.type, input.offset);
        glVertexArrayAttribBinding(vertex_array, input.location, input.stream);
        glVertexArrayBindingDivisor(vertex_array, input.stream, input.per_instance ? 1 : 0);
    }
    return vertex_array;
}

void set_enabled(GLenum ability, bool on) { on ? glEnable(ability) : glDisable(ability); }

void apply(const PipelineRules& rules) {
    set_enabled(GL_CULL_FACE, rules.cull != Cull::none);
    glCullFace(rules.cull == Cull::front ? GL_FRONT : GL_BACK);

    constexpr qv_base::Table<Depth, GLenum> compares{{GL_ALWAYS, GL_ALWAYS, GL_GREATER, GL_GEQUAL}};
    set_enabled(GL_DEPTH_TEST, rules.depth != Depth::none);
    glDepthFunc(compares[rules.depth]);
    glDepthMask(rules.writes_depth);
    const GLboolean colour = rules.writes_colour;
    glColorMask(colour, colour, colour, colour);
    const bool biased = rules.depth_bias != 0 || rules.depth_slope_bias != 0;
    set_enabled(GL_POLYGON_OFFSET_FILL, biased);
    glPolygonOffset(rules.depth_slope_bias, rules.depth_bias);

    struct Factors {
        GLenum source, behind, alpha_source, alpha_behind;
    };
    constexpr qv_base::Table<Blend, Factors> blends{
        {{GL_ONE, GL_ZERO, GL_ONE, GL_ZERO},
         {GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA},
         {GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE},
         {GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA}}};
    const Factors blend = blends[rules.blend];
    set_enabled(GL_BLEND, rules.blend != Blend::none);
    glBlendFuncSeparate(blend.source, blend.behind, blend.alpha_source, blend.alpha_behind);
}

// ---- the device

class OpenglDevice final : public Device {
  public:
    OpenglDevice(std::unique_ptr<OpenglContext> context, const DeviceOptions& wish);
    ~OpenglDevice() override;

    const Card& card() const override { return card_; }
    bool can_draw_into(Format format, std::uint32_t samples) const override;

    Buffer make_buffer(std::span<const std::byte> bytes) override;
    Texture make_texture(const TextureShape& shape, std::span<const std::byte> pixels) override;
    void write(const Texture& texture, const Area& part, std::span<const std::byte> pixels) override;
    Sampler make_sampler(const SamplerRules& rules) override;
    Pipeline make_pipeline(const PipelineRules& rules) override;
    Pipeline begin_pipeline(const PipelineRules& rules) override;
    void save_pipelines() override;
    Group make_group(std::uint32_t index, std::span<const Binding> bindings) override;
    BufferRange stage(std::span<const std::byte> bytes) override { return frames_[turn_].staging.put(bytes); }

    void begin(const Pass& pass) override;
    void set_viewport(const Area& area) override;
    void set_scissor(const Area& area) override;
    void set(const Pipeline& pipeline) override;
    void set(std::uint32_t index, const Group& group) override;
    void set_vertices(std::uint32_t first, std::span<const VertexStream> streams) override;
    void set_indices(const BufferRange& indices) override;
    void draw(const Draw& draw) override;
    void draw_indexed(const Draw& draw) override;
    void end() override;

    bool submit(const Texture& shown) override;
    void set_vsync(bool on) override { context_->set_vsync(on); }
    std::vector<std::byte> read(const Texture& texture) override;
    void wait() override;

  private:
    struct FrameInFlight {
        Staging staging;
        GLsync done = nullptr;
    };

    void finish(FrameInFlight& frame);
    bool show(const Texture& picture);
    void bind_vertices();
    GLuint take_program(const GlPipeline& pipeline);

    std::unique_ptr<OpenglContext> context_;
    std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
    Card card_;
    KeptPipelines kept_;
    std::vector<std::weak_ptr<const GlPipeline>> made_;  // since pipelines were last saved
    float largest_anisotropy_ = 1;
    std::array<FrameInFlight, 2> frames_;
    std::size_t turn_ = 0;
    GLuint draw_frame_ = 0, copy_frame_ = 0;
    Unbound unbound_;
    std::optional<Pass> pass_;
    const GlPipeline* pipeline_ = nullptr;
    std::array<VertexStream, most_streams> streams_{};
    BufferRange indices_;
    bool vertices_moved_ = false;
};

Card describe() {
    const auto text = [](GLenum name) { return std::string(reinterpret_cast<const char*>(glGetString(name))); };
    const auto number = [](GLenum name) {
        GLint value = 0;
        glGetIntegerv(name, &value);
        return static_cast<std::uint32_t>(value);
    };
    Card card{.name = text(GL_RENDERER),
              .driver = text(GL_VENDOR),
              .driver_info = text(GL_VERSION),
              .backend = Backend::opengl,
              .compute = true,
              .storage_textures_per_stage = number(GL_MAX_FRAGMENT_IMAGE_UNIFORMS),
              .max_texture_2d = number(GL_MAX_TEXTURE_SIZE)};
    card.kind = kind_by_name(card.name);
    return card;
}

OpenglDevice::OpenglDevice(std::unique_ptr<OpenglContext> context, const DeviceOptions& wish)
    : context_(std::move(context)), card_(describe()), kept_(wish.kept, card_) {
    if (wish.checks) {
        glEnable(GL_DEBUG_OUTPUT);
        glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
        glDebugMessageControl(GL_DONT_CARE, GL_DONT_CARE, GL_DONT_CARE, 0, nullptr, GL_FALSE);
        glDebugMessageControl(GL_DONT_CARE, GL_DEBUG_TYPE_ERROR, GL_DONT_CARE, 0, nullptr, GL_TRUE);
        glDebugMessageControl(GL_DONT_CARE, GL_DEBUG_TYPE_UNDEFINED_BEHAVIOR, GL_DONT_CARE, 0, nullptr, GL_TRUE);
        glDebugMessageCallback(report_validation_error, nullptr);
    }
    // Not for software renderers; start_vulkan says why.
    if (card_.kind != CardKind::processor && epoxy_has_gl_extension("GL_EXT_texture_filter_anisotropic"))
        glGetFloatv(GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT, &largest_anisotropy_);
    // Depth from 0 to 1, as in Vulkan. Rows need no flipping: y = -1 is row 0 of a texture in both.
    glClipControl(GL_LOWER_LEFT, GL_ZERO_TO_ONE);
    glFrontFace(GL_CW);
    glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
    glEnable(GL_FRAMEBUFFER_SRGB);
    glEnable(GL_SCISSOR_TEST);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glCreateFramebuffers(1, &draw_frame_);
    glCreateFramebuffers(1, &copy_frame_);

    const auto make_staged = [this](std::size_t size) {
        constexpr GLbitfield flags = GL_MAP_WRITE_BIT | GL_MAP_PERSISTENT_BIT | GL_MAP_COHERENT_BIT;
        auto buffer = std::make_shared<GlBuffer>(alive_, size, nullptr, flags);
        void* bytes = glMapNamedBufferRange(buffer->id, 0, static_cast<GLsizeiptr>(size), flags);
        if (!bytes) throw DeviceLost("The graphics card has no memory left.");
        return Mapped{std::move(buffer), static_cast<std::byte*>(bytes)};
    };
    for (FrameInFlight& frame : frames_) frame.staging = Staging(make_staged);
    unbound_ = Unbound::make(*this);
}

OpenglDevice::~OpenglDevice() {
    glFinish();
    save_pipelines();
    for (FrameInFlight& frame : frames_) {
        if (frame.done) glDeleteSync(frame.done);
        frame.staging.clear();
    }
    unbound_ = {};
    glDeleteFramebuffers(1, &draw_frame_);
    glDeleteFramebuffers(1, &copy_frame_);
    *alive_ = false;
}

bool OpenglDevice::can_draw_into(Format format, std::uint32_t samples) const {
    const GLenum internal = gl_format(format).internal;
    GLint renderable = 0;
    glGetInternalformativ(GL_TEXTURE_2D, internal, GL_FRAMEBUFFER_RENDERABLE, 1, &renderable);
    if (renderable == GL_NONE || samples == 1) return renderable != GL_NONE;
    GLint count = 0;
    glGetInternalformativ(GL_TEXTURE_2D_MULTISAMPLE, internal, GL_NUM_SAMPLE_COUNTS, 1, &count);
    std::vector<GLint> counts(static_cast<std::size_t>(count));
    glGetInternalformativ(GL_TEXTURE_2D_MULTISAMPLE, internal, GL_SAMPLES, count, counts.data());
    return std::ranges::find(counts, whole(samples)) != counts.end();
}

Buffer OpenglDevice::make_buffer(std::span<const std::byte> bytes) {
    return std::make_shared<GlBuffer>(alive_, bytes.size(), bytes.empty() ? nullptr : bytes.data(), 0);
}

Texture OpenglDevice::make_texture(const TextureShape& shape, std::span<const std::byte> pixels) {
    auto texture = std::make_shared<GlTexture>();
    texture->alive = alive_;
    texture->shape = shape;
    const GlFormat format = gl_format(shape.format);
    const GLsizei width = whole(shape.width), height = whole(shape.height);
    const GLenum kind = shape.samples > 1 ? GL_TEXTURE_2D_MULTISAMPLE
                        : shape.cube      ? GL_TEXTURE_CUBE_MAP
                                          : GL_TEXTURE_2D;
    glCreateTextures(kind, 1, &texture->id);
    if (shape.samples > 1) {
        glTextureStorage2DMultisample(texture->id, whole(shape.samples), format.internal, width, height, GL_TRUE);
        return texture;
    }
    glTextureStorage2D(texture->id, whole(shape.mips), format.internal, width, height);
    if (pixels.empty()) return texture;
    qv_base::invariant(pixels.size() == bytes_of(shape), "a texture's pixels fill its shape");
    const std::byte* at = pixels.data();
    for (GLint face = 0; face < (shape.cube ? 6 : 1); ++face) {
        for (GLint mip = 0; mip < whole(shape.mips); ++mip) {
            const GLsizei w = std::max(width >> mip, 1), h = std::max(height >> mip, 1);
            if (shape.cube)
                glTextureSubImage3D(texture->id, mip, 0, 0, face, w, h, 1, format.layout, format.type, at);
            else
                glTextureSubImage2D(texture->id, mip, 0, 0, w, h, format.layout, format.type, at);
            at += static_cast<std::size_t>(w) * static_cast<std::size_t>(h) * bytes_per_pixel(shape.format);
        }
    }
    return texture;
}

void OpenglDevice::write(const Texture& texture, const Area& part, std::span<const std::byte> pixels) {
    check_part(texture->shape, part, pixels);
    const GlFormat format = gl_format(texture->shape.format);
    glTextureSubImage2D(own(texture).id, 0, whole(part.x), whole(part.y), whole(part.width), whole(part.height),
                        format.layout, format.type, pixels.data());
}

Sampler OpenglDevice::make_sampler(const SamplerRules& rules) {
    auto sampler = std::make_shared<GlSampler>();
    sampler->alive = alive_;
    glCreateSamplers(1, &sampler->id);
    const auto set = [&](GLenum name, GLenum value) {
        glSamplerParameteri(sampler->id, name, static_cast<GLint>(value));
    };
    if (rules.mips)
        set(GL_TEXTURE_MIN_FILTER, rules.smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_NEAREST);
    else
        set(GL_TEXTURE_MIN_FILTER, rules.smooth ? GL_LINEAR : GL_NEAREST);
    set(GL_TEXTURE_MAG_FILTER, rules.smooth ? GL_LINEAR : GL_NEAREST);
    for (GLenum axis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
        set(axis, rules.wrap == Wrap::repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    if (const float anisotropy = std::min(rules.anisotropy, largest_anisotropy_); anisotropy > 1)
        glSamplerParameterf(sampler->id, GL_TEXTURE_MAX_ANISOTROPY_EXT, anisotropy);
    if (rules.compares_depth) {
        set(GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        set(GL_TEXTURE_COMPARE_FUNC, GL_GEQUAL);
    }
    return sampler;
}

Pipeline OpenglDevice::make_pipeline(const PipelineRules& rules) {
    const Pipeline pipeline = begin_pipeline(rules);
    check_program(own(pipeline).program, rules);
    own(pipeline).linked = true;
    return pipeline;
}

Pipeline OpenglDevice::begin_pipeline(const PipelineRules& rules) {
    auto pipeline = std::make_shared<GlPipeline>();
    pipeline->alive = alive_;
    pipeline->rules = rules;
    pipeline->key = key_of(rules);
    pipeline->program = take_program(*pipeline);
    pipeline->vertex_array = make_vertex_array(rules.inputs);
    for (const VertexInput& input : rules.inputs) pipeline->streams = std::max(pipeline->streams, input.stream + 1);
    made_.push_back(pipeline);
    return pipeline;
}

// Loads the program from the cache if the driver still accepts it, or else begins to compile it.
GLuint OpenglDevice::take_program(const GlPipeline& pipeline) {
    if (const KeptPipelines::Made* kept = kept_.find(pipeline.key)) {
        const GLuint program = glCreateProgram();
        glProgramBinary(program, kept->format, kept->bytes.data(), static_cast<GLsizei>(kept->bytes.size()));
        if (is_linked(program)) return program;
        glDeleteProgram(program);
    }
    return begin_program(pipeline.rules);
}

void OpenglDevice::save_pipelines() {
    for (const std::weak_ptr<const GlPipeline>& weak : std::exchange(made_, {})) {
        const auto pipeline = weak.lock();
        if (!pipeline || kept_.find(pipeline->key) || !is_linked(pipeline->program)) continue;
        GLint size = 0;
        glGetProgramiv(pipeline->program, GL_PROGRAM_BINARY_LENGTH, &size);
        if (size <= 0) continue;
        KeptPipelines::Made made{.bytes = qv_base::Bytes(static_cast<std::size_t>(size))};
        glGetProgramBinary(pipeline->program, size, &size, &made.format, made.bytes.data());
        made.bytes.resize(static_cast<std::size_t>(size));
        kept_.put(pipeline->key, std::move(made));
    }
    kept_.save();
}

Group OpenglDevice::make_group(std::uint32_t index, std::span<const Binding> bindings) {
    auto group = std::make_shared<GlGroup>();
    const auto fill = [&](std::uint32_t first, std::uint32_t count, bool uniforms) {
        for (std::uint32_t i = first; i < first + count; ++i) {
            Binding binding{.number = i};
            if (const auto given = std::ranges::find(bindings, i, &Binding::number); given != bindings.end())
                binding = *given;
            if (uniforms && !binding.uniforms.size) binding.uniforms = {unbound_.zeros.get(), 0, unbound_.zeros->size};
            if (!uniforms && !binding.texture) binding.texture = unbound_.white;
            if (!uniforms && !binding.sampler) binding.sampler = unbound_.plain;
            group->bindings.push_back(std::move(binding));
        }
    };
    fill(index ? material_uniforms : view_uniforms, index ? material_uniform_count : view_uniform_count, true);
    fill(index ? material_textures : view_textures, index ? material_texture_count : view_texture_count, false);
    return group;
}

// ---- passes

void OpenglDevice::begin(const Pass& pass) {
    streams_ = {};
    indices_ = {};
    pass_ = pass;
    const GLuint colour = pass.colour ? own(pass.colour->texture).id : 0;
    const GLuint depth = pass.depth ? own(pass.depth->texture).id : 0;
    glNamedFramebufferTexture(draw_frame_, GL_COLOR_ATTACHMENT0, colour, 0);
    glNamedFramebufferTexture(draw_frame_, GL_DEPTH_ATTACHMENT, depth, 0);
    glNamedFramebufferDrawBuffer(draw_frame_, colour ? GL_COLOR_ATTACHMENT0 : GL_NONE);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, draw_frame_);
    const TextureShape& shape = (pass.colour ? pass.colour->texture : pass.depth->texture)->shape;
    set_viewport({0, 0, shape.width, shape.height});
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    if (pass.colour && pass.colour->load == Load::clear)
        glClearNamedFramebufferfv(draw_frame_, GL_COLOR, 0, pass.colour->clear.data());
    if (pass.depth && pass.depth->load == Load::clear) {
        glDepthMask(GL_TRUE);
        glClearNamedFramebufferfv(draw_frame_, GL_DEPTH, 0, &pass.depth->clear);
    }
}

void OpenglDevice::end() {
    if (pass_->colour && pass_->colour->resolve) {
        const TextureShape& shape = pass_->colour->texture->shape;
        const GLint width = whole(shape.width), height = whole(shape.height);
        set_viewport({0, 0, shape.width, shape.height});
        glNamedFramebufferTexture(copy_frame_, GL_COLOR_ATTACHMENT0, own(pass_->colour->resolve).id, 0);
        glBlitNamedFramebuffer(draw_frame_, copy_frame_, 0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT,
                               GL_NEAREST);
    }
    std::array<GLenum, 2> unused;
    GLsizei count = 0;
    if (pass_->colour && !pass_->colour->store) unused[static_cast<std::size_t>(count++)] = GL_COLOR_ATTACHMENT0;
    if (pass_->depth && !pass_->depth->store) unused[static_cast<std::size_t>(count++)] = GL_DEPTH_ATTACHMENT;
    if (count) glInvalidateNamedFramebufferData(draw_frame_, count, unused.data());
    pass_.reset();
}

void OpenglDevice::set_viewport(const Area& area) {
    glViewport(whole(area.x), whole(area.y), whole(area.width), whole(area.height));
    glScissor(whole(area.x), whole(area.y), whole(area.width), whole(area.height));
}

void OpenglDevice::set_scissor(const Area& area) {
    glScissor(whole(area.x), whole(area.y), whole(area.width), whole(area.height));
}

void OpenglDevice::set(const Pipeline& pipeline) {
    pipeline_ = &own(pipeline);
    glUseProgram(pipeline_->program);
    glBindVertexArray(pipeline_->vertex_array);
    apply(pipeline_->rules);
    vertices_moved_ = true;
}

void OpenglDevice::set(std::uint32_t, const Group& group) {
    for (const Binding& binding : own(group).bindings) {
        if (const BufferObject* buffer = binding.uniforms.buffer) {
            // Drivers may refuse a range that is shorter than the block that the shader declares.
            const std::size_t size = std::min(Staging::largest_block, buffer->size - binding.uniforms.offset);
            glBindBufferRange(GL_UNIFORM_BUFFER, binding.number, own(*buffer).id,
                              static_cast<GLintptr>(binding.uniforms.offset), static_cast<GLsizeiptr>(size));
            continue;
        }
        glBindTextureUnit(binding.number, own(binding.texture).id);
        glBindSampler(binding.number, own(binding.sampler).id);
    }
}

void OpenglDevice::set_vertices(std::uint32_t first, std::span<const VertexStream> streams) {
    std::ranges::copy(streams, streams_.begin() + first);
    vertices_moved_ = true;
}

void OpenglDevice::set_indices(const BufferRange& indices) {
    indices_ = indices;
    vertices_moved_ = true;
}

// Vertex arrays also store the buffers, so these must be bound again after a change of pipeline.
void OpenglDevice::bind_vertices() {
    if (!vertices_moved_) return;
    vertices_moved_ = false;
    for (std::uint32_t i = 0; i < pipeline_->streams; ++i)
        if (streams_[i].range.buffer)
            glBindVertexBuffer(i, own(*streams_[i].range.buffer).id, static_cast<GLintptr>(streams_[i].range.offset),
                               whole(streams_[i].stride));
    if (indices_.buffer) glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, own(*indices_.buffer).id);
}

GLenum shape_of(Primitive primitive) { return primitive == Primitive::lines ? GL_LINES : GL_TRIANGLES; }

void OpenglDevice::draw(const Draw& d) {
    bind_vertices();
    glDrawArraysInstancedBaseInstance(shape_of(pipeline_->rules.primitive), whole(d.first), whole(d.count),
                                      whole(d.instances), d.first_instance);
}

void OpenglDevice::draw_indexed(const Draw& d) {
    bind_vertices();
    const auto start = reinterpret_cast<const void*>(indices_.offset + std::size_t{d.first} * sizeof(std::uint32_t));
    glDrawElementsInstancedBaseInstance(shape_of(pipeline_->rules.primitive), whole(d.count), GL_UNSIGNED_INT, start,
                                        whole(d.instances), d.first_instance);
}

// ---- frames

void OpenglDevice::finish(FrameInFlight& frame) {
    if (!frame.done) return;
    constexpr GLuint64 longest_wait = 60'000'000'000;  // ns
    const GLenum result = glClientWaitSync(frame.done, GL_SYNC_FLUSH_COMMANDS_BIT, longest_wait);
    glDeleteSync(frame.done);
    frame.done = nullptr;
    if (result == GL_TIMEOUT_EXPIRED) throw DeviceLost("The graphics card did not answer for 60 seconds.");
    if (result == GL_WAIT_FAILED) throw DeviceLost("The graphics card stopped answering.");
    frame.staging.start_again();
}

bool OpenglDevice::show(const Texture& picture) {
    const std::optional<Area> window = context_->window();
    if (!window) return true;
    if (window->width == 0 || window->height == 0) return false;
    const GLint width = whole(picture->shape.width), height = whole(picture->shape.height);
    glNamedFramebufferTexture(copy_frame_, GL_COLOR_ATTACHMENT0, own(picture).id, 0);
    set_viewport(*window);
    // Row 0 of a window is at the bottom. The picture is already encoded for the screen.
    glDisable(GL_FRAMEBUFFER_SRGB);
    glBlitNamedFramebuffer(copy_frame_, 0, 0, 0, width, height, 0, whole(window->height), whole(window->width), 0,
                           GL_COLOR_BUFFER_BIT, GL_LINEAR);
    glEnable(GL_FRAMEBUFFER_SRGB);
    context_->show();
    return true;
}

bool OpenglDevice::submit(const Texture& shown) {
    const bool drawn = !shown || show(shown);
    frames_[turn_].done = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    glFlush();
    if (glGetGraphicsResetStatus() != GL_NO_ERROR) throw DeviceLost("The graphics card stopped answering.");
    turn_ = (turn_ + 1) % frames_.size();
    finish(frames_[turn_]);
    return drawn;
}

void OpenglDevice::wait() {
    submit({});
    for (FrameInFlight& frame : frames_) finish(frame);
}

std::vector<std::byte> OpenglDevice::read(const Texture& texture) {
    wait();
    const TextureShape& shape = texture->shape;
    std::vector<std::byte> pixels(std::size_t{shape.width} * shape.height * bytes_per_pixel(shape.format));
    const GlFormat format = gl_format(shape.format);
    glGetTextureImage(own(texture).id, 0, format.layout, format.type, whole(static_cast<std::uint32_t>(pixels.size())),
                      pixels.data());
    return pixels;
}

}  // namespace

std::expected<std::unique_ptr<Device>, std::string> open_opengl(const DeviceOptions& wish) {
    auto context = open_context(wish);
    if (!context) return std::unexpected(context.error());
    // The parts of OpenGL 4.5 that we use. Nouveau has them all, but reports version 4.3.
    if (epoxy_gl_version() < 45)
        for (const char* part : {"GL_ARB_direct_state_access", "GL_ARB_clip_control", "GL_ARB_buffer_storage"})
            if (!epoxy_has_gl_extension(part))
                return std::unexpected(fmt::format("The graphics driver has neither OpenGL 4.5 nor {}.", part));
    try {
        return std::make_unique<OpenglDevice>(std::move(*context), wish);
    } catch (const DeviceLost& lost) {
        return std::unexpected(lost.what());
    }
}

}  // namespace engine::gpu
