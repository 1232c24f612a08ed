# The half with a screen: the engine, the game's layer over it and the program `quarvel`.

if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
  # At -O3, GCC 12 warns about the missing value of an empty std::optional. Clang finds what is really uninitialised.
  add_compile_options(-Wno-maybe-uninitialized)
endif()

find_package(SDL2 REQUIRED)
find_package(PNG REQUIRED)
pkg_check_modules(VORBIS REQUIRED IMPORTED_TARGET vorbisfile)
find_package(Vulkan REQUIRED)
pkg_check_modules(EPOXY REQUIRED IMPORTED_TARGET epoxy)
pkg_check_modules(X11 REQUIRED IMPORTED_TARGET x11)
find_package(Freetype REQUIRED)
include(cmake/shaders.cmake)

house_library(engine USES qv_base SDL2::SDL2 PNG::PNG nlohmann_json::nlohmann_json Vulkan::Headers PkgConfig::EPOXY PkgConfig::X11 PkgConfig::VORBIS
                           Freetype::Freetype ${CMAKE_DL_LIBS})
house_shaders(engine)
house_embed(engine engine::text::embedded_font assets/fonts *.ttf)
house_library(brenic_api USES engine)
house_library(brenic USES brenic_api)
target_sources(brenic_tests PRIVATE tests/engine/render/studio.cpp)  # draws and compares small pictures
house_library(qv_show USES brenic qv_film
                      READS engine/ecs/view.hpp engine/render/scene.hpp qv_show/scene.hpp)
house_embed(qv_show qv_show::kits::embedded_file assets/models/kits contract.json)
house_library(qv_game USES qv_show qv_netplay qv_update CLI11::CLI11
                      READS engine/ecs/view.hpp engine/render/scene.hpp engine/ui/tree.hpp qv_film/scenario.hpp
                            qv_show/scene.hpp)
# At -O3, GCC 12 wrongly warns that a future frees what was never allocated.
set_source_files_properties(src/qv_game/battle/matches.cpp PROPERTIES COMPILE_OPTIONS
                            $<$<CXX_COMPILER_ID:GNU>:-Wno-free-nonheap-object>)
house_embed(qv_game qv_game::embedded_words assets/lang *.ron)
target_sources(bench_qv_game_party PRIVATE tests/qv_game/party.cpp)
target_sources(bench_qv_game_monkey PRIVATE tests/qv_game/monkey.cpp)

add_executable(quarvel src/quarvel/main.cpp)
target_link_libraries(quarvel PRIVATE qv_game)
# The program looks for its files next to itself.
file(CREATE_LINK ${CMAKE_SOURCE_DIR}/assets ${CMAKE_BINARY_DIR}/assets SYMBOLIC)
