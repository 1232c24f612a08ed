# The Debian package of the game, made by tools/package.

set(QUARVEL_HOME lib/quarvel)
install(TARGETS quarvel install-update DESTINATION ${QUARVEL_HOME})
# Texts, settings, shaders and fonts are embedded in the program.
install(DIRECTORY assets/audio assets/menu assets/models DESTINATION ${QUARVEL_HOME}/assets)
# Only next to the installed program, never in a build folder: this file says which kind of updates it gets.
file(CONFIGURE OUTPUT packaging/package CONTENT "debian\n")
install(FILES ${CMAKE_BINARY_DIR}/packaging/package DESTINATION ${QUARVEL_HOME})
file(CREATE_LINK ../${QUARVEL_HOME}/quarvel ${CMAKE_BINARY_DIR}/packaging/quarvel SYMBOLIC)
install(FILES ${CMAKE_BINARY_DIR}/packaging/quarvel DESTINATION bin)  # where a finished update starts it
install(FILES ${CMAKE_BINARY_DIR}/packaging/quarvel DESTINATION games)

install(FILES packaging/quarvel.desktop DESTINATION share/applications)
install(FILES packaging/quarvel.png DESTINATION share/icons/hicolor/256x256/apps)
install(FILES packaging/copyright DESTINATION share/doc/quarvel)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS packaging/changelog)
execute_process(COMMAND gzip -9nc ${CMAKE_SOURCE_DIR}/packaging/changelog
                OUTPUT_FILE ${CMAKE_BINARY_DIR}/packaging/changelog.Debian.gz)
install(FILES ${CMAKE_BINARY_DIR}/packaging/changelog.Debian.gz DESTINATION share/doc/quarvel)

set(CPACK_GENERATOR DEB)
set(CPACK_PACKAGE_NAME quarvel)
set(CPACK_PACKAGING_INSTALL_PREFIX /usr)
set(CPACK_PACKAGE_CONTACT "Quarvel maintainers <maintainers@quarvel.example>")
set(CPACK_PACKAGE_DESCRIPTION_SUMMARY "Arena shooter inside a cube that turns")
set(CPACK_PACKAGE_DESCRIPTION "Fighters of twelve races fight on the faces of a great Cube. Its layers turn
during the match and carry the rooms, and whoever stands in them, to other
faces, while room after room goes dark. Play against bots, or with friends on
the same network or by address.")
set(CPACK_STRIP_FILES ON)
set(CPACK_DEBIAN_FILE_NAME DEB-DEFAULT)
set(CPACK_DEBIAN_PACKAGE_RELEASE 1)
set(CPACK_DEBIAN_PACKAGE_SECTION games)
# Libraries that are loaded at run time have to be listed by hand.
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)
set(CPACK_DEBIAN_PACKAGE_DEPENDS "libegl1, libgl1, libvulkan1")
set(CPACK_DEBIAN_PACKAGE_RECOMMENDS "pkexec, mesa-vulkan-drivers, libgl1-mesa-dri")
include(CPack)
