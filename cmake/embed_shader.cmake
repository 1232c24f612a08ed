# Writes PLACE.cpp: the shader's SPIR-V (PLACE.spv) and its OpenGL text (TEXT) as the constant shader_SYMBOL.
file(READ ${PLACE}.spv hex HEX)
string(REGEX REPLACE "(..)(..)(..)(..)" "0x\\4\\3\\2\\1," words "${hex}")
string(REGEX REPLACE "(0x........,0x........,0x........,0x........,0x........,0x........,0x........,0x........,)" "\\1\n"
                     words "${words}")
file(READ ${TEXT} text)
file(WRITE ${PLACE}.cpp "#include \"engine/gpu/shaders.hpp\"

namespace engine::gpu {

static constexpr std::uint32_t words[] = {
${words}};
extern const ShaderText shader_${SYMBOL};
const ShaderText shader_${SYMBOL}{words, R\"glsl(${text})glsl\"};

}  // namespace engine::gpu
")
