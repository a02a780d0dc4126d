# Joins the message texts that stand beside the sources: a header of names a folder, one catalogue.
find_package(Python3 REQUIRED COMPONENTS Interpreter)
file(GLOB_RECURSE message_files CONFIGURE_DEPENDS
    ${CMAKE_SOURCE_DIR}/core/*.messages ${CMAKE_SOURCE_DIR}/platform/*.messages
    ${CMAKE_SOURCE_DIR}/host/*.messages)
file(GLOB translations CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/translations/*.po)
# Named as outputs, so that a changed number recompiles its users in the same build.
set(headers ${message_files})
list(TRANSFORM headers REPLACE "^.*/([^/]+)/[^/]+$" "${CMAKE_BINARY_DIR}/generated/\\1/message_names.h")
list(REMOVE_DUPLICATES headers)
set(catalogue ${CMAKE_BINARY_DIR}/share/zorv/zorvres.texts)
add_custom_command(OUTPUT ${catalogue} BYPRODUCTS ${headers}
    COMMAND ${Python3_EXECUTABLE} ${CMAKE_SOURCE_DIR}/tools/messages build
        --headers ${CMAKE_BINARY_DIR}/generated --catalogue ${catalogue}
        --translations ${CMAKE_SOURCE_DIR}/translations ${message_files}
    DEPENDS ${CMAKE_SOURCE_DIR}/tools/messages ${message_files} ${translations}
    COMMENT "Joining message texts" VERBATIM)
add_custom_target(message_texts ALL DEPENDS ${catalogue})
