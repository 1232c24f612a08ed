# How every library, program, test, benchmark and fuzz target of the tree is built.

set(CMAKE_CXX_STANDARD 23)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

find_program(QUARVEL_CCACHE ccache)
if(QUARVEL_CCACHE AND NOT CMAKE_CXX_COMPILER_LAUNCHER)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/cmake/cached.sh ${QUARVEL_CCACHE})
endif()

find_program(QUARVEL_MOLD mold)
if(QUARVEL_MOLD)
  add_link_options(-fuse-ld=mold)
endif()

# Matches are exact to the last bit on every machine: floats are computed in the written order. So these flags hold for
# all of the tree.
add_compile_options(-ffp-contract=off -fno-fast-math -march=x86-64)

# Field lists (qv_base/fields.hpp) take offsetof of records that hold containers, which both compilers support.
# Designated initialisers may leave out fields that have initialisers of their own. Warnings are errors in development
# builds only: at -O3, GCC 12 also warns about its own library.
add_compile_options(-Wall -Wextra -Wshadow -Wconversion -Wno-invalid-offsetof -Wno-missing-field-initializers
                    $<$<NOT:$<CONFIG:Release>>:-Werror> -ffile-prefix-map=${CMAKE_SOURCE_DIR}=.)
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
  add_compile_options(-fpch-preprocess) # ccache needs it
endif()
if(CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
  # Clang counts these two as part of -Wconversion, GCC does not.
  add_compile_options(-Wno-sign-conversion -Wno-implicit-int-float-conversion)
  set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -include-pch <PCH_FILE>)  # the form in which ccache recognises the path
  # GCC 12's std::stable_sort uses something that Clang knows to be deprecated, and the constexpr tables of the Cube
  # take many steps.
  add_compile_options(-Wno-deprecated-declarations -fconstexpr-steps=50000000)
else()
  # At -O3, GCC 12 warns of overlaps inside its own std::string and of overflows inside its own std::vector.
  add_compile_options(-Wno-restrict -Wno-stringop-overflow -Wno-array-bounds)
endif()

if(QUARVEL_SANITIZE STREQUAL "ON")
  set(QUARVEL_SANITIZE "address,undefined")
endif()
if(QUARVEL_SANITIZE)
  add_compile_options(-fsanitize=${QUARVEL_SANITIZE} -fno-sanitize-recover=all -fno-omit-frame-pointer)
  add_link_options(-fsanitize=${QUARVEL_SANITIZE})
endif()

# Most compile time goes into parsing the same headers, so those that most files of a library include are precompiled:
# the standard headers, and those it READS. A file still includes what it needs.
set(house_headers <algorithm> <array> <charconv> <chrono> <cmath> <cstdint> <expected> <filesystem> <functional> <limits>
                  <map> <memory> <optional> <span> <string> <string_view> <utility> <variant> <vector> <fmt/format.h>
                  <fmt/ranges.h>)

function(house_precompile target owner)
  if(target STREQUAL owner)
    list(TRANSFORM ARGN REPLACE ".+" "<\\0>")
    target_precompile_headers(${target} PRIVATE ${house_headers} ${ARGN})
  else()
    target_precompile_headers(${target} REUSE_FROM ${owner})
  endif()
endfunction()

# house_library(NAME [USES library ...] [READS header ... | LIKE library])
#
# src/NAME becomes a library, tests/NAME its test program NAME_tests, every bench/NAME/X.cpp the program bench_NAME_X
# and every fuzz/NAME/X.cpp the program fuzz_NAME_X. New files are found automatically. READS names headers to
# precompile, which many of its files include and which rarely change; LIKE reuses those of another library.
function(house_library name)
  cmake_parse_arguments(PARSE_ARGV 1 ARG "" "LIKE" "USES;READS")
  set(reader qv_base)
  if(ARG_READS)
    set(reader ${name})
  elseif(ARG_LIKE)
    set(reader ${ARG_LIKE})
  endif()
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.cpp)
  add_library(${name} STATIC ${sources})
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${name} PUBLIC ${ARG_USES})
  house_precompile(${name} ${reader} ${ARG_READS})

  file(GLOB_RECURSE tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${name}/*.cpp)
  if(tests)
    add_executable(${name}_tests ${tests})
    target_include_directories(${name}_tests PRIVATE ${CMAKE_SOURCE_DIR}/tests)
    target_link_libraries(${name}_tests PRIVATE ${name} GTest::gtest_main)
    house_precompile(${name}_tests ${reader}_tests ${ARG_READS} gtest/gtest.h)
    gtest_discover_tests(${name}_tests DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60
                         WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} PROPERTIES TIMEOUT 600)
  endif()

  file(GLOB benches CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/${name}/*.cpp)
  foreach(source ${benches})
    cmake_path(GET source STEM stem)
    add_executable(bench_${name}_${stem} ${source})
    target_include_directories(bench_${name}_${stem} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
    target_link_libraries(bench_${name}_${stem} PRIVATE ${name} benchmark::benchmark)
    house_precompile(bench_${name}_${stem} ${reader})
  endforeach()

  file(GLOB fuzzers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/fuzz/${name}/*.cpp)
  if(QUARVEL_FUZZ)
    target_compile_options(${name} PUBLIC -fsanitize=fuzzer-no-link)
    foreach(source ${fuzzers})
      cmake_path(GET source STEM stem)
      add_executable(fuzz_${name}_${stem} ${source})
      target_include_directories(fuzz_${name}_${stem} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
      target_link_libraries(fuzz_${name}_${stem} PRIVATE ${name} -fsanitize=fuzzer)
    endforeach()
  endif()
endfunction()
