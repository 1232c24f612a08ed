# The half with a screen: the engine, the game's layer over it and the program `quarvel`.

find_package(SDL2 REQUIRED)
find_package(PNG REQUIRED)
find_package(nlohmann_json REQUIRED)

house_library(engine USES qv_base SDL2::SDL2 PNG::PNG nlohmann_json::nlohmann_json)
