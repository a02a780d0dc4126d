# What an installation consists of: `cmake --install build/release --prefix FOLDER`, or a Debian package with
# `cmake --build build/release --target package`.
install(TARGETS zorv zorv-window zrcore ${ZR_LAYERS} kernel RUNTIME DESTINATION bin LIBRARY DESTINATION lib)
install(DIRECTORY resources/ DESTINATION share/zorv PATTERN words.md EXCLUDE)
install(DIRECTORY ${CMAKE_BINARY_DIR}/share/zorv/ DESTINATION share/zorv  # what the build adds to them
    FILES_MATCHING PATTERN "zorvres*.texts" PATTERN "*.shx")
install(FILES ${CMAKE_BINARY_DIR}/installed/zorv.desktop DESTINATION share/applications)
install(FILES window/zorv.png DESTINATION share/icons/hicolor/128x128/apps)

execute_process(COMMAND git log -1 --format=%cd --date=format:%Y%m%d.%H%M WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
    OUTPUT_VARIABLE CPACK_PACKAGE_VERSION OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
if(NOT CPACK_PACKAGE_VERSION)
    string(TIMESTAMP CPACK_PACKAGE_VERSION %Y%m%d.%H%M)  # sources without their history
endif()
set(CPACK_GENERATOR DEB)
set(CPACK_PACKAGE_NAME zorv)
set(CPACK_PACKAGE_CONTACT zorv)
set(CPACK_PACKAGE_DESCRIPTION_SUMMARY "Draws, edits and measures plans and models")
set(CPACK_PACKAGING_INSTALL_PREFIX /usr)
set(CPACK_DEBIAN_FILE_NAME DEB-DEFAULT)
set(CPACK_DEBIAN_PACKAGE_SECTION graphics)
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS_PRIVATE_DIRS ${CMAKE_BINARY_DIR}/lib)
set(CPACK_DEBIAN_PACKAGE_DEPENDS "poppler-utils, fonts-dejavu-core, fonts-liberation2, hunspell-en-us")
include(CPack)
