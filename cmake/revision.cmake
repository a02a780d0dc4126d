# The revision that is built, for drawings and reports that name it. Configured again when HEAD moves.
execute_process(COMMAND git rev-parse HEAD WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
    OUTPUT_VARIABLE ZR_REVISION OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
if(ZR_REVISION)
    execute_process(COMMAND git rev-parse --path-format=absolute --git-path logs/HEAD
        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} OUTPUT_VARIABLE moves OUTPUT_STRIP_TRAILING_WHITESPACE)
    if(EXISTS ${moves})
        set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${moves})
    endif()
else()
    string(REPEAT 0 40 ZR_REVISION)  # sources without their history
endif()
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/generated/settings/revision.h CONTENT
    "#pragma once\ninline constexpr const wchar_t* builtRevision = L\"@ZR_REVISION@\";\n" @ONLY)
