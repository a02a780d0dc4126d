# What an installation consists of: `cmake --install build/release --prefix FOLDER`, or a Debian package with
# `cmake --build build/release --target package`.
install(TARGETS zorv zorv-window zrcore ${ZR_LAYERS} kernel services RUNTIME DESTINATION bin LIBRARY DESTINATION lib)
install(TARGETS zorv-solids DESTINATION libexec)
install(DIRECTORY resources/ DESTINATION share/zorv PATTERN words.md EXCLUDE)
install(DIRECTORY ${CMAKE_BINARY_DIR}/share/zorv/ DESTINATION share/zorv  # what the build adds to them
    FILES_MATCHING PATTERN "zorvres*.texts" PATTERN "*.shx")
install(FILES ${CMAKE_BINARY_DIR}/installed/zorv.desktop DESTINATION share/applications)
install(FILES window/zorv.png DESTINATION share/icons/hicolor/128x128/apps)

# What modules of others are built with, in a Debian package of its own.
set(public_headers FILES_MATCHING PATTERN "*.h" PATTERN "*.inc" PATTERN private EXCLUDE PATTERN src EXCLUDE
    PATTERN kernel EXCLUDE PATTERN services EXCLUDE PATTERN precompiled.h EXCLUDE)
foreach(folder platform core/state core/picture core/interaction core/commands core/session)
    install(DIRECTORY ${folder}/ DESTINATION include/zorv COMPONENT development ${public_headers})
endforeach()
install(DIRECTORY core/modules DESTINATION include/zorv COMPONENT development ${public_headers})

# A module fits those versions of the program whose headers are the same.
file(GLOB_RECURSE headers platform/*.h platform/*.inc core/*.h core/*.inc)
set(sums "")
foreach(header ${headers})
    file(MD5 ${header} sum)
    string(APPEND sums ${sum})
endforeach()
string(MD5 headers_version "${sums}")
file(CONFIGURE OUTPUT installed/headers_version.txt CONTENT ${headers_version} @ONLY)
install(FILES ${CMAKE_BINARY_DIR}/installed/headers_version.txt DESTINATION share/zorv)
configure_file(cmake/zorv-config.cmake installed/zorv-config.cmake @ONLY)
install(FILES ${CMAKE_BINARY_DIR}/installed/zorv-config.cmake DESTINATION lib/cmake/zorv COMPONENT development)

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
set(CPACK_DEB_COMPONENT_INSTALL ON)
set(CPACK_DEBIAN_UNSPECIFIED_PACKAGE_NAME zorv)
set(CPACK_DEBIAN_DEVELOPMENT_PACKAGE_NAME zorv-dev)
set(CPACK_DEBIAN_DEVELOPMENT_PACKAGE_SECTION libdevel)
set(CPACK_DEBIAN_DEVELOPMENT_PACKAGE_DEPENDS "zorv (= ${CPACK_PACKAGE_VERSION}), g++, cmake")
set(CPACK_DEBIAN_DEVELOPMENT_PACKAGE_SHLIBDEPS OFF)  # headers need no libraries, and asking each takes minutes
include(CPack)
