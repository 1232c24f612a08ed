# Shaders are written once, as GLSL for Vulkan. The build translates each to SPIR-V and to the GLSL that OpenGL takes,
# and embeds both: assets/shaders/NAME.vert and NAME.frag are found by `find_shader("NAME.vert")`. Shared code is in
# .glsl files.

find_program(QUARVEL_GLSLANG glslangValidator REQUIRED)
find_program(QUARVEL_SPIRV_OPT spirv-opt REQUIRED)
find_program(QUARVEL_SPIRV_CROSS spirv-cross REQUIRED)

# house_shaders(TARGET): embeds every shader of the tree into the library.
function(house_shaders target)
  set(from ${CMAKE_SOURCE_DIR}/assets/shaders)
  set(to ${CMAKE_BINARY_DIR}/shaders)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${from}/*.vert ${from}/*.frag)
  file(GLOB_RECURSE shared CONFIGURE_DEPENDS ${from}/*.glsl)
  set(declared "")
  set(listed "")
  foreach(source ${sources})
    cmake_path(RELATIVE_PATH source BASE_DIRECTORY ${from} OUTPUT_VARIABLE name)
    string(MAKE_C_IDENTIFIER ${name} symbol)
    set(out ${to}/${symbol})
    set(fits "")
    if(name MATCHES "(.*)\\.frag$")
      # Some drivers match the variables between two stages by name, so each fragment shader is test-linked with a
      # vertex shader that it is used with.
      set(first ${CMAKE_MATCH_1}.vert)
      file(STRINGS ${source} of_surface REGEX "#include \"surface.glsl\"")
      if(of_surface)
        set(first mesh.vert)
      elseif(NOT EXISTS ${from}/${first})
        set(first screen.vert)
      endif()
      string(MAKE_C_IDENTIFIER ${first} first_symbol)
      set(fits COMMAND ${QUARVEL_GLSLANG} --quiet -l ${to}/${first} ${to}/${name} DEPENDS ${to}/${first_symbol}.cpp)
    endif()
    add_custom_command(
      OUTPUT ${out}.cpp
      COMMAND ${QUARVEL_GLSLANG} --quiet --target-env vulkan1.3 -I${from} -o ${out}.raw ${source}
      COMMAND ${QUARVEL_SPIRV_OPT} -O --skip-validation ${out}.raw -o ${out}.spv
      COMMAND ${QUARVEL_SPIRV_CROSS} ${out}.spv --version 430 --no-es --output ${to}/${name}
      COMMAND ${CMAKE_COMMAND} -DSYMBOL=${symbol} -DPLACE=${out} -DTEXT=${to}/${name}
              -P ${CMAKE_SOURCE_DIR}/cmake/embed_shader.cmake
      ${fits}
      DEPENDS ${source} ${shared} ${CMAKE_SOURCE_DIR}/cmake/embed_shader.cmake
      COMMENT "Shader ${name}"
      VERBATIM)
    list(APPEND embedded ${out}.cpp)
    string(APPEND declared "extern const ShaderText shader_${symbol};\n")
    string(APPEND listed "    {\"${name}\", &shader_${symbol}},\n")
  endforeach()
  file(CONFIGURE OUTPUT ${to}/table.cpp @ONLY CONTENT [[
#include "engine/gpu/shaders.hpp"

namespace engine::gpu {

@declared@
std::span<const NamedShader> all_shaders() {
    static constexpr NamedShader table[] = {
@listed@    };
    return table;
}

}  // namespace engine::gpu
]])
  target_sources(${target} PRIVATE ${to}/table.cpp ${embedded})
endfunction()
